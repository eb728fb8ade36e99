/*
 * Finds the bucket of a key by its hash and searches that bucket's singly linked list with
 * comp_func(). Since such a list can only erase behind a node, before() supplies the predecessor
 * to both s_find() and s_remove().
 */
#include "utilities/containers/UT_HASH.h"

#include <iterator>

#include "foundation/portability/messages/Port_MsgManData.h"

UT_HASH::UT_HASH(unsigned buckets, unsigned char owns) : buckets_(buckets), owns_(owns) {
    // bucketOf() takes the remainder by this number, so it must not be 0.
    if (buckets == 0) PORT_MESSAGE("Utilities").issueFatal(3, "Invalid Bucket Count: %d\n", buckets);
}

UT_HASH::~UT_HASH() = default;

void UT_HASH::del_func(void*) {}

bool UT_HASH::add(void* key, void* element) {
    // No search for the key: an older element stays behind the new one and is found again once
    // that is removed.
    bucketOf(key).push_front(element ? element : key);
    ++count_;
    return true;
}

UT_HASH::Bucket::iterator UT_HASH::before(Bucket& bucket, void* key) {
    auto node = bucket.before_begin();
    // node trails next by one, so without a match it ends on the last node, or before the first in
    // an empty bucket, and the node after it is end().
    for (auto next = bucket.begin(); next != bucket.end() && comp_func(key, *next) != 0; ++next) node = next;
    return node;
}

void* UT_HASH::s_find(void* key) {
    Bucket& bucket = bucketOf(key);
    const auto found = std::next(before(bucket, key));
    return found == bucket.end() ? nullptr : *found;
}

void* UT_HASH::s_remove(void* key) {
    Bucket& bucket = bucketOf(key);
    const auto previous = before(bucket, key);
    const auto found = std::next(previous);
    if (found == bucket.end()) return nullptr;
    void* const element = *found;
    bucket.erase_after(previous);
    --count_;
    // An owning table has passed the element to del_func() by the time the caller gets the
    // pointer.
    if (owns_) del_func(element);
    return element;
}

void UT_HASH::empty() {
    count_ = 0;
    for (Bucket& bucket : buckets_) {
        Bucket elements;
        // The bucket is emptied before its elements are handed over, so del_func() does not meet
        // them in the table any more.
        elements.swap(bucket);
        for (void* const element : elements) {
            if (owns_) del_func(element);
        }
    }
}
