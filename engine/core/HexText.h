#pragma once

#include <cstddef>
#include <optional>
#include <string_view>

#include "engine/util/Pel_ByteBuffer.h"
#include "platform/Export.h"

namespace PelRT {

// Answers the number that hexadecimal digits spell, as `size` bytes. Of a longer text the last digits count;
// a shorter one is continued by zeros or, with `fillWithOnes`, ones. Empty when a character that counts is no
// digit.
DORVEL_API std::optional<Pel_ByteBuffer> bytesOfHexText(std::string_view text, std::size_t size,
                                                        bool fillWithOnes);

}  // namespace PelRT
