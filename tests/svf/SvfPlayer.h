#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tests/board/Board.h"

namespace svf {

struct Played {
    std::uint64_t commands = 0;
    std::uint64_t waitedMicroseconds = 0;  // asked for by RUNTEST … SEC; passes on the board only
};

// Plays a Serial Vector Format text (revision E) into a board that stands in Test-Logic-Reset. Throws
// std::runtime_error, which names the line, at the first thing that the format doesn't allow and when TDO is
// not what the text expects. The commands for parallel pins, PIO and PIOMAP, are refused too.
Played play(std::string_view text, board::Board& board);

// By its name in capitals, which STAPL has, too.
std::optional<board::TapState> stateCalled(std::string_view word);

// The shortest way; none when the port is there already.
void go(board::Board& board, board::TapState target);

}  // namespace svf
