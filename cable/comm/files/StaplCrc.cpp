/*
 * Computes the CRC with a table that takes 16 bytes per step, and byte by byte for what is left.
 * The state lasts from call to call, so the result doesn't depend on how the text is split into
 * add() calls.
 */
#include "cable/comm/files/StaplCrc.h"

#include <algorithm>
#include <array>

namespace DorCommNS {
namespace {

constexpr std::uint16_t kReflectedPolynomial = 0x8408;
constexpr std::size_t kBytesAtOnce = 16;

// Row n: what a byte makes of an empty state when n zero bytes follow it.
constexpr auto kEffects = [] {
    std::array<std::array<std::uint16_t, 256>, kBytesAtOnce> effects{};
    for (unsigned byte = 0; byte < 256; ++byte) {
        unsigned state = byte;
        for (auto& row : effects) {
            for (int bit = 0; bit < 8; ++bit) state = state >> 1 ^ (state & 1 ? kReflectedPolynomial : 0);
            row[byte] = static_cast<std::uint16_t>(state);
        }
    }
    return effects;
}();

}  // namespace

void StaplCrc::add(std::string_view text) {
    while (!text.empty()) {
        const std::string_view counted = text.substr(0, text.find('\r'));
        addAll(counted);
        // Without a carriage return, counted is the whole text and size() + 1 would go past its
        // end. "A\r\nB" is counted as "A" and "\nB".
        text.remove_prefix(std::min(counted.size() + 1, text.size()));
    }
}

void StaplCrc::addAll(std::string_view text) {
    const auto effect = [](std::size_t following, unsigned byte) { return kEffects[following][byte & 0xFF]; };
    unsigned state = state_;
    for (; text.size() >= kBytesAtOnce; text.remove_prefix(kBytesAtOnce)) {
        unsigned next = 0;
#pragma GCC unroll 16
        for (std::size_t i = 2; i < kBytesAtOnce; ++i) next ^= effect(kBytesAtOnce - 1 - i, text[i]);
        // The 16-bit state reaches only the first two bytes, so it is folded into them. Each byte
        // is looked up by the number of bytes behind it: 15 for the first, 0 for the last.
        state =
            next ^ effect(kBytesAtOnce - 1, text[0] ^ state) ^ effect(kBytesAtOnce - 2, text[1] ^ state >> 8);
    }
    for (const char character : text) state = state >> 8 ^ effect(0, character ^ state);
    state_ = static_cast<std::uint16_t>(state);
}

}  // namespace DorCommNS
