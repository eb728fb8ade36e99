#include "foundation/portability/Port_DUID.h"

#include <array>
#include <cstdio>

namespace Port {

StringBase<char> DUID::GetText() const {
    std::array<char, 39> text;
    const auto part = [](std::uint64_t word, int shift, std::uint64_t mask) { return static_cast<unsigned>(word >> shift & mask); };
    std::snprintf(text.data(), text.size(), "{%08X-%04X-%04X-%04X-%04X%08X}", part(high, 32, 0xFFFFFFFF),
                  part(high, 16, 0xFFFF), part(high, 0, 0xFFFF), part(low, 48, 0xFFFF), part(low, 32, 0xFFFF),
                  part(low, 0, 0xFFFFFFFF));
    return text.data();
}

}  // namespace Port
