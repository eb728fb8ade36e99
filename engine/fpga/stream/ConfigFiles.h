#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>

#include "engine/util/Pel_ByteBuffer.h"

namespace PelRT {

// Readers of configuration files. Each answers the configuration stream as it is shifted into a device: the
// most significant bit of the stream's first byte is bit 0.

struct ConfigFileError : std::runtime_error {
    using std::runtime_error::runtime_error;
    // What is wrong in a line of a text file.
    ConfigFileError(const std::string& format, std::uint64_t line, const std::string& reason)
        : ConfigFileError("Input error in " + format + "-file:  line:" + std::to_string(line) + " - " +
                          reason) {}
};

// Spare room at the front of a stream, for the packets that some algorithms add behind the sync word.
constexpr std::size_t kSpareBytes = 20;

// A binary file: a header of texts that tell where the design comes from, and the stream.
Pel_ByteBuffer readBitFile(std::span<const std::uint8_t> file);

// Intel hexadecimal records with the image of a PROM, which holds the bits in the order in which they leave
// it. Checksums are not examined. Images of more than `mostBytes` are refused.
Pel_ByteBuffer readMcsFile(std::span<const std::uint8_t> file, std::uint64_t mostBytes);

// Text: a header with a line "Bits: N", then as many '0' and '1'.
Pel_ByteBuffer readRbtFile(std::span<const std::uint8_t> file);

}  // namespace PelRT
