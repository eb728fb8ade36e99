#pragma once

#include <algorithm>
#include <compare>
#include <string_view>
#include <type_traits>

#include "foundation/portability/text/Port_String.h"
#include "foundation/portstd/Letters.h"

namespace Port::detail {

inline bool ignoresCase(StringCompare type) {
    return type == StringCompare::IgnoreCase || type == StringCompare::NaturalIgnoreCase;
}

template <class T>
std::strong_ordering compareCharacters(T a, T b, bool ignoreCase) {
    using Unsigned = std::make_unsigned_t<T>;
    if (ignoreCase) a = upper(a), b = upper(b);
    return static_cast<Unsigned>(a) <=> static_cast<Unsigned>(b);
}

template <class T>
std::strong_ordering comparePlainly(std::basic_string_view<T> a, std::basic_string_view<T> b,
                                    bool ignoreCase) {
    if (!ignoreCase) return a <=> b;
    return std::lexicographical_compare_three_way(a.begin(), a.end(), b.begin(), b.end(),
                                                  [](T x, T y) { return compareCharacters(x, y, true); });
}

// Takes the digits off the front of a text; answers them without leading zeros.
template <class T>
std::basic_string_view<T> takeNumber(std::basic_string_view<T>& text) {
    const auto digits = text.substr(0, std::find_if_not(text.begin(), text.end(), isDigit<T>) - text.begin());
    text.remove_prefix(digits.size());
    return digits.substr(std::min(digits.find_first_not_of(T('0')), digits.size()));
}

template <class T>
std::strong_ordering compareNaturally(std::basic_string_view<T> a, std::basic_string_view<T> b,
                                      bool ignoreCase) {
    auto restA = a, restB = b;
    while (!restA.empty() && !restB.empty()) {
        auto order = std::strong_ordering::equal;
        if (isDigit(restA.front()) && isDigit(restB.front())) {
            const auto numberA = takeNumber(restA), numberB = takeNumber(restB);
            order = numberA.size() <=> numberB.size();
            if (order == 0) order = comparePlainly(numberA, numberB, false);
        } else {
            order = compareCharacters(restA.front(), restB.front(), ignoreCase);
            restA.remove_prefix(1);
            restB.remove_prefix(1);
        }
        if (order != 0) return order;
    }
    if (const auto order = restA.size() <=> restB.size(); order != 0) return order;
    // At most leading zeros differ now; without this "7" and "07" would count as equal.
    const auto order = a.size() <=> b.size();
    return order != 0 ? order : comparePlainly(a, b, ignoreCase);
}

template <class T>
std::strong_ordering compareTexts(std::basic_string_view<T> a, std::basic_string_view<T> b,
                                  StringCompare type) {
    const bool natural = type == StringCompare::Natural || type == StringCompare::NaturalIgnoreCase;
    return natural ? compareNaturally(a, b, ignoresCase(type)) : comparePlainly(a, b, ignoresCase(type));
}

// The first occurrence at or after `start`, or npos.
template <class T>
std::size_t findText(std::basic_string_view<T> text, std::basic_string_view<T> part, std::size_t start,
                     StringCompare type) {
    if (!ignoresCase(type) || start > text.size()) return text.find(part, start);
    const auto found = std::search(text.begin() + start, text.end(), part.begin(), part.end(),
                                   [](T a, T b) { return upper(a) == upper(b); });
    return found == text.end() && !part.empty() ? text.npos : found - text.begin();
}

}  // namespace Port::detail
