#pragma once

#include <forward_list>

#include "platform/Export.h"

// A list of pointers to elements, never null, with a cursor that walks through them. Derive from it and say
// how the elements are freed, found, compared and printed; a list that owns its elements calls freelist() in
// its destructor.
//
//     list.reset();
//     while (void* element = list.getnext()) use(element);
//
// One thread at a time uses a list.
class DORVEL_API UT_LIST {
public:
    UT_LIST(const UT_LIST&) = delete;
    UT_LIST& operator=(const UT_LIST&) = delete;

    // The cursor stands before the first element at first and after reset(), and stays behind the last one.
    void reset() { cursor_ = elements_.before_begin(); }
    void* getnext();  // null at the end
    void* peeknext() const;
    // The first element that finddata() accepts, which the cursor moves to; null, and the cursor stays, when
    // there is none.
    void* find(void* key);

    // These add an element and answer false for null.
    bool push(void* element);  // at the front
    bool pushend(void* element);
    bool append(void* element) { return pushend(element); }
    // Behind the cursor; false when it is behind the last element.
    bool insert(void* element);
    // Behind another element; false when that isn't in the list.
    bool insert(void* after, void* element);
    // Before the first element that compdata() puts behind it.
    bool mergesort(void* element);

    // These take an element out without freeing it; null when the list is empty.
    void* pop();
    void* popend();
    // These take out an element that was added, or the one at the cursor; remove() frees it, too. False when
    // there is none. A cursor on it moves on to the next one, so that getnext() answers the one after that.
    bool remove(void* element);
    bool rmunowned(void* element);
    bool remove();
    bool rmunowned();
    // Removes and frees all.
    void freelist();

    int count() const;
    void sort();  // keeps the order of equal elements
    void printlist(bool numbered);

protected:
    UT_LIST();
    virtual ~UT_LIST();  // frees no element

    virtual void freedata(void* element);             // does nothing at first
    virtual void printdata(void* element);            // its address
    virtual bool finddata(void* element, void* key);  // whether they are the same
    virtual int compdata(void* a, void* b);           // by address

private:
    using Elements = std::forward_list<void*>;
    using Node = Elements::iterator;

    Node previous(const void* element);  // the node before it, or the last one
    void* at(Node node) const { return isElement(node) ? *node : nullptr; }
    bool isElement(Node node) const;
    void addBehind(Node node, void* element);
    void* takeBehind(Node node);

    Elements elements_;
    Node last_;
    Node cursor_;
};
