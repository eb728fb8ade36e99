/*
 * Checks the bit stream against a plain string of the digits 0 and 1, which goes through the same
 * random steps, and then pins down bit order, recorded lengths and fatal indices by small cases.
 * The last test does the same for the bitmap.
 */
#include "tools/bitstream/bits/BS_BITSTREAM.h"

#include "tools/bitstream/bits/Bs_Bitmap.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

using namespace samples;
using testing::ExitedWithCode;

TEST(BitStream, AppendsLikeATextOfDigitsAtEveryAlignment) {
    // The fixed seed repeats the same steps in each run.
    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round) {
        BS_BITSTREAM stream;
        std::string expected;
        for (int step = 0; step < 8; ++step) {
            const unsigned value = random(), count = random() % 30;
            BS_BITSTREAM other = streamOf(randomBytes(4, value));
            switch (random() % 6) {
                case 0:
                    stream.addvalue(value, count);
                    for (unsigned bit = count; bit-- > 0;) expected += value >> bit & 1 ? '1' : '0';
                    break;
                case 1:
                    stream.addbits(value & 1, count);
                    expected.append(count, value & 1 ? '1' : '0');
                    break;
                case 2:
                    // Shortens the length but keeps all four bytes stored, so addstream() has to
                    // leave out what lies behind the end.
                    other.setnumbits(count, false);
                    stream.addstream(&other);
                    expected += digitsOf(other);
                    break;
                case 3:
                    // Source and target are the same buffer here, which may move while it grows.
                    stream.addstream(&stream);
                    expected += expected;
                    break;
                case 4:
                    stream.addbytes(other.bytes());
                    expected += digitsOf(other);
                    break;
                default:
                    // Halving often ends within a byte; later steps then append behind bits that
                    // were cut off, with or without a resize.
                    expected.resize(expected.size() / 2);
                    stream.setnumbits(std::ssize(expected), value & 1);
            }
            ASSERT_EQ(digitsOf(stream), expected);
            // The unsigned negation modulo 8 gives the bits that are missing from the last byte:
            // for 13 digits, 3 ones.
            const std::string inWholeBytes = expected + std::string(-expected.size() % 8, '1');
            ASSERT_EQ(digitsOf(streamOf(bytesOf(stream))), inWholeBytes);
        }
    }
}

TEST(BitStream, BeginsEachByteWithItsMostSignificantBit) {
    BS_BITSTREAM stream;
    stream.addbit(1);
    stream.addbyte(0x81);
    // The nine bits so far are C0 and a one, stored as C0 FF. Setting bit 2 gives E0, and clearing
    // bit 0 gives 60. The 7 shows that any nonzero value counts as one.
    stream.putbit(2, 7);
    stream.putbit(0, 0);
    EXPECT_EQ(bytesOf(stream), fromHex("60 FF"));
}

TEST(BitStream, RecordsALengthWithoutTakingMemory) {
    BS_BITSTREAM stream;
    stream.setnumbits(std::int64_t{1} << 50, false);
    EXPECT_EQ(stream.getnumbytes(), std::int64_t{1} << 47);
    EXPECT_TRUE(stream.bytes().empty());
    // No byte is stored at this index, so the bit reads as one.
    EXPECT_EQ(stream.getbit(std::int64_t{1} << 49), 1);
}

TEST(BitStream, EndsTheProcessForABitThatItLacks) {
    BS_BITSTREAM stream = streamOf("a");
    EXPECT_EXIT(stream.getbit(8), ExitedWithCode(1), "getting bits: index past end -- 8");
    EXPECT_EXIT(stream.putbit(-1, 0), ExitedWithCode(1), "putting bits: index past end -- -1");
}

TEST(Bitmap, KeepsItsBitsApart) {
    // Nine columns take two bytes in each row, so column 8 of row 0 and column 0 of row 1 lie in
    // different bytes.
    Bs_Bitmap map(2, 9);
    map.set(0, 8, 1);
    EXPECT_EQ(map.get(0, 8), 1);
    EXPECT_EQ(map.get(1, 0), 0);
    // The pattern 0x80 sets columns 0 and 8 of both rows, since column 8 begins the second byte.
    map.clearmap(0x80);
    map.set(1, 0, 0);
    EXPECT_THAT((std::array{map.get(0, 0), map.get(0, 1), map.get(1, 0), map.get(1, 8)}),
                testing::ElementsAre(1, 0, 0, 1));
    EXPECT_EXIT(map.get(2, 0), ExitedWithCode(1), "bad row/col \\(2, 0\\)");
    EXPECT_EXIT(map.set(0, -1, 0), ExitedWithCode(1), "bad row/col \\(0, -1\\)");
}

}  // namespace
