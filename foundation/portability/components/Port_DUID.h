#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace Port {

// The 128-bit id of a component class or interface. Ids order by the high word, then the low one.
struct DUID {
    std::uint64_t high = 0;
    std::uint64_t low = 0;

    constexpr DUID() = default;
    constexpr DUID(std::uint64_t highWord, std::uint64_t lowWord) : high(highWord), low(lowWord) {}

    // Reads the text form, "{C569A982-87C5-4D45-8A2C-17B796723BDC}", in capital or small letters.
    // Other texts give some id too, whose GetText() differs from them.
    constexpr explicit DUID(std::string_view text) {
        for (const char c : text) {
            const int digit = hexDigit(c);
            if (digit < 0) continue;
            high = high << 4 | low >> 60;
            low = low << 4 | static_cast<unsigned>(digit);
        }
        if (!std::is_constant_evaluated()) checkIfStrict(text);
    }
    // With `strict` set, a text that isn't the text form of an id throws std::invalid_argument from now on,
    // in all threads.
    DORVEL_API static void setStrict(bool strict);

    DORVEL_API StringBase<char> GetText() const;

    friend constexpr auto operator<=>(const DUID&, const DUID&) = default;

private:
    DORVEL_API void checkIfStrict(std::string_view text) const;
    static constexpr int hexDigit(char c) {
        if (c >= '0' && c <= '9') return c - '0';
        if (c >= 'A' && c <= 'F') return c - 'A' + 10;
        if (c >= 'a' && c <= 'f') return c - 'a' + 10;
        return -1;
    }
};

}  // namespace Port

template <>
struct std::hash<Port::DUID> {
    std::size_t operator()(const Port::DUID& id) const noexcept {
        return id.high * 0x9E3779B97F4A7C15 ^ id.low;
    }
};
