/*
 * Sorts records of several bytes and of one byte through UT_SORT, and checks the bytes and the
 * answer.
 */
#include "utilities/containers/UT_SORT.h"

#include <gtest/gtest.h>

#include <string>

namespace {

int compareFirst(const void* a, const void* b) {
    return *static_cast<const char*>(a) - *static_cast<const char*>(b);
}

TEST(RecordSort, SortsRecordsOfAnySize) {
    std::string records = "d44a11c33b22";
    // Four records of 3 bytes: only the first byte is compared, but the digits must move with it.
    EXPECT_TRUE(UT_SORT::qsort(records.data(), 4, 3, compareFirst));
    EXPECT_EQ(records, "a11b22c33d44");
    EXPECT_FALSE(UT_SORT::qsort(records.data(), 1, 3, compareFirst));
    EXPECT_FALSE(UT_SORT::qsort(nullptr, 0, 3, compareFirst));
}

TEST(RecordSort, SurvivesAComparisonWithoutOrder) {
    std::string records(1000, 'a');
    UT_SORT::qsort(records.data(), 1000, 1, [](const void*, const void*) { return 1; });
    // Any order of equal letters gives this text; a foreign byte would show.
    EXPECT_EQ(records, std::string(1000, 'a'));
}

}  // namespace
