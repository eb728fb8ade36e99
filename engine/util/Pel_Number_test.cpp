#include "engine/util/Pel_Number.h"

#include <gtest/gtest.h>

namespace PelRT {
namespace {

TEST(Number, ReadsTextsAndCutsThemToItsWidth) {
    struct Case {
        std::uint64_t bits;
        char format;
        const char* text;
        const char* hex;  // null: refused
    };
    const Case cases[] = {
        {12, 'x', "FFF", "FFF"},     {8, 'd', "-5", "FB"},
        {8, 'x', "5-", "FB"},        {16, 'd', "70000", "1170"},
        {16, 's', "AB", "4142"},     {16, 'X', "0x1f", "001F"},
        {16, 'U', "1 000", "03E8"},  {17, 'B', "10000000000000001", "10001"},
        {1, 'd', "3", "1"},          {40, 'o', "7777777777777777", "FFFFFFFFFF"},
        {8, 'b', "102", nullptr},    {8, 'o', "78", nullptr},
        {8, 'd', "12a", nullptr},    {8, 'q', "0", nullptr},
        {16, 's', "A\xE4", nullptr}, {8, 'q', "-", "00"},
    };
    for (const Case& c : cases) {
        Pel_Number number(c.bits);
        EXPECT_EQ(number.set(c.format, c.text), c.hex != nullptr) << c.format << ' ' << c.text;
        if (c.hex)
            EXPECT_EQ(number.toString('X'), c.hex) << c.format << ' ' << c.text;
        else
            EXPECT_TRUE(number.isZero()) << c.format << ' ' << c.text;
    }
}

TEST(Number, PrintsEveryFormat) {
    struct Case {
        std::uint64_t bits;
        const char* hex;
        char format;
        const char* text;
    };
    const Case cases[] = {
        {12, "FFE", 'd', "-2"},
        {12, "FFE", 'u', "4094"},
        {12, "FFE", 'x', "ffe"},
        {12, "FFE", 'o', "7776"},
        {12, "FFE", 'b', "111111111110"},
        {12, "A", 'X', "00A"},
        {12, "A", 'o', "0012"},
        {24, "4142", 's', " AB"},
        {8, "80", 'i', "-128"},
        {8, "0", 'D', "0"},
        {8, "0", 'z', "bad format for number"},
        {128, "FFFFFFFFFFFFFFFFFFFFFFFFFFFFFFFF", 'u', "340282366920938463463374607431768211455"},
    };
    for (const Case& c : cases) {
        Pel_Number number(c.bits);
        ASSERT_TRUE(number.set('x', c.hex));
        EXPECT_EQ(number.toString(c.format), c.text) << c.hex << ' ' << c.format;
    }
}

TEST(Number, PrintsReadings) {
    const auto reading = [](std::uint64_t bits, const char* hex, double scale, double offset,
                            std::uint32_t precision) {
        Pel_Number number(bits);
        number.set('x', hex);
        return number.toFloatString(scale, offset, precision);
    };
    EXPECT_EQ(reading(8, "FE", 0.5, 1.0, 2), "0.00");
    EXPECT_EQ(reading(8, "7F", 0.5, 1.0, 2), "64.50");
    EXPECT_EQ(reading(8, "80", 1.0, 0.0, 0), "-128") << "has no positive counterpart";
    EXPECT_EQ(reading(1, "1", 2.0, 0.0, 1), "-2.0");
    EXPECT_LT(reading(2000, "5", 1e300, 0.0, ~0u).size(), 4000u);
}

TEST(Number, TakesReadings) {
    const auto raw = [](const char* text, double scale, double offset) {
        Pel_Number number(8);
        number.set('x', "55");
        number.setFloat(text, scale, offset);
        return number.toString('d');
    };
    EXPECT_EQ(raw("10.9", 2.0, 0.0), "5");
    EXPECT_EQ(raw("-10.9", 2.0, 0.0), "-5");
    EXPECT_EQ(raw(" +7 V", 0.5, 1.0), "12");
    EXPECT_EQ(raw("volt", 1.0, -3.0), "3") << "no number reads as 0";
    for (const char* text : {"nan", "inf", "1e999"}) EXPECT_EQ(raw(text, 1.0, 0.0), "0") << text;
    EXPECT_EQ(raw("1", 0.0, 0.0), "0");
}

}  // namespace
}  // namespace PelRT
