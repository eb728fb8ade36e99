#include "platform/FileLock.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <filesystem>

namespace platform {
namespace {

TEST(FileLock, HasOneHolderAtATime) {
    const std::string path = testing::TempDir() + "lock_" + std::to_string(getpid());
    {
        const FileLock first(path);
        ASSERT_TRUE(first.isHeld());
        const FileLock second(path, FileLock::Wait::No);
        EXPECT_EQ(errno, EAGAIN);
        EXPECT_FALSE(second.isHeld());
    }
    EXPECT_TRUE(FileLock(path, FileLock::Wait::No).isHeld());
    std::filesystem::remove(path);
}

}  // namespace
}  // namespace platform
