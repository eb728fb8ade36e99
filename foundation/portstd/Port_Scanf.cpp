#include "foundation/portstd/Port_Scanf.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <cstdlib>
#include <string>

#include "foundation/portstd/FormatSpec.h"
#include "foundation/portstd/Port_WideText.h"
#include "foundation/portstd/detail/PlainNumbers.h"

namespace Port {
namespace {

template <class Char>
bool isBlank(Char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

template <class Char>
bool isInNumbers(Char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '+' ||
           c == '-' || c == '.';
}

int baseOf(char letter) {
    switch (letter) {
        case 'o':
            return 8;
        case 'x':
        case 'X':
        case 'p':
            return 16;
        case 'i':
            return 0;  // as the number's prefix says
        default:
            return 10;
    }
}

template <class Char>
class Scan {
public:
    Scan(const Char* text, ScanPlaces places)
        : begin_(text ? text : &kNothing), next_(begin_), places_(places) {}

    int run(const Char* format) {
        FormatScanner<Char> scanner(format);
        bool goesOn = true;
        while (goesOn) {
            const bool conversion = scanner.next();
            goesOn = match(scanner.text()) && conversion && convert(scanner);
        }
        return stored_ == 0 && endedEarly_ ? -1 : stored_;
    }

private:
    using View = std::basic_string_view<Char>;

    // Asked before a character is needed.
    bool hasMore() {
        endedEarly_ = *next_ == 0;
        return !endedEarly_;
    }

    void skipBlanks() {
        while (isBlank(*next_)) ++next_;
    }

    bool match(View text) {
        for (const Char c : text) {
            if (isBlank(c)) {
                skipBlanks();
            } else if (hasMore() && *next_ == c) {
                ++next_;
            } else {
                return false;
            }
        }
        return true;
    }

    bool convert(FormatScanner<Char>& scanner) {
        const FormatSpec& spec = scanner.spec();
        const int width = spec.width > 0 ? spec.width : INT_MAX;
        if (spec.letter == 'n') return storeInteger(spec, next_ - begin_);
        if (spec.letter == 'c' || spec.letter == 'C') {
            return hasMore() && storeText(spec, take(std::max(spec.width, 1), [](Char) { return true; }));
        }
        if (spec.letter == '[') {
            typename FormatScanner<Char>::Set set;
            return scanner.takeSet(set) && hasMore() &&
                   storeText(spec, take(width, [&set](Char c) { return set.holds(c); }));
        }
        skipBlanks();
        if (!hasMore()) return false;
        switch (spec.takes) {
            case FormatArgument::Text:
            case FormatArgument::WideText:
                return storeText(spec, take(width, [](Char c) { return !isBlank(c); }));
            case FormatArgument::Integer:
            case FormatArgument::Pointer:
                return readInteger(spec, width);
            case FormatArgument::Real:
                return readReal(spec, width);
            default:
                return spec.letter == '%' && match(scanner.written().substr(0, 1));
        }
    }

    // The characters from here on that belong to the value, at most `width`.
    template <class Belongs>
    View take(int width, Belongs belongs) {
        const Char* begin = next_;
        while (*next_ && next_ - begin < width && belongs(*next_)) ++next_;
        return {begin, next_};
    }

    // What may be a number, for the C library; leave() gives back what it didn't use.
    std::string takeNumber(int width) {
        const View run = take(width, isInNumbers<Char>);
        return {run.begin(), run.end()};
    }
    bool leave(const std::string& number, const char* end) {
        next_ -= number.data() + number.size() - end;
        return end != number.data();
    }

    bool readInteger(const FormatSpec& spec, int width) {
        const std::string number = takeNumber(width);
        char* end = nullptr;
        const std::int64_t value =
            spec.isSigned()
                ? std::strtoll(number.c_str(), &end, baseOf(spec.letter))
                : static_cast<std::int64_t>(std::strtoull(number.c_str(), &end, baseOf(spec.letter)));
        return leave(number, end) && storeInteger(spec, value);
    }

    bool readReal(const FormatSpec& spec, int width) {
        const detail::PlainNumbers plain;
        const std::string number = takeNumber(width);
        char* end = nullptr;
        const long double value =
            spec.bits == 128 ? std::strtold(number.c_str(), &end) : std::strtod(number.c_str(), &end);
        if (!leave(number, end)) return false;
        switch (spec.bits) {
            case 128:
                return store(spec, value);
            case 64:
                return store(spec, static_cast<double>(value));
            default:
                return store(spec, static_cast<float>(value));
        }
    }

    bool storeInteger(const FormatSpec& spec, std::int64_t value) {
        if (spec.letter == 'p') return store(spec, reinterpret_cast<void*>(value));
        switch (spec.bits) {
            case 8:
                return store(spec, static_cast<std::int8_t>(value));
            case 16:
                return store(spec, static_cast<std::int16_t>(value));
            case 64:
                return store(spec, value);
            default:
                return store(spec, static_cast<std::int32_t>(value));
        }
    }

    // The place for the next value, null when there is none for this type.
    template <class Value>
    Value* takePlace() {
        if (places_.empty()) return nullptr;
        const ScanPlace place = places_.front();
        places_ = places_.subspan(1);
        return place.takes<Value>();
    }

    template <class Value>
    bool store(const FormatSpec& spec, Value value) {
        if (spec.star) return true;
        Value* const place = takePlace<Value>();
        if (!place) return false;
        *place = value;
        if (spec.letter != 'n') ++stored_;
        return true;
    }

    bool storeText(const FormatSpec& spec, View text) {
        if (text.empty()) return false;
        if (spec.star) return true;
        const bool ends = spec.letter != 'c' && spec.letter != 'C';
        if constexpr (std::is_same_v<Char, char>) {
            return spec.wide ? write<wchar_t>(toWide(text), ends) : write<char>(text, ends);
        } else {
            return spec.wide ? write<wchar_t>(text, ends) : write<char>(toUtf8(text), ends);
        }
    }

    template <class Target>
    bool write(std::basic_string_view<Target> text, bool ends) {
        Target* const place = takePlace<Target>();
        if (!place) return false;
        Target* const end = std::copy(text.begin(), text.end(), place);
        if (ends) *end = 0;
        ++stored_;
        return true;
    }

    static constexpr Char kNothing = 0;
    const Char* begin_;
    const Char* next_;
    ScanPlaces places_;
    int stored_ = 0;
    bool endedEarly_ = false;
};

}  // namespace

int vsscanf(const char* text, const char* format, ScanPlaces places) {
    return Scan<char>(text, places).run(format);
}

int vswscanf(const wchar_t* text, const wchar_t* format, ScanPlaces places) {
    return Scan<wchar_t>(text, places).run(format);
}

}  // namespace Port
