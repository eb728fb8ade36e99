#pragma once

#include <cstdint>

#include "platform/Export.h"
#include "platform/bytes/BitOrder.h"

// Arrays of bits: bit i is bit i % 8 of byte i / 8, and bit 0 is shifted first.
namespace DorCommNS {

// The bytes of an array with so many bits; 0 for a negative count.
constexpr int byteCount(int bits) { return bits > 0 ? (bits - 1) / 8 + 1 : 0; }

// The mask for the last byte of an array of so many bits: set where the byte has bits of the array.
constexpr std::uint8_t lastByteMask(int bits) { return bits % 8 == 0 ? 0xFF : (1 << bits % 8) - 1; }

constexpr bool bitAt(const std::uint8_t* data, std::uint64_t index) {
    return data[index / 8] >> index % 8 & 1;
}

// Bit 0 becomes bit 7, bit 1 bit 6, and so on.
constexpr std::uint8_t reverseByte(std::uint8_t byte) { return platform::reversedByte(byte); }
DORVEL_API void reverseBytes(std::uint8_t* data, int count);

// The spare bits of the last byte become 0.
DORVEL_API void copyBits(std::uint8_t* to, const std::uint8_t* from, int bits);
// The spare bits of the last byte don't count.
DORVEL_API bool compareBits(const std::uint8_t* a, const std::uint8_t* b, int bits);

}  // namespace DorCommNS
