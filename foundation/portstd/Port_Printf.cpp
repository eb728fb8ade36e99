/*
 * Prints a format and its typed arguments into a caller's buffer, a string or standard output, for
 * narrow and wide characters alike. The public functions set up a TextSink, let a Printer write
 * into it, and answer the text or its length. Printer takes the conversions from a FormatScanner,
 * fetches their arguments and picks a method by the argument's kind; that method formats the value
 * and appends it with its padding. Integers are laid out here, while real numbers go through
 * std::snprintf. printArguments walks the format in the same way but gives each conversion a text
 * of its own.
 */
#include "foundation/portstd/Port_Printf.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cstdio>
#include <iterator>
#include <utility>

#include "foundation/portstd/Port_WideText.h"
#include "foundation/portstd/detail/PlainNumbers.h"
#include "foundation/portstd/detail/TextSink.h"
#include "foundation/portstd/detail/Utf8.h"

namespace Port {
namespace {

template <class Char>
class Printer {
public:
    explicit Printer(detail::TextSink<Char>& sink) : sink_(sink) {}

    void print(const Char* format, FormatArguments& arguments) {
        FormatScanner<Char> scanner(format);
        while (scanner.next()) {
            sink_.append(scanner.text());
            FormatSpec spec = scanner.spec();
            // take changes `spec`, so print has to receive it by reference: it then sees the '*'
            // values and the argument's size, whichever operand is evaluated first.
            if (!print(spec, arguments.take(spec))) sink_.append(scanner.written());
        }
        sink_.append(scanner.text());
    }

    // False when the conversion is unknown or has no argument.
    bool print(const FormatSpec& spec, const FormatArgument& value) {
        switch (value.kind()) {
            case FormatArgument::Missing:
                // Missing is normal for "%%" and "%n". With another letter it means an unknown
                // conversion or an argument that is absent or of the wrong kind, and the caller
                // puts back the conversion as written.
                if (spec.letter == '%') sink_.fill('%', 1);
                return spec.letter == '%' || spec.letter == 'n';
            case FormatArgument::Integer:
                if (spec.letter == 'c' || spec.letter == 'C') {
                    printCharacter(spec, value.integer());
                } else {
                    printInteger(spec, value.integer());
                }
                return true;
            case FormatArgument::Real:
                printReal(spec, value.real());
                return true;
            case FormatArgument::Pointer:
                printPointer(spec, value.pointer());
                return true;
            case FormatArgument::Text:
                printText(spec, value.text() ? value.text() : "(null)");
                return true;
            case FormatArgument::WideText:
                printText(spec, value.wideText() ? value.wideText() : L"");
                return true;
        }
        return false;
    }

private:
    using View = std::basic_string_view<Char>;

    void printPadded(const FormatSpec& spec, View text) {
        const std::size_t width = std::max(spec.width, 0);
        const std::size_t padding = width > text.size() ? width - text.size() : 0;
        if (!spec.left) sink_.fill(' ', padding);
        sink_.append(text);
        if (spec.left) sink_.fill(' ', padding);
    }

    void appendPlain(std::string_view text) {
        if constexpr (std::is_same_v<Char, char>) {
            sink_.append(text);
        } else {
            for (const char c : text) sink_.fill(static_cast<unsigned char>(c), 1);
        }
    }

    void printInteger(const FormatSpec& spec, std::uint64_t value) {
        // Shifting the wanted bits to the top puts their sign into bit 63 and, on the way back,
        // drops what lay above them. With "%hhd" 200 becomes 200 << 56, which is negative; -200
        // cut to 8 bits is 56, so "-56" is printed.
        const int unused = 64 - spec.bits;
        const bool negative = spec.isSigned() && static_cast<std::int64_t>(value << unused) < 0;
        value = (negative ? -value : value) << unused >> unused;

        const int base = spec.letter == 'x' || spec.letter == 'X' ? 16 : spec.letter == 'o' ? 8 : 10;
        char digits[24];
        char* end = digits;
        // Zero with a precision of 0 has no digits: "%.0d" leaves just the sign flag and the
        // padding.
        if (value != 0 || spec.precision != 0)
            end = std::to_chars(digits, digits + sizeof digits, value, base).ptr;
        if (spec.letter == 'X')
            std::transform(digits, end, digits, [](char c) { return c >= 'a' ? c - 'a' + 'A' : c; });

        std::string_view prefix;
        if (spec.isSigned()) prefix = negative ? "-" : spec.plus ? "+" : spec.blank ? " " : "";
        if (spec.alternate && base == 16 && value != 0) prefix = spec.letter == 'X' ? "0X" : "0x";
        // Octal under '#' needs a leading 0: 8 gives "010". The number 0 has one already, unless a
        // precision of 0 left it without digits.
        const bool needsZero = spec.alternate && base == 8 && (end == digits || digits[0] != '0');
        printNumber(spec, prefix, {digits, end}, needsZero ? 1 : 0);
    }

