/*
 * Tcl's callbacks run the stored actions through guarded(), which keeps an exception in one shared
 * variable until Tcl has returned to handleOneEvent(), where it is thrown again.
 */
#include "remote/server/EventLoop.h"

#include <tcl.h>

#include <exception>
#include <utility>

namespace events {
namespace {

std::exception_ptr failure;

}  // namespace

void handleOneEvent() {
    Tcl_DoOneEvent(TCL_ALL_EVENTS);
    if (failure) std::rethrow_exception(std::exchange(failure, nullptr));
}

void guarded(const std::function<void()>& action) {
    try {
        action();
    } catch (...) {
        failure = std::current_exception();
    }
}

Watch::Watch(int descriptor, Direction direction, std::function<void()> action)
    : descriptor_(descriptor), action_(std::move(action)) {
    // The action is copied first, since it may destroy the Watch, and action_ with it, while it
    // still runs.
    const auto call = [](void* self, int) { guarded(std::function(static_cast<Watch*>(self)->action_)); };
    Tcl_CreateFileHandler(descriptor, direction == Direction::In ? TCL_READABLE : TCL_WRITABLE, call, this);
}

Watch::~Watch() { Tcl_DeleteFileHandler(descriptor_); }

Timer::Timer(std::chrono::milliseconds delay, std::function<void()> action) : action_(std::move(action)) {
    const auto call = [](void* self) {
        Timer& timer = *static_cast<Timer*>(self);
        // Cleared before the action, which may destroy the Timer: the destructor then doesn't pass
        // on the token of a timer that has fired.
        timer.token_ = nullptr;
        guarded(std::function(std::move(timer.action_)));
    };
    token_ = Tcl_CreateTimerHandler(static_cast<int>(delay.count()), call, this);
}

Timer::~Timer() { Tcl_DeleteTimerHandler(static_cast<Tcl_TimerToken>(token_)); }

}  // namespace events
