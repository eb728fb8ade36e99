#include "foundation/portstd/detail/Utf8.h"

namespace Port::detail {
namespace {

constexpr bool isCharacter(std::uint32_t code) { return code < 0x110000 && (code < 0xD800 || code > 0xDFFF); }

// Smallest character of a sequence by its number of continuation bytes; shorter ones are no UTF-8.
constexpr std::uint32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};

}  // namespace

wchar_t takeCharacter(const char*& next, const char* end) {
    const auto first = static_cast<std::uint8_t>(*next++);
    if (first < 0xC0 || first > 0xF7) return first;
    const int more = first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
    std::uint32_t code = first & (0x3F >> more);
    const char* byte = next;
    for (int i = 0; i < more; ++i, ++byte) {
        if (byte == end || (*byte & 0xC0) != 0x80) return first;
        code = code << 6 | (*byte & 0x3F);
    }
    if (code < kSmallest[more] || !isCharacter(code)) return first;
    next = byte;
    return static_cast<wchar_t>(code);
}

int putCharacter(wchar_t character, char* out) {
    const auto code = static_cast<std::uint32_t>(character);
    if (code < 0x80 || !isCharacter(code)) {
        *out = code < 0x80 ? static_cast<char>(code) : '?';
        return 1;
    }
    const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    *out = static_cast<char>(0xFF00 >> (more + 1) | code >> (6 * more));
    for (int i = 1; i <= more; ++i) out[i] = static_cast<char>(0x80 | (code >> (6 * (more - i)) & 0x3F));
    return more + 1;
}

}  // namespace Port::detail
