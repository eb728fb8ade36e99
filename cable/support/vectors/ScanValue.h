#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "cable/support/vectors/GrowingBytes.h"
#include "platform/Export.h"

namespace DorCommNS {

// The bits of a scan, a mask or an expected answer. Bit i is shifted as the i-th and is bit i % 8 of byte
// i / 8; the last byte's other bits are 0.
class DORVEL_API ScanValue {
public:
    ScanValue() = default;
    ScanValue(std::uint64_t count, bool level) { extendTo(count, level); }
    // The first `count` bits of these bytes. Missing bytes count as 0.
    ScanValue(GrowingBytes bytes, std::uint64_t count);

    std::uint64_t size() const { return count_; }
    bool empty() const { return count_ == 0; }
    std::span<const std::uint8_t> bytes() const { return bytes_; }
    bool isAllZero() const;
    bool operator==(const ScanValue&) const = default;

    void append(const std::uint8_t* bits, std::uint64_t count);
    void append(const ScanValue& other) { append(other.bytes_.begin(), other.count_); }
    // Appends bits of one level until there are `count`.
    void extendTo(std::uint64_t count, bool level);
    // Clears the bits that are 0 in a mask of the same size.
    ScanValue& operator&=(const ScanValue& mask);
    ScanValue slice(std::uint64_t first, std::uint64_t count) const;

private:
    void clearSpareBits();

    std::uint64_t count_ = 0;
    GrowingBytes bytes_;
};

// Appends a value as vector files write it: two small hexadecimal digits for each byte, the last byte first.
DORVEL_API void appendHexDigits(std::string& text, std::span<const std::uint8_t> bytes);

}  // namespace DorCommNS
