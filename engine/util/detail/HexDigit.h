#pragma once

#include <cstdint>

#include "platform/bytes/HexDigits.h"

namespace PelRT {

// Value of a hexadecimal digit in either case; any other character counts as its distance from '0'.
constexpr std::uint32_t hexDigitValue(char digit) {
    if (const std::uint8_t value = platform::valueOfHexDigit(digit); value != platform::kNoHexDigit)
        return value;
    return static_cast<unsigned char>(digit) - std::uint32_t{'0'};
}

}  // namespace PelRT
