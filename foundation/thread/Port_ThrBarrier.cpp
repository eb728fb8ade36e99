#include "foundation/thread/Port_ThrBarrier.h"

Port_ThrBarrier::~Port_ThrBarrier() = default;

Port::Thread::Error Port_ThrBarrier::wait() {
    std::unique_lock hold(state_);
    if (++arrived_ >= count_) {
        arrived_ = 0;
        ++round_;
        released_.notify_all();
        return Port::Thread::Success;
    }
    released_.wait(hold, [this, round = round_] { return round_ != round; });
    return Port::Thread::Success;
}
