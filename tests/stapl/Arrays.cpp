/*
 * Turns an array literal into its bits, the lowest index first. A hexadecimal literal is read from
 * its last digit backwards. A compressed one first becomes a packed bit stream, six bits a letter,
 * which is then unpacked.
 */
#include "tests/stapl/Arrays.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace stapl {
namespace {

using Bits = std::vector<bool>;

void appendLowestFirst(Bits& bits, unsigned number, int count) {
    for (int i = 0; i < count; ++i) bits.push_back(number >> i & 1);
}

unsigned sixBitsOf(char letter) {
    if (letter >= '0' && letter <= '9') return letter - '0';
    if (letter >= 'A' && letter <= 'Z') return letter - 'A' + 10;
    if (letter >= 'a' && letter <= 'z') return letter - 'a' + 36;
    if (letter == '_') return 62;
    if (letter == '@') return 63;
    throw std::runtime_error("a stray character in a compressed array");
}

// The stream holds a 32-bit count of bytes, then blocks: a 0 and three plain bytes, or a 1, a
// distance back and a length, both in bytes.
Bits expanded(const Bits& packed) {
    constexpr std::size_t kWindow = 8191;
    std::size_t position = 0;
    const auto field = [&](int width) {
        if (position + width > packed.size()) throw std::runtime_error("a compressed array ends too early");
        std::size_t value = 0;
        for (int i = 0; i < width; ++i) value |= std::size_t{packed[position++]} << i;
        return value;
    };
    const std::size_t size = 8 * field(32);
    Bits bits;
    while (bits.size() < size) {
        if (field(1) == 0) {
            for (int i = 0; i < 24 && bits.size() < size; ++i) bits.push_back(field(1));
            continue;
        }
        // The distance has just the bits that the bytes so far need, at least 1 and at most 13:
        // after 3 bytes 2 bits, after 4 bytes 3.
        int width = 1;
        while (std::min(bits.size() / 8, kWindow) >> width != 0) ++width;
        const std::size_t back = 8 * field(width), length = 8 * field(8);
        if (back == 0 || back > bits.size())
            throw std::runtime_error("a compressed array repeats what isn't there");
        // The length may exceed the distance; the copy then repeats bits that it has just added.
        for (std::size_t i = 0; i < length; ++i) bits.push_back(bits[bits.size() - back]);
    }
    // Up to 5 bits may be left over, since the stream fills whole letters.
    if (bits.size() != size || packed.size() - position >= 6)
        throw std::runtime_error("a compressed array is too long");
    return bits;
}

}  // namespace

Bits bitsOf(std::string_view literal) {
    Bits bits;
    if (literal.starts_with('@')) {
        for (const char letter : literal.substr(1)) appendLowestFirst(bits, sixBitsOf(letter), 6);
        return expanded(bits);
    }
    if (!literal.starts_with('$')) throw std::runtime_error("an array is missing");
    // In "$1A" the A gives bits 0 to 3 and the 1 bits 4 to 7.
    for (const char* digit = &literal.back(); digit != literal.data(); --digit) {
        unsigned value = 0;
        if (std::from_chars(digit, digit + 1, value, 16).ec != std::errc())
            throw std::runtime_error("no hexadecimal digit");
        appendLowestFirst(bits, value, 4);
    }
    return bits;
}

}  // namespace stapl
