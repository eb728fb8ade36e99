#pragma once

#include <cstdint>
#include <span>

#include "tools/memmerge/engine/messages/Listing.h"

namespace memmerge {

// The title and the banner, as a comment.
void writeMemHeader(TextOutput& output, const char* commentPrefix, const char* title);

// Words that lie side by side, each least significant bit first.
struct MemWords {
    std::span<const std::uint8_t> data;
    std::uint64_t dataWidth;
    std::span<const std::uint8_t> parity = {};
    std::uint64_t parityWidth = 0;  // its digits stand before those of the data
};

// "@" with this address, then `count` words from the one with the index `first` on.
void writeMemData(TextOutput& output, std::uint64_t address, const MemWords& words, std::uint64_t first,
                  std::uint64_t count);
// The same for a row of bits, the first one highest, that is cut into words of this width.
void writeMemRow(TextOutput& output, std::uint64_t address, std::span<const std::uint8_t> row,
                 std::uint64_t width);

}  // namespace memmerge
