#pragma once

#include <string>
#include <utility>
#include <vector>

#include "tools/bitstream/testing/Samples.h"

namespace samples {

struct Expansion {
    std::string bytes;
    std::vector<std::pair<int, int>> copies;  // length and place in the ring
};

// What a PROM makes of compressed data, when it has handed out so many bytes before and remembers none of
// them. A packet that is cut short throws.
inline Expansion expand(const std::string& packets, std::size_t before = 0) {
    const std::string control = withBitsReversed(packets);
    Expansion out;
    std::string ring(256, '?');
    for (std::size_t at = 0; at < packets.size();) {
        const int header = static_cast<std::uint8_t>(control[at++]);
        std::string piece;
        if (header < 128) {
            for (int i = 0; i <= header; ++i) piece += packets.at(at++);
        } else {
            const auto [length, place] =
                out.copies.emplace_back(header - 127, static_cast<std::uint8_t>(control.at(at++)));
            for (int i = 0; i < length; ++i) piece += ring[(place + i) % 256];
        }
        for (const char byte : piece) ring[before++ % 256] = byte;
        out.bytes += piece;
    }
    return out;
}

}  // namespace samples
