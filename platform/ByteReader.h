#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

namespace platform {

// Walks through bytes from outside. A read beyond the end gives zero (or nothing), and from then on
// the reader stays failed: read all fields, then ask complete() or failed() once.
// Numbers are little-endian unless the name says otherwise.
class ByteReader {
public:
    explicit ByteReader(std::span<const std::uint8_t> bytes) : bytes_(bytes) {}
    ByteReader(const void* data, std::size_t size) : bytes_(static_cast<const std::uint8_t*>(data), size) {}

    bool failed() const { return failed_; }
    // Whether everything was read and nothing was missing.
    bool complete() const { return !failed_ && position_ == bytes_.size(); }
    std::uint64_t position() const { return position_; }
    std::uint64_t remaining() const { return failed_ ? 0 : bytes_.size() - position_; }

    std::uint8_t u8() { return number<std::uint8_t>(); }
    std::uint16_t u16() { return number<std::uint16_t>(); }
    std::uint32_t u32() { return number<std::uint32_t>(); }
    std::uint64_t u64() { return number<std::uint64_t>(); }
    std::int32_t i32() { return static_cast<std::int32_t>(u32()); }
    double f64() { return std::bit_cast<double>(u64()); }
    std::uint16_t u16BigEndian() { return reversed(u16()); }
    std::uint32_t u32BigEndian() { return reversed(u32()); }

    // The next `count` bytes, or nothing when fewer remain. They aren't copied: the answer is valid as long
    // as the bytes that the reader was given.
    std::span<const std::uint8_t> bytes(std::uint64_t count) {
        if (count > remaining()) {
            failed_ = true;
            return {};
        }
        const auto taken = bytes_.subspan(position_, count);
        position_ += count;
        return taken;
    }
    std::string_view text(std::uint64_t count) {
        const auto taken = bytes(count);
        return {reinterpret_cast<const char*>(taken.data()), taken.size()};
    }
    void skip(std::uint64_t count) { bytes(count); }

private:
    template <class Number>
    Number number() {
        Number value = 0;
        if (const auto taken = bytes(sizeof value); !taken.empty())
            std::memcpy(&value, taken.data(), sizeof value);
        return value;
    }
    template <class Number>
    static Number reversed(Number value) {
        Number result = 0;
        for (std::size_t i = 0; i < sizeof value; ++i) {
            result = static_cast<Number>(result << 8 | (value >> (8 * i) & 0xFF));
        }
        return result;
    }

    std::span<const std::uint8_t> bytes_;
    std::uint64_t position_ = 0;
    bool failed_ = false;
};

}  // namespace platform
