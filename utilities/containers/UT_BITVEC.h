#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "platform/Export.h"

namespace Port {
class Stream;
}

// A row of bits that grows when bits behind its end are set. It ends the process when memory runs out.
//
// Ranges include both ends, and reach no further than the last bit where nothing is set. The functions for
// bytes widen their range to whole groups of eight bits.
class DORVEL_API UT_BITVEC {
public:
    explicit UT_BITVEC(unsigned length = 32) { resize(length); }
    UT_BITVEC(const UT_BITVEC& other) { *this = other; }
    UT_BITVEC& operator=(const UT_BITVEC& other);

    // The length stays. Bits behind the end of the other vector count as clear.
    UT_BITVEC& operator|=(const UT_BITVEC& other);
    UT_BITVEC& operator&=(const UT_BITVEC& other);
    UT_BITVEC& operator^=(const UT_BITVEC& other);

    unsigned char set(unsigned index) {
        set_range_bits(index, index);
        return true;
    }
    void set_range_bits(unsigned first, unsigned last);
    void set_range_bytes(unsigned first, unsigned last) {
        reach(last);
        set_range_bits(first & ~7u, std::min(last | 7u, length_ - 1));
    }
    void reset_range_bits(unsigned first, unsigned last);
    void reset_range_bytes(unsigned first, unsigned last) { reset_range_bits(first & ~7u, last | 7u); }

    int count_set_bits() const { return count_set_range_bits(0, ~0u); }
    int count_set_range_bits(unsigned first, unsigned last) const;
    int count_set_range_bytes(unsigned first, unsigned last) const {
        return count_set_range_bits(first & ~7u, last | 7u);
    }

    // The index of a bit, or -1 when there is none.
    int find_next_set_bit(unsigned from) const { return find_nth_set_bit_from(0, from); }
    int find_nth_set_bit(unsigned k) const { return find_nth_set_bit_from(k, 0); }
    // The set bit with `k` others before it, counted from `from` on.
    int find_nth_set_bit_from(unsigned k, unsigned from) const;

    // Shows a "1" or "0" for each bit: in status messages, one for each, or in the stream.
    void print() const;
    void print(Port::Stream& stream) const;

private:
    using Word = std::uint64_t;

    void resize(std::uint64_t length);
    void reach(unsigned index) {
        if (index >= length_) resize(index + std::uint64_t(1));
    }
    // One behind the last bit of a range that may reach too far.
    std::uint64_t endOf(unsigned last) const;
    const char* digit(unsigned index) const;

    unsigned length_ = 0;
    std::vector<Word> words_;  // the bits behind the length are clear
};
