#pragma once

#include <pthread.h>

#include "foundation/thread/Port_ThrException.h"
#include "platform/Export.h"

// A lock that its holder may take again; free when it was released as often as taken.
class DORVEL_API Port_ThrRecursiveLock {
public:
    Port_ThrRecursiveLock();
    virtual ~Port_ThrRecursiveLock();
    Port_ThrRecursiveLock(const Port_ThrRecursiveLock&) = delete;
    Port_ThrRecursiveLock& operator=(const Port_ThrRecursiveLock&) = delete;

    Port::Thread::Error lock();
    Port::Thread::Error tryLock();
    Port::Thread::Error unlock();

private:
    pthread_mutex_t native_;
};
