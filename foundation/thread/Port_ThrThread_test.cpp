/*
 * Tests threads from start to join, detach or cancellation, then the data and the ids that belong
 * to a thread. Signal, a flag with its mutex and condition, lets the tests order events between
 * threads without sleeping. Two tests drive the system to its limits to see the constructors
 * throw.
 */
#include "foundation/thread/Port_ThrThread.h"

#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

#include "foundation/thread/Port_ThrCondition.h"
#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrThreadData.h"
#include "foundation/thread/Port_ThrThreadID.h"

namespace {

using namespace Port::Thread;

void* twice(void* number) {
    *static_cast<int*>(number) *= 2;
    return number;
}

TEST(Thread, GivesItsResultOnce) {
    int number = 21;
    Port_ThrThread thread(twice, &number);
    EXPECT_EQ(thread.join(), &number);
    EXPECT_EQ(number, 42);
    // The first join has used up the handle, so this call answers without asking the system.
    EXPECT_EQ(thread.join(), nullptr);
    EXPECT_EQ(thread.detach(), Invalid);
}

TEST(Thread, ThrowsWhenItCannotStart) {
    pthread_attr_t usual, impossible;
    ASSERT_EQ(pthread_getattr_default_np(&usual), 0);
    pthread_attr_init(&impossible);
    // 2^50 bytes are a pebibyte, more than the system can give a stack.
    pthread_attr_setstacksize(&impossible, std::size_t{1} << 50);
    // Port_ThrThread passes no attributes of its own, so the only way to make it fail here is
    // through the defaults of the process.
    ASSERT_EQ(pthread_setattr_default_np(&impossible), 0);
    try {
        Port_ThrThread thread(twice, nullptr);
        ADD_FAILURE() << "started";
    } catch (Port_ThrException::Exception failure) {
        // The number of ThreadNotCreated, written out so that a change of its value is noticed.
        EXPECT_EQ(failure, 2);
    }
    // The default holds for the whole process; left as it is, it would keep later tests from
    // starting threads.
    pthread_setattr_default_np(&usual);
}

// The flag remembers a set() that comes before the wait(), which the condition alone would lose.
// signal() wakes one thread, so each Signal here has a single waiter.
struct Signal {
    Port_ThrMutex mutex;
    Port_ThrCondition changed;
    bool isSet = false;

    void set() {
        Port_ThrGuard guard(mutex);
        isSet = true;
        changed.signal();
    }
    void wait() {
        Port_ThrGuard guard(mutex);
        while (!isSet) changed.wait(mutex);
    }
};

TEST(Thread, OutlivesItsObjectWhenDetached) {
    // Static, because the detached thread may still be inside done.set() when the test returns. It
    // also lets the lambda do without captures, as a plain function pointer demands.
    static Signal objectIsGone, done;
    {
        Port_ThrThread thread(
            [](void*) -> void* {
                objectIsGone.wait();
                done.set();
                return nullptr;
            },
            nullptr);
        EXPECT_EQ(thread.detach(), Success);
        EXPECT_EQ(thread.join(), nullptr);
    }
    // Comes after the block, so the thread does its work when its Port_ThrThread no longer exists.
    objectIsGone.set();
    done.wait();
}

// Nobody sets the flag, so cancellation is the only way out of the wait. If cancel() comes before
// the thread waits, the request stays pending until it does.
TEST(Thread, ReleasesItsLocksWhenCancelled) {
    Signal never;
    Port_ThrThread thread(
        [](void* signal) -> void* {
            static_cast<Signal*>(signal)->wait();
            return signal;
        },
        &never);
    EXPECT_EQ(thread.cancel(), Success);
    // Null and not &never: the function didn't get as far as its return.
    EXPECT_EQ(thread.join(), nullptr);
    // Works only if the wait entered the thread as holder again before the guard unlocked.
    // Otherwise the guard's unlock() would have answered NotHeld, and this call would wait for
    // ever.
    EXPECT_EQ(never.mutex.lock(), Success);
    EXPECT_EQ(never.mutex.unlock(), Success);
}

TEST(ThreadData, BelongsToOneThreadAndIsDestroyedWithIt) {
    static std::atomic<int> destroyed = 0;
    // Adds up the numbers it is given, so that the sum tells which pointers were destroyed.
    Port_ThrThreadData<int*> data([](void* number) { destroyed += *static_cast<int*>(number); });
    int own = 1, other = 10;
    data.setData(&own);
    std::thread([&] {
        EXPECT_EQ(data.getData(), nullptr);
        data.setData(&other);
        EXPECT_EQ(data.getData(), &other);
    }).join();
    std::thread([&] {
        data.setData(&other);
        // Takes the pointer back before the thread ends, so nothing is added for this thread.
        data.setData(nullptr);
    }).join();
    EXPECT_EQ(data.getData(), &own);
    // Only the first thread's 10 counts: the second ended with null, and this one, with its 1, is
    // still running.
    EXPECT_EQ(destroyed, 10);
}

TEST(ThreadData, ThrowsWhenTheProcessHasNoRoomForMore) {
    std::vector<std::unique_ptr<Port_ThrThreadDataHelper>> helpers;
    try {
        // The limit only keeps the loop finite; the constructor is expected to throw long before.
        // The vector keeps the helpers alive, since each one destroyed would make room again.
        for (int i = 0; i < 100'000; ++i)
            helpers.push_back(std::make_unique<Port_ThrThreadDataHelper>(nullptr));
        ADD_FAILURE() << "no end of room";
    } catch (Port_ThrException::Exception failure) {
        EXPECT_EQ(failure, Port_ThrException::ThreadDataNotCreated);
    }
}

TEST(ThreadID, IsNeverUsedAgain) {
    const auto own = Port_ThrThreadID::getID();
    // Two calls give two objects, so the numbers in them are compared, not the pointers.
    EXPECT_EQ(*own, *Port_ThrThreadID::getID());
    std::unique_ptr<Port_ThrThreadID> first, second;
    std::thread([&] { first = Port_ThrThreadID::getID(); }).join();
    // Starts after the first thread has been joined, when the system may use that thread's memory
    // and handle again.
    std::thread([&] { second = Port_ThrThreadID::getID(); }).join();
    EXPECT_NE(*first, *own);
    EXPECT_NE(*first, *second) << "though the system gives the second thread the first one's place";
}

}  // namespace
