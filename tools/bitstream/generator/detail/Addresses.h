#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tools/bitstream/bitfile/BitstreamTypes.h"

// Load addresses as users write them: hexadecimal, with or without "0x", and counted in words of the PROM. An
// image that is laid upward begins at the lowest byte of its word, one that is laid downward at the highest.
// Each function answers the address of that byte, or nothing after an error message.
namespace bitimage {

// Also "segment:offset", where a segment counts 16 bytes whatever the width.
std::optional<std::int64_t> bitFileAddress(std::string_view text, bool up, BS_DATAWIDTH width);
std::optional<std::int64_t> dataFileAddress(std::string_view text, bool up, BS_DATAWIDTH width);
// One that was computed, in bytes.
std::optional<std::int64_t> checkedAddress(std::int64_t address);

}  // namespace bitimage
