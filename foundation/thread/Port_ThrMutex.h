#pragma once

#include <pthread.h>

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

    Port::Thread::Error lock() { return answer(pthread_mutex_lock(native_)); }
    Port::Thread::Error unlock() { return answer(pthread_mutex_unlock(native_)); }
    Port::Thread::Error tryLock();
    // Waits at most so long: TimedOut when somebody else holds it all the while.
    Port::Thread::Error lock(unsigned milliseconds);

private:
    friend class Port_ThrCondition;
    static Port::Thread::Error answer(int code) {
        return code == 0 ? Port::Thread::Success : failure(code);
    }
    static Port::Thread::Error failure(int code);

    pthread_mutex_t* native_;
};
