#pragma once

#include <condition_variable>
#include <mutex>

#include "foundation/thread/Port_ThrException.h"
#include "platform/Export.h"

// Shared by any number of readers or held by one writer.
class DORVEL_API Port_ThrReaderWriterLock {
public:
    enum Precedence {
        Writers,  // a waiting writer keeps new readers out, so no thread may read-lock twice
        Readers,  // readers come in as long as no writer is active
    };

    explicit Port_ThrReaderWriterLock(Precedence precedence = Writers) : precedence_(precedence) {}
    virtual ~Port_ThrReaderWriterLock();
    Port_ThrReaderWriterLock(const Port_ThrReaderWriterLock&) = delete;
    Port_ThrReaderWriterLock& operator=(const Port_ThrReaderWriterLock&) = delete;

    Port::Thread::Error lock() { return readLock(); }
    Port::Thread::Error readLock();
    Port::Thread::Error writeLock();
    // Releases the writer when one is active, else one reader; NotHeld when there is neither.
    Port::Thread::Error unlock();
    Port::Thread::Error writeUnlock();

private:
    std::mutex state_;
    std::condition_variable readersMayEnter_;
    std::condition_variable writerMayEnter_;
    Precedence precedence_;
    unsigned readers_ = 0;
    unsigned waitingWriters_ = 0;
    bool writing_ = false;
};
