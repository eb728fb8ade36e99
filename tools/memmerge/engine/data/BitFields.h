#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <span>

// Fields of 1 to kWidestField bits at any bit of a buffer. What lies behind the buffer reads as zeros and
// isn't written.
namespace memmerge {

inline constexpr unsigned kWidestField = 56;

enum class BitOrder {
    HighFirst,  // bit 0 of the buffer is the top bit of its first byte, and a field begins with its top bit
    LowFirst,
};

namespace bitFields {

static_assert(std::endian::native == std::endian::little);

// Eight bytes as a number in which the field lies in one piece, and how far that is shifted.
template <BitOrder kOrder>
std::uint64_t inOrder(std::uint64_t word) {
    return kOrder == BitOrder::HighFirst ? __builtin_bswap64(word) : word;
}
template <BitOrder kOrder>
unsigned shiftOf(std::uint64_t bit, unsigned count) {
    return kOrder == BitOrder::HighFirst ? 64 - bit % 8 - count : bit % 8;
}

inline std::uint64_t load(std::span<const std::uint8_t> bytes, std::uint64_t index) {
    std::uint64_t word = 0;
    if (index + sizeof word <= bytes.size()) {
        std::memcpy(&word, &bytes[index], sizeof word);
    } else if (index < bytes.size()) {
        std::memcpy(&word, &bytes[index], bytes.size() - index);
    }
    return word;
}

inline void store(std::span<std::uint8_t> bytes, std::uint64_t index, std::uint64_t word) {
    if (index + sizeof word <= bytes.size()) {
        std::memcpy(&bytes[index], &word, sizeof word);
    } else if (index < bytes.size()) {
        std::memcpy(&bytes[index], &word, bytes.size() - index);
    }
}

inline std::uint64_t ones(unsigned count) { return (std::uint64_t{1} << count) - 1; }

}  // namespace bitFields

template <BitOrder kOrder>
std::uint64_t readBits(std::span<const std::uint8_t> bytes, std::uint64_t bit, unsigned count) {
    using namespace bitFields;
    return inOrder<kOrder>(load(bytes, bit / 8)) >> shiftOf<kOrder>(bit, count) & ones(count);
}

template <BitOrder kOrder>
void writeBits(std::span<std::uint8_t> bytes, std::uint64_t bit, unsigned count, std::uint64_t value) {
    using namespace bitFields;
    const unsigned shift = shiftOf<kOrder>(bit, count);
    const std::uint64_t kept = inOrder<kOrder>(load(bytes, bit / 8)) & ~(ones(count) << shift);
    store(bytes, bit / 8, inOrder<kOrder>(kept | value << shift));
}

}  // namespace memmerge
