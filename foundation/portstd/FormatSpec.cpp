#include "foundation/portstd/FormatSpec.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace Port {

FormatArgument::Kind FormatSpec::takes() const {
    switch (letter) {
        case 'd': case 'i': case 'I': case 'u': case 'U': case 'o': case 'x': case 'X': case 'c': case 'C':
            return FormatArgument::Integer;
        case 'e': case 'E': case 'f': case 'F': case 'g': case 'G': case 'a': case 'A': return FormatArgument::Real;
        case 's': return isWide() ? FormatArgument::WideText : FormatArgument::Text;
        case 'S': case 'z': return FormatArgument::WideText;
        case 'p': return FormatArgument::Pointer;
        default: return FormatArgument::Missing;
    }
}

int FormatSpec::bits() const {
    switch (length) {
        case 'H': return 8;
        case 'h': return 16;
        case 'l': return letter == 'I' || letter == 'U' ? 64 : 32;
        case 'q': return 64;
        default: return 32;
    }
}

namespace {

// A decimal number of the format; one that fits no int is left standing, which makes the conversion
// unknown.
template <class Char>
int readNumber(const Char*& next) {
    std::int64_t number = 0;
    const Char* digit = next;
    for (; *digit >= '0' && *digit <= '9'; ++digit) {
        number = number * 10 + (*digit - '0');
        if (number > INT_MAX) return -1;
    }
    next = digit;
    return static_cast<int>(number);
}

template <class Char>
void readFlags(const Char*& next, FormatSpec& spec) {
    for (;; ++next) {
        switch (*next) {
            case '-': spec.left = true; break;
            case '+': spec.plus = true; break;
            case ' ': spec.blank = true; break;
            case '#': spec.alternate = true; break;
            case '0': spec.zero = true; break;
            default: return;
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
        spec.precision = readNumber(next);
    }
}

template <class Char>
char readLength(const Char*& next) {
    switch (*next) {
        case 'h': case 'l': {
            const char length = static_cast<char>(*next++);
            if (*next != static_cast<Char>(length)) return length;
            ++next;
            return length == 'h' ? 'H' : 'q';
        }
        case 'j': case 't': case 'q': ++next; return 'q';
        case 'L': ++next; return 'L';
        default: return 0;
    }
}

template <class Char>
bool isLetter(Char c) {
    constexpr std::string_view kLetters = "diIuUoxXeEfFgGaAcCsSzpn%[";
    return c > 0 && c < 128 && kLetters.find(static_cast<char>(c)) != std::string_view::npos;
}

}  // namespace

template <class Char>
bool FormatScanner<Char>::next() {
    const Char* begin = next_;
    while (*next_ && *next_ != '%') ++next_;
    text_ = {begin, next_};
    if (!*next_) return false;

    const Char* percent = next_++;
    spec_ = {};
    readFlags(next_, spec_);
    readSizes(next_, spec_);
    spec_.length = readLength(next_);
    if (isLetter(*next_)) spec_.letter = static_cast<char>(*next_);
    if (*next_) ++next_;
    if (spec_.letter == '[') readSet();
    written_ = {percent, next_};
    return true;
}

// A ']' that comes first belongs to the set.
template <class Char>
void FormatScanner<Char>::readSet() {
    setExcludes_ = *next_ == '^';
    if (setExcludes_) ++next_;
    const Char* begin = next_;
    if (*next_ == ']') ++next_;
    while (*next_ && *next_ != ']') ++next_;
    set_ = {begin, next_};
    if (*next_) {
        ++next_;
    } else {
        spec_.letter = 0;
    }
}

template class FormatScanner<char>;
template class FormatScanner<wchar_t>;

FormatArguments::FormatArguments(va_list list) : hasList_(true) { va_copy(list_, list); }

FormatArguments::~FormatArguments() {
    if (hasList_) va_end(list_);
}

FormatArgument FormatArguments::takeValue(FormatArgument::Kind kind) {
    const FormatArgument value = values_.empty() ? FormatArgument() : values_.front();
    if (!values_.empty()) values_ = values_.subspan(1);
    if (kind == FormatArgument::Pointer && value.kind() == FormatArgument::Text) {
        return static_cast<const void*>(value.text());
    }
    if (kind == FormatArgument::Pointer && value.kind() == FormatArgument::WideText) {
        return static_cast<const void*>(value.wideText());
    }
    return value.kind() == kind ? value : FormatArgument();
}

FormatArgument FormatArguments::take(const FormatSpec& spec) {
    const FormatArgument::Kind kind = spec.takes();
    if (spec.letter == 0) textsAreSafe_ = false;
    if (kind == FormatArgument::Missing) return {};
    if (!hasList_) return takeValue(kind);
    switch (kind) {
        case FormatArgument::Integer:
            return spec.bits() == 64 ? FormatArgument(va_arg(list_, std::int64_t)) : FormatArgument(va_arg(list_, int));
        case FormatArgument::Real:
            return spec.length == 'L' ? static_cast<double>(va_arg(list_, long double)) : va_arg(list_, double);
        case FormatArgument::Pointer: return va_arg(list_, const void*);
        default: break;
    }
    const void* text = va_arg(list_, const void*);
    if (!textsAreSafe_) return {};
    if (kind == FormatArgument::Text) return static_cast<const char*>(text);
    return static_cast<const wchar_t*>(text);
}

void FormatArguments::takeStars(FormatSpec& spec) {
    const auto number = [this] {
        const FormatArgument value = hasList_ ? FormatArgument(va_arg(list_, int)) : takeValue(FormatArgument::Integer);
        return static_cast<int>(value.integer());
    };
    if (spec.star) {
        const int width = number();
        spec.left = spec.left || width < 0;
        spec.width = width == INT_MIN ? INT_MAX : std::abs(width);
        spec.star = false;
    }
    if (spec.starPrecision) {
        spec.precision = std::max(number(), -1);
        spec.starPrecision = false;
    }
}

}  // namespace Port