    void printNumber(const FormatSpec& spec, std::string_view prefix, std::string_view digits,
                     int leastZeros) {
        const auto length = static_cast<std::int64_t>(digits.size());
        // The zeros of the precision count towards leastZeros, so "%#.4o" prints 8 as "0010" and
        // not with a fifth digit. Without a precision, -1 makes the difference negative and
        // leastZeros decides.
        std::int64_t zeros = std::max<std::int64_t>(spec.precision - length, leastZeros);
        std::int64_t blanks = std::max<std::int64_t>(spec.width - zeros - length - std::ssize(prefix), 0);
        // The zero flag turns the blanks into zeros behind the sign: "%05d" prints -42 as "-0042".
        // A '-' flag or a precision switches it off.
        if (spec.zero && !spec.left && spec.precision < 0) zeros += std::exchange(blanks, 0);
        if (!spec.left) sink_.fill(' ', blanks);
        appendPlain(prefix);
        sink_.fill('0', zeros);
        appendPlain(digits);
        if (spec.left) sink_.fill(' ', blanks);
    }

    void printReal(const FormatSpec& spec, double value) {
        // Rebuilds the conversion for the C library. The longest form, "%-+ #0*.*f", has 10
        // characters and the terminating 0.
        char conversion[12] = "%";
        char* next = conversion + 1;
        if (spec.left) *next++ = '-';
        if (spec.plus) *next++ = '+';
        if (spec.blank) *next++ = ' ';
        if (spec.alternate) *next++ = '#';
        if (spec.zero) *next++ = '0';
        for (const char c : {'*', '.', '*', spec.letter}) *next++ = c;
        *next = 0;

        const detail::PlainNumbers plain;
        const int width = std::max(spec.width, 0);
        char buffer[400];
        // A negative precision passed through '*' counts as not given, so -1 leaves the C
        // library's default.
        const int length = std::snprintf(buffer, sizeof buffer, conversion, width, spec.precision, value);
        if (length < static_cast<int>(sizeof buffer)) {
            appendPlain({buffer, static_cast<std::size_t>(std::max(length, 0))});
        } else {
            // The first call told the full length, so the second one fits: 1e308 under "%.200f"
            // takes 510 characters. The terminating 0 lands on the string's own.
            std::string text(length, 0);
            std::snprintf(text.data(), text.size() + 1, conversion, width, spec.precision, value);
            appendPlain(text);
        }
    }

    // Takes the spec by value, because it turns it into a 64-bit "%#x" that keeps the width and
    // the flags.
    void printPointer(FormatSpec spec, const void* value) {
        if (!value) return printText(spec, "(nil)");
        spec.letter = 'x';
        spec.bits = 64;
        spec.alternate = true;
        printInteger(spec, reinterpret_cast<std::uintptr_t>(value));
    }

    void printCharacter(const FormatSpec& spec, std::uint64_t value) {
        const auto byte = static_cast<unsigned char>(value);
        if constexpr (std::is_same_v<Char, char>) {
            char encoded[4] = {static_cast<char>(byte)};
            const int length = spec.wide ? detail::putCharacter(static_cast<wchar_t>(value), encoded) : 1;
            printPadded(spec, {encoded, static_cast<std::size_t>(length)});
        } else {
            const wchar_t character = spec.wide ? static_cast<wchar_t>(value) : static_cast<wchar_t>(byte);
            printPadded(spec, {&character, 1});
        }
    }

    // A precision counts the characters of the printed text, so bytes in an 8-bit one, where it never cuts
    // a character in two.
    template <class Source>
    void printText(const FormatSpec& spec, const Source* text) {
        const std::size_t limit = spec.precision < 0 ? SIZE_MAX : static_cast<std::size_t>(spec.precision);
        if constexpr (std::is_same_v<Source, Char>) {
            printPadded(spec, {text, lengthUpTo(text, limit)});
        } else if constexpr (std::is_same_v<Char, char>) {
            std::string bytes = toUtf8({text, lengthUpTo(text, limit)});
            if (bytes.size() > limit) {
                // Goes back while the first byte to be left out is a continuation byte, 10xxxxxx.
                // With a limit of 2, "aé" is 61 C3 A9: A9 sends the end back to 1, and "a"
                // remains.
                std::size_t end = limit;
                while (end > 0 && (bytes[end] & 0xC0) == 0x80) --end;
                bytes.resize(end);
            }
            printPadded(spec, bytes);
        } else {
            std::wstring wide;
            while (*text && wide.size() < limit) wide += detail::takeCharacter(text, nullptr);
            printPadded(spec, wide);
        }
    }

