/*
 * Tests the plain and the recursive lock: typed tests for what both promise, then tests for what
 * is special to each. Since a holder is treated differently from other threads, tryElsewhere()
 * asks from a second thread whether a lock is really free.
 */
#include "foundation/thread/Port_ThrMutex.h"

#include <gtest/gtest.h>

#include <deque>
#include <new>
#include <thread>
#include <vector>

#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrRecursiveLock.h"

static bool memoryIsOut = false;

// Replaces the nothrow form for the whole test program. The throwing form goes on working, so a
// container can still grow while memoryIsOut is set.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    return memoryIsOut ? nullptr : ::operator new(size);
}

namespace {

using namespace Port::Thread;

// What another thread gets when it tries.
template <class Lock>
Error tryElsewhere(Lock& lock) {
    Error answer = Success;
    std::thread([&] {
        answer = lock.tryLock();
        // Gives the lock back in the same thread, since unlock() refuses all others; the caller
        // finds it as it was.
        if (answer == Success) lock.unlock();
    }).join();
    return answer;
}

template <class Lock>
class AnyLock : public testing::Test {};
using Locks = testing::Types<Port_ThrMutex, Port_ThrRecursiveLock>;
TYPED_TEST_SUITE(AnyLock, Locks);

// The counter is deliberately not atomic: 4 threads of 10'000 steps reach 40'000 for certain only
// if the lock keeps them apart.
TYPED_TEST(AnyLock, LetsOneThreadInAtATime) {
    TypeParam lock;
    int count = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int round = 0; round < 10'000; ++round) {
                Port_ThrGuard guard(lock);
                ++count;
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(count, 40'000);
}

TYPED_TEST(AnyLock, IsReleasedOnlyByItsHolder) {
    TypeParam lock;
    EXPECT_EQ(lock.unlock(), NotHeld);
    EXPECT_EQ(lock.lock(), Success);
    // The refusal must also leave the lock alone, which the Busy on the next line shows.
    std::thread([&] { EXPECT_EQ(lock.unlock(), NotHeld); }).join();
    EXPECT_EQ(tryElsewhere(lock), Busy);
    EXPECT_EQ(lock.unlock(), Success);
    EXPECT_EQ(tryElsewhere(lock), Success);
}

TEST(Mutex, RefusesItsHolder) {
    Port_ThrMutex mutex;
    Port_ThrGuard held(mutex);
    EXPECT_EQ(mutex.lock(), Deadlock);
    EXPECT_EQ(mutex.lock(1000), Deadlock);
    try {
        Port_ThrGuard again(mutex);
        ADD_FAILURE() << "locked twice";
    } catch (Port_ThrException::Exception failure) {
        // Compared with the number itself, so that a renumbered LockFailed is noticed here.
        EXPECT_EQ(failure, 8);
    }
    // A constructor that throws gets no destructor call, so `again` never unlocks what `held`
    // still holds.
    EXPECT_EQ(tryElsewhere(mutex), Busy) << "the guard that failed releases nothing";
}

TEST(Mutex, WaitsNoLongerThanTold) {
    Port_ThrMutex mutex;
    Port_ThrGuard held(mutex);
    // Asked from another thread, because the holder would get Deadlock at once instead of waiting.
    std::thread([&] { EXPECT_EQ(mutex.lock(5), TimedOut); }).join();
}

// The second round makes its 500 mutexes after the first round's have been given back, so it also
// covers those that are used again.
TEST(Mutex, IsNeverSharedBetweenOwners) {
    for (int round = 0; round < 2; ++round) {
        std::deque<Port_ThrMutex> mutexes(500);
        ASSERT_EQ(mutexes[0].lock(), Success);
        for (std::size_t i = 1; i < mutexes.size(); ++i) {
            // The one before is still locked at this moment. If both objects stood on the same
            // native mutex, the answer would be Busy.
            ASSERT_EQ(mutexes[i].tryLock(), Success) << i;
            ASSERT_EQ(mutexes[i - 1].unlock(), Success);
        }
        ASSERT_EQ(mutexes.back().unlock(), Success);
    }
}

// Fills the deque while nothrow allocations fail, until the constructor throws. The limit of
// 10'000 ends the loop if it never does, and at least 10 mutexes must have come out before.
TEST(Mutex, CanStillBeMadeWhenMemoryHasRunOut) {
    std::deque<Port_ThrMutex> mutexes;
    memoryIsOut = true;
    try {
        while (mutexes.size() < 10'000) mutexes.emplace_back();
        ADD_FAILURE() << "the spares never end";
    } catch (Port_ThrException::Exception failure) {
        EXPECT_EQ(failure, Port_ThrException::MutexNotCreated);
    }
    memoryIsOut = false;
    EXPECT_GE(mutexes.size(), 10u);
}

TEST(RecursiveLock, IsFreeAfterAsManyReleases) {
    Port_ThrRecursiveLock lock;
    EXPECT_EQ(lock.lock(), Success);
    EXPECT_EQ(lock.lock(), Success);
    // This only takes back the repeat, from 1 to 0; the second release frees the mutex itself.
    EXPECT_EQ(lock.unlock(), Success);
    EXPECT_EQ(tryElsewhere(lock), Busy);
    EXPECT_EQ(lock.unlock(), Success);
    EXPECT_EQ(tryElsewhere(lock), Success);
}

}  // namespace
