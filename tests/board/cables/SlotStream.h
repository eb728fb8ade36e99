#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "tests/board/Journal.h"
#include "tests/board/cables/Wires.h"

namespace board {

// Plays the stream of a USB cable: two bytes for four slots, with TDI and TMS in the first and the marks for
// a clock and for a capture in the second.
class SlotStream {
public:
    struct Outcome {
        Bytes captured;  // the first bit lowest
        std::uint32_t capturedBits = 0;
        std::uint64_t waited = 0;  // slots without a clock
    };
    Outcome play(Wires& wires, std::span<const std::uint8_t> stream, std::uint32_t slots,
                 const Say& complain);

private:
    // Bits, appended up to 64 at a time.
    struct Vector {
        void clear(std::uint32_t most) { words.assign(most / 64 + 2, 0); }
        void put(std::uint32_t index, std::uint64_t bits);
        std::uint8_t* bytes() { return reinterpret_cast<std::uint8_t*>(words.data()); }

        std::vector<std::uint64_t> words;
    };

    Vector tms_, tdi_, tdo_;
};

}  // namespace board
