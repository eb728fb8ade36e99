#pragma once

#include "cable/support/bits/LRBitVec.h"

namespace DorCommNS {

// An LRBitVec whose bits are counted from the right: index 0 is the last stored bit. The functions that it
// inherits and doesn't declare anew keep to the order of the storage, where the first bit has the index 0.
class DORVEL_API RLBitVec : public LRBitVec {
public:
    using LRBitVec::LRBitVec;
    RLBitVec() = default;
    RLBitVec(const LRBitVec& other) : LRBitVec(other) {}

    BitOperations operator[](Size index) override { return stored(place(index)); }
    BitOperations operator()(Size index) override { return stored(place(index)); }
    void setBit(Size index) { LRBitVec::setBit(place(index)); }
    void clearBit(Size index) { LRBitVec::clearBit(place(index)); }
    bool testBit(Size index) const { return LRBitVec::testBit(place(index)); }

    // The other's bits get the higher indexes.
    RLBitVec operator+(const RLBitVec& other) const;
    RLBitVec& operator+=(const RLBitVec& other) { return *this = *this + other; }
    using LRBitVec::operator+=;

    // << moves the bits towards index 0, >> away from it. Zeros follow.
    RLBitVec& operator<<(Size count) { return rightShift(count), *this; }
    RLBitVec& operator>>(Size count) { return leftShift(count), *this; }
    RLBitVec& operator=(bool value) { return LRBitVec::operator=(value), *this; }

    // These write into the storage from `position` on; what would lie behind its end is dropped.
    // Writes the low `count` bits of a number.
    void updateBitField(std::uint32_t value, int position, int count, bool msbFirst);
    // Writes a bit for each character, set for a '1'.
    void updateBitField(const char* bits, int position);
    // Writes whole bytes, each with its highest bit first unless `reverse` is set.
    void updateBitField(const char* bytes, int position, int bitCount, bool reverse);
    // Writes the other's bits in the order of its storage. `flag` has no effect.
    void updateBitField(const RLBitVec* source, int position, bool flag);

private:
    Size place(Size index) const { return length() - 1 - index; }
    void put(int position, Size offset, bool value);
};

}  // namespace DorCommNS
