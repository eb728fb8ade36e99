#include "platform/files/FileLock.h"

#include <gtest/gtest.h>

#include <cerrno>

#include "tests/support/TestFolder.h"

namespace platform {
namespace {

TEST(FileLock, HasOneHolderAtATime) {
    const TestFolder folder;
    const std::string path = folder / "lock";
    {
        const FileLock first(path);
        ASSERT_TRUE(first.isHeld());
        const FileLock second(path, FileLock::Wait::No);
        EXPECT_EQ(errno, EAGAIN);
        EXPECT_FALSE(second.isHeld());
    }
    EXPECT_TRUE(FileLock(path, FileLock::Wait::No).isHeld());
}

}  // namespace
}  // namespace platform
