#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/portability/text/UT_STR.h"

// The words of command lines and of their templates.
namespace Port {

constexpr bool beginsWithSign(std::string_view word) {
    return word.starts_with('-') || word.starts_with('+');
}

// Up to ten digits, perhaps with a sign.
constexpr bool isNumber(std::string_view word) {
    if (beginsWithSign(word)) word.remove_prefix(1);
    return !word.empty() && word.size() <= 10 && std::ranges::all_of(word, UT_STR::IsDigit);
}

// The nearest possible value when the number is too large.
inline std::int32_t numberOf(std::string_view word) { return UT_STR::AToINT32(std::string(word).c_str()); }

constexpr bool looksLikeSwitch(std::string_view word) { return beginsWithSign(word) && !isNumber(word); }

// All words in one line; those with white space stand between double quotes.
std::string commandLineOf(int argc, const char* const* argv);

}  // namespace Port
