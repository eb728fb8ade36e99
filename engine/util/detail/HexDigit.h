#pragma once

#include <cstdint>

namespace PelRT {

// Value of a hexadecimal digit in either case; any other character counts as its distance from '0'.
constexpr std::uint32_t hexDigitValue(char digit) {
    if (digit >= 'A' && digit <= 'F') return static_cast<std::uint32_t>(digit - 'A' + 10);
    if (digit >= 'a' && digit <= 'f') return static_cast<std::uint32_t>(digit - 'a' + 10);
    return static_cast<unsigned char>(digit) - std::uint32_t{'0'};
}

}  // namespace PelRT
