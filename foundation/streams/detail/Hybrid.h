#pragma once

#include <cstdint>
#include <vector>

#include "foundation/streams/detail/Block.h"

namespace ksl::iostreams::filter {

// A hybrid container has a key of its own. Its first block, of plain length 0, holds that key wrapped
// with the installation's key pair.
// These throw key_error when the key file has no key pair.
std::vector<std::uint8_t> makeSessionKey(Block& wrapped);
// Empty for a block that wasn't made with this pair, or is damaged.
std::vector<std::uint8_t> unwrapSessionKey(Block& wrapped);

}  // namespace ksl::iostreams::filter
