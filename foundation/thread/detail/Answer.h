#pragma once

#include <ctime>

#include "foundation/thread/Port_ThrException.h"

namespace Port::Thread::detail {

// The library's answer for what a pthread function returned.
Port::Thread::Error answer(int code);

timespec fromNow(clockid_t clock, unsigned milliseconds);

}  // namespace Port::Thread::detail
