/*
 * Gathers plain bytes in the payload of one block, and at each sync passes the block through the
 * stages and appends it to the file. The first failure is kept in lost_; from then on no block is
 * written and each sync fails with that error.
 */
#include <algorithm>
#include <cerrno>

#include "foundation/streams/detail/Container.h"

namespace ksl::iostreams::filter {

bool writeBlock(Descriptor& sink, std::string_view tag, Block& block) {
    BlockLengths{block.plainLength, static_cast<std::uint32_t>(block.size)}.writeTo(block.header(), tag);
    const auto start = sink.seek(0, std::ios_base::end);
    if (sink.writeAll(block.header().data(), kHeaderSize + block.size)) return true;
    const int error = errno;
    // A block written in part is cut off again. These calls can change errno, so the error of the
    // write is put back after them.
    sink.seek(start, std::ios_base::beg);
    sink.truncateHere();
    errno = error;
    return false;
}

dp_writer::dp_writer(std::string tag, Descriptor sink, Stages stages, std::int64_t plainSize)
    : tag_(std::move(tag)), sink_(std::move(sink)), stages_(std::move(stages)), plainSize_(plainSize) {
    beginBlock();
}

dp_writer::~dp_writer() { sync(); }

void dp_writer::beginBlock() {
    const auto first = reinterpret_cast<char*>(block_.payload());
    setp(first, first + kPlainBlock);
}

int dp_writer::sync() {
    const auto held = pptr() - pbase();
    if (held > 0 && lost_ == 0) {
        block_.plainLength = static_cast<std::uint32_t>(held);
        block_.size = block_.plainLength;
        plainSize_ += held;
        // A stage may fail without setting errno; cleared here, it then stays 0 and becomes EIO
        // below.
        errno = 0;
        const bool written =
            std::ranges::all_of(stages_, [this](auto& stage) { return stage->apply(block_); }) &&
            writeBlock(sink_, tag_, block_);
        if (!written) lost_ = errno != 0 ? errno : EIO;
        // The stages have worked on the same block, so the put area is laid out anew.
        beginBlock();
    }
    if (lost_ == 0) return 0;
    errno = lost_;
    return -1;
}

dp_writer::int_type dp_writer::overflow(int_type next) {
    if (sync() != 0) return traits_type::eof();
    if (!traits_type::eq_int_type(next, traits_type::eof())) sputc(traits_type::to_char_type(next));
    return traits_type::not_eof(next);
}

dp_writer::pos_type dp_writer::seekoff(off_type, std::ios_base::seekdir, std::ios_base::openmode) {
    // The arguments are ignored and the present block is ended: a tell after 10 bytes writes a
    // block of 10.
    return sync() == 0 ? plainSize_ : off_type(-1);
}

dp_writer::pos_type dp_writer::seekpos(pos_type, std::ios_base::openmode which) {
    return seekoff(0, std::ios_base::cur, which);
}

}  // namespace ksl::iostreams::filter
