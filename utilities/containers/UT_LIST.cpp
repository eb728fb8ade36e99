/*
 * Keeps pointers in a singly linked list with a cursor for walking through it. Insertions go
 * through addBehind() and removals through takeBehind(), which keep last_ on the final node and
 * the cursor off erased ones. Null is refused as an element, so a null answer can mean that there
 * is none.
 */
#include "utilities/containers/UT_LIST.h"

#include <functional>
#include <iterator>

#include "foundation/portability/messages/Port_MsgManData.h"

// In an empty list last_ is the position before the first node, so pushend() needs no special
// case.
UT_LIST::UT_LIST() : last_(elements_.before_begin()), cursor_(last_) {}
UT_LIST::~UT_LIST() = default;

void UT_LIST::freedata(void*) {}

void UT_LIST::printdata(void* element) {
    PORT_MESSAGE("Utilities").issueStatus("%llx \n", reinterpret_cast<std::uintptr_t>(element));
}

bool UT_LIST::finddata(void* element, void* key) { return element == key; }

// std::less gives a consistent order even for pointers to unrelated objects.
int UT_LIST::compdata(void* a, void* b) { return a == b ? 0 : std::less<>()(a, b) ? -1 : 1; }

bool UT_LIST::isElement(Node node) const {
    return node != elements_.before_begin() && node != elements_.end();
}

void* UT_LIST::getnext() {
    // The end must not be advanced, so further calls leave the cursor there.
    if (cursor_ != elements_.end()) ++cursor_;
    return at(cursor_);
}

void* UT_LIST::peeknext() const { return cursor_ == elements_.end() ? nullptr : at(std::next(cursor_)); }

void* UT_LIST::find(void* key) {
    if (!key) return nullptr;
    for (Node node = elements_.begin(); node != elements_.end(); ++node) {
        // The cursor moves only on a hit; a search in vain leaves it where it was.
        if (finddata(*node, key)) return *(cursor_ = node);
    }
    return nullptr;
}

void UT_LIST::addBehind(Node node, void* element) {
    const Node added = elements_.insert_after(node, element);
    if (node == last_) last_ = added;
}

bool UT_LIST::push(void* element) {
    if (element) addBehind(elements_.before_begin(), element);
    return element;
}

bool UT_LIST::pushend(void* element) {
    if (element) addBehind(last_, element);
    return element;
}

bool UT_LIST::insert(void* element) {
    // Before the first element the cursor makes the new one the first; at the end there is nothing
    // to insert behind. The cursor itself stays, so getnext() gives the new element next.
    if (!element || cursor_ == elements_.end()) return false;
    addBehind(cursor_, element);
    return true;
}

bool UT_LIST::insert(void* after, void* element) {
    if (!after || !element) return false;
    // The node at the cursor saves the search and wins over an equal pointer elsewhere. If the
    // element is missing, previous() answers last_, and the node after it is end().
    const Node node = at(cursor_) == after ? cursor_ : std::next(previous(after));
    if (node == elements_.end()) return false;
    addBehind(node, element);
    return true;
}

bool UT_LIST::mergesort(void* element) {
    if (!element) return false;
    Node before = last_;
    if (at(last_) && compdata(*last_, element) > 0) {
        // The last element is greater than the new one, so the loop stops there at the latest and
        // needs no check for the end. Equal elements are passed: a 3 added to 1, 3, 5 goes behind
        // the 3 that is there. The list has to be sorted already.
        before = elements_.before_begin();
        while (compdata(*std::next(before), element) <= 0) ++before;
    }
    addBehind(before, element);
    return true;
}

UT_LIST::Node UT_LIST::previous(const void* element) {
    Node node = elements_.before_begin();
    while (node != last_ && *std::next(node) != element) ++node;
    return node;
}

void* UT_LIST::takeBehind(Node node) {
    const Node taken = std::next(node);
    if (taken == elements_.end()) return nullptr;
    void* const element = *taken;
    if (last_ == taken) last_ = node;
    // Asked before the erasure, because the iterator to the taken node is invalid afterwards. The
    // cursor then goes to the following element or the end.
    const bool hasCursor = cursor_ == taken;
    const Node next = elements_.erase_after(node);
    if (hasCursor) cursor_ = next;
    return element;
}

void* UT_LIST::pop() { return takeBehind(elements_.before_begin()); }

void* UT_LIST::popend() {
    // The links lead only forward, so finding the node before the last takes a walk through the
    // whole list.
    Node node = elements_.before_begin();
    while (node != last_ && std::next(node) != last_) ++node;
    return takeBehind(node);
}

bool UT_LIST::rmunowned(void* element) { return element && takeBehind(previous(element)); }

bool UT_LIST::remove(void* element) {
    if (!rmunowned(element)) return false;
    // The element is out of the list before it is freed.
    freedata(element);
    return true;
}

bool UT_LIST::remove() { return remove(at(cursor_)); }

bool UT_LIST::rmunowned() { return rmunowned(at(cursor_)); }

void UT_LIST::freelist() {
    while (void* const element = pop()) freedata(element);
    reset();
}

int UT_LIST::count() const { return static_cast<int>(std::distance(elements_.begin(), elements_.end())); }

void UT_LIST::sort() {
    elements_.sort([this](void* a, void* b) { return compdata(a, b) < 0; });
    // Sorting relinks the nodes, so last_ may now be anywhere in the list and has to be found
    // again.
    last_ = elements_.before_begin();
    while (std::next(last_) != elements_.end()) ++last_;
    reset();
}

void UT_LIST::printlist(bool numbered) {
    // Numbers start at 0, and the cursor is not touched.
    for (int number = 0; void* const element : elements_) {
        if (numbered) PORT_MESSAGE("Utilities").issueStatus("%d \n", number++);
        printdata(element);
    }
}
