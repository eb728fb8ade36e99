#include "platform/files/FileReplacement.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <filesystem>

#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"

namespace platform {
namespace {

struct FileReplacementTest : testing::Test {
    const TestFolder folder_;
    const std::string target_ = folder_.write("file", "old");
};

TEST_F(FileReplacementTest, ShowsTheNewFileOnlyAfterTheCommit) {
    {
        FileReplacement replacement(target_);
        ASSERT_TRUE(replacement.write("new", 3));
        EXPECT_EQ(folder_.read("file"), "old");
        ASSERT_TRUE(replacement.commit());
    }
    EXPECT_EQ(folder_.read("file"), "new");
    EXPECT_EQ(folder_.size(), 1);
}

TEST_F(FileReplacementTest, LeavesTheOldFileWhenTheDiskIsFull) {
    {
        const FullDisk disk(4);
        FileReplacement replacement(target_);
        EXPECT_FALSE(replacement.write("longer than the limit", 21));
        EXPECT_EQ(errno, EFBIG);
    }
    EXPECT_EQ(folder_.read("file"), "old");
    EXPECT_EQ(folder_.size(), 1) << "nothing may stay beside it";
}

TEST_F(FileReplacementTest, StaysInItsFolder) {
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folder_.path());
    FileReplacement replacement("file");
    std::filesystem::current_path(before);
    ASSERT_TRUE(replacement.write("new", 3));
    ASSERT_TRUE(replacement.commit());
    EXPECT_EQ(folder_.read("file"), "new");
}

TEST_F(FileReplacementTest, FailsInAMissingFolder) {
    const FileReplacement replacement(folder_ / "absent/file");
    EXPECT_EQ(errno, ENOENT);
    EXPECT_FALSE(replacement.isOpen());
}

}  // namespace
}  // namespace platform
