#include "foundation/portability/files/UT_DIR.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "foundation/portability/messages/Port_Exception.h"
#include "tests/support/TestFolder.h"

namespace {

using testing::ElementsAre;

std::vector<std::string> names(UT_DIR_ITERATOR begin, const UT_DIR_ITERATOR& end) {
    std::vector<std::string> result;
    for (; begin != end; ++begin) result.emplace_back(*begin);
    return result;
}

struct FolderListing : testing::Test {
    FolderListing() {
        for (const char* name : {"b.txt", "A.txt", "sub/x", ".hidden"}) folder_.write(name, "");
    }
    const platform::TestFolder folder_;
};

TEST_F(FolderListing, IsSortedByItsBytes) {
    const UT_DIR all(folder_.path().c_str(), false);
    EXPECT_THAT(names(all.begin(), all.end()), ElementsAre(".", "..", ".hidden", "A.txt", "b.txt", "sub"));
    const UT_DIR visible((folder_.path() + "\\").c_str(), true);
    EXPECT_THAT(names(visible.begin(), visible.end()), ElementsAre("A.txt", "b.txt", "sub"));
}

TEST_F(FolderListing, StopsOnlyAtNamesThatFit) {
    const UT_DIR listing(folder_.path().c_str(), true);
    EXPECT_THAT(names(listing.begin("*.TXT"), listing.end()), ElementsAre("A.txt", "b.txt"));
    EXPECT_EQ(listing.begin("*.dat"), listing.end());
    auto plain = listing.begin();
    EXPECT_STREQ(*plain++, "A.txt");
    EXPECT_EQ(plain, ++listing.begin("*.txt"));
}

TEST(MissingFolder, HasNoNames) {
    for (const char* path : {"/nowhere", "", static_cast<const char*>(nullptr)}) {
        const UT_DIR listing(path, true);
        EXPECT_FALSE(listing.isvalid());
        EXPECT_EQ(listing.begin(), listing.end());
    }
    EXPECT_THROW(*UT_DIR_ITERATOR(), Port::NullPointerException);
}

}  // namespace
