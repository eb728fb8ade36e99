#pragma once

#include <cstdint>

namespace platform {

// Copies bits between buffers that don't overlap; the other bits of the first and last byte written stay.
// Bit i of a buffer is bit i % 8 of byte i / 8.
void copyBits(std::uint8_t* to, std::uint64_t toBit, const std::uint8_t* from, std::uint64_t fromBit,
              std::uint64_t count);

constexpr std::uint64_t bytesOfBits(std::uint64_t bits) { return (bits + 7) / 8; }

}  // namespace platform
