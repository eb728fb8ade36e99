#pragma once

#include "foundation/thread/Port_ThrException.h"

// Holds a lock for the length of a block: Port_ThrGuard guard(mutex);
template <class Lock>
class Port_ThrGuard {
public:
    // Throws Port_ThrException::LockFailed when the lock can't be taken.
    explicit Port_ThrGuard(Lock& lock) : lock_(lock) {
        if (lock_.lock() != Port::Thread::Success) throw Port_ThrException::LockFailed;
    }
    ~Port_ThrGuard() { lock_.unlock(); }
    Port_ThrGuard(const Port_ThrGuard&) = delete;
    Port_ThrGuard& operator=(const Port_ThrGuard&) = delete;

private:
    Lock& lock_;
};
