/*
 * Packs or unpacks a block into a spare one and swaps the two, so that the buffers are used again.
 */
#include <zlib.h>

#include <utility>

#include "foundation/streams/detail/Stages.h"

namespace ksl::iostreams::filter {

bool dp_compress::apply(Block& block) {
    uLongf size = kStoredLimit;
    if (compress2(packed_.payload(), &size, block.payload(), block.size, Z_BEST_COMPRESSION) != Z_OK)
        return false;
    packed_.size = size;
    packed_.plainLength = block.plainLength;
    std::swap(packed_, block);
    return true;
}

bool dp_decompress::apply(Block& block) {
    // The length from the header is also the room given to zlib: a payload that unpacks to more
    // fails.
    uLongf size = block.plainLength;
    if (uncompress(plain_.payload(), &size, block.payload(), block.size) != Z_OK) return false;
    plain_.size = size;
    plain_.plainLength = block.plainLength;
    std::swap(plain_, block);
    return true;
}

}  // namespace ksl::iostreams::filter
