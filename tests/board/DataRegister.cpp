#include "tests/board/DataRegister.h"

#include <algorithm>

namespace board {

std::uint64_t ShortRegister::shift(std::uint64_t in, unsigned clocks) {
    std::uint64_t out = 0;
    for (unsigned done = 0; done < clocks;) {
        const unsigned step = std::min(clocks - done, 32u);
        const std::uint64_t joined = value_ | (in >> done & lowBits(step)) << length_;
        out |= (joined & lowBits(step)) << done;
        value_ = static_cast<std::uint32_t>(joined >> step);
        done += step;
    }
    return out;
}

}  // namespace board
