#include "foundation/thread/WorkLimit.h"

#include <utility>

namespace Port {
namespace {

thread_local constinit WorkLimit* latest = nullptr;
thread_local constinit WaitLimit* latestOfWaits = nullptr;

}  // namespace

WorkLimit::WorkLimit(std::function<bool()> mayGoOn)
    : mayGoOn_(std::move(mayGoOn)), outer_(std::exchange(latest, this)) {}

WorkLimit::WorkLimit() : WorkLimit(nullptr) {}

WorkLimit::~WorkLimit() { latest = outer_; }

bool WorkLimit::mayGoOn() {
    if (!latest || !latest->mayGoOn_) return true;
    WorkLimit& limit = *latest;
    return !limit.isOver_ && !(limit.isOver_ = !limit.mayGoOn_());
}

WaitLimit::WaitLimit(std::function<bool()> mayWait)
    : mayWait_(std::move(mayWait)), outer_(std::exchange(latestOfWaits, this)) {}

WaitLimit::~WaitLimit() { latestOfWaits = outer_; }

bool WaitLimit::mayWait() { return !latestOfWaits || latestOfWaits->mayWait_(); }

}  // namespace Port
