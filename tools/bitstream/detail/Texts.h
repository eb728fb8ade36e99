#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>

#include "platform/bytes/HexDigits.h"
#include "platform/bytes/Letters.h"

namespace bitimage {

using platform::equalWithoutCase;

inline bool beginsWithoutCase(std::string_view text, std::string_view start) {
    return equalWithoutCase(text.substr(0, start.size()), start);
}
std::string inCapitals(std::string_view text);

constexpr std::string_view kBlanks = " \t\r\n\v\f";
// Without blanks at either end.
std::string_view trimmed(std::string_view text);

// A moment, in seconds since 1970, in the local calendar and a format of strftime.
std::string localTime(const char* format, std::int64_t seconds);
// "Thu Jan  1 00:00:00 1970\n", in every language; empty for a moment that the calendar doesn't have.
std::string dateTextOf(std::int64_t seconds);

// The two digits of every byte.
using HexPairs = std::array<std::array<char, 2>, 256>;

constexpr HexPairs pairsOf(std::string_view digits) {
    HexPairs pairs{};
    for (std::size_t byte = 0; byte < pairs.size(); ++byte)
        pairs[byte] = {digits[byte / 16], digits[byte % 16]};
    return pairs;
}
inline constexpr HexPairs kCapitalHex = pairsOf(platform::kUpperHexDigits);
inline constexpr HexPairs kSmallHex = pairsOf(platform::kLowerHexDigits);

// These answer the place behind the digits.
inline char* putHex(char* out, std::uint8_t byte, const HexPairs& pairs = kCapitalHex) {
    std::memcpy(out, pairs[byte].data(), 2);
    return out + 2;
}
inline char* putHex(char* out, std::span<const std::uint8_t> bytes, const HexPairs& pairs = kCapitalHex) {
#pragma GCC unroll 4
    for (const std::uint8_t byte : bytes) out = putHex(out, byte, pairs);
    return out;
}

// A byte for each pair of digits. False when one of their characters is no digit.
inline bool decodeHex(std::string_view digits, std::uint8_t* out) {
    std::uint8_t seen = 0;
#pragma GCC unroll 4
    for (std::size_t i = 0; i + 1 < digits.size(); i += 2) {
        const std::uint8_t high = platform::valueOfHexDigit(digits[i]);
        const std::uint8_t low = platform::valueOfHexDigit(digits[i + 1]);
        seen |= high | low;
        *out++ = static_cast<std::uint8_t>(high << 4 | low);
    }
    return seen != platform::kNoHexDigit;
}

}  // namespace bitimage
