/*
 * Keeps bits in 64-bit words and does the work on ranges through visitBits, which cuts a half-open
 * range into word indexes and masks. Members get inclusive ranges that may reach too far; endOf
 * turns them into half-open ones within the length. So the bits behind the length stay clear,
 * which copying and searching rely on.
 */
#include "utilities/containers/UT_BITVEC.h"

#include <bit>
#include <new>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/streams/Port_Stream.h"

namespace {

constexpr std::uint64_t kWordBits = 64;

// Calls `visit` with the index of each word that has bits of the range, and the mask of those bits.
void visitBits(std::uint64_t first, std::uint64_t end, auto visit) {
    while (first < end) {
        const std::uint64_t offset = first % kWordBits, count = std::min(kWordBits - offset, end - first);
        // count is 1 to 64, so neither shift reaches 64, which would be undefined. The range from
        // 60 to 130 gives four bits of word 0, all of word 1 and two of word 2.
        visit(first / kWordBits, ~std::uint64_t(0) >> (kWordBits - count) << offset);
        first += count;
    }
}

}  // namespace

void UT_BITVEC::resize(std::uint64_t length) try {
    // Setting bit ~0u asks for 4294967296 bits, which length_ can't hold; it ends like a failed
    // allocation.
    if (length > ~0u) throw std::bad_alloc();
    words_.resize((length + kWordBits - 1) / kWordBits);
    length_ = static_cast<unsigned>(length);
} catch (const std::bad_alloc&) {
    PORT_MESSAGE("Utilities").issueFatal(1, "Out of memory.\n");
}

std::uint64_t UT_BITVEC::endOf(unsigned last) const {
    // Adding in 64 bits keeps ~0u from wrapping to 0, which would make the range empty.
    return std::min<std::uint64_t>(last + std::uint64_t(1), length_);
}

UT_BITVEC& UT_BITVEC::operator=(const UT_BITVEC& other) {
    resize(other.length_);
    std::ranges::copy(other.words_, words_.begin());
    return *this;
}

UT_BITVEC& UT_BITVEC::operator|=(const UT_BITVEC& other) {
    visitBits(0, std::min(length_, other.length_),
              [&](std::size_t i, Word mask) { words_[i] |= other.words_[i] & mask; });
    return *this;
}

UT_BITVEC& UT_BITVEC::operator^=(const UT_BITVEC& other) {
    visitBits(0, std::min(length_, other.length_),
              [&](std::size_t i, Word mask) { words_[i] ^= other.words_[i] & mask; });
    return *this;
}

UT_BITVEC& UT_BITVEC::operator&=(const UT_BITVEC& other) {
    visitBits(0, std::min(length_, other.length_),
              [&](std::size_t i, Word mask) { words_[i] &= other.words_[i] | ~mask; });
    // Clears what the other vector doesn't reach: with lengths 100 and 3, bits 3 to 99. If the
    // other is at least as long, the range is empty.
    reset_range_bits(other.length_, ~0u);
    return *this;
}

void UT_BITVEC::set_range_bits(unsigned first, unsigned last) {
    // Has to come first, as endOf cuts the range at the current length.
    reach(last);
    visitBits(first, endOf(last), [this](std::size_t i, Word mask) { words_[i] |= mask; });
}

void UT_BITVEC::reset_range_bits(unsigned first, unsigned last) {
    visitBits(first, endOf(last), [this](std::size_t i, Word mask) { words_[i] &= ~mask; });
}

int UT_BITVEC::count_set_range_bits(unsigned first, unsigned last) const {
    int count = 0;
    visitBits(first, endOf(last),
              [&](std::size_t i, Word mask) { count += std::popcount(words_[i] & mask); });
    return count;
}

int UT_BITVEC::find_nth_set_bit_from(unsigned k, unsigned from) const {
    // Hides the bits before `from` in the first word only. The search needs no check against
    // length_, because the bits behind it are clear.
    Word mask = ~Word(0) << from % kWordBits;
    for (std::size_t i = from / kWordBits; i < words_.size(); ++i, mask = ~Word(0)) {
        Word word = words_[i] & mask;
        const auto count = static_cast<unsigned>(std::popcount(word));
        if (k >= count) {
            k -= count;
            continue;
        }
        // Each step drops the lowest set bit: with k = 1, 10110 becomes 10100, and the answer is
        // bit 2. As k is below count, a bit is left.
        for (; k > 0; --k) word &= word - 1;
        return static_cast<int>(i * kWordBits + static_cast<unsigned>(std::countr_zero(word)));
    }
    return -1;
}

const char* UT_BITVEC::digit(unsigned index) const {
    return words_[index / kWordBits] >> index % kWordBits & 1 ? "1" : "0";
}

void UT_BITVEC::print() const {
    for (unsigned i = 0; i < length_; ++i) PORT_MESSAGE("Utilities").issueStatus(digit(i));
}

void UT_BITVEC::print(Port::Stream& stream) const {
    for (unsigned i = 0; i < length_; ++i) stream << digit(i);
    stream.flush();
}
