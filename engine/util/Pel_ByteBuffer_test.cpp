#include "engine/util/Pel_ByteBuffer.h"

#include <gmock/gmock.h>

#include <cstring>
#include <random>
#include <vector>

namespace PelRT {
namespace {

using ::testing::ElementsAre;
using Bytes = std::vector<unsigned char>;

Pel_ByteBuffer bufferOf(const Bytes& bytes, std::size_t padLow = 0, std::size_t padHigh = 0) {
    return {bytes.data(), bytes.size(), padLow, padHigh};
}
Pel_ByteBuffer bufferOf(const char* text) { return {text, std::strlen(text), 0, 0}; }
Bytes bytesOf(Pel_ByteBuffer& buffer) { return {buffer.uPtr(), buffer.uPtr() + buffer.getSize()}; }
Bytes bytesOf(Pel_ByteBuffer&& buffer) { return bytesOf(buffer); }

Bytes someBytes(std::size_t count) {
    std::mt19937 random(1);
    Bytes bytes(count);
    for (unsigned char& byte : bytes) byte = static_cast<unsigned char>(random());
    return bytes;
}

TEST(ByteBuffer, ShiftsWithoutMovingUntilItIsRead) {
    Pel_ByteBuffer buffer = bufferOf({0x78, 0x56, 0x34, 0x12});
    buffer.shiftBitsDown(6);
    buffer.shiftBitsDown(7);
    EXPECT_EQ(buffer.getSize(), 3u);
    EXPECT_THAT(bytesOf(buffer), ElementsAre(0xA2, 0x91, 0x00));
    buffer.shiftBitsDown(1000);
    EXPECT_EQ(buffer.getSize(), 0u);
}

// Long enough to take both the word and the byte paths.
TEST(ByteBuffer, ShiftsEveryBitToItsPlace) {
    const Bytes original = someBytes(29);
    for (int shift = 1; shift < 8; ++shift) {
        Pel_ByteBuffer before = bufferOf(original);
        Pel_ByteBuffer after = bufferOf(original);
        after.shiftBitsDown(shift);
        for (std::size_t bit = 0; bit < original.size() * 8; ++bit) {
            const std::size_t from = bit + static_cast<std::size_t>(shift);
            const unsigned expected = from < original.size() * 8 ? before.getBits(from, 1) : 0;
            ASSERT_EQ(after.getBits(bit, 1), expected) << "bit " << bit << " shifted by " << shift;
        }
    }
}

TEST(ByteBuffer, InsertsZeroBytesAnywhere) {
    const Bytes original = someBytes(24);
    for (const std::size_t pad : {0, 2, 100}) {
        for (const std::size_t position : {0, 8, 12, 13, 20, 24, 99}) {
            for (const std::size_t count : {0, 1, 5, 40}) {
                Pel_ByteBuffer buffer = bufferOf(original, pad, pad);
                // Leaves old bytes in the spare room on both sides.
                buffer.moveStartPositionForward(1);
                buffer.removeBytesAtEnd(1);
                Bytes expected(original.begin() + 1, original.end() - 1);
                expected.insert(
                    expected.begin() + static_cast<std::ptrdiff_t>(std::min(position, expected.size())),
                    count, 0);
                EXPECT_EQ(buffer.insertBytes(position, count), 0);
                EXPECT_EQ(bytesOf(buffer), expected) << count << " bytes at " << position << ", pads " << pad;
            }
        }
    }
}

TEST(ByteBuffer, GrowsFromNothing) {
    Pel_ByteBuffer buffer;
    EXPECT_EQ(buffer.getSize(), 0u);
    buffer.insertBytes(0, 2);
    buffer[1] = 7;
    buffer.insertBytes(2, 1);
    EXPECT_THAT(bytesOf(buffer), ElementsAre(0, 7, 0));
}

TEST(ByteBuffer, DropsAtMostWhatItHolds) {
    Pel_ByteBuffer buffer = bufferOf({1, 2, 3});
    buffer.removeBytesAtEnd(1);
    EXPECT_THAT(bytesOf(buffer), ElementsAre(1, 2));
    buffer.removeBytesAtEnd(~std::size_t{0});
    EXPECT_EQ(buffer.getSize(), 0u);
    buffer.moveStartPositionForward(5);
    buffer.insertBytes(0, 1);
    EXPECT_THAT(bytesOf(buffer), ElementsAre(0));
}

TEST(ByteBuffer, SetsAndReadsBitFields) {
    Pel_ByteBuffer buffer(2, 0, 0);
    buffer.setBits(6, 4, 0xF);
    EXPECT_THAT(bytesOf(buffer), ElementsAre(0xC0, 0x03));
    EXPECT_EQ(buffer.getBits(6, 4), 15u);
    buffer.setBits(7, 2, 0);
    EXPECT_THAT(bytesOf(buffer), ElementsAre(0x40, 0x02)) << "the neighbours stay";

    Pel_ByteBuffer wide(bufferOf(Bytes(12, 0xFF)));
    wide.setBitsLL(3, 80, 0x0123456789ABCDEF);
    EXPECT_EQ(wide.getBitsLL(3, 64), 0x0123456789ABCDEFu);
    EXPECT_EQ(wide.getBitsLL(3, 80), 0x0123456789ABCDEFu);
    EXPECT_EQ(wide.getBitsLL(67, 16), 0u) << "bits beyond the value";
    EXPECT_EQ(wide.getBitsLL(83, 13), 0x1FFFu);
}

TEST(ByteBuffer, RefusesBitFieldsBeyondItsEnd) {
    Pel_ByteBuffer buffer(2, 0, 4);
    const auto message = [](const char* text) { return testing::ThrowsMessage<std::logic_error>(text); };
    constexpr std::size_t kHuge = ~std::size_t{0};
    for (const auto& [position, count] :
         {std::pair<std::size_t, std::size_t>{12, 5}, {kHuge, 2}, {2, kHuge}}) {
        EXPECT_THAT([&] { buffer.getBits(position, count); },
                    message("Internal Error - Pel_ByteBuffer::getBits bad params."));
        EXPECT_THAT([&] { buffer.setBits(position, count, 1); },
                    message("Internal Error - Pel_ByteBuffer::setBits(ll) bad params."));
    }
    EXPECT_THAT(bytesOf(buffer), ElementsAre(0, 0));
}

TEST(ByteBuffer, ReversesBitsAndBytes) {
    Pel_ByteBuffer few = bufferOf({1, 2, 3, 4, 5});
    few.swapByteOrder(1, 3);
    EXPECT_THAT(bytesOf(few), ElementsAre(1, 4, 3, 2, 5));
    few.swapBitOrderWithinEachByte();
    EXPECT_THAT(bytesOf(few), ElementsAre(0x80, 0x20, 0xC0, 0x40, 0xA0));

    for (const std::size_t size : {16, 17, 31, 40}) {
        Bytes expected = someBytes(size);
        Pel_ByteBuffer buffer = bufferOf(expected);
        buffer.swapByteOrder(0, size + 1);
        std::reverse(expected.begin(), expected.end());
        EXPECT_EQ(bytesOf(buffer), expected);
        buffer.swapBitOrderWithinEachByte();
        EXPECT_EQ(buffer.getBits(8 * size - 1, 1), expected.back() & 1u);
    }
}

TEST(ByteBuffer, PrintsHexadecimalText) {
    Pel_ByteBuffer number = bufferOf({0xFF, 0x01});
    EXPECT_STREQ(number.bin2HexString(0).ptr(), "01FF");
    EXPECT_EQ(number.bin2HexString(0).getSize(), 5u);
    EXPECT_STREQ(number.bin2HexString(1).ptr(), "01");
    EXPECT_STREQ(number.bin2HexString(0, 9).ptr(), "1FF");
    EXPECT_STREQ(number.bin2HexString(0, 7).ptr(), "7F") << "the top digit keeps three bits";
    EXPECT_STREQ(number.bin2HexString(0, 100).ptr(), "01FF");
    EXPECT_STREQ(Pel_ByteBuffer().bin2HexString(0).ptr(), "");

    number.bin2HexString(0, number);
    EXPECT_STREQ(number.ptr(), "01FF") << "into itself";
}

TEST(ByteBuffer, ReadsHexadecimalText) {
    EXPECT_THAT(bytesOf(bufferOf("1FF").hex2Bin(0, 2)), ElementsAre(0xFF, 0x01));
    EXPECT_THAT(bytesOf(bufferOf("xabCD").hex2Bin(1, 4)), ElementsAre(0xCD, 0xAB));
    EXPECT_THAT(bytesOf(bufferOf("12").hex2Bin(0, 99)), ElementsAre(0x12)) << "no further than the text";
    EXPECT_THAT(bytesOf(bufferOf("12").hex2Bin(1, 0)), ElementsAre());
    EXPECT_THAT(bytesOf(Pel_ByteBuffer().hex2Bin(0, ~std::size_t{0})), ElementsAre());
}

TEST(ByteBuffer, ReadsHexadecimalTextInTheOrderOfItsBits) {
    const auto read = [](const char* text) { return bytesOf(Pel_ByteBuffer::hex2BinReverse(text)); };
    EXPECT_THAT(read("0F"), ElementsAre(0xF0));
    EXPECT_THAT(read("8"), ElementsAre(0x01));
    EXPECT_THAT(read("3000800100000008"), ElementsAre(0x0C, 0x00, 0x01, 0x80, 0x00, 0x00, 0x00, 0x10));
    EXPECT_THAT(read("0f3"), ElementsAre(0xF0, 0x0C));
    EXPECT_THAT(read(nullptr), ElementsAre());
}

}  // namespace
}  // namespace PelRT
