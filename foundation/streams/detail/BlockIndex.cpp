/*
 * Finds the blocks of a container by stepping from header to header, without reading payloads. The
 * resulting list lets a position in the plain data be turned into a place in the file.
 */
#include "foundation/streams/detail/BlockIndex.h"

#include <algorithm>
#include <span>

namespace ksl::iostreams {

bool readAll(device::file_source& source, void* to, std::size_t size) {
    for (auto next = static_cast<char*>(to); size > 0;) {
        const auto count = source.read(next, static_cast<std::streamsize>(size));
        if (count <= 0) return false;
        next += count;
        size -= static_cast<std::size_t>(count);
    }
    return true;
}

bool readBlock(device::file_source& source, Block& block) {
    if (!readAll(source, block.header().data(), kHeaderSize)) return false;
    const auto lengths = BlockLengths::of(block.header());
    if (!lengths) return false;
    block.plainLength = lengths->plain;
    block.size = lengths->stored;
    return readAll(source, block.payload(), block.size);
}

BlockIndex::BlockIndex(device::file_source& source) {
    const std::int64_t fileSize = source.seek(0, std::ios_base::end);
    std::array<std::uint8_t, kHeaderSize> header;
    Place next = places_.back();
    while (next.file < fileSize) {
        if (source.seek(next.file, std::ios_base::beg) != next.file ||
            !readAll(source, header.data(), kHeaderSize)) {
            break;
        }
        const auto lengths = BlockLengths::of(header);
        const bool mayBeEmpty =
            next.file == 0 && std::ranges::equal(std::span(header).first<kTagSize>(), kHybridTag);
        if (!lengths || (lengths->plain == 0 && !mayBeEmpty)) break;
        // A block that runs past the end still moves next but is not listed: in a file of 100
        // bytes, a stored length of 200 gives 224, so whole_ becomes false.
        next.file += kHeaderSize + lengths->stored;
        next.plain += lengths->plain;
        if (next.file <= fileSize) places_.push_back(next);
    }
    whole_ = next.file == fileSize;
}

BlockIndex::Place BlockIndex::find(std::int64_t plain) const {
    if (plain < 0 || plain >= plainSize()) return {};
    // The last place at or before the byte. In a hybrid container the key block and the first data
    // block both start at plain 0, and this picks the data block.
    return *std::prev(std::ranges::upper_bound(places_, plain, {}, &Place::plain));
}

}  // namespace ksl::iostreams
