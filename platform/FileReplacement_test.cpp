#include "platform/FileReplacement.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <fstream>

namespace platform {
namespace {

namespace fs = std::filesystem;

class FileReplacementTest : public testing::Test {
protected:
    FileReplacementTest() { fs::create_directory(folder_); }
    ~FileReplacementTest() override { fs::remove_all(folder_); }

    std::string content() const {
        std::ifstream stream(target_);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    auto files() const { return std::distance(fs::directory_iterator(folder_), fs::directory_iterator()); }

    const fs::path folder_ = fs::path(testing::TempDir()) / ("replacement_" + std::to_string(getpid()));
    const std::string target_ = folder_ / "file";
};

TEST_F(FileReplacementTest, ShowsTheNewFileOnlyAfterTheCommit) {
    std::ofstream(target_) << "old";
    {
        FileReplacement replacement(target_);
        ASSERT_TRUE(replacement.write("new", 3));
        EXPECT_EQ(content(), "old");
        ASSERT_TRUE(replacement.commit());
    }
    EXPECT_EQ(content(), "new");
    EXPECT_EQ(files(), 1);
}

TEST_F(FileReplacementTest, LeavesTheOldFileWhenTheDiskIsFull) {
    std::ofstream(target_) << "old";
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
    EXPECT_EQ(content(), "old");
    EXPECT_EQ(files(), 1) << "nothing may stay beside it";
}

TEST_F(FileReplacementTest, FailsInAMissingFolder) {
    const FileReplacement replacement(folder_ / "absent/file");
    EXPECT_EQ(errno, ENOENT);
    EXPECT_FALSE(replacement.isOpen());
}

}  // namespace
}  // namespace platform
