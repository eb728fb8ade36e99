#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <vector>

#include "tests/board/Board.h"

namespace board {

using Bytes = std::vector<std::uint8_t>;

// The wires that a cable drives. They lead to the target while its outputs are on, or to the small chain of
// its own logic while that is selected; else to nothing, and TDO is pulled up.
class Wires {
public:
    explicit Wires(Board& target) : target_(target) {}

    bool areOutputsOn = false;
    bool selectsOwnChain = false;
    Board ownChain{{.devices = {*findDeviceType("plain")}, .records = true}};
    // The cable's logic takes a data scan of 32 bits with C0DE in its upper half for a new design, whose
    // version is the lower half. This answers the last one since it was called before.
    std::optional<std::uint16_t> takeLoadedVersion();

    // A rising TCK is a clock.
    void drive(bool tdi, bool tms, bool tck);
    bool tdi() const { return tdi_; }
    bool tms() const { return tms_; }
    // As it stands before the next clock.
    bool tdo();

    // Vectors as Board::shift has them. TDI and TMS stay as the last clock had them.
    void shift(const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t clocks);

    // A clock takes so long in a real cable. Here it takes no time, which passes on the board alone.
    void setClockPeriod(std::chrono::nanoseconds period) { target_.clockPeriod = period; }
    void wait(std::uint64_t clocks) { wait(clocks * target_.clockPeriod); }
    void wait(std::chrono::nanoseconds time) { target_.wait(time); }

private:
    Board* chain() { return selectsOwnChain ? &ownChain : areOutputsOn ? &target_ : nullptr; }

    Board& target_;
    bool tdi_ = false, tms_ = false, tck_ = false;
    // How far the own chain's clocks have been looked at.
    std::size_t seenClocks_ = 0;
    TapState seenState_ = TapState::TestLogicReset;
};

inline bool bitOf(const std::uint8_t* bits, std::uint64_t index) { return bits[index / 8] >> index % 8 & 1; }
inline void setBit(std::uint8_t* bits, std::uint64_t index) {
    bits[index / 8] |= static_cast<std::uint8_t>(1 << index % 8);
}

}  // namespace board
