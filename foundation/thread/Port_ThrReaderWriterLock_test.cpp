/*
 * Tests that readers share the lock, that a writer has it alone, that a release without a holder
 * is refused, and that a waiting writer gets in between busy readers. The threads use short sleeps
 * to meet, so a slow machine can make a check weaker but not make it fail.
 */
#include "foundation/thread/Port_ThrReaderWriterLock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

namespace {

using namespace Port::Thread;
using namespace std::chrono_literals;

TEST(ReaderWriterLock, LetsReadersInTogetherAndWritersAlone) {
    Port_ThrReaderWriterLock lock;
    EXPECT_EQ(lock.readLock(), Success);
    // Runs in a second thread while this one still reads; it could not be joined if readers shut
    // each other out.
    std::thread([&] {
        EXPECT_EQ(lock.lock(), Success) << "a second reader";
        EXPECT_EQ(lock.unlock(), Success);
    }).join();

    std::atomic<bool> written = false;
    std::thread writer([&] {
        EXPECT_EQ(lock.writeLock(), Success);
        written = true;
        EXPECT_EQ(lock.unlock(), Success);
    });
    // Gives the writer time to reach its wait. If it hasn't started yet, `written` is false just
    // the same.
    std::this_thread::sleep_for(5ms);
    EXPECT_FALSE(written);
    EXPECT_EQ(lock.unlock(), Success);
    writer.join();
    EXPECT_TRUE(written);
}

TEST(ReaderWriterLock, ReleasesOnlyWhatIsHeld) {
    Port_ThrReaderWriterLock lock;
    EXPECT_EQ(lock.unlock(), NotHeld);
    lock.readLock();
    // The refused call must leave the reader in place, or the unlock() that follows would have
    // nothing to release.
    EXPECT_EQ(lock.writeUnlock(), NotHeld);
    EXPECT_EQ(lock.unlock(), Success);
    lock.writeLock();
    EXPECT_EQ(lock.writeUnlock(), Success);
    EXPECT_EQ(lock.unlock(), NotHeld);
}

// Readers that always overlap would keep a writer out for ever.
TEST(ReaderWriterLock, LetsAWriterPastBusyReaders) {
    Port_ThrReaderWriterLock lock;
    std::atomic<bool> written = false;
    // After 20 seconds the readers stop by themselves. A writer that was kept out then gets in,
    // and the test fails instead of hanging.
    const auto end = std::chrono::steady_clock::now() + 20s;
    std::vector<std::thread> readers;
    for (int i = 0; i < 4; ++i) {
        readers.emplace_back([&] {
            while (!written && std::chrono::steady_clock::now() < end) {
                lock.readLock();
                // Four readers that stay 2 ms each overlap, so without precedence for the writer
                // there would hardly be a moment with none inside.
                std::this_thread::sleep_for(2ms);
                lock.unlock();
            }
        });
    }
    std::this_thread::sleep_for(5ms);
    lock.writeLock();
    written = true;
    lock.writeUnlock();
    EXPECT_LT(std::chrono::steady_clock::now(), end);
    for (std::thread& reader : readers) reader.join();
}

}  // namespace
