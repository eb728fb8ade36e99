#pragma once

#include <compare>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <string_view>
#include <type_traits>
#include <utility>

#include "foundation/portability/memory/Port_Atomic.h"
#include "foundation/portability/text/Port_Range.h"
#include "foundation/portstd/FormatSpec.h"
#include "platform/Export.h"

class Port_Regexp;

namespace Port {

class Stream;

// How two texts are compared. Only the letters A to Z have a case.
enum class StringCompare {
    Exact,  // character by character, as unsigned values
    IgnoreCase,
    Natural,  // runs of digits compare as numbers: "part9" before "part10"
    NaturalIgnoreCase,
};
enum class StringTrim { Leading, Trailing, Both };
// How a text falls into tokens: a run of delimiters counts as one, and no token is empty.
enum class StringParse { SkipEmpty = 1 };

// What can be read as a text of this character and is no pointer.
template <class Text, class T>
concept TextObject =
    std::convertible_to<Text, std::basic_string_view<T>> && !std::convertible_to<const Text&, const T*>;

// A text handed to a function: anything that can be read as one. A null pointer is the empty text.
template <class T>
class StringArgument : public std::basic_string_view<T> {
public:
    using View = std::basic_string_view<T>;

    constexpr StringArgument(const T* text) : View(text ? View(text) : View()) {}
    constexpr StringArgument(const TextObject<T> auto& text) : View(static_cast<View>(text)) {}
};

// The system's string. Copies share one text until one of them is changed, so a copy costs the same
// whatever its length; different copies may be used from different threads.
//
// It holds any characters, also zeros, up to 4294967294 of them (more throw std::length_error), and
// converts to std::basic_string_view by itself. Positions count from 0; one beyond the end means the
// end. A function that searches answers `npos` when there is nothing to find. Where a text is given
// with a length, a negative length means all of it up to the terminating zero.
template <class T>
class DORVEL_API StringBase {
public:
    using value_type = T;
    using size_type = std::uint32_t;
    using View = std::basic_string_view<T>;
    using Text = StringArgument<T>;
    using CompareType = StringCompare;
    using TrimType = StringTrim;
    using ParseType = StringParse;
    using enum StringCompare;
    using enum StringTrim;
    using enum StringParse;

    static constexpr size_type npos = 0xFFFFFFFF;

    StringBase() noexcept : text_(emptyText()) {}
    StringBase(const StringBase& other) noexcept : text_(other.text_) {
        if (counted()) SafeIncr(block().owners);
    }
    StringBase(StringBase&& other) noexcept : text_(std::exchange(other.text_, emptyText())) {}
    StringBase(const T* text) : StringBase(Text(text), Copied()) {}
    StringBase(const T* text, std::integral auto length) : StringBase(given(text, length), Copied()) {}
    StringBase(const TextObject<T> auto& text) : StringBase(View(text), Copied()) {}
    StringBase(const StringBase& other, Port_Range range) : StringBase(other.slice(range), Copied()) {}
    // The texts joined in order; null ones are left out.
    StringBase(const T* first, const T* second, const T* third = nullptr, const T* fourth = nullptr,
               const T* fifth = nullptr, const T* sixth = nullptr, const T* seventh = nullptr,
               const T* eighth = nullptr, const T* ninth = nullptr);
    ~StringBase() { drop(); }

    StringBase& operator=(const StringBase& other) noexcept { return *this = StringBase(other); }
    StringBase& operator=(StringBase&& other) noexcept {
        StringBase taken(std::move(other));
        std::swap(text_, taken.text_);
        return *this;
    }
    template <std::convertible_to<View> Other>
    StringBase& operator=(const Other& text) {
        return assign(Text(text));
    }
    StringBase& operator=(std::same_as<T> auto character) { return assign(View(&character, 1)); }

    // The characters, always followed by a zero.
    const T* c_str() const noexcept { return text_; }
    const T* data() const noexcept { return text_; }
    size_type size() const noexcept { return block().length; }
    size_type length() const noexcept { return block().length; }
    [[nodiscard]] bool empty() const noexcept { return size() == 0; }
    const T* begin() const noexcept { return text_; }
    const T* end() const noexcept { return text_ + size(); }
    const T& operator[](std::size_t position) const noexcept { return text_[position]; }
    operator View() const noexcept { return {text_, size()}; }

    // Makes the string empty; empty() asks whether it is.
    void Empty() noexcept { *this = StringBase(); }
    // Makes room for texts of up to `characters`, so that growing to that length moves nothing.
    void SetCapacity(size_type characters);
    // Keeps the first `characters`.
    void Truncate(size_type characters) { assign(View(*this).substr(0, characters)); }

    StringBase& operator+=(Text text) { return splice(size(), 0, text); }
    StringBase& operator+=(T character) {
        const std::size_t length = size();
        if (!writable(length + 1)) [[unlikely]]
            grow(length + 1);
        T* text = text_;
        block().length = static_cast<size_type>(length + 1);
        text[length] = character;
        text[length + 1] = T();
        return *this;
    }
    StringBase& Append(Text text) { return splice(size(), 0, text); }
    StringBase& Append(const T* text, std::integral auto length) {
        return splice(size(), 0, given(text, length));
    }
    StringBase& Append(T character, size_type count = 1) { return Insert(size(), character, count); }
    StringBase& Insert(size_type position, Text text) { return splice(position, 0, text); }
    StringBase& Insert(size_type position, T character, size_type count = 1);
    StringBase& Remove(size_type position) { return Remove(Port_Range{position, position}); }
    StringBase& Remove(Port_Range range);

