/*
 * Wraps the C library's text functions and adds matching, trimming, scrambling and token reading
 * of its own. Functions that only read a text pass it through present first, so that the library
 * never sees a null, while those that change a text in place hand a null straight back. Exact and
 * caseless matching share one matcher, which is given the comparison to use. Numbers are read
 * through one fixed locale, whatever locale the program has set.
 */
#include "foundation/portability/UT_STR.h"

#include <locale.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <limits>
#include <string_view>

namespace {

const char* present(const char* text) { return text ? text : ""; }
const wchar_t* present(const wchar_t* text) { return text ? text : L""; }

// The extra element holds the closing zero; std::copy answers the place just behind the last
// character, which is where it goes.
template <class T>
T* duplicate(std::basic_string_view<T> text) {
    T* copy = new T[text.size() + 1];
    *std::copy(text.begin(), text.end(), copy) = T();
    return copy;
}

locale_t numberLocale() {
    // Made once, on first use, and kept for the life of the program. In the "C" locale the decimal
    // point is a dot, so "1.5" reads as 1.5 even where the user's locale has a comma.
    static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
    return locale;
}

// True for an empty rest too, so a number may stand right at the end of its text.
bool onlyBlanks(const char* text) { return std::all_of(text, text + std::strlen(text), UT_STR::IsSpace); }

// Matches without backtracking further than to the last '*', which is enough.
template <class Same>
bool matches(const char* text, const char* pattern, Same same) {
    // After a '*', star is the pattern behind it and resume the place in the text where that part
    // was last tried. On a mismatch the star takes one more character and the part is tried again.
    // With "abcabd" against "a*b?", "b?" first fits "bc", but text is left over; the retries move
    // on to "bd", which ends both.
    const char* star = nullptr;
    const char* resume = nullptr;
    while (*text) {
        // This has to come before the comparison, or a '*' in the text would use up the one in the
        // pattern as a plain character.
        if (*pattern == '*') {
            star = ++pattern;
            resume = text;
        } else if (*pattern && (*pattern == '?' || same(*text, *pattern))) {
            ++text;
            ++pattern;
        } else if (star) {
            pattern = star;
            text = ++resume;
        } else {
            return false;
        }
    }
    while (*pattern == '*') ++pattern;
    // The text is used up, so the pattern may hold nothing more: "ab" against "a?b" fails here
    // because of the 'b' left over.
    return !*pattern;
}

// Flipping all bits turns 'A' (0x41) into 0xBE and back. 0xFF stays, since it would become the
// zero that ends the text.
char scrambled(char c) { return c == '\xFF' ? c : static_cast<char>(~c); }

}  // namespace

std::size_t UT_STR::Len(const char* text) { return std::strlen(present(text)); }
char* UT_STR::Dup(const char* text) { return text ? duplicate<char>(text) : nullptr; }
char* UT_STR::Copy(char* destination, const char* text) { return std::strcpy(destination, present(text)); }
char* UT_STR::NCopy(char* destination, const char* text, std::size_t count) { return std::strncpy(destination, present(text), count); }
char* UT_STR::Cat(char* destination, const char* text) { return std::strcat(destination, present(text)); }
char* UT_STR::NCat(char* destination, const char* text, std::size_t count) { return std::strncat(destination, present(text), count); }

// Null entries are fine, as delete[] ignores them. The array itself must come from new[] as well,
// and is freed even when count is 0.
void UT_STR::DelStrings(char** texts, int count) {
    if (!texts) return;
    std::for_each_n(texts, count, [](char* text) { delete[] text; });
    delete[] texts;
}

int UT_STR::Compare(const char* a, const char* b) {
    // strcmp promises only the sign of its result, so it is reduced to -1, 0 or 1.
    const int order = std::strcmp(present(a), present(b));
    return (order > 0) - (order < 0);
}

int UT_STR::NCompare(const char* a, const char* b, std::size_t count) {
    const int order = std::strncmp(present(a), present(b), count);
    return (order > 0) - (order < 0);
}

