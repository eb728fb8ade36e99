#include "foundation/portability/text/UT_STR.h"

#include <locale.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <limits>

#include "foundation/portstd/Port_Text.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

using Int32 = std::numeric_limits<std::int32_t>;

const char* present(const char* text) { return text ? text : ""; }
const wchar_t* present(const wchar_t* text) { return text ? text : L""; }

int sign(int order) { return (order > 0) - (order < 0); }

// Whether a number that was read up to `end` is all that the text holds.
bool isWhole(const char* text, const char* end) {
    return end != text && std::all_of(end, end + std::strlen(end), UT_STR::IsSpace);
}

}  // namespace

std::size_t UT_STR::Len(const char* text) { return std::strlen(present(text)); }
char* UT_STR::Dup(const char* text) { return Port::strdup(text); }

void UT_STR::DelStrings(char** texts, int count) {
    if (!texts) return;
    std::for_each(texts, texts + std::max(count, 0), [](char* text) { delete[] text; });
    delete[] texts;
}

char* UT_STR::Copy(char* destination, const char* text) { return std::strcpy(destination, present(text)); }
char* UT_STR::NCopy(char* destination, const char* text, std::size_t count) {
    return std::strncpy(destination, present(text), count);
}
char* UT_STR::Cat(char* destination, const char* text) { return std::strcat(destination, present(text)); }
char* UT_STR::NCat(char* destination, const char* text, std::size_t count) {
    return std::strncat(destination, present(text), count);
}

int UT_STR::Compare(const char* a, const char* b) { return sign(std::strcmp(present(a), present(b))); }
int UT_STR::NCompare(const char* a, const char* b, std::size_t count) {
    return sign(std::strncmp(present(a), present(b), count));
}
int UT_STR::ICompare(const char* a, const char* b) { return Port::stricmp(present(a), present(b)); }
int UT_STR::INCompare(const char* a, const char* b, std::size_t count) {
    a = present(a);
    b = present(b);
    for (; count > 0; ++a, ++b, --count) {
        const int difference =
            static_cast<unsigned char>(ToUpper(*a)) - static_cast<unsigned char>(ToUpper(*b));
        if (difference != 0 || !*a) return difference;
    }
    return 0;
}

bool UT_STR::Match(const char* text, const char* pattern) {
    return Port::strmatch(present(text), present(pattern));
}
bool UT_STR::IMatch(const char* text, const char* pattern) {
    return Port::strimatch(present(text), present(pattern));
}
bool UT_STR::SimpleMatch(const char* text, const char* pattern) {
    return Port::strsimplematch(present(text), present(pattern));
}

const char* UT_STR::FindChar(const char* text, char c) { return std::strchr(present(text), c); }
const char* UT_STR::RFindChar(const char* text, char c) { return std::strrchr(present(text), c); }
const char* UT_STR::FindString(const char* text, const char* part) {
    return std::strstr(present(text), present(part));
}

char* UT_STR::Upper(char* text) { return Port::strupr(text); }
char* UT_STR::Lower(char* text) { return Port::strlwr(text); }

char* UT_STR::Trim(char* text) {
    if (!text) return text;
    char* end = text + std::strlen(text);
    while (end != text && IsSpace(end[-1])) --end;
    *std::copy(std::find_if_not(text, end, IsSpace), end, text) = 0;
    return text;
}

char* UT_STR::Reverse(char* text) {
    if (text) std::reverse(text, text + std::strlen(text));
    return text;
}

char* UT_STR::ReplaceChar(char* text, char from, char to) {
    Port::strrepl(text, from, to);
    return text;
}

char* UT_STR::Encode(char* text) { return Port::strenc(text); }
char* UT_STR::Decode(char* text) { return Port::strdec(text); }

int UT_STR::GetToken(char* text, char* buffer, const char* separators) {
    return Port::strtok(text, buffer, separators);
}

std::int32_t UT_STR::StrToINT32(const char* text, char** end, int base) {
    return static_cast<std::int32_t>(
        std::clamp<long long>(std::strtoll(present(text), end, base), Int32::min(), Int32::max()));
}

std::uint64_t UT_STR::StrToUINT64(const char* text, char** end, int base) {
    return std::strtoull(present(text), end, base);
}

double UT_STR::StrToD(const char* text, char** end) {
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    return strtod_l(present(text), end, plain);
}

bool UT_STR::StrToINT32(const char* text, int* result) {
    text = present(text);
    char* end;
    const auto value = std::strtoll(text, &end, 10);
    if (!isWhole(text, end) || value < Int32::min() || value > Int32::max()) return false;
    *result = static_cast<int>(value);
    return true;
}

bool UT_STR::StrToD(const char* text, double& result) {
    text = present(text);
    char* end;
    const double value = StrToD(text, &end);
    if (!isWhole(text, end)) return false;
    result = value;
    return true;
}

char* UT_STR::IToA(char* buffer, std::int32_t value) {
    *std::to_chars(buffer, buffer + 11, value).ptr = 0;
    return buffer;
}

wchar_t* UT_STR::StrToLstr(const char* text) { return Port::mbstowcs(text); }
char* UT_STR::WstrToMbstr(const wchar_t* text) { return Port::wcstombs(text); }

std::size_t UT_STR::LLen(const wchar_t* text) { return std::wcslen(present(text)); }
wchar_t* UT_STR::LDup(const wchar_t* text) { return Port::wcsdup(text); }
wchar_t* UT_STR::LCopy(wchar_t* destination, const wchar_t* text) {
    return std::wcscpy(destination, present(text));
}
wchar_t* UT_STR::LNCopy(wchar_t* destination, const wchar_t* text, std::size_t count) {
    return std::wcsncpy(destination, present(text), count);
}
wchar_t* UT_STR::LCat(wchar_t* destination, const wchar_t* text) {
    return std::wcscat(destination, present(text));
}
const wchar_t* UT_STR::LFindString(const wchar_t* text, const wchar_t* part) {
    return std::wcsstr(present(text), present(part));
}