    template <class Source>
    static std::size_t lengthUpTo(const Source* text, std::size_t limit) {
        if (limit == SIZE_MAX) return std::char_traits<Source>::length(text);
        // No more than `limit` characters are looked at, so a text with a precision of 5 needs no
        // terminating 0 within or behind its five characters.
        std::size_t length = 0;
        while (length < limit && text[length]) ++length;
        return length;
    }

    detail::TextSink<Char>& sink_;
};

template <class Char>
int printInto(Char* buffer, std::size_t size, const Char* format, FormatArguments& arguments) {
    detail::TextSink<Char> sink(buffer, size);
    Printer<Char>(sink).print(format, arguments);
    // A length above INT_MAX is capped, since the cast could make it negative.
    return static_cast<int>(std::min<std::size_t>(sink.finish(), INT_MAX));
}

template <class Char>
std::basic_string<Char> printText(const Char* format, FormatArguments& arguments) {
    std::basic_string<Char> text;
    detail::TextSink<Char> sink(text);
    Printer<Char>(sink).print(format, arguments);
    return text;
}

}  // namespace

int vsnprintf(char* buffer, std::size_t size, const char* format, FormatArguments arguments) {
    return printInto(buffer, size, format, arguments);
}

int vswprintf(wchar_t* buffer, std::size_t size, const wchar_t* format, FormatArguments arguments) {
    return printInto(buffer, size, format, arguments);
}

int vsprintf(char* buffer, const char* format, FormatArguments arguments) {
    // PTRDIFF_MAX takes the place of the size that isn't known here, so the sink has no useful
    // bound.
    return printInto(buffer, PTRDIFF_MAX, format, arguments);
}

int vprintf(const char* format, FormatArguments arguments) {
    // The text is complete before anything is written, so one fwrite does, and a short count tells
    // of failure.
    const std::string text = printText(format, arguments);
    return std::fwrite(text.data(), 1, text.size(), stdout) == text.size() ? static_cast<int>(text.size())
                                                                           : -1;
}

std::string vformatted(const char* format, FormatArguments arguments) { return printText(format, arguments); }
std::wstring vformatted(const wchar_t* format, FormatArguments arguments) {
    return printText(format, arguments);
}

namespace {

// The conversion as written, with the values of its '*' in their places.
std::string resolved(std::string_view written, const FormatSpec& before, const FormatSpec& after) {
    // `before` tells where a '*' was written, `after` what it became. "%*.*f" with -8 and 2 gives
    // "%-8.2f"; a '-' that is already there isn't doubled, and a negative precision disappears
    // with its point.
    std::string text(written);
    if (before.starPrecision) {
        const std::size_t point = text.find('.');
        text.replace(point, 2, after.precision < 0 ? "" : "." + std::to_string(after.precision));
    }
    if (before.star) {
        const char* sign = after.left && !before.left ? "-" : "";
        text.replace(text.find('*'), 1, sign + std::to_string(after.width));
    }
    return text;
}

}  // namespace

std::vector<PrintedArgument> printArguments(const char* format, FormatArguments arguments) {
    std::vector<PrintedArgument> printed;
    FormatScanner<char> scanner(format);
    while (scanner.next()) {
        // A copy, because take changes it and resolved needs scanner.spec() as it was read.
        FormatSpec spec = scanner.spec();
        if (spec.letter == '%' || spec.letter == 'n') continue;
        const FormatArgument value = arguments.take(spec);
        std::string text;
        detail::TextSink<char> sink(text);
        // Goes past the Printer, so neither width nor precision pads or shortens the text; null
        // gives an empty one.
        if (value.kind() == FormatArgument::WideText) {
            text = value.wideText() ? toUtf8(value.wideText()) : "";
        } else if (!Printer<char>(sink).print(spec, value)) {
            text = "UNKNOWN";
        }
        printed.push_back({resolved(scanner.written(), scanner.spec(), spec), std::move(text), value});
    }
    return printed;
}

}  // namespace Port