// The largest count serves as no limit, because the comparison stops at the closing zero anyway.
int UT_STR::ICompare(const char* a, const char* b) { return INCompare(a, b, std::numeric_limits<std::size_t>::max()); }

int UT_STR::INCompare(const char* a, const char* b, std::size_t count) {
    a = present(a);
    b = present(b);
    for (; count > 0; ++a, ++b, --count) {
        // Taken as unsigned, bytes from 0x80 on sort behind all ASCII characters. If one text is
        // shorter, its zero differs from the other's character and ends the loop; "a" against "C"
        // gives 65 - 67 = -2.
        const int difference = static_cast<unsigned char>(ToUpper(*a)) - static_cast<unsigned char>(ToUpper(*b));
        if (difference != 0 || !*a) return difference;
    }
    return 0;
}

bool UT_STR::Match(const char* text, const char* pattern) {
    return matches(present(text), present(pattern), [](char a, char b) { return a == b; });
}

bool UT_STR::IMatch(const char* text, const char* pattern) {
    return matches(present(text), present(pattern), [](char a, char b) { return ToUpper(a) == ToUpper(b); });
}

bool UT_STR::SimpleMatch(const char* text, const char* pattern) { return Match(text, pattern); }

const char* UT_STR::FindChar(const char* text, char c) { return std::strchr(present(text), c); }
const char* UT_STR::RFindChar(const char* text, char c) { return std::strrchr(present(text), c); }
const char* UT_STR::FindString(const char* text, const char* part) { return std::strstr(present(text), present(part)); }

char* UT_STR::Upper(char* text) {
    if (text) std::transform(text, text + std::strlen(text), text, ToUpper);
    return text;
}

char* UT_STR::Lower(char* text) {
    if (text) std::transform(text, text + std::strlen(text), text, ToLower);
    return text;
}

char* UT_STR::Trim(char* text) {
    if (!text) return text;
    // The end is cut first, and the search for the start stops there. A text of blanks alone thus
    // becomes empty.
    char* end = text + std::strlen(text);
    while (end != text && IsSpace(end[-1])) --end;
    char* start = std::find_if_not(text, end, IsSpace);
    *std::copy(start, end, text) = '\0';
    return text;
}

char* UT_STR::Reverse(char* text) {
    if (text) std::reverse(text, text + std::strlen(text));
    return text;
}

char* UT_STR::ReplaceChar(char* text, char from, char to) {
    if (text) std::replace(text, text + std::strlen(text), from, to);
    return text;
}

// The first byte tells the state: ASCII means plain. Encoding a scrambled text again therefore
// changes nothing, and Decode tests for the opposite.
char* UT_STR::Encode(char* text) {
    if (text && IsAscii(*text)) std::transform(text, text + std::strlen(text), text, scrambled);
    return text;
}

char* UT_STR::Decode(char* text) {
    if (text && !IsAscii(*text)) std::transform(text, text + std::strlen(text), text, scrambled);
    return text;
}

int UT_STR::GetToken(char* text, char* buffer, const char* separators) {
    if (!text || !buffer || !separators) return 0;
    const char* start = text;
    while (*start && (static_cast<unsigned char>(*start) < 33 || *start == 127)) ++start;
    const std::size_t length = std::strcspn(start, separators);
    // Kept now, because moving the rest to the front overwrites this place. With "," as separator,
    // " ab,c" puts "ab" into buffer, leaves "c" in text and answers 44, the code of the comma. For
    // ",c" the item is empty but still counts, so the answer is 44 again.
    const char separator = start[length];
    if (!*start) {
        *buffer = *text = '\0';
        return 0;
    }
    *std::copy_n(start, length, buffer) = '\0';
    // At the end of the text there is no separator to step over; the text becomes empty and the
    // next call answers 0.
    const char* rest = start + length + (separator != '\0');
    // Source and destination overlap, which memcpy would not allow; the 1 takes the closing zero
    // along.
    std::memmove(text, rest, std::strlen(rest) + 1);
    return separator ? static_cast<unsigned char>(separator) : 1;
}

