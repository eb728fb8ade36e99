/*
 * Packs bits into a byte vector, most significant bit first, while numbits_ records the length
 * apart from the storage. After setnumbits() without `resize` the two may disagree, so the methods
 * that write call settle() before they touch the last byte. They rely on one invariant: the unused
 * bits of that byte are ones, so that appending only has to clear the zeros. A bit whose byte
 * isn't stored reads as one, which is also what settle() fills in.
 */
#include "tools/bitstream/bits/BS_BITSTREAM.h"

#include <algorithm>
#include <functional>

#include "tools/bitstream/detail/Messages.h"

namespace {

constexpr std::uint8_t kOnes = 0xFF;

constexpr std::uint8_t maskOf(std::int64_t index) { return static_cast<std::uint8_t>(0x80 >> index % 8); }

// Compares with std::less, which orders pointers into different arrays too; the built-in < leaves
// that unspecified.
bool liesWithin(std::span<const std::uint8_t> part, std::span<const std::uint8_t> whole) {
    const std::less<> before;
    return !before(part.data(), whole.data()) && before(part.data(), whole.data() + whole.size());
}

}  // namespace

std::span<const std::uint8_t> BS_BITSTREAM::bytes() const {
    return std::span(buffer_).first(std::min<std::size_t>(buffer_.size(), getnumbytes()));
}

std::span<std::uint8_t> BS_BITSTREAM::bytes() {
    return std::span(buffer_).first(std::min<std::size_t>(buffer_.size(), getnumbytes()));
}

void BS_BITSTREAM::settle() { buffer_.resize(getnumbytes(), kOnes); }

void BS_BITSTREAM::setnumbits(std::int64_t count, bool resize) {
    numbits_ = std::max<std::int64_t>(count, 0);
    if (resize) {
        settle();
        buffer_.shrink_to_fit();
    }
    // Bits behind a new end must become ones again, since addvalue() only clears. With 13 bits,
    // byte 1 gets 0xFF >> 5 = 0x07. A byte that isn't stored is left to settle().
    const bool endsWithinByte = numbits_ % 8 != 0 && numbits_ / 8 < std::ssize(buffer_);
    if (endsWithinByte) buffer_[numbits_ / 8] |= kOnes >> numbits_ % 8;
}

void BS_BITSTREAM::reserve(std::uint64_t moreBytes) {
    const std::size_t needed = getnumbytes() + moreBytes;
    // At least doubling keeps many small reservations from copying the buffer each time.
    if (needed > buffer_.capacity()) buffer_.reserve(std::max(needed, 2 * buffer_.capacity()));
}

void BS_BITSTREAM::addvalue(std::uint64_t value, int width) {
    settle();
    while (width > 0) {
        if (numbits_ % 8 == 0) buffer_.push_back(kOnes);
        const int free = 8 - static_cast<int>(numbits_ % 8);
        const int count = std::min(width, free);
        width -= count;
        // With 6 bits used and the 5 bits 10110 to add, the first turn has free = 2 and clears the
        // last bit for "10"; the second puts "110" at the top of a new byte.
        const unsigned zeros = static_cast<unsigned>(~value >> width) & ((1u << count) - 1);
        buffer_.back() &= static_cast<std::uint8_t>(~(zeros << (free - count)));
        numbits_ += count;
    }
}

void BS_BITSTREAM::addbits(int value, std::int64_t count) {
    const std::uint8_t eight = value ? kOnes : 0;
    for (; count > 0 && numbits_ % 8 != 0; --count) addbit(value);
    if (count <= 0) return;
    // An aligned stream skips the loop above, so nothing has settled the storage yet.
    settle();
    buffer_.insert(buffer_.end(), count / 8, eight);
    numbits_ += count / 8 * 8;
    addvalue(eight, static_cast<int>(count % 8));
}

void BS_BITSTREAM::addbytes(std::span<const std::uint8_t> bytes) {
    if (bytes.empty()) return;
    // Inserting may move the buffer and leave the span dangling, so bytes of this very stream are
    // copied first.
    if (liesWithin(bytes, buffer_)) return addbytes(std::vector(bytes.begin(), bytes.end()));
    settle();
    const std::size_t first = buffer_.size();
    const int used = static_cast<int>(numbits_ % 8);
    buffer_.insert(buffer_.end(), bytes.begin(), bytes.end());
    numbits_ += 8 * std::ssize(bytes);
    if (used == 0) return;

    // The new bytes move up into what was free of the last one.
    const std::span<std::uint8_t> moved = std::span(buffer_).subspan(first - 1);
    // With 3 bits used, the mask 0xE0 keeps them and the AND puts the top 5 bits of the first new
    // byte into the free ones.
    moved[0] &= static_cast<std::uint8_t>(~(kOnes >> used) | moved[1] >> used);
    for (std::size_t i = 1; i < moved.size(); ++i) {
        // Going upwards, the next byte is still unshifted when it is read. The last one is filled
        // up with ones.
        const std::uint8_t next = i + 1 < moved.size() ? moved[i + 1] : kOnes;
        moved[i] = static_cast<std::uint8_t>(moved[i] << (8 - used) | next >> used);
    }
}

void BS_BITSTREAM::addbuffer(std::int64_t count, const std::uint8_t* bytes) {
    if (count > 0) addbytes({bytes, static_cast<std::size_t>(count)});
}

void BS_BITSTREAM::addstream(const BS_BITSTREAM* other) {
    // Taken first, because `other` may be this stream. Appending 10 bits to 3 adds two whole
    // bytes, and the length then goes back from 19 to 13.
    const std::int64_t total = numbits_ + other->numbits_;
    addbytes(other->bytes());
    setnumbits(total, false);
    settle();
}

std::uint8_t BS_BITSTREAM::getbit(std::int64_t index) const {
    if (index < 0 || index >= numbits_)
        BS_MESSAGE.issueFatal(bitimage::kFailure, "getting bits: index past end -- %d", index);
    return index / 8 >= std::ssize(buffer_) || (buffer_[index / 8] & maskOf(index)) != 0;
}

void BS_BITSTREAM::putbit(std::int64_t index, int value) {
    if (index < 0 || index >= numbits_)
        BS_MESSAGE.issueFatal(bitimage::kFailure, "putting bits: index past end -- %d", index);
    // The byte may not be stored yet, and settling can move the buffer, so this precedes taking
    // the reference.
    settle();
    std::uint8_t& byte = buffer_[index / 8];
    byte = value ? byte | maskOf(index) : byte & ~maskOf(index);
}