    void MakeUpper();
    void MakeLower();
    void ReplaceChars(T from, T to);
    // Replaces every occurrence that begins at or after `start`.
    StringBase& Replace(Text from, Text to, size_type start = 0, CompareType type = Exact);
    StringBase& Replace(Text from, Text to, CompareType type) { return Replace(from, to, 0, type); }
    // Removes the given characters at the start, the end or both. Trailing leaves a text alone that
    // consists of nothing else.
    StringBase& Trim(Text characters, TrimType type = Both);

    // Negative, 0 or positive as this string sorts before, with or after the other one. A text that
    // the other one begins with sorts before it.
    int Compare(Text other, CompareType type = Exact) const;

    size_type GetCharCount(T character) const;
    // Positions are counted from the start of the string, also where only the characters `within` a range are
    // searched.
    size_type GetIndexOfFirstChar(T character, size_type start = 0) const;
    size_type GetIndexOfFirstChar(Port_Range within, T character, size_type start = 0) const;
    size_type GetIndexOfLastChar(T character, size_type start = 0) const;
    size_type GetIndexOfString(Text text, CompareType type = Exact) const;
    size_type GetIndexOfString(Port_Range within, Text text, CompareType type = Exact) const;
    StringBase Extract(Port_Range range) const { return StringBase(*this, range); }
    // Moves `range` to the next token, from the clear range to the first one. False, and the range
    // clear again, when there is none left.
    bool NextTokenRange(Port_Range& range, Text delimiters, ParseType type = SkipEmpty) const;

    // Answers a buffer that holds the present text and has room for `characters` and a terminating zero.
    // Write there and leave the rest of the string alone; then UnlockBuffer sets the new length, or keeps the
    // old one when it is given none.
    T* LockBuffer(size_type characters);
    void UnlockBuffer(size_type length = npos);

    // Replaces the text by a formatted one; the conversions are those of FormatSpec.h.
    void Format(const T* format, auto... values) requires std::same_as<T, char> {
        *this = formatted(format, {values...});
    }
    static StringBase doFormat(const T* format, auto... values) requires std::same_as<T, char> {
        return formatted(format, {values...});
    }
    // Reads the next line without its end. False, and the string empty, at the end of the stream.
    bool ReadLine(Stream& stream) requires std::same_as<T, char>;
    bool ReadLine(Stream* stream) requires std::same_as<T, char> { return ReadLine(*stream); }
    // The first match; an empty range when there is none.
    Port_Range GetRangeOfMatch(const Port_Regexp& expression) const requires std::same_as<T, char>;
    // The standard CRC-32 of all characters.
    std::uint32_t CRC32() const requires std::same_as<T, char>;

    template <std::convertible_to<View> Other>
    friend bool operator==(const StringBase& a, const Other& b) {
        return View(a) == View(Text(b));
    }
    template <std::convertible_to<View> Other>
    friend auto operator<=>(const StringBase& a, const Other& b) {
        return View(a) <=> View(Text(b));
    }
    friend StringBase operator+(StringBase a, Text b) { return std::move(a += b); }
    friend std::basic_ostream<T>& operator<<(std::basic_ostream<T>& out, const StringBase& text) {
        return out << View(text);
    }

private:
    struct Copied {};
    // Stands before the characters. A capacity of 0 marks the one text that is never counted.
    struct Block {
        int owners;
        size_type capacity;
        size_type length;
    };
    struct EmptyText {
        Block block{0, 0, 0};
        T text[1] = {};
    };
    static const EmptyText empty_;

    static T* emptyText() noexcept { return const_cast<T*>(empty_.text); }

    StringBase(View text, Copied);

    using Values = std::initializer_list<FormatArgument>;
    static StringBase formatted(const T* format, Values values) requires std::same_as<T, char>;
    static View given(const T* text, std::integral auto length) {
        return !text || std::cmp_less(length, 0) ? Text(text) : View(text, static_cast<std::size_t>(length));
    }
    Block& block() const noexcept { return reinterpret_cast<Block*>(text_)[-1]; }
    bool counted() const noexcept { return block().capacity != 0; }
    bool writable(std::size_t characters) const noexcept {
        return characters <= block().capacity && __atomic_load_n(&block().owners, __ATOMIC_ACQUIRE) == 1;
    }
    // Gives up this string's share of its text.
    void drop() noexcept {
        if (counted() && SafeDecr(block().owners) == 0) release(text_);
    }
    static void release(T* text) noexcept;
    // Makes the text this string's own, with room for at least as many characters; no fewer than it has.
    void reallocate(std::size_t capacity);
    // The same with room for more to come.
    void grow(std::size_t characters);
    // Changes each character to what `change` answers.
    template <class Change>
    void transform(Change change);
    // Puts `inserted` characters, which the caller writes, in the place of `removed` ones.
    T* open(size_type position, size_type removed, std::size_t inserted);

    View slice(Port_Range range) const noexcept;
    // These two may be given a piece of this string itself.
    StringBase& assign(View text);
    StringBase& splice(size_type position, size_type removed, View text);

    T* text_;
};

extern template class StringBase<char>;
extern template class StringBase<wchar_t>;

}  // namespace Port

template <class T>
struct std::hash<Port::StringBase<T>> {
    std::size_t operator()(std::basic_string_view<T> text) const noexcept {
        return std::hash<std::basic_string_view<T>>()(text);
    }
};
