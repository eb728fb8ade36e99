/*
 * Reverses, copies and compares arrays of bits by whole bytes, with a mask for the last one. A
 * count of 0 or less touches no memory, and such arrays compare as equal.
 */
#include "cable/support/bits/Bits.h"

#include <algorithm>
#include <cstring>

namespace DorCommNS {

void reverseBytes(std::uint8_t* data, int count) {
    if (count > 0) platform::reverseBitsOfBytes(data, data, static_cast<std::size_t>(count));
}

void copyBits(std::uint8_t* to, const std::uint8_t* from, int bits) {
    if (bits <= 0) return;
    // The areas may overlap. The mask must come after the move, as it changes the target.
    std::memmove(to, from, static_cast<std::size_t>(byteCount(bits)));
    to[byteCount(bits) - 1] &= lastByteMask(bits);
}

bool compareBits(const std::uint8_t* a, const std::uint8_t* b, int bits) {
    if (bits <= 0) return true;
    const int last = byteCount(bits) - 1;
    // For 13 bits one byte is compared whole and the second under the mask 0x1F.
    return std::equal(a, a + last, b) && ((a[last] ^ b[last]) & lastByteMask(bits)) == 0;
}

}  // namespace DorCommNS
