#include "engine/jtag/WorkLimit.h"

#include <utility>

namespace PelRT {
namespace {

thread_local const WorkLimit* latest = nullptr;

}  // namespace

WorkLimit::WorkLimit(std::function<bool()> mayGoOn)
    : mayGoOn_(std::move(mayGoOn)), outer_(std::exchange(latest, this)) {}

WorkLimit::~WorkLimit() { latest = outer_; }

bool WorkLimit::mayGoOn() { return !latest || latest->mayGoOn_(); }

}  // namespace PelRT
