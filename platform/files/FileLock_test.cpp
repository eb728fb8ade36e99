/*
 * Takes one lock repeatedly within a process, and again while a forked child is alive.
 */
#include "platform/files/FileLock.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <memory>

#include "tests/support/TestFolder.h"

namespace platform {
namespace {

TEST(FileLock, HasOneHolderAtATime) {
    const TestFolder folder;
    const std::string path = folder / "lock";
    {
        const FileLock first(path);
        ASSERT_TRUE(first.isHeld());
        // Conflicts even inside one process, since the lock belongs to the open file and each
        // FileLock opens its own.
        const FileLock second(path, FileLock::Wait::No);
        EXPECT_EQ(errno, EAGAIN);
        EXPECT_FALSE(second.isHeld());
    }
    EXPECT_TRUE(FileLock(path, FileLock::Wait::No).isHeld());
}

TEST(FileLock, IsNotKeptByAProcessThatWasForkedMeanwhile) {
    const TestFolder folder;
    const std::string path = folder / "lock";
    auto lock = std::make_unique<FileLock>(path);
    const pid_t child = ::fork();
    // The child sleeps until it is killed, so it is still alive when the lock is asked for again.
    if (child == 0) ::pause();
    lock.reset();
    EXPECT_TRUE(FileLock(path, FileLock::Wait::No).isHeld());
    ::kill(child, SIGKILL);
    ::waitpid(child, nullptr, 0);
}

}  // namespace
}  // namespace platform
