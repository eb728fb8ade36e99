#include "engine/core/HexText.h"

#include <algorithm>
#include <charconv>
#include <cstring>

namespace PelRT {

std::optional<Pel_ByteBuffer> bytesOfHexText(std::string_view text, std::size_t size, bool fillWithOnes) {
    constexpr std::size_t kSpare = 10;  // for what a command puts around its data
    Pel_ByteBuffer bytes(size, kSpare, kSpare);
    unsigned char* const out = bytes.uPtr();
    if (fillWithOnes) std::memset(out, 0xFF, size);
    const std::size_t count = std::min(text.size(), 2 * size);
    for (std::size_t i = 0; i < count; ++i) {
        const char* const character = text.data() + text.size() - 1 - i;
        unsigned digit = 0;
        if (std::from_chars(character, character + 1, digit, 16).ptr == character) return {};
        const unsigned shift = i % 2 * 4;
        out[i / 2] = static_cast<unsigned char>((out[i / 2] & ~(0xFu << shift)) | digit << shift);
    }
    return bytes;
}

}  // namespace PelRT
