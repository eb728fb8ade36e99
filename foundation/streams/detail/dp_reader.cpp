/*
 * Reads a container block by block as one plain stream. The index finds the block for a plain
 * position, the block passes the stages, and the get area is laid over its payload. position_ is
 * the plain position where the get area ends, or, without one, where reading goes on.
 */
#include <algorithm>
#include <cerrno>

#include "foundation/streams/detail/Container.h"

namespace ksl::iostreams::filter {

dp_reader::dp_reader(std::string tag, device::file_source source, Stages stages)
    : tag_(std::move(tag)), source_(std::move(source)), stages_(std::move(stages)), index_(source_) {}

bool dp_reader::load(const BlockIndex::Place& place) {
    // The first step that fails ends the load. What the stages leave must be exactly as long as
    // the block's plain length.
    return source_.seek(place.file, std::ios_base::beg) == place.file && readBlock(source_, block_) &&
           std::ranges::all_of(stages_, [this](auto& stage) { return stage->apply(block_); }) &&
           block_.size == block_.plainLength;
}

dp_reader::int_type dp_reader::underflow() {
    if (gptr() < egptr()) return traits_type::to_int_type(*gptr());
    const auto place = index_.find(position_);
    if (place.file < 0) {
        if (!index_.isWhole()) errno = EIO;
        return traits_type::eof();
    }
    // When the block starts at 1000 and position_ is 1300, reading begins 300 bytes into it.
    const auto skipped = position_ - place.plain;
    if (!load(place) || skipped >= static_cast<std::int64_t>(block_.size)) {
        // load() may have overwritten block_, so a later seek must not go back into the old get
        // area.
        setg(nullptr, nullptr, nullptr);
        errno = EIO;
        return traits_type::eof();
    }
    const auto first = reinterpret_cast<char*>(block_.payload());
    setg(first, first + skipped, first + block_.size);
    position_ = place.plain + static_cast<std::int64_t>(block_.size);
    return traits_type::to_int_type(*gptr());
}

dp_reader::pos_type dp_reader::seekoff(off_type offset, std::ios_base::seekdir way, std::ios_base::openmode) {
    if (way == std::ios_base::cur) offset += position_ - (egptr() - gptr());
    if (way == std::ios_base::end) offset += index_.plainSize();
    if (offset < 0) return pos_type(off_type(-1));
    if (offset <= position_ && offset >= position_ - (egptr() - eback())) {
        setg(eback(), egptr() - (position_ - offset), egptr());
    } else {
        // Nothing is read here; the next underflow() loads the block around position_.
        setg(nullptr, nullptr, nullptr);
        position_ = offset;
    }
    return offset;
}

dp_reader::pos_type dp_reader::seekpos(pos_type position, std::ios_base::openmode which) {
    return seekoff(off_type(position), std::ios_base::beg, which);
}

}  // namespace ksl::iostreams::filter
