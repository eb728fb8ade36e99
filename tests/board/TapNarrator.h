#pragma once

#include <cstdint>
#include <string>

#include "tests/board/Journal.h"
#include "tests/board/Tap.h"

namespace board {

// Tells the moves of the test access port, a line for each stay in a state that can last.
class TapNarrator {
public:
    explicit TapNarrator(Say say) : say_(std::move(say)) {}

    // Clocks spent in one state, and the first 64 bits of the two data wires meanwhile.
    void spent(TapState state, std::uint64_t clocks, std::uint64_t tdi, std::uint64_t tdo);
    // An exchange ended. A shift may go on in the next one.
    void pause();

private:
    void finishLine();

    Say say_;
    TapState state_ = TapState::TestLogicReset;
    std::string path_;
    std::uint64_t clocks_ = 0;
    std::uint64_t tdi_ = 0;  // the first 64 bits of the stay
    std::uint64_t tdo_ = 0;
};

}  // namespace board
