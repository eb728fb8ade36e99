/*
 * Reads environment variables as text, as a decimal number or as a hexadecimal word, and keeps an
 * unset variable apart from one that holds 0.
 */
#include "cable/support/Settings.h"

#include <charconv>
#include <cstdlib>

#include "foundation/portability/text/UT_STR.h"

namespace DorCommNS {

const char* setting(const char* name) { return std::getenv(name); }

std::optional<std::int32_t> numberSetting(const char* name) {
    const char* const value = setting(name);
    return value ? std::optional(UT_STR::AToI(value)) : std::nullopt;
}

std::optional<std::uint16_t> wordSetting(const char* name) {
    constexpr std::size_t kDigits = 4;
    // Four digits at most fit 16 bits, so the conversion can't overflow. It stops at the first
    // other character: "12G4" gives 0x12, while a text without a leading digit gives nothing.
    const std::string_view digits = std::string_view(orEmpty(setting(name))).substr(0, kDigits);
    std::uint16_t word = 0;
    const bool isNumber = std::from_chars(digits.begin(), digits.end(), word, 16).ec == std::errc();
    return isNumber ? std::optional(word) : std::nullopt;
}

}  // namespace DorCommNS
