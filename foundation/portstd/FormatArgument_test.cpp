/*
 * Checks how typed arguments meet their conversions: by kind, with mismatches left as written, and
 * one at a time through printArguments.
 */
#include <gtest/gtest.h>

#include "foundation/portstd/Port_Printf.h"

namespace Port {
namespace {

enum Plain { kFirst, kSecond };
enum class Scoped : std::uint8_t { Third = 3 };

TEST(FormatArgument, TakesEnumerationsAndStringObjects) {
    const std::string text = "name";
    EXPECT_EQ(formatted("%d %u %s %z %.1f", kSecond, Scoped::Third, text, L"wide", 2.5), "1 3 name wide 2.5");
}

TEST(FormatArgument, OfTheWrongKindLeavesItsConversionAsWritten) {
    // A mismatched argument is still used up, so "%p" gets the third one. Its address varies,
    // hence the first 8 characters alone are compared.
    EXPECT_EQ(formatted("%s %d %p", 7, "text", "text").substr(0, 8), "%s %d 0x")
        << "only a pointer may be any text";
}

TEST(FormatArgument, IsPrintedOnItsOwn) {
    const auto printed = printArguments("%-*d%%%s", {8, 5, "x"});
    ASSERT_EQ(printed.size(), 2u);
    EXPECT_EQ(printed[0].spec, "%-8d");
    EXPECT_EQ(printed[0].text, "5       ");
    EXPECT_EQ(printed[1].text, "x");
}

}  // namespace
}  // namespace Port
