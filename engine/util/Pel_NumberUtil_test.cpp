#include "engine/util/Pel_NumberUtil.h"

#include <gmock/gmock.h>

#include <functional>

namespace PelRT {
namespace {

using Util = Pel_NumberUtil;

TEST(NumberUtil, ReadsBitFields) {
    const unsigned char data[] = {0x12, 0xFF, 0, 0, 0, 0, 0, 0, 0, 0x80};
    EXPECT_EQ(Util::getBits(data, 7, 0), 0x12u);
    EXPECT_EQ(Util::getReverseBits(data, 0, 7), 0x48u);
    EXPECT_EQ(Util::getBits(data, 11, 4), 0xF1u);
    EXPECT_EQ(Util::getLongLongBits(data, 79, 8), 0xFFu) << "the lowest 64 bits of a longer field";
    EXPECT_EQ(Util::getReverseLongLongBits(data, 0, 79), 1u);
    EXPECT_EQ(Util::getBits(data, 3, 4), 0u);
    EXPECT_EQ(Util::getReverseBits(data, 4, 3), 0u);

    testing::internal::CaptureStdout();
    EXPECT_EQ(Util::getLongLongBitsDebug(data, 9, 0), 0x312u);
    EXPECT_EQ(Util::getLongLongBitsDebug(data, 0, 1), 0u);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "11000100\n10\n\n");
}

TEST(NumberUtil, ConvertsBitStringsAndHexadecimalText) {
    std::string text;
    EXPECT_EQ(Util::binStr2HexStr("10110", text), "16");
    EXPECT_EQ(Util::binStr2HexStr("1x111010", text), "BA");
    EXPECT_EQ(Util::hexStr2BinStr("1F", 6, text), "011111");
    EXPECT_EQ(Util::hexStr2BinStr("1f", 12, text), "000000011111");
    EXPECT_EQ(Util::hexStr2BinStr(text.c_str(), 3, text), "001") << "into its own argument";
    EXPECT_EQ(Util::binStr2UInt("101"), 5u);
    EXPECT_EQ(Util::binStr2UInt(nullptr), 0u);
    EXPECT_EQ(Util::uInt2BinStr(5, 4, text), "0101");

    const unsigned char bits[] = {0x05, 0x01};
    EXPECT_EQ(Util::bin2ReverseBinStr(bits, 9, text), "101000001");
    unsigned char back[] = {0xFF, 0xFF, 0xFF};
    Util::reverseBinStr2Bin(text.c_str(), back);
    EXPECT_THAT(back, testing::ElementsAre(0x05, 0x01, 0xFF));
}

TEST(NumberUtil, ReadsNumbers) {
    EXPECT_EQ(Util::hexStr2UInt("fF"), 0xFFu);
    EXPECT_EQ(Util::hexStr2UInt("123456789"), 0x23456789u);
    EXPECT_EQ(Util::hexStr2UInt("G"), 23u);
    EXPECT_EQ(Util::hexStr2ULL("123456789"), 0x123456789u);
    EXPECT_EQ(Util::hexStr2ULL(""), 0u);
    EXPECT_EQ(Util::hex2Bin('a'), 42u);
    EXPECT_EQ(Util::decStr2ULL(" -1x"), ~std::uint64_t{0});
    EXPECT_EQ(Util::decStr2ULL("18446744073709551615"), ~std::uint64_t{0});
    EXPECT_EQ(Util::decStr2ULL("abc"), 0u);
    EXPECT_EQ(Util::decStr2ULL(""), 0u);
}

TEST(NumberUtil, PrintsNumbers) {
    std::string text;
    EXPECT_EQ(Util::uInt2DecStr(4294967295u, text), "4294967295");
    EXPECT_EQ(Util::uInt2HexStr(0xABC, 16, text), "0abc");
    EXPECT_EQ(Util::uInt2HexStr(0x12345, 8, text), "12345");
    EXPECT_EQ(Util::uLL2DecStr(~std::uint64_t{0}, text), "-1");
    EXPECT_EQ(Util::uLL2HexStr(0, text), "0");
    EXPECT_EQ(Util::double2Str(-1.5, text), "-1.500000");
    EXPECT_EQ(Util::double2Str(1e308, text).size(), 316u);
    char reversed[4];
    Util::reverseStr("abcd", 3, reversed);
    EXPECT_STREQ(reversed, "cba");
}

TEST(NumberUtil, RefusesWhatItCannotConvert) {
    std::string out;
    unsigned char byte = 0;
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { Util::bin2ReverseBinStr(&byte, 0, out); },
         "Internal error: bad bitCount value for Pel_NumberUtil::bin2ReverseBinStr"},
        {[&] { Util::bin2ReverseBinStr(nullptr, 1, out); },
         "Internal error: bad binArray in Pel_NumberUtil::bin2ReverseBinStr"},
        {[&] { Util::reverseBinStr2Bin(nullptr, &byte); },
         "Internal error: bad binStr in Pel_NumberUtil::reverseBinStr2Bin"},
        {[&] { Util::reverseBinStr2Bin("1", nullptr); },
         "Internal error: bad binArray in Pel_NumberUtil::reverseBinStr2Bin"},
        {[&] { Util::binStr2HexStr("", out); },
         "Internal error: bad binStr for Pel_NumberUtil::binStr2HexStr"},
        {[&] { Util::hexStr2BinStr(nullptr, 1, out); },
         "Internal error: bad hexStr for Pel_NumberUtil::hexStr2BinStr"},
        {[&] { Util::hexStr2BinStr("1", 0, out); },
         "Internal error: bad bitCount for Pel_NumberUtil::hexStr2BinStr"},
        {[&] { Util::uInt2BinStr(1, 33, out); },
         "Internal error: bad bitCount value for Pel_NumberUtil::uInt2BinStr"},
        {[&] { Util::hexStr2UInt(nullptr); }, "Pel_NumberUtil::hexStr2UInt called with null ptr"},
    };
    for (const auto& [call, message] : cases) {
        EXPECT_THAT(call, testing::ThrowsMessage<std::logic_error>(message));
    }
}

}  // namespace
}  // namespace PelRT
