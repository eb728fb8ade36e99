#include "foundation/thread/Port_ThrReaderWriterLock.h"

Port_ThrReaderWriterLock::~Port_ThrReaderWriterLock() = default;

Port::Thread::Error Port_ThrReaderWriterLock::readLock() {
    std::unique_lock hold(state_);
    readersMayEnter_.wait(hold,
                          [this] { return !writing_ && (precedence_ == Readers || waitingWriters_ == 0); });
    ++readers_;
    return Port::Thread::Success;
}

Port::Thread::Error Port_ThrReaderWriterLock::writeLock() {
    std::unique_lock hold(state_);
    ++waitingWriters_;
    writerMayEnter_.wait(hold, [this] { return !writing_ && readers_ == 0; });
    --waitingWriters_;
    writing_ = true;
    return Port::Thread::Success;
}

Port::Thread::Error Port_ThrReaderWriterLock::unlock() {
    {
        const std::lock_guard hold(state_);
        if (writing_) {
            writing_ = false;
        } else if (readers_ > 0) {
            --readers_;
        } else {
            return Port::Thread::NotHeld;
        }
        if (readers_ == 0) writerMayEnter_.notify_one();
        readersMayEnter_.notify_all();
    }
    return Port::Thread::Success;
}

Port::Thread::Error Port_ThrReaderWriterLock::writeUnlock() {
    {
        const std::lock_guard hold(state_);
        if (!writing_) return Port::Thread::NotHeld;
    }
    return unlock();
}
