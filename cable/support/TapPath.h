#pragma once

#include <cstdint>

#include "platform/Export.h"

namespace DorCommNS {

// Clocks that move a TAP controller.
struct TapMove {
    std::uint8_t clocks;  // 1 to 8
    std::uint8_t tms;     // the first clock in bit 0

    bool tmsOf(int clock) const { return tms >> clock & 1; }
    bool lastTms() const { return tmsOf(clocks - 1); }
};

// The shortest way between two states, and never none: from a state to itself it is one clock where the state
// can be held, else the shortest loop. Both must be below TamborNS::kTapStateCount.
DORVEL_API TapMove tapPath(int from, int to);

}  // namespace DorCommNS
