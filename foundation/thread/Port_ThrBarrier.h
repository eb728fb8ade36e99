#pragma once

#include <condition_variable>
#include <mutex>

#include "foundation/thread/Port_ThrException.h"
#include "platform/Export.h"

// Holds threads back until `count` of them have arrived, then lets them go on together; ready for
// the next round at once.
class DORVEL_API Port_ThrBarrier {
public:
    explicit Port_ThrBarrier(unsigned count) : count_(count) {}
    virtual ~Port_ThrBarrier();
    Port_ThrBarrier(const Port_ThrBarrier&) = delete;
    Port_ThrBarrier& operator=(const Port_ThrBarrier&) = delete;

    Port::Thread::Error wait();

private:
    std::mutex state_;
    std::condition_variable released_;
    unsigned count_;
    unsigned arrived_ = 0;
    unsigned round_ = 0;
};
