#include "foundation/portability/text/Port_Regexp.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// A search that begins later doesn't take that place for the start of the text.
TEST(PortRegexp, FindsTheFirstMatch) {
    const struct {
        const char* expression;
        std::string text;
        std::uint32_t start;
        Port_Range match;
    } cases[] = {
        {"b+", "abbab", 0, {1, 2}},
        {"b+", "abbab", 3, {4, 4}},
        {"b+", "abbab", 5, {}},
        {"b+", "abbab", 99, {}},
        {"^a", "aa", 1, {}},
        {"\\ba", "aa a", 1, {3, 3}},
        {"(?i)x\\d{2,}?", "-X123", 0, {1, 3}},
        {"z*", "abc", 0, {}},
        {"(a|b)*c", std::string(1'000'000, 'a') + 'c', 0, {0, 1'000'000}},
        {"c$", std::string("a\0c", 3), 0, {2, 2}},
        {"(", "(", 0, {}},
    };
    for (const auto& [expression, text, start, match] : cases) {
        EXPECT_EQ(Port_Regexp(expression).GetRangeOfMatch(text, start), match)
            << expression << " in " << text.substr(0, 20);
    }
    EXPECT_EQ(Port::StringBase<char>("abbab").GetRangeOfMatch(Port_Regexp("b+")), (Port_Range{1, 2}));
}

TEST(PortRegexp, TellsWhetherTheExpressionIsValid) {
    EXPECT_EQ(Port_Regexp("a(b|c)").GetStatus(), 0);
    EXPECT_NE(Port_Regexp("a(b|c").GetStatus(), 0);
}

TEST(PortRegexp, TellsWhetherItCoversTheWholeText) {
    EXPECT_TRUE(Port_Regexp("\\d+|\\d+x").Covers("123x"));
    EXPECT_TRUE(Port_Regexp("\\d*").Covers(""));
    EXPECT_FALSE(Port_Regexp("\\d+").Covers("x123"));
    EXPECT_FALSE(Port_Regexp("(").Covers("("));
}

TEST(PortRegexp, GivesUpOnExpressionsThatWouldNeverEnd) {
    EXPECT_FALSE(Port_Regexp("(a+)+$").Covers(std::string(60, 'a') + "b"));
    EXPECT_TRUE(Port_Regexp("(a+)+$").GetRangeOfMatch(std::string(60, 'a') + "b").IsEmpty());
}

}  // namespace
