#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "tests/board/Board.h"

namespace stapl {

struct Played {
    std::int64_t exitCode = 0;
    std::vector<std::string> printed;
    std::vector<std::int64_t> waitedMicroseconds;  // asked for; passes on the board only
    unsigned compressedArrays = 0;
};

// Runs the one action of a STAPL program (JESD71) on a board. It knows the statements that scan, wait, count
// and branch, with integers and single Booleans. Throws std::runtime_error at a wrong CRC and at the first
// thing that it doesn't know.
Played play(std::string_view text, board::Board& board);

}  // namespace stapl
