#pragma once

#include <cstddef>
#include <forward_list>
#include <vector>

#include "utilities/containers/UT_STORE.h"

// A hash table of pointers with a fixed number of buckets. Derive from it and say how keys are hashed and
// compared. Of several elements under one key the latest is found. One thread at a time uses a table.
class DORVEL_API UT_HASH : public UT_STORE {
public:
    // A table that owns its elements hands those that it drops to del_func(), also the one that s_remove()
    // returns, but none when it is destroyed. No buckets at all end the process with 3.
    UT_HASH(unsigned buckets, unsigned char owns);
    ~UT_HASH() override;
    UT_HASH(const UT_HASH&) = delete;
    UT_HASH& operator=(const UT_HASH&) = delete;

    unsigned get_count() const { return count_; }
    bool add(void* key, void* element);
    bool s_add(void* key, void* element) override { return add(key, element); }
    void* s_find(void* key) override;
    void* s_remove(void* key) override;
    void empty();
    void dumpstats() const {}

protected:
    virtual unsigned hash_func(void* key) = 0;
    // 0 when the element is the one of the key.
    virtual int comp_func(void* key, void* element) = 0;
    virtual void del_func(void* element);  // does nothing at first

private:
    using Bucket = std::forward_list<void*>;

    Bucket& bucketOf(void* key) { return buckets_[hash_func(key) % buckets_.size()]; }
    // The node before the key's element, or the last one.
    Bucket::iterator before(Bucket& bucket, void* key);

    std::vector<Bucket> buckets_;
    bool owns_;
    unsigned count_ = 0;
};
