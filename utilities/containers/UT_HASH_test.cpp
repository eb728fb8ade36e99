/*
 * Runs a small table of texts through adding, finding, removing and emptying, and records in a
 * string what del_func() receives.
 */
#include "utilities/containers/UT_HASH.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// Texts under their first letter.
class Texts : public UT_HASH {
public:
    using UT_HASH::UT_HASH;
    std::string freed;

protected:
    unsigned hash_func(void* key) override { return static_cast<unsigned char>(*static_cast<char*>(key)); }
    // Only first letters count, so "a" and "a2" are elements of the same key.
    int comp_func(void* key, void* element) override {
        return *static_cast<char*>(key) - *static_cast<char*>(element);
    }
    void del_func(void* element) override { freed += static_cast<char*>(element); }
};

TEST(HashTable, FindsTheLatestElementOfAKey) {
    char a[] = "a", b[] = "b", a2[] = "a2", x[] = "x";
    // With a single bucket all keys share one list, and only comp_func() tells them apart.
    Texts table(1, true);
    table.add(a, nullptr);
    table.add(b, nullptr);
    table.s_add(a, a2);
    EXPECT_EQ(table.s_find(a), a2);
    EXPECT_EQ(table.s_find(b), b);
    EXPECT_EQ(table.s_find(x), nullptr);
    EXPECT_EQ(table.s_remove(x), nullptr);
    EXPECT_EQ(table.get_count(), 3u);
    EXPECT_EQ(table.s_remove(a), a2);
    EXPECT_EQ(table.s_find(a), a);
    table.empty();
    // s_remove() handed over a2 first; empty() then followed the bucket from the latest to the
    // oldest element, b before a.
    EXPECT_EQ(table.freed, "a2ba");
    EXPECT_EQ(table.get_count(), 0u);
    EXPECT_EQ(table.s_find(a), nullptr);
    EXPECT_EXIT(Texts(0, false), testing::ExitedWithCode(3), "Invalid Bucket Count: 0");
}

}  // namespace
