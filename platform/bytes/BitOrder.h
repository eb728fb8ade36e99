#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace platform {

// Reverses the bits within each of the eight bytes; the bytes stay where they are.
constexpr std::uint64_t reverseBitsOfBytes(std::uint64_t word) {
    word = (word >> 1 & 0x5555555555555555) | (word & 0x5555555555555555) << 1;
    word = (word >> 2 & 0x3333333333333333) | (word & 0x3333333333333333) << 2;
    return (word >> 4 & 0x0F0F0F0F0F0F0F0F) | (word & 0x0F0F0F0F0F0F0F0F) << 4;
}

constexpr std::uint8_t reversedByte(std::uint8_t byte) {
    return static_cast<std::uint8_t>(reverseBitsOfBytes(byte));
}

// The same for `size` bytes. `to` is `from` or doesn't overlap it.
inline void reverseBitsOfBytes(const std::uint8_t* from, std::uint8_t* to, std::size_t size) {
    std::size_t i = 0;
    for (std::uint64_t word; i + sizeof word <= size; i += sizeof word) {
        std::memcpy(&word, from + i, sizeof word);
        word = reverseBitsOfBytes(word);
        std::memcpy(to + i, &word, sizeof word);
    }
    for (; i < size; ++i) to[i] = reversedByte(from[i]);
}

}  // namespace platform
