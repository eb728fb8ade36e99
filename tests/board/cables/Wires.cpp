#include "tests/board/cables/Wires.h"

#include <algorithm>

namespace board {

void Wires::drive(bool tdi, bool tms, bool tck) {
    if (tck && !tck_ && chain()) chain()->shift(tms, tdi, 1);
    tdi_ = tdi;
    tms_ = tms;
    tck_ = tck;
}

std::optional<std::uint16_t> Wires::takeLoadedVersion() {
    constexpr std::uint32_t kMark = 0xC0DE;
    const Recording& clocks = ownChain.recording();
    std::optional<std::uint16_t> version;
    std::uint32_t word = 0, bits = 0;
    for (; seenClocks_ < clocks.tms.size(); ++seenClocks_) {
        if (seenState_ == TapState::CaptureDr) bits = 0;
        if (seenState_ == TapState::ShiftDr) {
            word = word >> 1 | std::uint32_t{clocks.tdi[seenClocks_] == '1'} << 31;
            ++bits;
        }
        seenState_ = next(seenState_, clocks.tms[seenClocks_] == '1');
        if (seenState_ == TapState::UpdateDr && bits == 32 && word >> 16 == kMark) version = word;
    }
    return version;
}

bool Wires::tdo() { return !chain() || chain()->tdo(); }

void Wires::shift(const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t clocks) {
    if (clocks == 0) return;
    drive(bitOf(tdi, clocks - 1), bitOf(tms, clocks - 1), false);
    if (chain()) return chain()->shift(tms, tdi, tdo, clocks);
    std::fill_n(tdo, (clocks + 7) / 8, 0xFF);
}

}  // namespace board
