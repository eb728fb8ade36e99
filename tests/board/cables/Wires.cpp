#include "tests/board/cables/Wires.h"

#include <algorithm>

namespace board {

void Wires::drive(bool tdi, bool tms, bool tck) {
    if (tck && !tck_ && chain()) chain()->shift(tms, tdi, 1);
    tdi_ = tdi;
    tms_ = tms;
    tck_ = tck;
}

bool Wires::tdo() { return !chain() || chain()->tdo(); }

void Wires::shift(const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t clocks) {
    if (clocks == 0) return;
    drive(bitOf(tdi, clocks - 1), bitOf(tms, clocks - 1), false);
    if (chain()) return chain()->shift(tms, tdi, tdo, clocks);
    std::fill_n(tdo, (clocks + 7) / 8, 0xFF);
}

}  // namespace board
