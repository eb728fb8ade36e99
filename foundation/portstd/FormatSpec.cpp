/*
 * Splits format strings into literal texts and conversions, and hands out the arguments that the
 * conversions print. FormatScanner::next reads flags, sizes, length and letter, in that order,
 * into a fresh FormatSpec; a letter of 0 marks a conversion that can't be used. A printing caller
 * passes a copy of that spec to FormatArguments::take, which fills in the '*' values and draws the
 * argument from a va_list copy or from a span of typed values. Arguments can't be revisited, so
 * conversions must be taken in the order of the format.
 */
#include "foundation/portstd/FormatSpec.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>

namespace Port {

namespace {

struct Letters {
    std::string_view letters;
    FormatArgument::Kind takes;
};
constexpr Letters kLetters[] = {
    {"diIuUoxXcC", FormatArgument::Integer},
    {"eEfFgGaA", FormatArgument::Real},
    {"s", FormatArgument::Text},
    {"Sz", FormatArgument::WideText},
    {"p", FormatArgument::Pointer},
    {"n%[", FormatArgument::Missing},
};

constexpr auto kKinds = [] {
    std::array<std::int8_t, 128> kinds{};
    kinds.fill(-1);
    for (const Letters& row : kLetters) {
        for (const char letter : row.letters) kinds[letter] = row.takes;
    }
    return kinds;
}();

// A decimal number of the format; one that fits no int is left standing, which makes the conversion
// unknown.
template <class Char>
int readNumber(const Char*& next) {
    std::int64_t number = 0;
    const Char* digit = next;
    for (; *digit >= '0' && *digit <= '9'; ++digit) {
        number = number * 10 + (*digit - '0');
        // The 64-bit sum can pass INT_MAX without overflowing. On -1 `next` still points at the
        // first digit, which readLetter then takes for an unknown letter: "%9999999999d" gives the
        // conversion "%9", and the other digits become text.
        if (number > INT_MAX) return -1;
    }
    next = digit;
    return static_cast<int>(number);
}

template <class Char>
void readFlags(const Char*& next, FormatSpec& spec) {
    for (;; ++next) {
        if (*next == '-') {
            spec.left = true;
        } else if (*next == '+') {
            spec.plus = true;
        } else if (*next == ' ') {
            spec.blank = true;
        } else if (*next == '#') {
            spec.alternate = true;
        } else if (*next == '0') {
            spec.zero = true;
        } else {
            return;
        }
    }
}

template <class Char>
void readSizes(const Char*& next, FormatSpec& spec) {
    if (*next == '*') {
        spec.star = true;
        ++next;
    }
    if (*next >= '0' && *next <= '9') spec.width = readNumber(next);
    if (*next != '.') return;
    ++next;
    if (*next == '*') {
        spec.starPrecision = true;
        ++next;
    } else {
        // A point without digits gives precision 0, because readNumber then reads nothing: "%.f"
        // means "%.0f".
        spec.precision = readNumber(next);
    }
}

enum class Length { None, hh, h, l, ll, L };

template <class Char>
Length readLength(const Char*& next) {
    const Char first = *next;
    switch (first) {
        case 'h':
        case 'l':
            if (*++next != first) return first == 'h' ? Length::h : Length::l;
            ++next;
            return first == 'h' ? Length::hh : Length::ll;
        case 'j':
        case 't':
            ++next;
            return Length::ll;
        case 'L':
            ++next;
            return Length::L;
        default:
            return Length::None;
    }
}

int bitsOf(char letter, FormatArgument::Kind kind, Length length) {
    switch (length) {
        case Length::hh:
            return 8;
        case Length::h:
            return 16;
        case Length::l:
            return kind == FormatArgument::Real || letter == 'I' || letter == 'U' ? 64 : 32;
        case Length::ll:
            return 64;
        case Length::L:
            return kind == FormatArgument::Real ? 128 : 64;
        default:
            return 32;
    }
}

template <class Char>
void readLetter(const Char*& next, Length length, FormatSpec& spec) {
    const Char letter = *next;
    // The terminating 0 isn't stepped over, so a further call of next() still finds the end.
    if (letter == 0) return;
    ++next;
    // The bound is 127, since 128 would turn negative as a signed 8-bit char. It has to be tested
    // before the table is indexed.
    if (letter < 0 || letter >= static_cast<Char>(kKinds.size() - 1) || kKinds[letter] < 0) return;
    spec.letter = static_cast<char>(letter);
    spec.takes = static_cast<FormatArgument::Kind>(kKinds[letter]);
    spec.bits = static_cast<std::uint8_t>(bitsOf(spec.letter, spec.takes, length));
    spec.wide = length == Length::l || spec.takes == FormatArgument::WideText || letter == 'C';
    if (spec.wide && spec.takes == FormatArgument::Text) spec.takes = FormatArgument::WideText;
}

}  // namespace

template <class Char>
bool FormatScanner<Char>::next() {
    const Char* begin = next_;
    while (*next_ && *next_ != '%') ++next_;
    // Set before the end is tested, so that after the answer false text() holds what follows the
    // last conversion.
    text_ = {begin, next_};
    if (!*next_) return false;

    const Char* percent = next_++;
    spec_ = {};
    readFlags(next_, spec_);
    readSizes(next_, spec_);
    const Length length = readLength(next_);
    readLetter(next_, length, spec_);
    written_ = {percent, next_};
    return true;
}

// A ']' that comes first belongs to the set.
template <class Char>
bool FormatScanner<Char>::takeSet(Set& set) {
    // Expects next_ just behind the '['. From "^]a]" it reads the characters "]a" with `excludes`
    // set, and next_ ends behind the last ']'.
    set.excludes = *next_ == '^';
    if (set.excludes) ++next_;
    const Char* begin = next_;
    if (*next_ == ']') ++next_;
    while (*next_ && *next_ != ']') ++next_;
    set.characters = {begin, next_};
    return *next_ && ++next_;
}

template class FormatScanner<char>;
template class FormatScanner<wchar_t>;

// No text needs more blanks or zeros, but a wrong number could ask for gigabytes.
constexpr int kMostPadding = 1'000'000;

FormatArguments::FormatArguments(va_list list) : hasList_(true) { va_copy(list_, list); }

FormatArguments::~FormatArguments() {
    // The va_copy needs its va_end; with a span of values list_ was never started.
    if (hasList_) va_end(list_);
}

FormatArgument FormatArguments::take(FormatSpec& spec) {
    if (spec.star) {
        // Width, precision and value are taken in the order in which they are passed. A width of
        // -8 becomes 8 and left-aligned; the lower bound comes first because std::abs of INT_MIN
        // is undefined.
        const int width = std::max(takeSize(), -kMostPadding);
        spec.left = spec.left || width < 0;
        spec.width = std::abs(width);
    }
    if (spec.starPrecision) spec.precision = takeSize();
    spec.width = std::min(spec.width, kMostPadding);
    const bool isNumber = spec.takes == FormatArgument::Integer || spec.takes == FormatArgument::Real;
    // For a text the precision is a limit and not padding, so it stays uncapped.
    if (isNumber) spec.precision = std::min(spec.precision, kMostPadding);
    if (spec.takes == FormatArgument::Missing) return {};
    if (hasList_) return takeFromList(spec);
    const FormatArgument value = takeValue(spec.takes);
    // A 64-bit value under "%d" is printed whole, while the 8 and 16 bits of "hh" and "h" were
    // asked for and stay.
    if (value.isLong() && spec.bits == 32) spec.bits = 64;
    return value;
}

int FormatArguments::takeSize() {
    // Without a fitting value the answer is 0, the default of integer_.
    return hasList_ ? va_arg(list_, int) : static_cast<int>(takeValue(FormatArgument::Integer).integer());
}

FormatArgument FormatArguments::takeFromList(const FormatSpec& spec) {
    if (spec.takes == FormatArgument::Integer) {
        return spec.bits == 64 ? FormatArgument(va_arg(list_, std::int64_t))
                               : FormatArgument(va_arg(list_, int));
    }
    if (spec.takes == FormatArgument::Real) {
        return spec.bits == 128 ? static_cast<double>(va_arg(list_, long double)) : va_arg(list_, double);
    }
    return FormatArgument(spec.takes, va_arg(list_, const void*));
}

FormatArgument FormatArguments::takeValue(FormatArgument::Kind kind) {
    if (values_.empty()) return {};
    const FormatArgument value = values_.front();
    // Used up even when the kind doesn't fit, so that a mismatch leaves later conversions their
    // own arguments.
    values_ = values_.subspan(1);
    if (value.kind() == kind) return value;
    // Relies on Pointer, Text and WideText being the last kinds of the enumeration.
    const bool pointers = kind >= FormatArgument::Pointer && value.kind() >= FormatArgument::Pointer;
    if (pointers && (kind == FormatArgument::Pointer || !value.pointer())) return {kind, value.pointer()};
    return {};
}

}  // namespace Port
