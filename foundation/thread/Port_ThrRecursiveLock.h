#pragma once

#include "foundation/thread/Port_ThrMutex.h"

// A lock that its holder may take again; free when it was released as often as taken.
class DORVEL_API Port_ThrRecursiveLock {
public:
    Port_ThrRecursiveLock() = default;
    virtual ~Port_ThrRecursiveLock();

    Port::Thread::Error lock() { return again() ? Port::Thread::Success : mutex_.lock(); }
    Port::Thread::Error tryLock() { return again() ? Port::Thread::Success : mutex_.tryLock(); }
    Port::Thread::Error unlock() {
        if (!mutex_.isHeldByCaller() || repeated_ == 0) return mutex_.unlock();
        --repeated_;
        return Port::Thread::Success;
    }

private:
    bool again() {
        const bool held = mutex_.isHeldByCaller();
        if (held) ++repeated_;
        return held;
    }

    Port_ThrMutex mutex_;
    unsigned repeated_ = 0;  // touched only by the holder
};
