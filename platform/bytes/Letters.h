#pragma once

#include <algorithm>
#include <string_view>

// What the system takes for letters and digits: those of ASCII, whatever the locale.
namespace platform {

template <class Char>
constexpr Char upper(Char c) {
    return c >= 'a' && c <= 'z' ? static_cast<Char>(c - ('a' - 'A')) : c;
}
template <class Char>
constexpr Char lower(Char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<Char>(c + ('a' - 'A')) : c;
}
template <class Char>
constexpr bool isDigit(Char c) {
    return c >= '0' && c <= '9';
}

constexpr bool equalWithoutCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, lower<char>, lower<char>);
}

}  // namespace platform
