#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "tools/memmerge/engine/mapping/AddressMapping.h"

// Data is a row of bits, the first one highest, that is cut into the words of lanes. A word with parity is a
// whole number of hexadecimal digits: filler bits, the parity bits, the data bits. So 9 bits take 12, 18 take
// 20, and 36 take 36.
namespace memmerge {

// The bits that a word of this lane takes.
std::uint64_t sourceWidth(const BitLaneType& lane);

// The bits from `position` up to `end`.
struct SourceBits {
    std::span<const std::uint8_t> bytes;
    std::uint64_t position, end;
    bool hasLostBits = false;  // some that were dealt as fillers aren't zero

    bool isEmpty() const { return position == end; }
};

// Addresses of some lanes that are read side by side, counted from their first.
struct LaneAddresses {
    std::uint64_t first, end;
    bool countWords;  // of single lanes; else bytes
};

// Deals the source to the lanes in turn, until it or the addresses are used up. Where it begins or ends
// inside a word, the word's other bits stay. The lanes must have content. False, and nothing written, when
// one of them is too small for its share.
bool dealWords(std::span<BitLaneType> lanes, const LaneAddresses& addresses, SourceBits& source);

// The row that gives one lane, from this word on, the words that it has.
std::vector<std::uint8_t> gatherWords(const BitLaneType& lane, std::uint64_t first, std::uint64_t count);

}  // namespace memmerge
