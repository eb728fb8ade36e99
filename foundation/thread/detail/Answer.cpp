#include "foundation/thread/detail/Answer.h"

#include <cerrno>

namespace Port::Thread::detail {

Port::Thread::Error answer(int code) {
    switch (code) {
        case 0:
            return Port::Thread::Success;
        case EBUSY:
            return Port::Thread::Busy;
        case ETIMEDOUT:
            return Port::Thread::TimedOut;
        case EDEADLK:
            return Port::Thread::Deadlock;
        case EPERM:
            return Port::Thread::NotHeld;
        case EAGAIN:
        case ENOMEM:
            return Port::Thread::NoResources;
        default:
            return Port::Thread::Invalid;
    }
}

timespec fromNow(clockid_t clock, unsigned milliseconds) {
    timespec time{};
    clock_gettime(clock, &time);
    time.tv_sec += milliseconds / 1000;
    time.tv_nsec += milliseconds % 1000 * 1'000'000;
    if (time.tv_nsec >= 1'000'000'000) {
        ++time.tv_sec;
        time.tv_nsec -= 1'000'000'000;
    }
    return time;
}

}  // namespace Port::Thread::detail
