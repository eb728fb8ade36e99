#include <gtest/gtest.h>

#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrMutex.h"

namespace {

TEST(ThreadGuard, ThrowsWhenTheLockCannotBeTaken) {
    Port_ThrMutex mutex;
    Port_ThrGuard held(mutex);
    try {
        Port_ThrGuard again(mutex);
        FAIL() << "locked twice";
    } catch (Port_ThrException::Exception failure) {
        EXPECT_EQ(failure, 8);
    }
}

}  // namespace
