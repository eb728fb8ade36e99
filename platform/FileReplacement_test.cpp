#include "platform/FileReplacement.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <cerrno>
#include <csignal>

#include "platform/TestFolder.h"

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
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit tight{4, before.rlim_max};
    const auto ignored = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &tight);
    bool written;
    int error;
    {
        FileReplacement replacement(target_);
        written = replacement.write("longer than the limit", 21);
        error = errno;
    }
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, ignored);
    EXPECT_FALSE(written);
    EXPECT_EQ(error, EFBIG);
    EXPECT_EQ(folder_.read("file"), "old");
    EXPECT_EQ(folder_.size(), 1) << "nothing may stay beside it";
}

TEST_F(FileReplacementTest, FailsInAMissingFolder) {
    const FileReplacement replacement(folder_ / "absent/file");
    EXPECT_EQ(errno, ENOENT);
    EXPECT_FALSE(replacement.isOpen());
}

}  // namespace
}  // namespace platform
