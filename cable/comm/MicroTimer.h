#pragma once

#include <cstdint>

#include "platform/Export.h"

namespace DorCommNS {

// Waits on the host.
class DORVEL_API MicroTimer {
public:
    // Waits up to a second without giving up the processor: a few microseconds are less than the system can
    // sleep.
    static void wait(std::uint32_t microseconds);
    // Gives the processor up for a time that is rounded down to whole milliseconds.
    static void sleep(std::uint32_t microseconds);
};

}  // namespace DorCommNS
