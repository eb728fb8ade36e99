#include "foundation/thread/WorkLimit.h"

#include <utility>

namespace Port {
namespace {

thread_local constinit WorkLimit* latest = nullptr;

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

}  // namespace Port
