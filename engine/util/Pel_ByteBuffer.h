#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "platform/Export.h"

namespace PelRT {

// Scan data: a run of bytes that is cheap to shorten, to extend at both ends and to shift by bits.
//
// Bit n is bit n mod 8 of byte n div 8, so the buffer holds a number least significant byte first,
// and bit 0 is the first one shifted in a scan.
//
// Spare room below and above the live bytes (padLow, padHigh) makes insertions at the ends free until
// it is used up. Pointers and references into the buffer last until the next operation that changes it.
// One thread at a time, also for reading: a pending bit shift is carried out by the next access.
class DORVEL_API Pel_ByteBuffer {
public:
    Pel_ByteBuffer() = default;
    // Makes a buffer of `size` zero bytes, with this many spare bytes below and above them.
    Pel_ByteBuffer(std::size_t size, std::size_t padLow, std::size_t padHigh);
    // Makes a copy of `size` bytes.
    Pel_ByteBuffer(const void* source, std::size_t size, std::size_t padLow, std::size_t padHigh);
    // Makes a copy in which the bits of each byte have the opposite order.
    static Pel_ByteBuffer withBitOrderSwapped(std::span<const std::uint8_t> source, std::size_t padLow,
                                              std::size_t padHigh);
    Pel_ByteBuffer(Pel_ByteBuffer&& other) noexcept;
    Pel_ByteBuffer& operator=(Pel_ByteBuffer&& other) noexcept;

    // Starts again with `size` zero bytes.
    void init(std::size_t size, std::size_t padLow, std::size_t padHigh);
    std::size_t getSize() const { return size_; }
    void clear();

    char* ptr() { return reinterpret_cast<char*>(uPtr()); }
    unsigned char* uPtr();
    // The byte at this index, which isn't checked.
    char& operator[](std::int32_t index) { return ptr()[index]; }

    // Drops the n lowest bits. The size falls by whole bytes only; zeros take the place of the rest
    // at the high end. Constant time.
    void shiftBitsDown(std::int32_t n);
    // Drop bytes from the low or the high end, at most all.
    void moveStartPositionForward(std::int32_t n);
    void removeBytesAtEnd(std::size_t n);
    // Inserts zero bytes before byte `position`, or at the end when that is beyond it. The answer is always
    // 0.
    std::int32_t insertBytes(std::size_t position, std::size_t count);

    void swapBitOrderWithinEachByte();
    // Reverses the order of the bytes `position` to `position` + `count` - 1.
    void swapByteOrder(std::size_t position, std::size_t count);

    // Write and read the number in the bits `position` to `position` + `count` - 1. A field that reaches
    // beyond the live bytes throws std::logic_error and changes nothing. Of a field that is longer than the
    // value only the low bits are read, and its higher bits are written as 0.
    void setBits(std::size_t position, std::size_t count, std::uint32_t value);
    void setBitsLL(std::size_t position, std::size_t count, std::uint64_t value);
    std::uint32_t getBits(std::size_t position, std::size_t count);
    std::uint64_t getBitsLL(std::size_t position, std::size_t count);

    // The bytes from `first` on as upper-case hexadecimal text, most significant digit first, terminated.
    // The pointer form needs room for 2 * (size - first) + 1 characters; the buffers have 2 * size + 1.
    void bin2HexString(std::size_t first, char* out);
    void bin2HexString(std::size_t first, Pel_ByteBuffer& out);
    Pel_ByteBuffer bin2HexString(std::size_t first);
    // The hexadecimal text, cut to the digits of the lowest `bitCount` bits.
    Pel_ByteBuffer bin2HexString(std::size_t first, std::size_t bitCount);
    // Cuts a hexadecimal text in this buffer to the digits of its lowest `bitCount` bits; a shorter one stays
    // as it is.
    void setHexStringBitCount(std::size_t bitCount);

    // The number that the characters `low` to `high` of this buffer spell in hexadecimal, most
    // significant digit first. The pointer form needs room for half as many bytes, rounded up.
    void hex2Bin(std::size_t low, std::size_t high, unsigned char* out);
    void hex2Bin(std::size_t low, std::size_t high, Pel_ByteBuffer& out);
    Pel_ByteBuffer hex2Bin(std::size_t low, std::size_t high);

    // The bits of a hexadecimal text in the order in which they are written: bit 0 is the most significant
    // bit of the first digit. A null text counts as empty. The buffer gets 10 spare bytes on both sides.
    static Pel_ByteBuffer hex2BinReverse(const char* text);
    static void hex2BinReverse(const char* text, Pel_ByteBuffer& out);

private:
    unsigned char* live() { return storage_.get() + padLow_; }
    void applyShift();
    void dropLow(std::size_t n);
    void grow(std::size_t low, std::size_t high);
    bool holds(std::size_t position, std::size_t count) const;
    std::size_t endOfText(std::size_t high) const { return high < size_ ? high + 1 : size_; }

    std::unique_ptr<unsigned char[]> storage_;  // padLow_ + size_ + padHigh_ bytes
    std::size_t size_ = 0;
    std::size_t padLow_ = 0;
    std::size_t padHigh_ = 0;
    unsigned pendingShift_ = 0;  // bits 0 to 7 by which the live bytes still have to move down
};

}  // namespace PelRT
