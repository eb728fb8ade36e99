#include "foundation/streams/detail/BlockIndex.h"

#include <algorithm>

namespace ksl::iostreams {
namespace {

bool readAll(device::file_source& source, std::uint8_t* to, std::size_t size) {
    while (size > 0) {
        const auto count = source.read(reinterpret_cast<char*>(to), static_cast<std::streamsize>(size));
        if (count <= 0) return false;
        to += count;
        size -= static_cast<std::size_t>(count);
    }
    return true;
}

}  // namespace

bool readBlock(device::file_source& source, Block& block) {
    if (!readAll(source, block.header().data(), kHeaderSize)) return false;
    const auto lengths = BlockLengths::of(block.header());
    if (!lengths.arePossible()) return false;
    block.plainLength = lengths.plain;
    block.size = lengths.stored;
    return readAll(source, block.payload(), block.size);
}

BlockIndex::BlockIndex(device::file_source& source) {
    const std::int64_t fileSize = source.seek(0, std::ios_base::end);
    std::array<std::uint8_t, kHeaderSize> header;
    for (Place next{0, 0}; next.file < fileSize;) {
        source.seek(next.file, std::ios_base::beg);
        whole_ = readAll(source, header.data(), kHeaderSize);
        const auto lengths = BlockLengths::of(header);
        next.file += kHeaderSize + lengths.stored;
        next.plain += lengths.plain;
        whole_ = whole_ && lengths.arePossible() && next.file <= fileSize;
        if (!whole_) break;
        places_.push_back(next);
    }
}

BlockIndex::Place BlockIndex::find(std::int64_t plain) const {
    if (plain < 0 || plain >= plainSize()) return {};
    return *std::prev(std::ranges::upper_bound(places_, plain, {}, &Place::plain));
}

}  // namespace ksl::iostreams
