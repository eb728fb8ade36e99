#include "platform/process/SharedUnits.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>

#include "platform/files/RandomName.h"

namespace platform {
namespace {

class SharedUnitsOfAName : public testing::Test {
protected:
    ~SharedUnitsOfAName() override { ::shm_unlink(('/' + name + '.' + std::to_string(::geteuid())).c_str()); }

    const std::string name = randomName("units.");
};

TEST_F(SharedUnitsOfAName, AreNeverMoreThanTheirCount) {
    SharedUnits one(name, 2), other(name, 2);
    EXPECT_FALSE(one.giveBackAny());
    EXPECT_TRUE(one.take());
    EXPECT_FALSE(other.giveBack());
    EXPECT_TRUE(other.take());
    EXPECT_FALSE(one.take());
    EXPECT_EQ(one.giveBack(), 1);
    EXPECT_EQ(one.giveBackAny(), 2);
    EXPECT_EQ(other.taken(), 0);
}

TEST_F(SharedUnitsOfAName, AreFreeWhenTheirHolderIsKilledAlthoughAChildOfItLives) {
    SharedUnits units(name, 1);
    const pid_t holder = ::fork();
    if (holder == 0) {
        ::setpgid(0, 0);
        SharedUnits own(name, 1);
        const bool isTaken = own.take();
        const pid_t child = ::fork();
        if (child == 0) ::raise(SIGSTOP);
        ::waitpid(child, nullptr, WUNTRACED);
        ::raise(isTaken ? SIGSTOP : SIGKILL);
    }
    int status = 0;
    ::waitpid(holder, &status, WUNTRACED);
    ASSERT_TRUE(WIFSTOPPED(status));
    EXPECT_FALSE(units.take());
    ::kill(holder, SIGKILL);
    ::waitpid(holder, &status, 0);
    EXPECT_TRUE(units.take());
    ::kill(-holder, SIGKILL);
}

TEST_F(SharedUnitsOfAName, StayTakenWhenLeftSoUntilNobodyKnowsTheName) {
    const auto leaveOne = [this] {
        SharedUnits units(name, 3);
        EXPECT_TRUE(units.take());
        units.leaveTaken();
    };
    {
        SharedUnits witness(name, 3);
        leaveOne();
        leaveOne();
        EXPECT_EQ(witness.taken(), 2);
    }
    EXPECT_EQ(SharedUnits(name, 3).taken(), 0);
}

}  // namespace
}  // namespace platform
