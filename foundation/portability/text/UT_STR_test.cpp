#include "foundation/portability/text/UT_STR.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace {

TEST(TextFunctions, Compare) {
    const struct {
        const char *a, *b;
        int exact, ignoringCase;
    } cases[] = {
        {"a", "a", 0, 0},    {"A", "a", -1, 0},   {"b", "A", 1, 1},   {"a", "ab", -1, -1},
        {"\xE4", "z", 1, 1}, {nullptr, "", 0, 0}, {"a_", "aB", 1, 1},
    };
    for (const auto& [a, b, exact, ignoringCase] : cases) {
        EXPECT_EQ(UT_STR::Compare(a, b), exact) << a << " and " << b;
        const int order = UT_STR::ICompare(a, b);
        EXPECT_EQ((order > 0) - (order < 0), ignoringCase) << a << " and " << b;
    }
    EXPECT_EQ(UT_STR::NCompare("abc", "abd", 2), 0);
    EXPECT_EQ(UT_STR::INCompare("aBc", "Abd", 2), 0);
    EXPECT_LT(UT_STR::INCompare("aBc", "Abd", 3), 0);
    EXPECT_EQ(UT_STR::INCompare("ab", "AB", 99), 0);
}

TEST(TextFunctions, MatchWildcards) {
    enum { None = 0, Plain = 1, IgnoringCase = 2, Escaped = 4, All = 7 };
    const struct {
        const char *text, *pattern;
        int matchedBy;
    } cases[] = {
        {"", "", All},
        {"a", "", None},
        {"", "*", All},
        {"abcabd", "a*b?", All},
        {"abcabd", "a*c", None},
        {"aXbXc", "*X*c", All},
        {"ab", "a?b", None},
        {"Ab", "aB", IgnoringCase},
        {"a*b", "a\\*b", Escaped},
        {"axb", "a\\*b", None},
        {"a\\*b", "a\\*b", Plain | IgnoringCase},
        {"a\\", "a\\\\", Escaped},
        {"a\\x", "a\\x", Plain | IgnoringCase},
        {"a\\", "a\\", Plain | IgnoringCase},
        {"a", "***********a", Plain | Escaped},
    };
    for (const auto& [text, pattern, matchedBy] : cases) {
        EXPECT_EQ(UT_STR::Match(text, pattern) * Plain | UT_STR::IMatch(text, pattern) * IgnoringCase |
                      UT_STR::SimpleMatch(text, pattern) * Escaped,
                  matchedBy)
            << text << " against " << pattern;
    }
}

TEST(TextFunctions, ReadNumbers) {
    const struct {
        const char* text;
        int base;
        std::int32_t value;
        std::size_t stopsAt;
        bool isWhole;
    } cases[] = {
        {" -12", 10, -12, 4, true},
        {"7 ", 10, 7, 1, true},
        {"7x", 10, 7, 1, false},
        {"", 10, 0, 0, false},
        {"x", 10, 0, 0, false},
        {"-2147483648", 10, INT32_MIN, 11, true},
        {"2147483648", 10, INT32_MAX, 10, false},
        {"99999999999999999999", 10, INT32_MAX, 20, false},
        {"1F", 16, 31, 2, false},
    };
    for (const auto& [text, base, value, stopsAt, isWhole] : cases) {
        char* end = nullptr;
        EXPECT_EQ(UT_STR::StrToINT32(text, &end, base), value) << text;
        EXPECT_EQ(end - text, static_cast<std::ptrdiff_t>(stopsAt)) << text;
        int whole = 4711;
        EXPECT_EQ(UT_STR::StrToINT32(text, &whole), isWhole) << text;
        EXPECT_EQ(whole, isWhole ? value : 4711) << text;
    }
    double number = 0;
    EXPECT_TRUE(UT_STR::StrToD(" 2.5e1 ", number));
    EXPECT_EQ(number, 25);
    EXPECT_FALSE(UT_STR::StrToD("2,5", number));
    EXPECT_FALSE(UT_STR::StrToD(" ", number));
    EXPECT_EQ(UT_STR::StrToUINT64("18446744073709551616", nullptr, 10), UINT64_MAX);
    char buffer[12];
    EXPECT_STREQ(UT_STR::IToA(buffer, INT32_MIN), "-2147483648");
}

TEST(TextFunctions, ChangeTextsInPlace) {
    std::string text = " \tab Cd \r";
    EXPECT_STREQ(UT_STR::Trim(text.data()), "ab Cd");
    EXPECT_STREQ(UT_STR::Reverse(text.data()), "dC ba");
    EXPECT_STREQ(UT_STR::ReplaceChar(text.data(), ' ', '_'), "dC_ba");
    EXPECT_STREQ(UT_STR::Upper(text.data()), "DC_BA");
    std::string blanks = "  ";
    EXPECT_STREQ(UT_STR::Trim(blanks.data()), "");
}

TEST(TextFunctions, TakeItemsOffTheFront) {
    char text[] = " \tone,, two;three", item[sizeof text];
    const struct {
        int ended;
        const char *item, *rest;
    } steps[] = {{',', "one", ", two;three"},
                 {',', "", " two;three"},
                 {';', "two", "three"},
                 {1, "three", ""},
                 {0, "", ""}};
    for (const auto& [ended, expected, rest] : steps) {
        EXPECT_EQ(UT_STR::GetToken(text, item, ",;"), ended);
        EXPECT_STREQ(item, expected);
        EXPECT_STREQ(text, rest);
    }
}

TEST(TextFunctions, HideTextsAndShowThemAgain) {
    std::string text = "KEY name ~\x7F\xC3\xA4";
    const std::string plain = text;
    UT_STR::Encode(text.data());
    EXPECT_GE(static_cast<unsigned char>(text[0]), 0x80);
    EXPECT_EQ(text.find("name"), text.npos);
    EXPECT_EQ(UT_STR::Decode(text.data()), plain);
    EXPECT_EQ(UT_STR::Decode(text.data()), plain);
}

TEST(TextFunctions, ConvertToWideTextsAndBack) {
    const std::unique_ptr<wchar_t[]> wide(UT_STR::StrToLstr("\xC3\xA4\xFF"));
    EXPECT_STREQ(wide.get(), L"\xE4\xFF");
    const std::unique_ptr<char[]> narrow(UT_STR::WstrToMbstr(L"\x20AC"));
    EXPECT_STREQ(narrow.get(), "\xE2\x82\xAC");
}

TEST(TextFunctions, PrintAndScan) {
    char buffer[64];
    EXPECT_EQ(UT_STR::SPrintf(buffer, "%I %lU %s", -1, std::uint64_t{1} << 40, "x"), 18);
    EXPECT_STREQ(buffer, "-1 1099511627776 x");
    std::int32_t first = 0;
    std::uint64_t second = 0;
    EXPECT_EQ(UT_STR::SScanf(buffer, "%I %lU", &first, &second), 2);
    EXPECT_EQ(second, std::uint64_t{1} << 40);
    UT_STR::SPrintf(buffer, "%s %d %s 5%", "one", "two");
    EXPECT_STREQ(buffer, "one %d %s 5%") << "what has no argument of its kind stays as written";
}

}  // namespace
