/*
 * Keeps pointers in a height-balanced binary search tree whose nodes come from one pool shared by
 * all trees. insert() and take() descend recursively with a reference to the pointer that leads to
 * a node, so that on the way back grow() and shrink() can hang another node there. A flag handed
 * up the recursion says whether the subtree changed its height; once it is false, the nodes above
 * stay as they are. Destruction, traversal, flushing and dumping share walk() and differ in the
 * order and the visitor they give it.
 */
#include "utilities/containers/UT_BTR_TREE.h"

#include <cstdint>
#include <iterator>
#include <mutex>
#include <new>
#include <utility>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "utilities/detail/SharedPool.h"

namespace {

// Right and Left are also the indexes into UT_BTR_NODE::child, so their values 0 and 1 matter;
// None must not be used as an index.
enum Side : std::uint32_t { Right, Left, None };

constexpr Side opposite(Side side) { return side == Right ? Left : Right; }

}  // namespace

// Its sides differ by one level at most.
struct UT_BTR_NODE {
    UT_BTR_NODE* child[2] = {};  // Right, Left
    void* data = nullptr;
    Side higher = None;
};

namespace {

using Node = UT_BTR_NODE;
// With pointers of 8 bytes, three of them and the 4 bytes of a Side make 28, padded to 32.
static_assert(sizeof(Node) == 32, "large trees have them by the million");

// Never destroyed: trees may outlive all other static objects.
SharedPool& nodes() {
    static auto& pool = *new SharedPool(sizeof(Node), 4000, "UT_BTR_NODE");
    return pool;
}

// Balances a node of which `side` is two levels higher than the other. Answers whether it is lower than
// before.
bool rotate(Node*& place, Side side) {
    const Side other = opposite(side);
    Node* const top = place;
    Node* const child = top->child[side];
    // The child leans the other way, so its inner child comes up between the two. After adding c,
    // a and b, c is the top, a the child and b the inner node, which ends with a on its left and c
    // on its right.
    if (child->higher == other) {
        Node* const inner = child->child[other];
        child->child[other] = std::exchange(inner->child[side], child);
        top->child[side] = std::exchange(inner->child[other], top);
        child->higher = inner->higher == other ? side : None;
        top->higher = inner->higher == side ? other : None;
        inner->higher = None;
        place = inner;
        return true;
    }
    // A level child occurs only after a removal, and then the height stays: when e leaves d, b, e,
    // a, c, the new top b has a and d below it and c below d, still three levels.
    const bool isLower = child->higher == side;
    top->child[side] = std::exchange(child->child[other], top);
    top->higher = isLower ? None : side;
    child->higher = isLower ? None : other;
    place = child;
    return isLower;
}

// One side of a node has a level more. Answers whether the node has, too.
bool grow(Node*& place, Side side) {
    const Side before = place->higher;
    // After an insertion the rotation brings back the height from before it, so nothing above has
    // to change.
    if (before == side) return rotate(place, side), false;
    place->higher = before == None ? side : None;
    return before == None;
}

// One side of a node has a level less. Answers whether the node has, too.
bool shrink(Node*& place, Side side) {
    const Side before = place->higher;
    const Side other = opposite(side);
    if (before == other) return rotate(place, other);
    place->higher = before == None ? other : None;
    return before == side;
}

// Takes out a node that has one child at most.
void* takeOut(Node*& place, bool& shrank) {
    Node* const node = place;
    void* const data = node->data;
    // For a leaf this puts null into the pointer of its parent.
    place = node->child[Right] ? node->child[Right] : node->child[Left];
    nodes().giveBack(node);
    shrank = true;
    return data;
}

void* takeLast(Node*& place, bool& shrank) {
    if (!place->child[Right]) return takeOut(place, shrank);
    void* const data = takeLast(place->child[Right], shrank);
    if (shrank) shrank = shrink(place, Right);
    return data;
}

// As UT_BTR_TREE::TRAV_TYPE numbers them; None is the node itself.
using Order = Side[3];
constexpr Order kOrders[] = {
    {Left, None, Right}, {Left, Right, None}, {Right, None, Left},
    {Right, Left, None}, {None, Left, Right}, {None, Right, Left},
};

template <class Visit>
void walk(Node* node, const Order& order, const Visit& visit, int depth = 1) {
    if (!node) return;
    for (const Side side : order) {
        // When None comes last in the order, nothing of the node is read after the visit, so the
        // visitor may give the node back.
        if (side == None) {
            visit(*node, depth);
        } else {
            walk(node->child[side], order, visit, depth + 1);
        }
    }
}

const char* nameOf(Side higher) { return higher == Right ? "RIGHT" : higher == Left ? "LEFT" : "EQUAL"; }

// Recursive, so that a show function can dump another tree on the same thread without blocking
// itself.
std::recursive_mutex& dumping() {
    static auto& mutex = *new std::recursive_mutex;
    return mutex;
}

}  // namespace

UT_BTR_TREE::UT_BTR_TREE(Compare compare) : compare_(compare) {}
UT_BTR_TREE::UT_BTR_TREE(unsigned char owner) : owner_(owner) {}

UT_BTR_TREE::~UT_BTR_TREE() {
    // Only nodes are given back; the derived part is already gone here, so an overriding
    // del_func() could not be reached.
    walk(root_, kOrders[LeftRightNode], [](Node& node, int) { nodes().giveBack(&node); });
}

