/*
 * Holds the check against fixed values for single writes, against a plain CRC taken bit by bit,
 * and at the step where the 22-bit sum loses its top bit. The CRC's rounds of four words are
 * reached only by the test that feeds many words in one call.
 */
#include "tools/memmerge/check/RunningCheck.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

namespace memmerge {
namespace {

using enum RunningCheck::Kind;

TEST(RunningCheck, GivesKnownValues) {
    struct Case {
        RunningCheck::Kind kind;
        std::uint32_t address, word, value;
    };
    constexpr Case kCases[] = {
        {Crc16With5Bits, 0, 1, 0xC1E1}, {Crc16With5Bits, 1, 0, 0xC601},      {Crc16With5Bits, 4, 7, 0x1DA0},
        {Crc16With4Bits, 4, 7, 0x3B40}, {Crc32cWith5Bits, 4, 7, 0x715051CB}, {Sum22, 5, 7, 0x50007},
    };
    for (const Case& c : kCases) {
        RunningCheck check(c.kind);
        check.feed(c.address, c.word);
        EXPECT_EQ(check.value(), c.value) << c.address << " " << c.word;
    }
}

TEST(RunningCheck, TakesManyWordsAsItTakesSingleBits) {
    std::mt19937 random(7);
    // 99 words are 24 rounds of four and three left over, so both loops of the CRC run.
    std::vector<std::uint32_t> words(99);
    for (std::uint32_t& word : words) word = random();
    constexpr std::uint32_t kAddress = 2;
    std::uint32_t expected = 0;
    for (const std::uint32_t word : words) {
        for (unsigned bit = 0; bit < 37; ++bit) {
            // Bits 0 to 31 are the word, lowest first, and bits 32 to 36 the address.
            const std::uint32_t in = (std::uint64_t{kAddress} << 32 | word) >> bit & 1;
            expected = expected >> 1 ^ ((expected ^ in) & 1 ? 0x82F63B78 : 0);
        }
    }
    RunningCheck check(Crc32cWith5Bits);
    check.feed(kAddress, words);
    EXPECT_EQ(check.value(), expected);
}

TEST(RunningCheck, FoldsTheTopBitOfASumBackIn) {
    RunningCheck check(Sum22);
    // The 1 goes in first and the 21 zeros after it move it up to bit 21.
    for (int i = 0; i < 22; ++i) check.feed(0, i == 0);
    EXPECT_EQ(check.value(), 0x200000u);
    check.feed(0, 0);
    EXPECT_EQ(check.value(), 0x9081u);
}

}  // namespace
}  // namespace memmerge
