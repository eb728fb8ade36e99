/*
 * Runs a table of texts and patterns through Match, then tries IMatch once. In "abcabd" against
 * "a*b?" the star must give up its first attempt and take "bca" before the rest fits.
 */
#include "foundation/portability/UT_STR.h"

#include <gtest/gtest.h>

#include <string>

namespace {

TEST(TextFunctions, MatchWildcards) {
    const struct {
        const char *text, *pattern;
        bool matches;
    } cases[] = {
        {"", "", true},          {"a", "", false},       {"", "*", true},    {"abcabd", "a*b?", true},
        {"abcabd", "a*c", false}, {"aXbXc", "*X*c", true}, {"ab", "a?b", false}, {"Ab", "ab", false},
    };
    for (const auto& [text, pattern, matches] : cases) {
        EXPECT_EQ(UT_STR::Match(text, pattern), matches) << text << " against " << pattern;
    }
    EXPECT_TRUE(UT_STR::IMatch("Ab", "a?"));
}

}  // namespace
