#include "foundation/portability/text/Port_String.h"

#include <algorithm>
#include <cstdlib>
#include <new>
#include <stdexcept>

#include "foundation/portability/detail/StringComparison.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/portability/text/Port_Regexp.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/portstd/Port_Text.h"

namespace Port {

template <class T>
constinit const typename StringBase<T>::EmptyText StringBase<T>::empty_{};

template <class T>
void StringBase<T>::release(T* text) noexcept {
    std::free(reinterpret_cast<Block*>(text) - 1);
}

template <class T>
void StringBase<T>::reallocate(std::size_t capacity) {
    if (capacity >= npos) throw std::length_error("A text can't be longer than 4294967294 characters.");
    // The allocator's blocks are 8 bytes longer than a multiple of 16: use them to the end.
    const std::size_t bytes = (sizeof(Block) + (capacity + 1) * sizeof(T) + 7) / 16 * 16 + 8;
    const bool alone = writable(0);
    auto* moved = static_cast<Block*>(std::realloc(alone ? &block() : nullptr, bytes));
    if (!moved) throw std::bad_alloc();
    T* text = reinterpret_cast<T*>(moved + 1);
    if (!alone) {
        moved->length = size();
        std::copy(begin(), end(), text);
        drop();
    }
    text_ = text;
    text_[size()] = T();
    block().owners = 1;
    block().capacity =
        static_cast<size_type>(std::min<std::size_t>((bytes - sizeof(Block)) / sizeof(T), npos) - 1);
}

template <class T>
void StringBase<T>::grow(std::size_t characters) {
    // Growing by half keeps the price of building a text piece by piece proportional to its length.
    const std::size_t more = std::size_t{size()} + size() / 2 + 32;
    reallocate(std::max(characters, std::min<std::size_t>(more, npos - 1)));
}

template <class T>
template <class Change>
void StringBase<T>::transform(Change change) {
    if (!empty() && !writable(size())) reallocate(size());
    std::transform(begin(), end(), text_, change);
}

template <class T>
T* StringBase<T>::open(size_type position, size_type removed, std::size_t inserted) {
    const std::size_t rest = size() - position - removed;
    const std::size_t length = position + inserted + rest;
    if (!writable(length)) grow(length);
    T* place = text_ + position;
    std::char_traits<T>::move(place + inserted, place + removed, rest + 1);
    block().length = static_cast<size_type>(length);
    return place;
}

template <class T>
StringBase<T>::StringBase(View text, Copied) : text_(emptyText()) {
    if (text.empty()) return;
    reallocate(text.size());
    *std::copy(text.begin(), text.end(), text_) = T();
    block().length = static_cast<size_type>(text.size());
}

template <class T>
StringBase<T>::StringBase(const T* first, const T* second, const T* third, const T* fourth, const T* fifth,
                          const T* sixth, const T* seventh, const T* eighth, const T* ninth)
    : text_(emptyText()) {
    const Text pieces[] = {first, second, third, fourth, fifth, sixth, seventh, eighth, ninth};
    for (const auto& piece : pieces) Append(piece);
}

template <class T>
void StringBase<T>::SetCapacity(size_type characters) {
    if (!writable(characters)) reallocate(std::max(characters, size()));
}

template <class T>
auto StringBase<T>::slice(Port_Range range) const noexcept -> View {
    if (range.IsEmpty() || range.start >= size()) return {};
    return View(*this).substr(range.start, range.GetLength());
}

template <class T>
StringBase<T>& StringBase<T>::assign(View text) {
    if (text.data() == text_ && text.size() == size()) return *this;
    if (!writable(text.size())) return *this = StringBase(text, Copied());
    if (text.data() != text_) std::char_traits<T>::move(text_, text.data(), text.size());
    text_[text.size()] = T();
    block().length = static_cast<size_type>(text.size());
    return *this;
}

template <class T>
StringBase<T>& StringBase<T>::splice(size_type position, size_type removed, View text) {
    position = std::min(position, size());
    removed = std::min(removed, size() - position);
    if (removed == 0 && text.empty()) return *this;
    const bool ownPiece = std::less_equal<>()(begin(), text.data()) && std::less<>()(text.data(), end());
    if (ownPiece) return splice(position, removed, StringBase(text, Copied()));
    std::copy(text.begin(), text.end(), open(position, removed, text.size()));
    return *this;
}

template <class T>
StringBase<T>& StringBase<T>::Insert(size_type position, T character, size_type count) {
    if (count > 0) std::fill_n(open(std::min(position, size()), 0, count), count, character);
    return *this;
}

template <class T>
StringBase<T>& StringBase<T>::Remove(Port_Range range) {
    return splice(range.start, static_cast<size_type>(slice(range).size()), {});
}

template <class T>
void StringBase<T>::MakeUpper() {
    transform(upper<T>);
}

template <class T>
void StringBase<T>::MakeLower() {
    transform(lower<T>);
}

template <class T>
void StringBase<T>::ReplaceChars(T from, T to) {
    if (GetIndexOfFirstChar(from) != npos) transform([=](T c) { return c == from ? to : c; });
}

template <class T>
StringBase<T>& StringBase<T>::Replace(Text from, Text to, size_type start, CompareType type) {
    if (from.empty()) return *this;
    const View text = *this;
    std::size_t copied = 0;
    StringBase result;
    for (auto at = detail::findText<T>(text, from, start, type); at != text.npos;
         at = detail::findText<T>(text, from, copied, type)) {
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
    const auto from = type == Trailing ? 0 : first;
    const auto to = type == Leading ? text.size() : text.find_last_not_of(characters) + 1;
    return assign(text.substr(from, to - from));
}

template <class T>
int StringBase<T>::Compare(Text other, CompareType type) const {
    const auto order = detail::compareTexts<T>(*this, other, type);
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
    return static_cast<size_type>(detail::findText<T>(*this, text, 0, type));
}

template <class T>
auto StringBase<T>::GetIndexOfString(Port_Range within, Text text, CompareType type) const -> size_type {
    if (within.IsEmpty()) return npos;
    const auto found = detail::findText<T>(slice(within), text, 0, type);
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
    SetCapacity(std::max<size_type>(characters, 1));
    return text_;
}

template <class T>
void StringBase<T>::UnlockBuffer(size_type length) {
    if (length == npos || !counted()) return;
    block().length = std::min(length, block().capacity);
    text_[block().length] = T();
}

template <class T>
StringBase<T> StringBase<T>::formatted(const T* format, Values values) requires std::same_as<T, char> {
    return vformatted(format, values);
}

template <class T>
Port_Range StringBase<T>::GetRangeOfMatch(const Port_Regexp& pattern) const requires std::same_as<T, char> {
    return pattern.GetRangeOfMatch(*this);
}

template <class T>
std::uint32_t StringBase<T>::CRC32() const requires std::same_as<T, char> {
    return strcrc32(text_, size());
}

template <class T>
bool StringBase<T>::ReadLine(Stream& stream) requires std::same_as<T, char> {
    stream.readline(*this);
    return !empty() || !stream.geteof();
}

template class StringBase<char>;
template class StringBase<wchar_t>;

}  // namespace Port
