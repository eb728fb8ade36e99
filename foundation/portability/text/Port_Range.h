#pragma once

#include <cstdint>

// Characters `start` to `end` of a text, both included. A range whose end lies below its start is
// empty; the clear range, which a walk over tokens begins with, is {1, 0}.
struct Port_Range {
    std::uint32_t start = 1;
    std::uint32_t end = 0;

    constexpr bool IsEmpty() const { return end < start; }
    // The number of characters. Only the range from 0 to 4294967295 has one more than this can say.
    constexpr std::uint32_t GetLength() const {
        if (IsEmpty()) return 0;
        const std::uint32_t toLast = end - start;
        return toLast == UINT32_MAX ? toLast : toLast + 1;
    }

    friend constexpr bool operator==(const Port_Range&, const Port_Range&) = default;
};
