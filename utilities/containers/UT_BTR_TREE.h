#pragma once

#include "platform/Export.h"
#include "utilities/containers/UT_STORE.h"

namespace Port {
class Stream;
}
struct UT_BTR_NODE;

// A balanced search tree of pointers to data that contain their own key, each key once. The tree asks a
// function how data and key compare: 0 when they belong together, less than 0 when the key sorts before the
// data, greater than 0 when it sorts behind.
//
//     UT_BTR_TREE tree([](void* data, const char* key) { return UT_STR::Compare(key, nameOf(data)); });
//     void** slot = tree.add(name);
//     if (!*slot) *slot = new Thing(name);
//
// One thread at a time uses a tree.
class DORVEL_API UT_BTR_TREE : public UT_STORE {
public:
    using Compare = int (*)(void* data, const char* key);
    // In which order traverse() visits each node, what is left of it (the smaller keys) and right of it.
    enum TRAV_TYPE {
        LeftNodeRight = 0,  // ascending
        LeftRightNode = 1,
        RightNodeLeft = 2,  // descending
        RightLeftNode = 3,
        NodeLeftRight = 4,
        NodeRightLeft = 5,
    };

    explicit UT_BTR_TREE(Compare compare);
    // For classes that override comp_func(). An owner's data go through del_func() when flush() gets no
    // function.
    explicit UT_BTR_TREE(unsigned char owner = 0);
    // Leaves the data alone.
    ~UT_BTR_TREE() override;
    UT_BTR_TREE(const UT_BTR_TREE&) = delete;
    UT_BTR_TREE& operator=(const UT_BTR_TREE&) = delete;

    // The place of the data for a key. It holds null when the key is new; then the data have to be stored
    // there before anything else is done with the tree. Null for a null key.
    void** add(const char* key);
    // These answer null when there are no data for the key.
    void** find(const char* key);
    void* remove(const char* key);

    // The operations of a UT_STORE, whose keys are texts here. s_add() replaces what is there.
    bool s_add(void* key, void* data) override;
    void* s_find(void* key) override;
    void* s_remove(void* key) override;

    unsigned get_count() const { return count_; }
    unsigned char is_owner() const { return owner_; }
    void** get_root() const;

    // Calls the function for the place of all data.
    void traverse(void (*visit)(void** slot, void* argument), void* argument, TRAV_TYPE order) const;
    // Empties the tree and calls the function for the place of all data. When it is null, a tree that owns
    // its data hands them to del_func().
    void flush(void (*drop)(void** slot, void* argument));
    // Shows the data in ascending order with the function or, if that is null, by their address; with
    // `verbose` also how deep they lie and which side below them is higher. One tree after the other,
    // whatever the thread.
    void dump(void (*show)(void* data), unsigned char verbose) const;
    void dump(Port::Stream& out, void (*show)(Port::Stream& out, void* data), unsigned char verbose) const;

    virtual void del_func(void* data);  // does nothing at first
    virtual int comp_func(void* data, const char* key);

private:
    int compare(void* data, const char* key) { return compare_ ? compare_(data, key) : comp_func(data, key); }
    void** insert(UT_BTR_NODE*& place, const char* key, bool& grew);
    void* take(UT_BTR_NODE*& place, const char* key, bool& shrank);

    UT_BTR_NODE* root_ = nullptr;
    Compare compare_ = nullptr;
    unsigned count_ = 0;
    unsigned char owner_ = 0;
};
