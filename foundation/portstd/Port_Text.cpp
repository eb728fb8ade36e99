#include "foundation/portstd/Port_Text.h"

#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <string>

namespace Port {
namespace {

constexpr char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; }
constexpr char upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - ('a' - 'A')) : c; }

}  // namespace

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
    if (text) std::transform(text, text + std::strlen(text), text, lower);
    return text;
}

char* strupr(char* text) {
    if (text) std::transform(text, text + std::strlen(text), text, upper);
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

// Goes back to the last '*' whenever a character doesn't fit: that takes at most the product of both
// lengths.
bool strimatch(const char* text, const char* pattern) {
    if (std::count(pattern, pattern + std::strlen(pattern), '*') > 10) return false;
    const char* star = nullptr;
    const char* resume = nullptr;
    while (*text) {
        if (*pattern == '*') {
            star = ++pattern;
            resume = text;
        } else if (*pattern == '?' || (*pattern && upper(*pattern) == upper(*text))) {
            ++pattern;
            ++text;
        } else if (star) {
            pattern = star;
            text = ++resume;
        } else {
            return false;
        }
    }
    while (*pattern == '*') ++pattern;
    return *pattern == 0;
}

unsigned int strcrc32(const char* data, std::size_t count) {
    return static_cast<unsigned int>(crc32_z(0, reinterpret_cast<const Bytef*>(data), count));
}

namespace {

// Turns the lower 7 bits of a byte, 1 to 127, by `by` places and changes bit 7, so that no byte becomes
// 0 and an ASCII character always one above 127. 0x80 stays.
char turn(char c, std::size_t by) {
    const auto byte = static_cast<unsigned char>(c);
    const unsigned low = byte & 0x7F;
    if (low == 0) return c;
    return static_cast<char>((byte & 0x80) ^ 0x80 ^ ((low - 1 + by) % 127 + 1));
}

constexpr std::size_t placesAt(std::size_t position) { return (53 + 17 * position) % 127; }

bool isHidden(const char* text) { return static_cast<unsigned char>(*text) > 127; }

}  // namespace

char* strenc(char* text) {
    if (!text || isHidden(text)) return text;
    for (std::size_t i = 0; text[i]; ++i) text[i] = turn(text[i], placesAt(i));
    return text;
}

char* strdec(char* text) {
    if (!text || !isHidden(text)) return text;
    for (std::size_t i = 0; text[i]; ++i) text[i] = turn(text[i], 127 - placesAt(i));
    return text;
}

int putenv(const char* assignment) {
    const char* equals = assignment ? std::strchr(assignment, '=') : nullptr;
    if (!equals || equals == assignment) return -1;
    const std::string name(assignment, equals);
    return equals[1] ? setenv(name.c_str(), equals + 1, 1) : unsetenv(name.c_str());
}

}  // namespace Port
