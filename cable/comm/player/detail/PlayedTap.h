#pragma once

#include <cstdint>
#include <optional>

#include "cable/support/TamborNS.h"
#include "cable/support/vectors/ScanValue.h"

namespace DorCommNS {

class Communications;

// Ends the playing of a file.
struct PlayFailure {
    const char* reason;
};

// The test access port as a player drives it: moves clock by clock, scans through the cable's own. What the
// cable or the state machine refuses is thrown as a PlayFailure.
class PlayedTap {
public:
    using State = TamborNS::TAP_STATE;

    explicit PlayedTap(Communications& cable) : cable_(cable) {}

    State state() const { return state_; }

    // A reset takes nothing for granted. From a Pause state to itself is once through Update and Capture.
    void moveTo(State target);
    // Goes on with the scan that is under way in `shiftState`, or begins one. It ends in Exit1 if it
    // `leaves`. The answer is TDO if it `captures`, else empty.
    ScanValue shift(State shiftState, const ScanValue& tdi, bool leaves, bool captures);
    // Clocks for so long where it stands.
    void wait(std::uint32_t microseconds);
    // Sends what the cable still holds back.
    void finish();

private:
    void clock(bool tms, int count = 1);
    std::uint64_t clocksOf(std::uint32_t microseconds);
    static void require(bool succeeded);

    Communications& cable_;
    State state_ = TamborNS::STATE_TEST_LOGIC_RESET;
    std::optional<int> hertz_;
};

}  // namespace DorCommNS
