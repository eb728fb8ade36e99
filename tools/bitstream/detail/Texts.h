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

// What the digit ten is written as.
enum HexCase : char { kCapitals = 'A', kSmallLetters = 'a' };

template <HexCase kTen>
constexpr char hexDigit(std::uint8_t value) {
    return static_cast<char>(value + (value < 10 ? '0' : kTen - 10));
}

// The two digits of every byte.
template <HexCase kTen>
inline constexpr auto kHexPairs = [] {
    std::array<std::array<char, 2>, 256> pairs{};
    for (int byte = 0; byte < std::ssize(pairs); ++byte)
        pairs[byte] = {hexDigit<kTen>(byte >> 4), hexDigit<kTen>(byte & 0xF)};
    return pairs;
}();

inline void appendHex(std::string& text, std::uint8_t byte) {
    text.append(kHexPairs<kCapitals>[byte].data(), 2);
}

// These answer the place behind the digits.
template <HexCase kTen = kCapitals>
char* putHex(char* out, std::uint8_t byte) {
    std::memcpy(out, kHexPairs<kTen>[byte].data(), 2);
    return out + 2;
}
template <HexCase kTen = kCapitals>
char* putHex(char* out, std::span<const std::uint8_t> bytes) {
    // Without a table the compiler converts a block of a fixed size all at once.
    for (std::uint8_t block[16]; bytes.size() >= sizeof block; bytes = bytes.subspan(sizeof block)) {
        std::memcpy(block, bytes.data(), sizeof block);
        for (const std::uint8_t byte : block) {
            *out++ = hexDigit<kTen>(byte >> 4);
            *out++ = hexDigit<kTen>(byte & 0xF);
        }
    }
#pragma GCC unroll 4
    for (const std::uint8_t byte : bytes) out = putHex<kTen>(out, byte);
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
