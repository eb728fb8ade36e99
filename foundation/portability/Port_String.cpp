#include "foundation/portability/Port_String.h"

#include <zlib.h>

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <initializer_list>
#include <new>
#include <stdexcept>

#include "foundation/portability/Port_Regexp.h"

namespace Port {
namespace {

constexpr std::size_t kStep = 16;

template <class T>
constexpr T upper(T c) {
    return c >= 'a' && c <= 'z' ? static_cast<T>(c - 'a' + 'A') : c;
}
template <class T>
constexpr T lower(T c) {
    return c >= 'A' && c <= 'Z' ? static_cast<T>(c - 'A' + 'a') : c;
}
template <class T>
constexpr bool isDigit(T c) {
    return c >= '0' && c <= '9';
}

template <class T>
std::strong_ordering compareCharacters(T a, T b, bool ignoreCase) {
    using Unsigned = std::make_unsigned_t<T>;
    if (ignoreCase) return static_cast<Unsigned>(upper(a)) <=> static_cast<Unsigned>(upper(b));
    return static_cast<Unsigned>(a) <=> static_cast<Unsigned>(b);
}

template <class T>
std::strong_ordering comparePlainly(std::basic_string_view<T> a, std::basic_string_view<T> b, bool ignoreCase) {
    return std::lexicographical_compare_three_way(a.begin(), a.end(), b.begin(), b.end(),
                                                  [&](T x, T y) { return compareCharacters(x, y, ignoreCase); });
}

// Takes a run of digits off the front of `text`; answers it without leading zeros.
template <class T>
std::basic_string_view<T> takeNumber(std::basic_string_view<T>& text) {
    const auto end = std::find_if_not(text.begin(), text.end(), isDigit<T>);
    auto number = text.substr(0, end - text.begin());
    text.remove_prefix(number.size());
    number.remove_prefix(std::find_if(number.begin(), number.end(), [](T c) { return c != '0'; }) - number.begin());
    return number;
}

template <class T>
std::strong_ordering compareNaturally(std::basic_string_view<T> a, std::basic_string_view<T> b, bool ignoreCase) {
    const auto wholeA = a, wholeB = b;
    while (!a.empty() && !b.empty()) {
        std::strong_ordering order = std::strong_ordering::equal;
        if (isDigit(a.front()) && isDigit(b.front())) {
            const auto x = takeNumber(a), y = takeNumber(b);
            order = x.size() <=> y.size();
            if (order == 0) order = comparePlainly(x, y, false);
        } else {
            order = compareCharacters(a.front(), b.front(), ignoreCase);
            a.remove_prefix(1);
            b.remove_prefix(1);
        }
        if (order != 0) return order;
    }
    if (const auto rest = a.size() <=> b.size(); rest != 0) return rest;
    // Only leading zeros differ, if anything.
    if (const auto length = wholeA.size() <=> wholeB.size(); length != 0) return length;
    return comparePlainly(wholeA, wholeB, ignoreCase);
}

template <class T>
std::size_t findText(std::basic_string_view<T> text, std::basic_string_view<T> part, std::size_t start, bool ignoreCase) {
    if (!ignoreCase) return text.find(part, start);
    if (start > text.size()) return text.npos;
    const auto found = std::search(text.begin() + start, text.end(), part.begin(), part.end(),
                                   [](T a, T b) { return upper(a) == upper(b); });
    return found == text.end() && !part.empty() ? text.npos : found - text.begin();
}

bool ignoresCase(StringCompare type) {
    return type == StringCompare::IgnoreCase || type == StringCompare::NaturalIgnoreCase;
}

std::string formatted(const char* format, std::va_list arguments) {
    std::va_list again;
    va_copy(again, arguments);
    std::string text(std::max(0, std::vsnprintf(nullptr, 0, format, again)), '\0');
    va_end(again);
    std::vsnprintf(text.data(), text.size() + 1, format, arguments);
    return text;
}

}  // namespace

template <class T>
constinit const typename StringBase<T>::EmptyText StringBase<T>::empty_{};

template <class T>
T* StringBase<T>::allocate(std::size_t characters) {
    if (characters >= npos - kStep) throw std::length_error("A text of more than 4294967278 characters is too long.");
    const auto capacity = (characters / kStep + 1) * kStep - 1;
    void* memory = ::operator new(sizeof(Block) + (capacity + 1) * sizeof(T));
    return reinterpret_cast<T*>(new (memory) Block{1, static_cast<size_type>(capacity), 0} + 1);
}

template <class T>
void StringBase<T>::release(T* text) noexcept {
    ::operator delete(reinterpret_cast<Block*>(text) - 1);
}

template <class T>
StringBase<T>::StringBase(View text, Copied) : text_(emptyText()) {
    if (text.empty()) return;
    text_ = allocate(text.size());
    *std::copy(text.begin(), text.end(), text_) = T();
    block().length = static_cast<size_type>(text.size());
}

template <class T>
StringBase<T>::StringBase(const T* first, const T* second, const T* third, const T* fourth, const T* fifth,
                          const T* sixth, const T* seventh, const T* eighth, const T* ninth)
    : text_(emptyText()) {
    const Text pieces[] = {first, second, third, fourth, fifth, sixth, seventh, eighth, ninth};
    std::size_t length = 0;
    for (const auto& piece : pieces) length += piece.size();
    SetCapacity(length);
    for (const auto& piece : pieces) Append(piece);
}

template <class T>
void StringBase<T>::own(std::size_t characters) {
    if (writable(characters)) return;
    T* fresh = allocate(std::max<std::size_t>(characters, size()));
    *std::copy(begin(), end(), fresh) = T();
    reinterpret_cast<Block*>(fresh)[-1].length = size();
    StringBase old;
    old.text_ = std::exchange(text_, fresh);
}

template <class T>
auto StringBase<T>::slice(Port_Range range) const noexcept -> View {
    if (range.IsEmpty() || range.start >= size()) return {};
    return View(*this).substr(range.start, std::size_t{range.end} - range.start + 1);
}

template <class T>
StringBase<T>& StringBase<T>::splice(size_type position, size_type removed, View text) {
    position = std::min(position, size());
    removed = std::min(removed, size() - position);
    const std::size_t length = std::size_t{size()} - removed + text.size();
    const bool ownPiece = std::less_equal<>()(begin(), text.data()) && std::less_equal<>()(text.data(), end());
    StringBase old;
    if (ownPiece || !writable(length)) {
        if (length == 0) return *this = StringBase();
        // Growing by half keeps the cost of appending in small pieces proportional to the result.
        const std::size_t room = length > size() && size() > 0 ? std::min<std::size_t>(size() + size() / 2, npos / 2) : 0;
        T* fresh = allocate(std::max(length, room));
        std::copy(begin(), begin() + position, fresh);
        std::copy(begin() + position + removed, end(), fresh + position + text.size());
        old.text_ = std::exchange(text_, fresh);
    } else if (removed != text.size()) {
        std::char_traits<T>::move(text_ + position + text.size(), text_ + position + removed, size() - position - removed);
    }
    std::copy(text.begin(), text.end(), text_ + position);
    block().length = static_cast<size_type>(length);
    text_[length] = T();
    return *this;
}

template <class T>
void StringBase<T>::Truncate(size_type characters) {
    if (characters < size()) splice(characters, size() - characters, {});
}

template <class T>
StringBase<T>& StringBase<T>::Insert(size_type position, T character, size_type count) {
    return splice(position, 0, std::basic_string<T>(count, character));
}

template <class T>
StringBase<T>& StringBase<T>::Remove(Port_Range range) {
    return range.IsEmpty() ? *this : splice(range.start, static_cast<size_type>(slice(range).size()), {});
}

template <class T>
void StringBase<T>::MakeUpper() {
    own(size());
    std::transform(begin(), end(), text_, upper<T>);
}

template <class T>
void StringBase<T>::MakeLower() {
    own(size());
    std::transform(begin(), end(), text_, lower<T>);
}

template <class T>
void StringBase<T>::ReplaceChars(T from, T to) {
    if (GetIndexOfFirstChar(from) == npos) return;
    own(size());
    std::replace(text_, text_ + size(), from, to);
}

template <class T>
StringBase<T>& StringBase<T>::Replace(Text from, Text to, size_type start, CompareType type) {
    if (from.empty()) return *this;
    const View text = *this;
    std::size_t copied = 0;
    StringBase result;
    for (auto at = findText<T>(text, from, start, ignoresCase(type)); at != text.npos;
         at = findText<T>(text, from, copied, ignoresCase(type))) {
        result.Append(text.substr(copied, at - copied)).Append(to);
        copied = at + from.size();
    }
    if (copied == 0) return *this;
    result.Append(text.substr(copied));
    return *this = std::move(result);
}

template <class T>
StringBase<T>& StringBase<T>::Trim(Text characters, TrimType type) {
    const View text = *this;
    const auto first = text.find_first_not_of(characters);
    if (first == text.npos) {
        if (type != Trailing) Empty();
        return *this;
    }
    const auto last = text.find_last_not_of(characters);
    if (type != Leading) Truncate(static_cast<size_type>(last + 1));
    if (type != Trailing) splice(0, static_cast<size_type>(first), {});
    return *this;
}

template <class T>
int StringBase<T>::Compare(Text other, CompareType type) const {
    const bool natural = type == Natural || type == NaturalIgnoreCase;
    const auto order = natural ? compareNaturally<T>(*this, other, ignoresCase(type))
                               : comparePlainly<T>(*this, other, ignoresCase(type));
    return order < 0 ? -1 : order > 0;
}

template <class T>
auto StringBase<T>::GetCharCount(T character) const -> size_type {
    return static_cast<size_type>(std::count(begin(), end(), character));
}

template <class T>
auto StringBase<T>::GetIndexOfFirstChar(T character, size_type start) const -> size_type {
    return static_cast<size_type>(View(*this).find(character, start));
}

template <class T>
auto StringBase<T>::GetIndexOfFirstChar(Port_Range within, T character, size_type start) const -> size_type {
    const auto found = GetIndexOfFirstChar(character, std::max(within.start, start));
    return within.IsEmpty() || found > within.end ? npos : found;
}

template <class T>
auto StringBase<T>::GetIndexOfLastChar(T character, size_type start) const -> size_type {
    const auto found = static_cast<size_type>(View(*this).rfind(character));
    return found == npos || found < start ? npos : found;
}

template <class T>
auto StringBase<T>::GetIndexOfString(Text text, CompareType type) const -> size_type {
    return static_cast<size_type>(findText<T>(*this, text, 0, ignoresCase(type)));
}

template <class T>
auto StringBase<T>::GetIndexOfString(Port_Range within, Text text, CompareType type) const -> size_type {
    if (within.IsEmpty()) return npos;
    const auto found = findText<T>(slice(within), text, 0, ignoresCase(type));
    return found == View::npos ? npos : static_cast<size_type>(within.start + found);
}

template <class T>
bool StringBase<T>::NextTokenRange(Port_Range& range, Text delimiters, ParseType) const {
    const View text = *this;
    const auto start = text.find_first_not_of(delimiters, range.IsEmpty() ? 0 : std::size_t{range.end} + 1);
    if (start == text.npos) {
        range = {};
        return false;
    }
    const auto end = std::min(text.find_first_of(delimiters, start), text.size());
    range = {static_cast<size_type>(start), static_cast<size_type>(end - 1)};
    return true;
}

template <class T>
T* StringBase<T>::LockBuffer(size_type characters) {
    own(std::max<size_type>(characters, 1));
    return text_;
}

template <class T>
void StringBase<T>::UnlockBuffer(size_type length) {
    if (length == npos || !counted()) return;
    block().length = std::min(length, block().capacity);
    text_[block().length] = T();
}

template <class T>
void StringBase<T>::Format(const T* format, ...) requires std::same_as<T, char> {
    std::va_list arguments;
    va_start(arguments, format);
    *this = formatted(format, arguments);
    va_end(arguments);
}

template <class T>
StringBase<T> StringBase<T>::doFormat(const T* format, ...) requires std::same_as<T, char> {
    std::va_list arguments;
    va_start(arguments, format);
    StringBase result = formatted(format, arguments);
    va_end(arguments);
    return result;
}

template <class T>
Port_Range StringBase<T>::GetRangeOfMatch(const Port_Regexp& expression) const requires std::same_as<T, char> {
    return expression.GetRangeOfMatch(*this);
}

template <class T>
std::uint32_t StringBase<T>::CRC32() const requires std::same_as<T, char> {
    return static_cast<std::uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(text_), size()));
}

template class StringBase<char>;
template class StringBase<wchar_t>;

}  // namespace Port
