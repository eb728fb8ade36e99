/*
 * Shifts a register of up to 32 bits by up to 64 clocks in one step instead of bit by bit.
 */
#include "tests/board/DataRegister.h"

namespace board {

std::uint64_t ShortRegister::shift(std::uint64_t in, unsigned clocks) {
    // With length 4, value 0101 and 11 coming in for 2 clocks, `joined` is 110101: 01 leaves and
    // 1101 stays. From `length_` clocks on, only incoming bits remain, and they are taken from
    // `in` because `joined` may have lost its top ones.
    const std::uint64_t joined = value_ | in << length_;
    value_ = static_cast<std::uint32_t>(clocks < length_ ? joined >> clocks : in >> (clocks - length_));
    value_ &= static_cast<std::uint32_t>(lowBits(length_));
    return joined & lowBits(clocks);
}

}  // namespace board
