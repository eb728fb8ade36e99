#include "foundation/portstd/Port_Printf.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <cstdio>
#include <random>

namespace Port {
namespace {

enum Plain { kFirst, kSecond };
enum class Scoped : std::uint8_t { Third = 3 };

// Every combination of flags, width and precision that C knows, for one value.
template <class Value>
void expectLikeC(std::string_view letters, Value value) {
    for (const std::string flags : {"", "-", "+", " ", "#", "0", "-+#", "+ 0", "#0"}) {
        for (const char* sizes : {"", "1", "12", ".0", ".", ".3", "12.5", "30.20"}) {
            for (const char letter : letters) {
                const std::string format = "<%" + flags + sizes + letter + ">";
                char expected[500];
                std::snprintf(expected, sizeof expected, format.c_str(), value);
                EXPECT_EQ(formatted(format.c_str(), value), expected) << format;
            }
        }
    }
}

TEST(Printing, LooksLikeTheCLibrarys) {
    for (const int value : {0, 1, -1, 8, 255, 12345678, INT_MAX, INT_MIN}) expectLikeC("diuxXo", value);
    for (const double value : {0.0, -0.0, 1.0, -2.5, 0.1, 1e100, 1.7976931348623157e308, 5e-324})
        expectLikeC("eEfFgGaA", value);
    for (const double value : {HUGE_VAL, -HUGE_VAL, std::nan("")}) expectLikeC("eEfFgG", value);
    expectLikeC("s", "some text");
    expectLikeC("c", 'x');
    EXPECT_EQ(formatted("%p|%-9p|%p", reinterpret_cast<void*>(0x1F0), reinterpret_cast<void*>(1), nullptr),
              "0x1f0|0x1      |(nil)");
}

TEST(Printing, TakesTheWidthOfIntegersFromThePortableLetters) {
    const std::int32_t value = -0x2'0003;
    const struct {
        const char* format;
        const char* text;
    } cases[] = {
        {"%d", "-131075"},
        {"%ld", "-131075"},
        {"%lld", "-131075"},
        {"%I", "-131075"},
        {"%lI", "-131075"},
        {"%hI", "-3"},
        {"%u", "4294836221"},
        {"%lu", "4294836221"},
        {"%llu", "18446744073709420541"},
        {"%U", "4294836221"},
        {"%lU", "18446744073709420541"},
        {"%hU", "65533"},
        {"%lx", "fffdfffd"},
        {"%llX", "FFFFFFFFFFFDFFFD"},
        {"%hhu", "253"},
    };
    for (const auto& [format, text] : cases) EXPECT_EQ(formatted(format, value), text) << format;
}

TEST(Printing, ShowsLargeValuesWholeThatItKnowsToHave64Bits) {
    EXPECT_EQ(formatted("%d %u %ld %x %hU", std::int64_t{-5'000'000'000}, std::size_t{3'000'000'000},
                        std::size_t{3'000'000'000}, ~std::uint64_t{0}, std::uint64_t{0x1'0001'0002}),
              "-5000000000 3000000000 3000000000 ffffffffffffffff 2");
}

TEST(Printing, MixesBytesAndWideTexts) {
    EXPECT_EQ(formatted("%z|%S|%ls|%C", L"gr\u00FCn", L"\U0001F600", L"", L'\u20AC'),
              "gr\u00FCn|\U0001F600||\u20AC");
    EXPECT_EQ(formatted("%.3z|%6.5S|", L"gr\u00FCn", L"\u20AC\u20AC"), "gr|   \u20AC|")
        << "no half characters";
    EXPECT_EQ(vformatted(L"%s|%5.2s|%z|%c|%d", {"\xE2\x82\xAC\xFF", "\u20AC\u20AC\u20AC", L"\u20AC", 'x', 7}),
              L"\u20AC\u00FF|   \u20AC\u20AC|\u20AC|x|7");
}

TEST(Printing, TakesEnumerationsAndStringObjects) {
    EXPECT_EQ(formatted("%d %u %s", kSecond, Scoped::Third, std::string("name")), "1 3 name");
}

TEST(Printing, LeavesWhatItCannotPrintAsWritten) {
    EXPECT_EQ(formatted("100%"), "100%");
    EXPECT_EQ(formatted("%s is 50%, %-5", "a"), "a is 50%, %-5");
    EXPECT_EQ(formatted("%d and %d", 1), "1 and %d");
    EXPECT_EQ(formatted("%s %d %p", 7, "text", "text").substr(0, 8), "%s %d 0x")
        << "only a pointer may be any text";
    EXPECT_EQ(formatted("%99999999999d", 1), "%99999999999d");
    EXPECT_EQ(formatted("%.*d|%*d|", "no size", 1, -3, 2), "1|2  |");
    EXPECT_EQ(formatted("%s%z%n", nullptr, nullptr), "(null)");
    EXPECT_EQ(formatted(nullptr), "");
}

TEST(Printing, StaysWithinTheBufferAndTellsTheFullLength) {
    char buffer[] = "########";
    EXPECT_EQ(snprintf(buffer, 6, "%s-%04d-%s", "abc", 5, "x"), 10);
    EXPECT_STREQ(buffer, "abc-0");
    EXPECT_EQ(buffer[6], '#');
    EXPECT_EQ(snprintf(nullptr, 0, "%5d", 1), 5);
    wchar_t wide[4];
    EXPECT_EQ(swprintf(wide, 4, L"%s", "longer"), 6);
    EXPECT_STREQ(wide, L"lon");
    const std::string large(100'000, 'x');
    EXPECT_EQ(formatted("%s%s", large.c_str(), "\xFE\x01"), large + "\xFE\x01");
    EXPECT_EQ(formatted("%.900f", 0.5).size(), 902u);
    EXPECT_EQ(formatted("%*d%-*s", INT_MIN, 1, INT_MAX, "").size(), 2'000'000u) << "all that makes sense";
    EXPECT_EQ(formatted("%.*s", INT_MAX, (large + large).c_str()).size(), 200'000u);
}

// A bounded text is always the beginning of the whole one.
TEST(Printing, TakesAnyFormat) {
    std::mt19937 random(1);
    const std::string_view alphabet = "%%%%%%-+ #0*.7hlLjtdiIuUoxXcCsSzpneEfgGaA[]$y\n\xC3";
    for (int round = 0; round < 50'000; ++round) {
        std::string format;
        for (auto length = random() % 12; length > 0; --length)
            format += alphabet[random() % alphabet.size()];
        const std::string whole = formatted(format.c_str(), 7, "text", 2.5, L"wide", -3, "more");
        char buffer[10];
        ASSERT_EQ(snprintf(buffer, sizeof buffer, format.c_str(), 7, "text", 2.5, L"wide", -3, "more"),
                  whole.size());
        ASSERT_EQ(std::string_view(buffer, std::min<std::size_t>(whole.size(), 9)), whole.substr(0, 9))
            << format;
    }
}

std::string printTwice(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = vformatted(format, arguments) + vformatted(format, arguments);
    va_end(arguments);
    return text;
}

TEST(Printing, LeavesAnArgumentListForTheNextReader) {
    EXPECT_EQ(printTwice("%*d %lU %.1Lf %s %z %p\n", 4, 42, std::uint64_t{1} << 40, 0.5L, "a", L"b", nullptr),
              "  42 1099511627776 0.5 a b (nil)\n  42 1099511627776 0.5 a b (nil)\n");
}

TEST(Printing, GivesEachArgumentOnItsOwn) {
    const auto printed =
        printArguments("%% %-*d %n%.*f of %5z %y %.*e %d", {8, 5, 2, 3.14159, L"\u20AC", -1, 1.0});
    const struct {
        const char* spec;
        const char* text;
    } expected[] = {{"%-8d", "5       "}, {"%.2f", "3.14"},       {"%5z", "\u20AC"},
                    {"%y", "UNKNOWN"},    {"%e", "1.000000e+00"}, {"%d", "UNKNOWN"}};
    ASSERT_EQ(printed.size(), std::size(expected));
    for (std::size_t i = 0; i < printed.size(); ++i) {
        EXPECT_EQ(printed[i].spec, expected[i].spec);
        EXPECT_EQ(printed[i].text, expected[i].text);
    }
    EXPECT_EQ(printArguments("%*d", {-8, 5})[0].spec, "%-8d");
    EXPECT_EQ(printArguments("ends with %", {1})[0].text, "UNKNOWN");
    EXPECT_TRUE(printArguments(nullptr, {1}).empty());
}

}  // namespace
}  // namespace Port
