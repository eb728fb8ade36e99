#pragma once

#include <cstdint>
#include <vector>

#include "foundation/streams/detail/Block.h"
#include "foundation/streams/file_source.h"

namespace ksl::iostreams {

// False when the source ends before, or fails: then errno says why.
bool readAll(device::file_source& source, void* to, std::size_t size);
// Reads the block at the source's position as it is stored. False at the end and for a damaged one.
bool readBlock(device::file_source& source, Block& block);

// Where the blocks of a container begin, learnt from their headers alone.
class BlockIndex {
public:
    // The start of a block: its header's place in the file, the place of its first byte in the plain data.
    struct Place {
        std::int64_t file = -1;
        std::int64_t plain = -1;
    };

    explicit BlockIndex(device::file_source& source);

    // The block that holds this byte of the plain data; {-1, -1} at or behind the end.
    Place find(std::int64_t plain) const;
    std::int64_t plainSize() const { return places_.back().plain; }
    // False when something follows the last block that is none, or couldn't be read: a cut or damaged file,
    // and anything that has no size, such as a pipe.
    bool isWhole() const { return whole_; }

private:
    std::vector<Place> places_{{0, 0}};  // the last one is the end
    bool whole_;
};

}  // namespace ksl::iostreams
