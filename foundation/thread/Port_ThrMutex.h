#pragma once

#include <pthread.h>

#include <atomic>

#include "foundation/thread/Port_ThrException.h"
#include "platform/Export.h"

// A plain lock. A thread that takes it twice is told so (Deadlock) instead of waiting for itself.
class DORVEL_API Port_ThrMutex {
public:
    // Needs no memory as long as spare locks remain, so that a program that has run out of memory
    // can still say so. Throws Port_ThrException::MutexNotCreated.
    Port_ThrMutex();
    virtual ~Port_ThrMutex();
    Port_ThrMutex(const Port_ThrMutex&) = delete;
    Port_ThrMutex& operator=(const Port_ThrMutex&) = delete;

    Port::Thread::Error lock() {
        if (isHeldByCaller()) return Port::Thread::Deadlock;
        pthread_mutex_lock(native_);
        setHolder(caller());
        return Port::Thread::Success;
    }
    Port::Thread::Error unlock() {
        if (!isHeldByCaller()) return Port::Thread::NotHeld;
        setHolder(nullptr);
        pthread_mutex_unlock(native_);
        return Port::Thread::Success;
    }
    // Takes the lock only if it is free; otherwise the answer is Busy.
    Port::Thread::Error tryLock();
    // Waits for the lock at most so long; then the answer is TimedOut.
    Port::Thread::Error lock(unsigned milliseconds);
    bool isHeldByCaller() const { return holder_.load(std::memory_order_relaxed) == caller(); }

private:
    friend class Port_ThrCondition;

    static void* caller() { return __builtin_thread_pointer(); }
    void setHolder(void* thread) { holder_.store(thread, std::memory_order_relaxed); }

    pthread_mutex_t* native_;
    std::atomic<void*> holder_ = nullptr;
};