void UT_BTR_TREE::del_func(void*) {}

int UT_BTR_TREE::comp_func(void*, const char*) {
    PORT_MESSAGE("Utilities").issueFatal(3, "This function must be defined in the derived class.\n");
}

void** UT_BTR_TREE::add(const char* key) {
    if (!key) return nullptr;
    bool grew = false;
    void** const slot = insert(root_, key, grew);
    // Null tells a new node from a known key, which is why the caller has to store data before the
    // next call.
    if (!*slot) ++count_;
    return slot;
}

void** UT_BTR_TREE::insert(Node*& place, const char* key, bool& grew) {
    if (!place) {
        place = new (nodes().take()) Node;
        grew = true;
        return &place->data;
    }
    const int order = compare(place->data, key);
    if (order == 0) return &place->data;
    const Side side = order < 0 ? Left : Right;
    // Rotations relink nodes without moving their data, so the place found below stays right while
    // the levels above are balanced.
    void** const slot = insert(place->child[side], key, grew);
    if (grew) grew = grow(place, side);
    return slot;
}

void** UT_BTR_TREE::find(const char* key) {
    if (!key) return nullptr;
    for (Node* node = root_; node;) {
        const int order = compare(node->data, key);
        if (order == 0) return &node->data;
        node = node->child[order < 0 ? Left : Right];
    }
    return nullptr;
}

void* UT_BTR_TREE::remove(const char* key) {
    if (!key) return nullptr;
    bool shrank = false;
    void* const data = take(root_, key, shrank);
    if (data) --count_;
    return data;
}

void* UT_BTR_TREE::take(Node*& place, const char* key, bool& shrank) {
    if (!place) return nullptr;
    const int order = compare(place->data, key);
    if (order != 0) {
        const Side side = order < 0 ? Left : Right;
        void* const data = take(place->child[side], key, shrank);
        if (shrank) shrank = shrink(place, side);
        return data;
    }
    if (!place->child[Left] || !place->child[Right]) return takeOut(place, shrank);
    void* const last = takeLast(place->child[Left], shrank);
    // The node stays and takes over the largest data of its left side; the node given back is the
    // one they came from. A place got earlier from add() or find() may thus hold other data, or be
    // gone, after a removal. With d on top of a to g, removing d puts c there.
    void* const data = std::exchange(place->data, last);
    if (shrank) shrank = shrink(place, Left);
    return data;
}

bool UT_BTR_TREE::s_add(void* key, void* data) {
    // Data that were there are overwritten without a call of del_func(). Null data store the key
    // itself, so the key then has to live as long as its entry.
    if (void** const slot = add(static_cast<const char*>(key))) *slot = data ? data : key;
    return key != nullptr;
}

void* UT_BTR_TREE::s_find(void* key) {
    void** const slot = find(static_cast<const char*>(key));
    return slot ? *slot : nullptr;
}

void* UT_BTR_TREE::s_remove(void* key) { return remove(static_cast<const char*>(key)); }

void** UT_BTR_TREE::get_root() const { return root_ ? &root_->data : nullptr; }

void UT_BTR_TREE::traverse(void (*visit)(void** slot, void* argument), void* argument,
                           TRAV_TYPE order) const {
    // The cast turns a negative number into a very large one, so a single comparison keeps out
    // whatever the table lacks.
    if (static_cast<std::size_t>(order) >= std::size(kOrders)) return;
    walk(root_, kOrders[order], [=](Node& node, int) { visit(&node.data, argument); });
}

void UT_BTR_TREE::flush(void (*drop)(void** slot, void* argument)) {
    count_ = 0;
    // The tree is already empty when the functions are called, and a node goes back only after its
    // function has returned. Null data are kept from drop() but not from del_func().
    walk(std::exchange(root_, nullptr), kOrders[LeftRightNode], [=, this](Node& node, int) {
        if (!drop && owner_) del_func(node.data);
        if (drop && node.data) drop(&node.data, nullptr);
        nodes().giveBack(&node);
    });
}

void UT_BTR_TREE::dump(void (*show)(void* data), unsigned char verbose) const {
    const std::lock_guard guard(dumping());
    walk(root_, kOrders[LeftNodeRight], [=](const Node& node, int depth) {
        if (show) {
            show(node.data);
        } else {
            PORT_MESSAGE("Utilities").issueStatus("   Data = %p", node.data);
        }
        if (!verbose) return;
        PORT_MESSAGE("Utilities").issueStatus("      depth = %d, balance = ", depth);
        PORT_MESSAGE("Utilities").issueStatus("%s\n", nameOf(node.higher));
    });
}

void UT_BTR_TREE::dump(Port::Stream& out, void (*show)(Port::Stream& out, void* data),
                       unsigned char verbose) const {
    const std::lock_guard guard(dumping());
    walk(root_, kOrders[LeftNodeRight], [=, &out](const Node& node, int depth) {
        if (show) {
            show(out, node.data);
        } else {
            out << "   Data = " << static_cast<const void*>(node.data);
        }
        if (verbose) out << "      depth = " << depth << ", balance = " << nameOf(node.higher) << '\n';
        out.flush();
    });
}
