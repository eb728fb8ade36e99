#pragma once

#include <concepts>
#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string_view>
#include <type_traits>

#include "platform/Export.h"

// The system's reading of format strings, the same for printing, scanning, messages and catalogues.
//
//   d i I u U o x X   an integer of 32 bits; of 8 after "hh", 16 after "h", 64 after "ll", "j" and "t";
//                     after "l" of 64 for I and U, but of 32 for the others. What is known to have 64 bits
//                     is printed whole where these are 32
//   e E f F g G a A   a double, a long double after "L"
//   c                 a character; a wide one after "l" and for C
//   s                 an 8-bit text; a wide one after "l" and for S and z (so "%zu" is no size_t)
//   p                 a pointer
//   n                 when scanning the count of characters so far; prints nothing and takes nothing
//   [                 when scanning a set of characters, in which '-' stands for itself
//   %                 the character itself
namespace Port {

template <class T>
concept Enumeration = std::is_enum_v<T>;
template <class T>
concept StringObject = requires(const T& text) {
    text.c_str();
};

// One argument of a printing call, which knows its type. It refers to texts and doesn't copy them.
class FormatArgument {
public:
    enum Kind : std::uint8_t { Missing, Integer, Real, Pointer, Text, WideText };

    FormatArgument() = default;
    FormatArgument(std::integral auto value)
        : kind_(Integer), isLong_(sizeof value == 8), integer_(static_cast<std::uint64_t>(value)) {}
    FormatArgument(Enumeration auto value)
        : FormatArgument(static_cast<std::underlying_type_t<decltype(value)>>(value)) {}
    FormatArgument(double value) : kind_(Real), real_(value) {}
    FormatArgument(const void* value) : FormatArgument(Pointer, value) {}
    FormatArgument(std::nullptr_t) : FormatArgument(Pointer, nullptr) {}
    FormatArgument(const char* value) : FormatArgument(Text, value) {}
    FormatArgument(const wchar_t* value) : FormatArgument(WideText, value) {}
    // A string object, which has to live as long as the argument.
    FormatArgument(const StringObject auto& value) : FormatArgument(value.c_str()) {}

    // kind() tells which one of the values below there is; no other may be asked for.
    Kind kind() const { return kind_; }
    bool isLong() const { return isLong_; }             // whether an integer has 64 bits
    std::uint64_t integer() const { return integer_; }  // a negative number fills the upper bits
    double real() const { return real_; }
    const void* pointer() const { return pointer_; }                                   // also that of a text
    const char* text() const { return static_cast<const char*>(pointer_); }            // may be null
    const wchar_t* wideText() const { return static_cast<const wchar_t*>(pointer_); }  // may be null

private:
    friend class FormatArguments;
    FormatArgument(Kind kind, const void* pointer) : kind_(kind), pointer_(pointer) {}

    Kind kind_ = Missing;
    bool isLong_ = false;
    union {
        std::uint64_t integer_ = 0;
        double real_;
        const void* pointer_;
    };
};

// One conversion, such as "%-8.3lU".
struct FormatSpec {
    char letter = 0;  // 0 when the system doesn't know the conversion or the format ends within it
    FormatArgument::Kind takes = FormatArgument::Missing;  // the kind of argument that it prints
    std::uint8_t bits = 32;  // size of an integer; when scanning also of a real number, 128 for long double
    bool wide = false;       // whether a character or text is a wide one
    bool left = false, plus = false, blank = false, alternate = false, zero = false;  // - + ' ' # 0
    bool star = false;           // '*' for the width; when scanning: read, but don't store
    bool starPrecision = false;  // '*' for the precision
    int width = -1;              // -1 when not given
    int precision = -1;

    bool isSigned() const { return letter == 'd' || letter == 'i' || letter == 'I'; }
};

// Splits a format string into texts and conversions:
//     while (format.next()) use(format.text(), format.spec());
//     use(format.text());
template <class Char>
class DORVEL_API FormatScanner {
public:
    explicit FormatScanner(const Char* format) : next_(format ? format : &kEnd) {}

    // Goes on to the next conversion; false behind the last one.
    bool next();
    std::basic_string_view<Char> text() const { return text_; }  // between this conversion and the one before
    const FormatSpec& spec() const { return spec_; }
    std::basic_string_view<Char> written() const { return written_; }  // from its '%' to its letter

    // Reads the set of characters that follows a '[' when scanning. The answer is false when the format ends
    // within the set.
    struct Set {
        std::basic_string_view<Char> characters;
        bool excludes = false;  // "[^"
        bool holds(Char c) const { return (characters.find(c) != characters.npos) != excludes; }
    };
    bool takeSet(Set& set);

private:
    static constexpr Char kEnd = 0;
    const Char* next_;
    std::basic_string_view<Char> text_, written_;
    FormatSpec spec_;
};

extern template class FormatScanner<char>;
extern template class FormatScanner<wchar_t>;

// The arguments of a printing call, each taken once and in order, as the conversions of its format ask.
// Functions that print take them by value, so that a va_list, {1, "two"} or a span of values will do.
class DORVEL_API FormatArguments {
public:
    // Reads a copy: the caller's list stays as it was and can be read again. A list can't tell that an
    // argument is missing or of another kind, so it is only for functions whose format the compiler checks.
    FormatArguments(va_list list);
    // The values stay the caller's until the call ends.
    FormatArguments(std::span<const FormatArgument> values) : values_(values) {}
    FormatArguments(std::initializer_list<FormatArgument> values) : values_(values.begin(), values.end()) {}
    ~FormatArguments();
    FormatArguments(const FormatArguments&) = delete;
    FormatArguments& operator=(const FormatArguments&) = delete;

    // Takes the argument that the conversion prints, and puts the argument's own size and the values of a '*'
    // into `spec`. The answer is Missing when no argument is left, or when the next one is of another kind
    // than the conversion takes; but any pointer does for a Pointer, and null for any kind of pointer.
    FormatArgument take(FormatSpec& spec);

private:
    int takeSize();
    FormatArgument takeFromList(const FormatSpec& spec);
    FormatArgument takeValue(FormatArgument::Kind kind);

    va_list list_;
    bool hasList_ = false;
    std::span<const FormatArgument> values_;
};

}  // namespace Port
