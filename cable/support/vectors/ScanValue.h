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
    // Missing bytes count as 0, bits beyond `count` are dropped.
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
    // With a mask of the same size.
    ScanValue& operator&=(const ScanValue& mask);
    ScanValue slice(std::uint64_t first, std::uint64_t count) const;

private:
    void clearSpareBits();

    std::uint64_t count_ = 0;
    GrowingBytes bytes_;
};

// Two small hexadecimal digits a byte, the last byte first: a value as vector files write it.
DORVEL_API void appendHexDigits(std::string& text, std::span<const std::uint8_t> bytes);

}  // namespace DorCommNS