std::int32_t UT_STR::StrToINT32(const char* text, char** end, int base) {
    // Read with 64 bits and then limited, so "3000000000" gives 2147483647 instead of a wrapped
    // value.
    const auto value = strtoll_l(present(text), end, base, numberLocale());
    return static_cast<std::int32_t>(std::clamp<long long>(value, std::numeric_limits<std::int32_t>::min(), std::numeric_limits<std::int32_t>::max()));
}

std::uint64_t UT_STR::StrToUINT64(const char* text, char** end, int base) {
    return strtoull_l(present(text), end, base, numberLocale());
}

double UT_STR::StrToD(const char* text, char** end) { return strtod_l(present(text), end, numberLocale()); }

bool UT_STR::StrToINT32(const char* text, int* result) {
    char* end = nullptr;
    const auto value = strtoll_l(present(text), &end, 10, numberLocale());
    // Without digits, end stays at text. A null needs its own test, since end then points into the
    // empty text that replaced it. A number beyond 64 bits comes back as the largest long long,
    // which the cast turns into -1, so it is refused too. On failure result keeps its old value.
    if (end == text || !text || !onlyBlanks(end) || value != static_cast<std::int32_t>(value)) return false;
    *result = static_cast<std::int32_t>(value);
    return true;
}

bool UT_STR::StrToD(const char* text, double& result) {
    char* end = nullptr;
    const double value = StrToD(text, &end);
    if (end == text || !text || !onlyBlanks(end)) return false;
    result = value;
    return true;
}

// The longest value, -2147483648, has 11 characters, so buffer needs 12 with the zero, which
// to_chars doesn't write.
char* UT_STR::IToA(char* buffer, std::int32_t value) {
    *std::to_chars(buffer, buffer + 11, value).ptr = '\0';
    return buffer;
}

int UT_STR::Printf(const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    const int written = std::vprintf(format, arguments);
    va_end(arguments);
    return written;
}

int UT_STR::SPrintf(char* buffer, const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    const int written = std::vsprintf(buffer, format, arguments);
    va_end(arguments);
    return written;
}

int UT_STR::SScanf(const char* text, const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    const int stored = std::vsscanf(present(text), format, arguments);
    va_end(arguments);
    return stored;
}

wchar_t* UT_STR::StrToLstr(const char* text) {
    const std::string_view bytes = present(text);
    wchar_t* wide = new wchar_t[bytes.size() + 1];
    *std::transform(bytes.begin(), bytes.end(), wide, [](char c) { return static_cast<unsigned char>(c); }) = L'\0';
    return wide;
}

char* UT_STR::WstrToMbstr(const wchar_t* text) {
    const std::wstring_view wide = present(text);
    char* bytes = new char[wide.size() + 1];
    *std::transform(wide.begin(), wide.end(), bytes, [](wchar_t c) { return static_cast<char>(c); }) = '\0';
    return bytes;
}

std::size_t UT_STR::LLen(const wchar_t* text) { return std::wcslen(present(text)); }
wchar_t* UT_STR::LDup(const wchar_t* text) { return text ? duplicate<wchar_t>(text) : nullptr; }
wchar_t* UT_STR::LCopy(wchar_t* destination, const wchar_t* text) { return std::wcscpy(destination, present(text)); }
wchar_t* UT_STR::LNCopy(wchar_t* destination, const wchar_t* text, std::size_t count) { return std::wcsncpy(destination, present(text), count); }
wchar_t* UT_STR::LCat(wchar_t* destination, const wchar_t* text) { return std::wcscat(destination, present(text)); }
const wchar_t* UT_STR::LFindString(const wchar_t* text, const wchar_t* part) { return std::wcsstr(present(text), present(part)); }
