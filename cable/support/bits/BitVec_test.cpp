/*
 * Checks the bit vectors and the functions for bit arrays against strings of digits written in the
 * order of the storage. One helper builds a vector from such a string and another turns a vector
 * back into one, so an expected value shows the bits from stored index 0 on. Many cases use
 * lengths that don't fill the last byte, where spare bits could leak into a result.
 */
#include <gmock/gmock.h>

#include "cable/support/bits/Bits.h"
#include "cable/support/bits/RLBitVec.h"
#include "tests/support/TestMessages.h"

namespace DorCommNS {
namespace {

// In the order of the storage.
LRBitVec vectorOf(std::string_view digits) {
    LRBitVec vector;
    for (const char digit : digits) vector += digit == '1';
    return vector;
}

// The parameter is the base class, whose testBit isn't virtual, so an RLBitVec is shown in the
// order of its storage too.
std::string stored(const LRBitVec& vector) {
    std::string digits;
    for (LRBitVec::Size i = 0; i < vector.length(); ++i) digits += vector.testBit(i) ? '1' : '0';
    return digits;
}

TEST(LRBitVec, AppendsBitsDigitsAndItself) {
    LRBitVec vector;
    vector += "1 2";
    // The digits give 0001 and 0010. The ones land at indexes 3 and 6, which makes 0x08 + 0x40.
    EXPECT_EQ(vector.data()[0], 0x48);
    vector += true;
    vector += vector;
    EXPECT_EQ(stored(vector), "000100101000100101");
    EXPECT_EQ(vector.getCapacity(), 18u + 64);
}

TEST(LRBitVec, GrowsWithZeros) {
    LRBitVec vector(3, true);
    // The constructor filled the spare bits with ones as well, so this checks that they are
    // cleared when the buffer grows.
    vector.resize(12);
    EXPECT_EQ(stored(vector), "111000000000");
    EXPECT_EQ(vector.firstFalse(), 3u);
    vector.setSize(10, false);
    EXPECT_EQ(vector.firstTrue(), 0xFFFFFFFFu);
    vector[9] = vector(1) = true;
    // Clears the bit that the line before has set, so index 9 is the first one left.
    vector[1] ^= true;
    EXPECT_EQ(vector.firstTrue(), 9u);
}

TEST(LRBitVec, ShiftsComparesAndCombinesWithinItsLength) {
    EXPECT_EQ(stored(vectorOf("11001") >> 3), "00011");
    EXPECT_EQ(stored(vectorOf("11001") << 3), "01000");
    // A count this large would wrap around if it were added to an index.
    EXPECT_EQ(stored(vectorOf("11001") << UINT64_MAX), "00000");
    EXPECT_TRUE(LRBitVec(3, true) == vectorOf("111"));
    EXPECT_TRUE(vectorOf("110") != vectorOf("11"));
    EXPECT_EQ(stored(vectorOf("1111111111") &= LRBitVec(3, true)), "1110000000");
    EXPECT_EQ(stored(vectorOf("0110") ^= vectorOf("11")), "1010");
    LRBitVec vector = vectorOf("0100") |= vectorOf("0001");
    !vector;
    const Port::TestMessages messages;
    vector.printData(false, 3);
    EXPECT_EQ(messages.text(), "[\n  1 0 1 \n  0 \n]\n");
}

TEST(RLBitVec, CountsFromTheEnd) {
    const std::uint8_t one = 1;
    RLBitVec vector(&one, 8);
    EXPECT_TRUE(vector[7] && !vector.testBit(0));
    vector << 2;
    // The set bit has moved from index 7 to index 5, that is from stored bit 0 to stored bit 2.
    EXPECT_TRUE(vector.testBit(5));
    RLBitVec sum = vectorOf("10");
    sum += RLBitVec(vectorOf("001"));
    EXPECT_EQ(stored(sum), "00110");
}

TEST(RLBitVec, WritesFieldsIntoItsStorage) {
    RLBitVec vector(32);
    vector.updateBitField(0x6u, 0, 3, true);
    // The same value 6 is stored as 110 with the highest bit first and here as 011 with the lowest
    // first.
    vector.updateBitField(0x6u, 3, 3, false);
    vector.updateBitField("1x", 6);
    vector.updateBitField("\x03", 8, 2, false);
    vector.updateBitField("\x03", 16, 8, true);
    // Behind index 24 there is room for 8 bits only, and they come out equal to the first 8 of the
    // storage.
    vector.updateBitField(&vector, 24, false);
    EXPECT_EQ(stored(vector), "11001110000000111100000011001110");
}

TEST(Bits, LeaveSpareBitsOut) {
    const std::uint8_t low[] = {0xAA, 0x0F}, all[] = {0xAA, 0xFF};
    std::uint8_t copy[2];
    copyBits(copy, all, 11);
    EXPECT_THAT(copy, testing::ElementsAre(0xAA, 0x07));
    EXPECT_TRUE(compareBits(low, all, 12));
    EXPECT_FALSE(compareBits(low, all, 13));
    // Adding 7 before the division would overflow an int here.
    EXPECT_EQ(byteCount(INT32_MAX), 1 << 28);
}

}  // namespace
}  // namespace DorCommNS
