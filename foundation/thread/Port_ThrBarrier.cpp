/*
 * Counts arrivals under one mutex; the last thread of a round wakes the others.
 */
#include "foundation/thread/Port_ThrBarrier.h"

using namespace Port::Thread;

Port_ThrBarrier::~Port_ThrBarrier() = default;

Error Port_ThrBarrier::wait() {
    std::unique_lock hold(state_);
    if (++arrived_ >= count_) {
        arrived_ = 0;
        ++round_;
        released_.notify_all();
        return Success;
    }
    // arrived_ is back at 0 by now, so a sleeper knows by the changed round number that it may go.
    released_.wait(hold, [this, round = round_] { return round_ != round; });
    return Success;
}
