#include "platform/process/SharedMemory.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mman.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <string>
#include <thread>

namespace platform {
namespace {

struct SharedMemoryTest : testing::Test {
    ~SharedMemoryTest() override { ::shm_unlink(('/' + name_ + '.' + std::to_string(::geteuid())).c_str()); }
    const std::string name_ = "test." + std::to_string(::getpid());
};

TEST_F(SharedMemoryTest, IsOneForAllAndLockedByOne) {
    // Threads and processes count together; without the lock they would lose some.
    const auto count = [&] {
        const SharedMemory memory(name_, 4096);
        for (int i = 0; i < 1000; ++i) {
            const FileLock lock = memory.lock();
            auto* const number = static_cast<volatile int*>(memory.data());
            *number = *number + 1;
        }
    };
    const pid_t child = ::fork();
    if (child == 0) {
        count();
        ::_exit(0);
    }
    std::thread other(count);
    count();
    other.join();
    ::waitpid(child, nullptr, 0);
    EXPECT_EQ(*static_cast<int*>(SharedMemory(name_, 4096).data()), 3000);
}

TEST_F(SharedMemoryTest, IsFreeAgainWhenTheHolderOfItsLockIsKilled) {
    const SharedMemory memory(name_, 4096);
    const pid_t child = ::fork();
    if (child == 0) {
        const FileLock lock = memory.lock();
        *static_cast<volatile int*>(memory.data()) = 1;
        ::pause();
    }
    while (*static_cast<volatile int*>(memory.data()) == 0) ::usleep(1000);
    EXPECT_FALSE(memory.lock().isHeld()) << "which keeps nobody for ever";
    ::kill(child, SIGKILL);
    const FileLock lock = memory.lock();
    ::waitpid(child, nullptr, 0);
}

TEST_F(SharedMemoryTest, IsNotThereWhereTheSystemHasNoRoomForIt) {
    enum { kAsExpected, kTouchable, kNoSystemOfItsOwn };
    const pid_t child = ::fork();
    if (child == 0) {
        const bool hasOwn = ::unshare(CLONE_NEWNS | (::geteuid() == 0 ? 0 : CLONE_NEWUSER)) == 0 &&
                            ::mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                            ::mount("tmpfs", "/dev/shm", "tmpfs", 0, "size=4k") == 0;
        if (!hasOwn) ::_exit(kNoSystemOfItsOwn);
        const SharedMemory first(name_, 4096), second(name_ + ".second", 4096);
        ::_exit(first.data() && !second.data() ? kAsExpected : kTouchable);
    }
    int status = -1;
    ::waitpid(child, &status, 0);
    if (WEXITSTATUS(status) == kNoSystemOfItsOwn) GTEST_SKIP();
    EXPECT_EQ(status, kAsExpected);
}

TEST_F(SharedMemoryTest, NeverBecomesAStandardStream) {
    const pid_t child = ::fork();
    if (child == 0) {
        ::close(STDIN_FILENO);
        const SharedMemory memory(name_, 4096);
        ::_exit(memory.data() && ::fcntl(STDIN_FILENO, F_GETFD) < 0 ? 0 : 1);
    }
    int status = -1;
    ::waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
}

TEST_F(SharedMemoryTest, IsNotSharedWithOthers) {
    const int open =
        ::shm_open(('/' + name_ + '.' + std::to_string(::geteuid())).c_str(), O_RDWR | O_CREAT, 0600);
    ::fchmod(open, 0666);
    EXPECT_EQ(SharedMemory(name_, 4096).data(), nullptr);
    ::close(open);
}

}  // namespace
}  // namespace platform
