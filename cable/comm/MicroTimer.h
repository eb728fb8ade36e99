#pragma once

#include <cstdint>

#include "foundation/thread/WorkLimit.h"
#include "platform/Export.h"

namespace DorCommNS {

// Waits on the host. False when the work is no longer wanted before the time is over.
class DORVEL_API MicroTimer {
public:
    // Waits up to a second without giving up the processor: a few microseconds are less than the system can
    // sleep.
    static bool wait(std::uint32_t microseconds);
    // Gives the processor up for a time that is rounded down to whole milliseconds.
    static bool sleep(std::uint32_t microseconds, bool (*mayGoOn)() = Port::WorkLimit::mayGoOn);
};

}  // namespace DorCommNS
