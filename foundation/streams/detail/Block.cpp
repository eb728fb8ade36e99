/*
 * Turns block headers into lengths and back. Reading is strict: a field that is no number becomes
 * UINT32_MAX, which then fails the same limits as any length that is too large.
 */
#include "foundation/streams/detail/Block.h"

#include <algorithm>
#include <charconv>
#include <cstring>

namespace ksl::iostreams {
namespace {

constexpr std::size_t kFieldSize = 8;

// A field is blanks and then digits. What else stands there makes it larger than any length.
std::uint32_t numberIn(std::span<const std::uint8_t> field) {
    auto first = reinterpret_cast<const char*>(field.data());
    const auto last = first + field.size();
    first = std::find_if(first, last, [](char c) { return c != ' '; });
    std::uint32_t value = 0;
    // "    fa00" gives 64000. Blanks alone leave first == last, and a sign or a blank between
    // digits stops from_chars early: both give UINT32_MAX.
    return std::from_chars(first, last, value, 16).ptr == last && first != last ? value : UINT32_MAX;
}

void putNumber(std::uint32_t value, std::span<std::uint8_t> field) {
    char digits[kFieldSize];
    const auto length =
        static_cast<std::size_t>(std::to_chars(digits, digits + kFieldSize, value, 16).ptr - digits);
    std::ranges::fill(field, std::uint8_t{' '});
    std::memcpy(field.data() + kFieldSize - length, digits, length);
}

}  // namespace

std::optional<BlockLengths> BlockLengths::of(std::span<const std::uint8_t, kHeaderSize> header) {
    const BlockLengths lengths{numberIn(header.subspan<kTagSize, kFieldSize>()),
                               numberIn(header.last<kFieldSize>())};
    // The limit on stored is tested before the product, which therefore stays at or below 65536 *
    // 1032 = 67633152 and fits 32 bits.
    const bool arePossible = lengths.stored > 0 && lengths.stored <= kStoredLimit &&
                             lengths.plain <= kPlainLimit && lengths.plain <= lengths.stored * kTightest;
    return arePossible ? std::optional(lengths) : std::nullopt;
}

void BlockLengths::writeTo(Header header, std::string_view tag) const {
    std::memcpy(header.data(), tag.data(), kTagSize);
    putNumber(plain, header.subspan<kTagSize, kFieldSize>());
    putNumber(stored, header.last<kFieldSize>());
}

}  // namespace ksl::iostreams
