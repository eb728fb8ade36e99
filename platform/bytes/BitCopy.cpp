#include "platform/bytes/BitCopy.h"

#include <algorithm>
#include <cstring>

namespace platform {
namespace {

// Up to 8 bits that may lie in two bytes; nothing behind the last of them is read.
std::uint32_t bitsAt(const std::uint8_t* from, std::uint64_t bit, std::uint32_t count) {
    const std::uint32_t shift = bit % 8;
    std::uint32_t value = from[bit / 8] >> shift;
    if (shift + count > 8) value |= std::uint32_t{from[bit / 8 + 1]} << (8 - shift);
    return value & ((1u << count) - 1);
}

void putBits(std::uint8_t* to, std::uint64_t bit, std::uint32_t value, std::uint32_t count) {
    const std::uint32_t mask = ((1u << count) - 1) << (bit % 8);
    std::uint8_t& byte = to[bit / 8];
    byte = static_cast<std::uint8_t>((byte & ~mask) | value << (bit % 8));
}

}  // namespace

void copyBits(std::uint8_t* to, std::uint64_t toBit, const std::uint8_t* from, std::uint64_t fromBit,
              std::uint64_t count) {
    if (count == 0) return;
    if (const auto head = std::min<std::uint64_t>(count, (8 - toBit % 8) % 8)) {
        putBits(to, toBit, bitsAt(from, fromBit, static_cast<std::uint32_t>(head)),
                static_cast<std::uint32_t>(head));
        toBit += head;
        fromBit += head;
        count -= head;
    }
    std::uint8_t* target = to + toBit / 8;
    const std::uint8_t* source = from + fromBit / 8;
    const std::uint32_t shift = fromBit % 8;
    if (shift == 0) {
        std::memcpy(target, source, count / 8);
        target += count / 8;
        source += count / 8;
        count %= 8;
    }
    for (; count >= 64; count -= 64, target += 8, source += 8) {
        std::uint64_t word;
        std::memcpy(&word, source, sizeof word);
        word = word >> shift | std::uint64_t{source[8]} << (64 - shift);
        std::memcpy(target, &word, sizeof word);
    }
    for (; count >= 8; count -= 8) *target++ = static_cast<std::uint8_t>(bitsAt(source++, shift, 8));
    if (count > 0)
        putBits(target, 0, bitsAt(source, shift, static_cast<std::uint32_t>(count)),
                static_cast<std::uint32_t>(count));
}

}  // namespace platform
