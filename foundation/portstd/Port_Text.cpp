#include "foundation/portstd/Port_Text.h"

#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <string>

#include "foundation/portstd/Letters.h"

namespace Port {

char* strdup(const char* text) {
    if (!text) return nullptr;
    const std::size_t size = std::strlen(text) + 1;
    return static_cast<char*>(std::memcpy(new char[size], text, size));
}

int stricmp(const char* a, const char* b) {
    while (*a && upper(*a) == upper(*b)) ++a, ++b;
    return static_cast<unsigned char>(upper(*a)) - static_cast<unsigned char>(upper(*b));
}

char* strlwr(char* text) {
    if (text) std::transform(text, text + std::strlen(text), text, lower<char>);
    return text;
}

char* strupr(char* text) {
    if (text) std::transform(text, text + std::strlen(text), text, upper<char>);
    return text;
}

const char* strstr(const char* text, const char* part) { return std::strstr(text, part); }

void strrepl(char* text, char from, char to) {
    if (text) std::replace(text, text + std::strlen(text), from, to);
}

void uitoa(char* buffer, unsigned int value) { *std::to_chars(buffer, buffer + 10, value).ptr = 0; }

int strtok(char* text, char* token, const char* separators) {
    if (!text || !token || !separators) return 0;
    const auto isSkipped = [](unsigned char c) { return (c > 0 && c < 33) || c == 127; };
    const char* begin = text;
    while (isSkipped(*begin)) ++begin;
    const std::size_t length = std::strcspn(begin, separators);
    token[0] = 0;
    if (!*begin) {
        text[0] = 0;
        return 0;
    }
    std::memcpy(token, begin, length);
    token[length] = 0;
    const char separator = begin[length];
    const char* rest = begin + length + (separator ? 1 : 0);
    std::memmove(text, rest, std::strlen(rest) + 1);
    return separator ? static_cast<unsigned char>(separator) : 1;
}

namespace {

// Elements of a pattern beside its characters; 0 is its end.
constexpr int kAnyRun = 256, kAnyOne = 257, kNothing = 258;

int takePlain(const char*& pattern) {
    const char c = *pattern++;
    return c == '*' ? kAnyRun : c == '?' ? kAnyOne : static_cast<unsigned char>(c);
}

int takeEscaped(const char*& pattern) {
    if (*pattern != '\\') return takePlain(pattern);
    const char c = *++pattern;
    return c == '\\' || c == '?' || c == '*' ? static_cast<unsigned char>(*pattern++) : kNothing;
}

// Goes back to the last '*' whenever a character doesn't fit: that takes at most the product of both
// lengths.
template <class Take, class Fold>
bool matches(const char* text, const char* pattern, Take take, Fold fold) {
    const char* star = nullptr;
    const char* resume = nullptr;
    for (;;) {
        const char* next = pattern;
        const int element = take(next);
        if (element == kAnyRun) {
            star = pattern = next;
            resume = text;
        } else if (*text && (element == kAnyOne || element == static_cast<unsigned char>(fold(*text)))) {
            pattern = next;
            ++text;
        } else if (!*text) {
            return element == 0;
        } else if (star) {
            pattern = star;
            text = ++resume;
        } else {
            return false;
        }
    }
}

constexpr char same(char c) { return c; }

}  // namespace

bool strmatch(const char* text, const char* pattern) { return matches(text, pattern, takePlain, same); }
bool strsimplematch(const char* text, const char* pattern) {
    return matches(text, pattern, takeEscaped, same);
}

bool strimatch(const char* text, const char* pattern) {
    if (std::count(pattern, pattern + std::strlen(pattern), '*') > 10) return false;
    const auto takeUpper = [](const char*& next) {
        const int element = takePlain(next);
        return element < kAnyRun ? upper(element) : element;
    };
    return matches(text, pattern, takeUpper, upper<char>);
}

unsigned int strcrc32(const char* data, std::size_t count) {
    return static_cast<unsigned int>(crc32_z(0, reinterpret_cast<const Bytef*>(data), count));
}

namespace {

// The complement of every byte, but for 0xFF, whose complement would end the text.
void turnOver(char* text) {
    for (; *text; ++text) {
        if (*text != '\xFF') *text = static_cast<char>(~*text);
    }
}

bool isHidden(const char* text) { return static_cast<unsigned char>(*text) > 127; }

}  // namespace

char* strenc(char* text) {
    if (text && !isHidden(text)) turnOver(text);
    return text;
}

char* strdec(char* text) {
    if (text && isHidden(text)) turnOver(text);
    return text;
}

int putenv(const char* assignment) {
    const char* equals = assignment ? std::strchr(assignment, '=') : nullptr;
    if (!equals || equals == assignment) return -1;
    const std::string name(assignment, equals);
    return equals[1] ? setenv(name.c_str(), equals + 1, 1) : unsetenv(name.c_str());
}

}  // namespace Port
