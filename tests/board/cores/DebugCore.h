#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

namespace board {

// In the order in which they are shifted.
using Bits = std::vector<bool>;

inline void append(Bits& bits, std::uint64_t value, unsigned count) {
    for (unsigned i = 0; i < count; ++i) bits.push_back(value >> i & 1);
}
inline Bits bitsOfBytes(std::initializer_list<std::uint8_t> bytes) {
    Bits bits;
    for (const std::uint8_t byte : bytes) append(bits, byte, 8);
    return bits;
}
// Bits beyond the end are zero.
inline std::uint32_t number(const Bits& bits, std::size_t offset, unsigned count) {
    std::uint32_t value = 0;
    for (unsigned i = 0; i < count && offset + i < bits.size(); ++i)
        value |= std::uint32_t{bits[offset + i]} << i;
    return value;
}

// A debug core behind the hub. Every command brings data and takes an answer in the same scan.
class DebugCore {
public:
    static constexpr unsigned kStatusCommand = 0;

    virtual ~DebugCore() = default;

    // What the core gives out meanwhile; zeros follow.
    virtual Bits answer(unsigned command) = 0;
    // The scan ended. The data may have zeros behind them that the host did not mean.
    virtual void take(unsigned command, const Bits& data) = 0;
};

}  // namespace board
