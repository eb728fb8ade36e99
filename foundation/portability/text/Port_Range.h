#pragma once

#include <algorithm>
#include <cstdint>

// Characters `start` to `end` of a text, both included. A range whose end lies below its start is
// empty; the clear range, which a walk over tokens begins with, is {1, 0}.
struct Port_Range {
    std::uint32_t start = 1;
    std::uint32_t end = 0;

    constexpr bool IsEmpty() const { return end < start; }
    // Of a range that holds every number, the largest one.
    constexpr std::uint32_t GetLength() const {
        return IsEmpty() ? 0 : std::max(end - start, end - start + 1);
    }

    friend constexpr bool operator==(const Port_Range&, const Port_Range&) = default;
};
