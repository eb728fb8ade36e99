/*
 * Tests the condition with threads that take turns and with a wait that runs out of time, then the
 * barrier over many rounds.
 */
#include "foundation/thread/Port_ThrCondition.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

#include "foundation/thread/Port_ThrBarrier.h"
#include "foundation/thread/Port_ThrGuard.h"

namespace {

using namespace Port::Thread;

// The turn goes 0, 1, 2 and back to 0, a thousand times for each thread, so it ends at 0. One
// thread uses the wait without a limit, the others the timed one.
TEST(Condition, WakesThreadsThatWaitForIt) {
    Port_ThrMutex mutex;
    Port_ThrCondition changed;
    int turn = 0;
    const auto play = [&](int own, int next) {
        for (int round = 0; round < 1000; ++round) {
            Port_ThrGuard guard(mutex);
            while (turn != own)
                EXPECT_EQ(own == 0 ? changed.wait(mutex) : changed.wait(mutex, 9'999), Success);
            turn = next;
            // All must look: a single signal could wake the thread whose turn it isn't, and the
            // right one would sleep on.
            changed.broadcast();
        }
    };
    std::thread first([&] { play(0, 1); }), second([&] { play(1, 2); }), third([&] { play(2, 0); });
    first.join();
    second.join();
    third.join();
    EXPECT_EQ(turn, 0);
}

TEST(Condition, GivesTheMutexBackAfterATimeOut) {
    Port_ThrMutex mutex;
    Port_ThrCondition never;
    EXPECT_EQ(never.wait(mutex), NotHeld);
    EXPECT_EQ(mutex.lock(), Success);
    // A wait may end early with Success, so it is repeated until it gives another answer.
    Error answer = Success;
    while (answer == Success) answer = never.wait(mutex, 5);
    EXPECT_EQ(answer, TimedOut);
    EXPECT_EQ(mutex.unlock(), Success);
}

TEST(Barrier, HoldsEveryRoundUntilAllHaveCome) {
    constexpr int kThreads = 3;
    Port_ThrBarrier barrier(kThreads);
    std::atomic<int> arrived = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < kThreads; ++i) {
        threads.emplace_back([&] {
            for (int round = 1; round <= 200; ++round) {
                ++arrived;
                barrier.wait();
                // In round 2 all three have counted twice, so at least 6 is due.
                EXPECT_GE(arrived, round * kThreads);
                // Keeps everybody from counting for the next round before all have checked this
                // one; it also uses the barrier again at once.
                barrier.wait();
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
}

}  // namespace
