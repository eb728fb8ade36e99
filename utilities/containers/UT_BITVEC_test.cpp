/*
 * Compares UT_BITVEC with a std::vector<bool> that gets the same changes by plain loops, and shows
 * both as text of ones and zeros. The random numbers start from fixed seeds, so a failing round
 * comes back in the next run. Lengths and ranges are drawn apart from each other, so ranges can
 * cross the end or lie behind it.
 */
#include "utilities/containers/UT_BITVEC.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "foundation/portability/files/Port_File.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"

namespace {

using Row = std::vector<bool>;

// The messages have to be caught before print() runs. They come one for each bit, and their joined
// text compares with that of a Row.
std::string digits(const UT_BITVEC& bits) {
    Port::TestMessages messages;
    bits.print();
    return messages.text();
}

std::string digits(const Row& row) {
    std::string text;
    for (const bool bit : row) text += bit ? '1' : '0';
    return text;
}

// A row of bits and the vector that should be equal to it.
struct Pair {
    // row must stay declared before bits, which takes its length from it. Lengths are 0 to 199, so
    // a pair may be empty.
    explicit Pair(std::mt19937& random) : row(random() % 200), bits(static_cast<unsigned>(row.size())) {
        for (unsigned i = 0; i < row.size(); ++i) {
            // set() returns true, so one expression sets the bit on both sides.
            if (random() % 3 == 0) row[i] = bits.set(i);
        }
    }
    void fill(unsigned first, unsigned last, bool value) {
        // Setting makes the row longer when last lies behind its end; clearing doesn't, just as in
        // the vector.
        if (value) row.resize(std::max<std::size_t>(row.size(), last + 1));
        for (unsigned i = first; i <= last && i < row.size(); ++i) row[i] = value;
    }
    Row row;
    UT_BITVEC bits;
};

TEST(BitVector, ChangesRanges) {
    std::mt19937 random(1);
    for (int round = 0; round < 500; ++round) {
        Pair pair(random);
        const unsigned first = random() % 200, last = first + random() % 100;
        const unsigned size = std::max<unsigned>(last + 1, pair.row.size());
        switch (round % 4) {
            case 0:
                pair.bits.set_range_bits(first, last);
                pair.fill(first, last, true);
                break;
            case 1:
                pair.bits.set_range_bytes(first, last);
                // The vector grows only as far as last, not to the end of its byte. With 15 bits
                // and a range from 10 to 20, size is 21 and bits 8 to 20 are set, not 8 to 23.
                pair.fill(first / 8 * 8, std::min(last / 8 * 8 + 7, size - 1), true);
                break;
            case 2:
                pair.bits.reset_range_bits(first, last);
                pair.fill(first, last, false);
                break;
            case 3:
                pair.bits.reset_range_bytes(first, last);
                pair.fill(first / 8 * 8, last / 8 * 8 + 7, false);
                break;
        }
        ASSERT_EQ(digits(pair.bits), digits(pair.row)) << round << ": " << first << " to " << last;
    }
}

TEST(BitVector, CombinesWithLongerAndShorterOnes) {
    std::mt19937 random(2);
    for (int round = 0; round < 500; ++round) {
        Pair a(random);
        const Pair b(random);
        const UT_BITVEC& answer = round % 3 == 0   ? a.bits |= b.bits
                                  : round % 3 == 1 ? a.bits &= b.bits
                                                   : a.bits ^= b.bits;
        for (std::size_t i = 0; i < a.row.size(); ++i) {
            // Bits that b lacks count as clear, and those it has behind the end of a are left out.
            const bool own = a.row[i], other = i < b.row.size() && b.row[i];
            a.row[i] = round % 3 == 0 ? own || other : round % 3 == 1 ? own && other : own != other;
        }
        ASSERT_EQ(digits(answer), digits(a.row)) << round;
    }
}

TEST(BitVector, CountsAndFinds) {
    std::mt19937 random(3);
    for (int round = 0; round < 500; ++round) {
        const Pair pair(random);
        const unsigned size = pair.row.size(), first = random() % 200, last = first + random() % 100;
        std::vector<int> set;
        // Leaves the indexes it counted in `set`, where nth looks them up. So the order of the
        // calls below matters: after the count from 0 it holds all set bits, after the one from
        // `first` only the later ones.
        const auto count = [&](unsigned from, unsigned to) {
            set.clear();
            for (unsigned i = from; i <= to && i < size; ++i) {
                if (pair.row[i]) set.push_back(static_cast<int>(i));
            }
            return static_cast<int>(set.size());
        };
        EXPECT_EQ(pair.bits.count_set_range_bits(first, last), count(first, last));
        EXPECT_EQ(pair.bits.count_set_range_bytes(first, last), count(first / 8 * 8, last / 8 * 8 + 7));
        EXPECT_EQ(pair.bits.count_set_bits(), count(0, size));
        const auto nth = [&](unsigned k) { return k < set.size() ? set[k] : -1; };
        const unsigned k = random() % 60;
        EXPECT_EQ(pair.bits.find_nth_set_bit(k), nth(k));
        count(first, size);
        EXPECT_EQ(pair.bits.find_nth_set_bit_from(k, first), nth(k));
        EXPECT_EQ(pair.bits.find_next_set_bit(first), nth(0));
    }
}

TEST(BitVector, CopiesAndPrints) {
    const UT_BITVEC none;
    UT_BITVEC bits(3), other(100);
    bits.set(0);
    other.set(99);
    // The target takes over the shorter length too: 100 bits become 3, and bit 99 is gone.
    other = bits;
    other = other;
    const platform::TestFolder folder;
    const std::string path = folder / "bits";
    Port::Stream* const file = Port::File::open(path, Port::Stream::Write, true);
    UT_BITVEC(other).print(*file);
    // The file is still open here, so this needs the flush at the end of print().
    EXPECT_EQ(folder.read("bits"), "100") << "written at once";
    Port::File::close(file);
    EXPECT_EQ(digits(none), std::string(32, '0'));
}

TEST(BitVector, EndsTheProcessWhenItGetsTooLong) {
    // Bit 4294967295 would need a length of 4294967296, one more than an unsigned holds.
    EXPECT_EXIT(UT_BITVEC().set(~0u), testing::ExitedWithCode(1), "Out of memory.");
}

}  // namespace
