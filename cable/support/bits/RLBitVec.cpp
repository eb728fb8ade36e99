/*
 * Writes numbers, texts and bytes into a bit vector at storage positions, where each
 * updateBitField() comes down to put(), which drops bits beyond the capacity.
 */
#include "cable/support/bits/RLBitVec.h"

#include <algorithm>

#include "cable/support/bits/Bits.h"

namespace DorCommNS {

// This vector's bits are stored last, which leaves them the low indexes.
RLBitVec RLBitVec::operator+(const RLBitVec& other) const {
    RLBitVec sum = other;
    sum.concatenate(*this);
    return sum;
}

void RLBitVec::put(int position, Size offset, bool value) {
    const Size index = static_cast<Size>(position) + offset;
    if (index < getCapacity()) stored(index) = value;
}

// A 32-bit value can't be shifted by more than 31, hence the limit. For the value 6 and a count of
// 3, msbFirst stores 1, 1, 0, otherwise 0, 1, 1.
void RLBitVec::updateBitField(std::uint32_t value, int position, int count, bool msbFirst) {
    count = std::min(count, 32);
    for (int i = 0; i < count; ++i) put(position, i, value >> (msbFirst ? count - 1 - i : i) & 1);
}

void RLBitVec::updateBitField(const char* bits, int position) {
    for (Size i = 0; bits[i]; ++i) put(position, i, bits[i] == '1');
}

void RLBitVec::updateBitField(const char* bytes, int position, int bitCount, bool reverse) {
    for (int i = 0; i < byteCount(bitCount); ++i) {
        updateBitField(static_cast<std::uint8_t>(bytes[i]), position + 8 * i, 8, !reverse);
    }
}

void RLBitVec::updateBitField(const RLBitVec* source, int position, bool) {
    const LRBitVec bits = *source;  // it may be this one
    for (Size i = 0; i < bits.length(); ++i) put(position, i, bits.testBit(i));
}

}  // namespace DorCommNS
