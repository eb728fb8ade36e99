#include "platform/process/Fork.h"

#include <gtest/gtest.h>
#include <sys/eventfd.h>
#include <sys/wait.h>

#include <atomic>
#include <filesystem>
#include <thread>

namespace platform {
namespace {

int openEvent() { return ::eventfd(0, EFD_CLOEXEC); }

// Whether it holds in a forked child.
bool isTrueInChild(auto condition) {
    const pid_t child = ::fork();
    if (child == 0) ::_exit(condition() ? 0 : 1);
    int status = -1;
    ::waitpid(child, &status, 0);
    return status == 0;
}

TEST(OwnerProcess, IsNoChild) {
    const OwnerProcess before;
    EXPECT_TRUE(isTrueInChild([&] {
        const OwnerProcess child;
        return !before.isThisOne() && child.isThisOne() && isTrueInChild([&] { return !child.isThisOne(); });
    }));
    EXPECT_TRUE(before.isThisOne());
}

TEST(UnsharedDescriptor, IsClosedInAChildWhichUsesItsNumberAgain) {
    UnsharedDescriptor file(openEvent);
    const int number = file.number();
    EXPECT_TRUE(isTrueInChild([&] {
        const bool isClosed = !file && ::fcntl(number, F_GETFD) == -1;
        const UnsharedDescriptor next(openEvent);
        file = {};
        return isClosed && next.number() == number && ::fcntl(number, F_GETFD) != -1;
    }));
    EXPECT_EQ(file.number(), number);
    file = {};
    const Descriptor shared(openEvent());
    ASSERT_EQ(shared.number(), number);
    EXPECT_TRUE(isTrueInChild([&] { return ::fcntl(number, F_GETFD) != -1; }));
}

TEST(UnsharedDescriptor, IsInNoChildHoweverManyThreadsOpenSome) {
    const auto openFiles = [] {
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    };
    const auto before = openFiles();
    std::atomic<bool> isOver = false;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 3; ++i) {
        threads.emplace_back([&] {
            while (!isOver) UnsharedDescriptor{openEvent};
        });
    }
    for (int i = 0; i < 50; ++i) EXPECT_TRUE(isTrueInChild([&] { return openFiles() == before; }));
    isOver = true;
}

}  // namespace
}  // namespace platform
