#pragma once

#include <cstdint>
#include <vector>

#include "platform/Export.h"

namespace DorCommNS {

// One bit of a vector, for as long as the vector doesn't grow.
class BitOperations {
public:
    BitOperations(std::uint8_t* bytes, std::uint64_t index)
        : byte_(bytes + index / 8), mask_(static_cast<std::uint8_t>(1 << index % 8)) {}
    BitOperations(const BitOperations&) = default;

    operator bool() const { return *byte_ & mask_; }
    bool operator=(bool value) {
        *byte_ = static_cast<std::uint8_t>(value ? *byte_ | mask_ : *byte_ & ~mask_);
        return value;
    }
    // Takes the other bit's value, not its place.
    bool operator=(const BitOperations& other) { return *this = static_cast<bool>(other); }
    void operator&=(bool value) { *this = *this && value; }
    void operator|=(bool value) { *this = *this || value; }
    void operator^=(bool value) { *this = static_cast<bool>(*this) != value; }

private:
    std::uint8_t* byte_;
    std::uint8_t mask_;
};

// Bits that are counted from the left: index i is stored as bit i % 8 of byte i / 8. Indexes aren't checked.
class DORVEL_API LRBitVec {
public:
    using Size = std::uint64_t;
    // What the searches answer when they find nothing.
    static constexpr Size kNotFound = 0xFFFFFFFF;

    LRBitVec() : capacity_(8), bytes_(1) {}
    explicit LRBitVec(Size length, bool value = false);
    LRBitVec(const std::uint8_t* bytes, Size length);
    LRBitVec(const LRBitVec&) = default;
    LRBitVec& operator=(const LRBitVec&) = default;
    virtual ~LRBitVec() = default;

    Size firstFalse() const { return first(false); }
    Size firstTrue() const { return first(true); }

    Size length() const { return length_; }
    // The buffer stays as it is, and must be large enough.
    void setNumberBits(Size length) { length_ = length; }
    void resize(Size length);
    // Also gives all bits this value.
    void setSize(Size length, bool value);
    Size getNumberBytes() const { return (length_ + 7) / 8; }

    // The size of the buffer: in bits, in whole bytes, and in bytes with the last one that is only begun.
    Size getCapacity() const { return capacity_; }
    Size nfull() const { return capacity_ / 8; }
    Size nbytes() const { return bytes_.size(); }
    // Bits that have no room any more are cut off.
    void setCapacity(Size capacity);
    std::uint8_t* data() { return bytes_.data(); }
    const std::uint8_t* data() const { return bytes_.data(); }

    virtual BitOperations operator[](Size index) { return stored(index); }
    virtual BitOperations operator()(Size index) { return stored(index); }
    void setBit(Size index) { stored(index) = true; }
    void clearBit(Size index) { stored(index) = false; }
    bool testBit(Size index) const { return bytes_[index / 8] >> index % 8 & 1; }

    // These append behind the last stored bit.
    bool addBit(bool value);
    void concatenate(const LRBitVec& other);
    // Four bits for each hexadecimal digit, the highest first; other characters count for nothing.
    void addHex(const char* text);
    LRBitVec& operator+=(bool value) { return addBit(value), *this; }
    LRBitVec& operator+=(const LRBitVec& other) { return concatenate(other), *this; }
    LRBitVec& operator+=(const char* text) { return addHex(text), *this; }

    // These move the bits towards the end and towards the start of the storage; zeros follow.
    bool rightShift(Size count);
    bool leftShift(Size count);
    LRBitVec& operator>>(Size count) { return rightShift(count), *this; }
    LRBitVec& operator<<(Size count) { return leftShift(count), *this; }

    // Sets all bits of the buffer.
    LRBitVec& operator=(bool value);
    bool isEqual(const LRBitVec& other) const;
    bool operator==(const LRBitVec& other) const { return isEqual(other); }
    // Bits that the other doesn't have count as 0.
    LRBitVec& operator&=(const LRBitVec& other);
    LRBitVec& operator^=(const LRBitVec& other);
    LRBitVec& operator|=(const LRBitVec& other);

    // Shows the bits in status messages, so many to a line. With `toDebug` it shows nothing.
    void printData(bool toDebug, int perLine) const;

protected:
    BitOperations stored(Size index) { return {bytes_.data(), index}; }

private:
    Size first(bool value) const;
    template <class Operation>
    LRBitVec& combine(const LRBitVec& other, Operation operation);
    // A byte without the bits that lie behind the end.
    std::uint8_t usedBits(Size byte) const;

    Size capacity_;
    Size length_ = 0;
    std::vector<std::uint8_t> bytes_;
};

// Inverts the vector itself.
DORVEL_API void operator!(LRBitVec& vector);

}  // namespace DorCommNS
