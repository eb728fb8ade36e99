#include "foundation/portstd/Port_Scanf.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <cstdio>

namespace Port {
namespace {

TEST(Scanning, StopsAndCountsLikeTheCLibrary) {
    const struct {
        const char* text;
        const char* format;
    } cases[] = {
        {"12:30:45", "%d:%d:%d"},
        {"12:30 45", "%d:%d:%d"},
        {"", "%d"},
        {"   ", "%d"},
        {"x", "%d"},
        {"12", "%d:%d"},
        {" -5 +7 0x1F", "%i%i%i"},
        {"017 9", "%i %i"},
        {"ff 0XfF 17", "%x %x %o"},
        {"1234567", "%2d%3d%d"},
        {"10 20 30", "%*d %d%n"},
        {"5%", "%d%% %d"},
        {"5 %3", "%d%%%d"},
        {"4294967295 1", "%u %d"},
        {"1", "%d %d"},
        {"7,8", "%d , %d"},
        {"1", "%*d"},
        {"- 5", "%d"},
    };
    for (const auto& [text, format] : cases) {
        int own[3] = {-9, -9, -9}, expected[3] = {-9, -9, -9};
        const int stored = sscanf(text, format, &own[0], &own[1], &own[2]);
        EXPECT_EQ(stored, std::sscanf(text, format, &expected[0], &expected[1], &expected[2]))
            << text << ' ' << format;
        for (int i = 0; i < 3; ++i) EXPECT_EQ(own[i], expected[i]) << text << ' ' << format << ' ' << i;
    }
}

TEST(Scanning, CutsTextsLikeTheCLibrary) {
    const struct {
        const char* text;
        const char* format;
    } cases[] = {
        {"key = value", "%[^ =] = %s"},
        {"= value", "%[^ =] = %s"},
        {"a]b c", "%[]a]%s"},
        {"abcdef", "%3s%s"},
        {"ab cd", "%2c%s"},
        {" word", "%s %s"},
        {"abc", "%[ab%s"},
        {"-a]", "%[^]]%s"},
    };
    for (const auto& [text, format] : cases) {
        char own[2][20] = {}, expected[2][20] = {};
        const int stored = sscanf(text, format, own[0], own[1]);
        EXPECT_EQ(stored, std::sscanf(text, format, expected[0], expected[1])) << text << ' ' << format;
        EXPECT_STREQ(own[0], expected[0]) << text << ' ' << format;
        EXPECT_STREQ(own[1], expected[1]) << text << ' ' << format;
    }
}

TEST(Scanning, StoresEachConversionIntoItsOwnType) {
    struct {
        std::int8_t tiny = 1, tinyGuard = 1;
        std::int16_t small = 1, smallGuard = 1;
        std::int32_t plain = 1, formerlyLong = 1, longGuard = 1;
        std::int64_t large = 1;
        std::uint64_t largest = 1;
        float single = 1;
        double real = 1;
        long double longest = 1;
    } to;
    EXPECT_EQ(sscanf("-7 -8 12 ff -5000000000 18446744073709551615 0.5 2.5e3 -.25",
                     "%hhd %hI %I %lx %lI %lU %f %lf %Lf", &to.tiny, &to.small, &to.plain, &to.formerlyLong,
                     &to.large, &to.largest, &to.single, &to.real, &to.longest),
              9);
    EXPECT_EQ(to.tiny, -7);
    EXPECT_EQ(to.small, -8);
    EXPECT_EQ(to.plain, 12);
    EXPECT_EQ(to.formerlyLong, 255);
    EXPECT_EQ(to.large, -5'000'000'000);
    EXPECT_EQ(to.largest, UINT64_MAX);
    EXPECT_EQ(to.single, 0.5f);
    EXPECT_EQ(to.real, 2500);
    EXPECT_EQ(to.longest, -.25);
    EXPECT_TRUE(to.tinyGuard == 1 && to.smallGuard == 1 && to.longGuard == 1);
}

TEST(Scanning, ReadsWideTextsBothWays) {
    wchar_t wide[8];
    char bytes[8];
    int count = 0;
    EXPECT_EQ(sscanf("gr\u00FCn\xFF 5", "%z %d", wide, &count), 2);
    EXPECT_STREQ(wide, L"gr\u00FCn\u00FF");
    EXPECT_EQ(swscanf(L"gr\u00FCn \u20AC 1.5", L"%s %z%n", bytes, wide, &count), 2);
    EXPECT_STREQ(bytes, "gr\u00FCn");
    EXPECT_STREQ(wide, L"\u20AC");
    EXPECT_EQ(count, 6);
}

TEST(Scanning, EndsAtAConversionWithoutAPlaceForItsValue) {
    std::int32_t number = 0;
    float real = 0;
    char text[4];
    EXPECT_EQ(sscanf("1 2", "%d %d", &number), 1);
    EXPECT_EQ(sscanf("1 2", "%d %lU", &number, &number), 1) << "64 bits into 32";
    EXPECT_EQ(sscanf("3 4", "%f %d", &real, &real), 1);
    EXPECT_EQ(real, 3);
    EXPECT_EQ(sscanf("abc", "%z", text), 0) << "wide characters into bytes";
    EXPECT_EQ(sscanf(nullptr, "%d", &number), -1);
}

}  // namespace
}  // namespace Port
