/*
 * Keeps the count of readers, the count of waiting writers and the writer's flag under one mutex,
 * which is held only on the way in and out, not while the caller reads or writes. Readers and
 * writers sleep on separate conditions.
 */
#include "foundation/thread/Port_ThrReaderWriterLock.h"

using namespace Port::Thread;

Port_ThrReaderWriterLock::~Port_ThrReaderWriterLock() = default;

Error Port_ThrReaderWriterLock::readLock() {
    std::unique_lock hold(state_);
    readersMayEnter_.wait(hold,
                          [this] { return !writing_ && (precedence_ == Readers || waitingWriters_ == 0); });
    ++readers_;
    return Success;
}

Error Port_ThrReaderWriterLock::writeLock() {
    std::unique_lock hold(state_);
    // Counted before the wait: with Writers precedence this stops new readers, so that readers_
    // can fall to 0.
    ++waitingWriters_;
    writerMayEnter_.wait(hold, [this] { return !writing_ && readers_ == 0; });
    --waitingWriters_;
    writing_ = true;
    return Success;
}

Error Port_ThrReaderWriterLock::unlock() {
    {
        const std::lock_guard hold(state_);
        if (writing_) {
            writing_ = false;
        } else if (readers_ > 0) {
            --readers_;
        } else {
            return NotHeld;
        }
        // Of three readers only the last one wakes a writer. Woken readers test again and go back
        // to sleep if a writer has precedence.
        if (readers_ == 0) writerMayEnter_.notify_one();
        readersMayEnter_.notify_all();
    }
    return Success;
}

Error Port_ThrReaderWriterLock::writeUnlock() {
    {
        const std::lock_guard hold(state_);
        // Without this test unlock() would release a reader when no writer is active.
        if (!writing_) return NotHeld;
    }
    return unlock();
}
