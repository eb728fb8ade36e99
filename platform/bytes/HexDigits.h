#pragma once

#include <array>
#include <cstdint>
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

}  // namespace platform
