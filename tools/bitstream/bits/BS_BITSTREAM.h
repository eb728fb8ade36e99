#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/Export.h"

// A growing vector of bits: a configuration, the content of a PROM, a message or its digest. Bit 0 is the
// most significant one of byte 0. What the bits leave of the last byte is ones.
class DORVEL_API BS_BITSTREAM {
public:
    std::int64_t getnumbits() const { return numbits_; }
    // The number of bytes that the bits take; a last one that isn't full counts.
    std::int64_t getnumbytes() const { return (numbits_ + 7) / 8; }
    // The bytes of the stream, valid until it changes. They are fewer than getnumbytes() only after
    // setnumbits() has recorded a length without `resize`.
    std::span<const std::uint8_t> bytes() const;
    std::span<std::uint8_t> bytes();

    // Makes the stream longer or shorter. Bits that it gains are ones, or what they were before it was
    // shortened. Without `resize` no memory is taken or given back, so that a reader can record a length that
    // it doesn't trust.
    void setnumbits(std::int64_t count, bool resize);
    // Takes the memory for so many more bytes at once, before they are appended one by one.
    void reserve(std::uint64_t moreBytes);

    // Each of these appends to the stream. A stream may be appended to itself.
    void addbit(int value) { addvalue(value != 0, 1); }
    void addbyte(std::uint8_t value) { addvalue(value, 8); }
    // Appends the lowest `width` bits of the value, at most 64, the most significant one first.
    void addvalue(std::uint64_t value, int width);
    // Appends the same bit `count` times.
    void addbits(int value, std::int64_t count);
    // Appends the same bit until the length is a multiple of `bits`.
    void padto(std::int64_t bits, int value) {
        if (bits > 0) addbits(value, (bits - numbits_ % bits) % bits);
    }
    void addbytes(std::span<const std::uint8_t> bytes);
    // Appends the first `count` bytes of a buffer.
    void addbuffer(std::int64_t count, const std::uint8_t* bytes);
    void addstream(const BS_BITSTREAM* other);
    void copy(const BS_BITSTREAM* other) { *this = *other; }

    // An index outside the stream ends the process.
    std::uint8_t getbit(std::int64_t index) const;
    void putbit(std::int64_t index, int value);

private:
    // Makes the storage as long as the stream.
    void settle();

    std::int64_t numbits_ = 0;
    std::vector<std::uint8_t> buffer_;
};
