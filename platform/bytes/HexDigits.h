#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

inline constexpr std::string_view kUpperHexDigits = "0123456789ABCDEF";
inline constexpr std::string_view kLowerHexDigits = "0123456789abcdef";

inline constexpr std::uint8_t kNoHexDigit = 0xFF;

// For each byte its value as a hexadecimal digit of either case, or kNoHexDigit.
inline constexpr auto kHexDigitValues = [] {
    std::array<std::uint8_t, 256> values{};
    values.fill(kNoHexDigit);
    for (std::uint8_t value = 0; value < kUpperHexDigits.size(); ++value) {
        values[static_cast<std::uint8_t>(kUpperHexDigits[value])] = value;
        values[static_cast<std::uint8_t>(kLowerHexDigits[value])] = value;
    }
    return values;
}();

constexpr std::uint8_t valueOfHexDigit(char digit) {
    return kHexDigitValues[static_cast<std::uint8_t>(digit)];
}

// Writes the two digits of a byte, and answers where the next character goes.
constexpr char* putHexByte(char* out, std::uint8_t byte, std::string_view digits = kUpperHexDigits) {
    *out++ = digits[byte >> 4];
    *out++ = digits[byte & 0xF];
    return out;
}

inline void appendHexByte(std::string& text, std::uint8_t byte, std::string_view digits = kUpperHexDigits) {
    text += {digits[byte >> 4], digits[byte & 0xF]};
}

}  // namespace platform
