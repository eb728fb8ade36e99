#pragma once

#include <pthread.h>

#include "foundation/thread/Port_ThrMutex.h"

// Lets threads wait until another one tells them to look again. A wait may also end for no reason:
// test what is waited for in a loop.
class DORVEL_API Port_ThrCondition {
public:
    Port_ThrCondition();
    virtual ~Port_ThrCondition();
    Port_ThrCondition(const Port_ThrCondition&) = delete;
    Port_ThrCondition& operator=(const Port_ThrCondition&) = delete;

    // The caller holds `mutex`; it is free during the wait and held again afterwards. After `milliseconds`
    // the wait ends with TimedOut.
    Port::Thread::Error wait(Port_ThrMutex& mutex);
    Port::Thread::Error wait(Port_ThrMutex& mutex, unsigned milliseconds);
    Port::Thread::Error signal();     // wakes one waiting thread
    Port::Thread::Error broadcast();  // wakes all of them

private:
    template <class Wait>
    Port::Thread::Error release(Port_ThrMutex& mutex, Wait wait);

    pthread_cond_t native_;
};
