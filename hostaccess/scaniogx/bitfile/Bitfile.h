#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

namespace hostaccess {

// What it takes to download and run the design of one of the host's bitfiles.
struct Bitfile {
    std::vector<std::uint8_t> bitstream;  // the content of a .bit file
    std::uint32_t version = 0;            // of the bitstream
    bool autoRuns = false;                // the design starts by itself after a download
    std::array<std::uint32_t, 4> signature{};
    // In bytes, with the design's base address.
    std::uint32_t resetAddress = 0, controlAddress = 0, signatureAddress = 0;
};

// Fails with HVSCANIOGX_BAD_BITFILE when the text is no bitfile, or one of these values is missing or
// malformed.
Bitfile readBitfile(std::string_view text);

}  // namespace hostaccess
