/*
 * Stores bits in a byte buffer that grows on demand. The bits behind the length may hold anything,
 * because filling and inverting work on whole bytes; comparing and combining therefore mask them,
 * and growing the buffer clears them. The methods reach bits through stored and testBit, not
 * through the virtual index operators, so a subclass that counts differently doesn't change what
 * they do.
 */
#include "cable/support/bits/LRBitVec.h"

#include <algorithm>
#include <functional>

#include "cable/support/Messages.h"
#include "platform/bytes/HexDigits.h"

namespace DorCommNS {

// The size of the buffer is computed from capacity_, which must therefore stay declared before
// bytes_. A length of 3 gives a capacity of 10 and 2 bytes.
LRBitVec::LRBitVec(Size length, bool value)
    : capacity_(length + 7), length_(length), bytes_((capacity_ + 7) / 8, value ? 0xFF : 0) {}

LRBitVec::LRBitVec(const std::uint8_t* bytes, Size length) : LRBitVec(length) {
    // Whole bytes are copied, so spare bits of the source's last byte come along.
    std::copy_n(bytes, getNumberBytes(), bytes_.begin());
}

LRBitVec::Size LRBitVec::first(bool value) const {
    for (Size i = 0; i < length_; ++i) {
        if (testBit(i) == value) return i;
    }
    return kNotFound;
}

// Answers 0 for a byte behind the end, so a shorter vector can be combined with a longer one. With
// a length of 12, byte 1 keeps its low 4 bits.
std::uint8_t LRBitVec::usedBits(Size byte) const {
    if (byte >= getNumberBytes()) return 0;
    const Size used = std::min<Size>(length_ - 8 * byte, 8);
    return static_cast<std::uint8_t>(bytes_[byte] & ((1 << used) - 1));
}

void LRBitVec::setCapacity(Size capacity) {
    if (capacity > capacity_) {
        // Must happen before the buffer grows, so that bits appended by a longer length read as 0.
        // With a length of 3 a first byte of 0xFF becomes 0x07.
        for (Size byte = length_ / 8; byte < bytes_.size(); ++byte) bytes_[byte] = usedBits(byte);
    }
    capacity_ = capacity;
    length_ = std::min(length_, capacity);
    bytes_.resize((capacity + 7) / 8);
}

void LRBitVec::resize(Size length) {
    // Reserves twice the need: 12 bits on a capacity of 10 make it 24. Within the capacity only
    // the length changes.
    if (capacity_ < length) setCapacity(2 * length);
    length_ = length;
}

void LRBitVec::setSize(Size length, bool value) {
    resize(length);
    for (Size i = 0; i < length; ++i) stored(i) = value;
}

bool LRBitVec::addBit(bool value) {
    // Doubling a capacity of 0 would leave it at 0.
    if (capacity_ == 0) setCapacity(8);
    // Grows before the write, and already when one bit is left: the eighth bit on a capacity of 8
    // makes it 16.
    if (length_ + 1 >= capacity_) setCapacity(2 * capacity_);
    stored(length_++) = value;
    return true;
}

void LRBitVec::concatenate(const LRBitVec& other) {
    constexpr Size kSpare = 64;
    const Size count = other.length_;  // the other may be this one
    // Sets the capacity exactly, so a larger one shrinks. Two times 9 bits give 82.
    setCapacity(length_ + count + kSpare);
    for (Size i = 0; i < count; ++i) addBit(other.testBit(i));
}

void LRBitVec::addHex(const char* text) {
    for (; *text; ++text) {
        const std::uint8_t digit = platform::valueOfHexDigit(*text);
        if (digit == platform::kNoHexDigit) continue;
        // The highest bit goes to the lowest index, so the digit A, appended to an empty vector,
        // is stored as 0x05. The text must not be null.
        for (int bit = 3; bit >= 0; --bit) addBit(digit >> bit & 1);
    }
}

bool LRBitVec::rightShift(Size count) {
    // Runs from the end down, so that each bit is read before it is overwritten.
    for (Size i = length_; i-- > 0;) stored(i) = i >= count && testBit(i - count);
    return true;
}

bool LRBitVec::leftShift(Size count) {
    // Runs upwards for the same reason. Comparing with the rest of the length, and not adding
    // first, keeps a huge count from wrapping around.
    for (Size i = 0; i < length_; ++i) stored(i) = count < length_ - i && testBit(i + count);
    return true;
}

LRBitVec& LRBitVec::operator=(bool value) {
    std::ranges::fill(bytes_, value ? 0xFF : 0);
    return *this;
}

bool LRBitVec::isEqual(const LRBitVec& other) const {
    if (length_ != other.length_) return false;
    for (Size byte = 0; byte < getNumberBytes(); ++byte) {
        if (usedBits(byte) != other.usedBits(byte)) return false;
    }
    return true;
}

template <class Operation>
LRBitVec& LRBitVec::combine(const LRBitVec& other, Operation operation) {
    for (Size byte = 0; byte < getNumberBytes(); ++byte) {
        // Only the other's byte is masked. Where the other has ended, AND clears the bits, while
        // OR and XOR leave them.
        bytes_[byte] = operation(bytes_[byte], other.usedBits(byte));
    }
    return *this;
}

LRBitVec& LRBitVec::operator&=(const LRBitVec& other) { return combine(other, std::bit_and<std::uint8_t>()); }
LRBitVec& LRBitVec::operator^=(const LRBitVec& other) { return combine(other, std::bit_xor<std::uint8_t>()); }
LRBitVec& LRBitVec::operator|=(const LRBitVec& other) { return combine(other, std::bit_or<std::uint8_t>()); }

void LRBitVec::printData(bool toDebug, int perLine) const {
    if (toDebug) return;
    const Port_MsgManData message = CABLE_MESSAGE;
    message.issueStatus("[\n");
    message.issueStatus("  ");
    for (Size i = 0; i < length_; ++i) {
        message.issueStatus("%c ", testBit(i) ? '1' : '0');
        // A perLine of 0 or less puts all bits on one line, and the check in front avoids a
        // division by 0.
        if (perLine > 0 && (i + 1) % static_cast<Size>(perLine) == 0) message.issueStatus("\n  ");
    }
    message.issueStatus("\n]\n");
}

void operator!(LRBitVec& vector) {
    std::uint8_t* const bytes = vector.data();
    // Spare bits of the last byte are inverted too, which the masking elsewhere allows for.
    std::transform(bytes, bytes + vector.getNumberBytes(), bytes, std::bit_not<std::uint8_t>());
}

}  // namespace DorCommNS
