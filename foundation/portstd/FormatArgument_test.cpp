#include <gtest/gtest.h>

#include "foundation/portstd/Port_Printf.h"

namespace Port {
namespace {

enum Plain { kFirst, kSecond };
enum class Scoped : std::uint8_t { Third = 3 };

TEST(FormatArgument, TakesEnumerationsAndStringObjects) {
    const std::string text = "name";
    const FormatArgument values[] = {kSecond, Scoped::Third, text, L"wide", 2.5};
    EXPECT_EQ(formattedFrom("%d %u %s %z %.1f", values), "1 3 name wide 2.5");
}

TEST(FormatArgument, OfTheWrongKindLeavesItsConversionAsWritten) {
    const FormatArgument values[] = {7, "text", "text"};
    EXPECT_EQ(formattedFrom("%s %d %p", values).substr(0, 8), "%s %d 0x") << "only a pointer may be any text";
}

TEST(FormatArgument, IsPrintedOnItsOwn) {
    const FormatArgument values[] = {8, 5, "x"};
    const auto printed = printArguments("%-*d%%%s", values);
    ASSERT_EQ(printed.size(), 2u);
    EXPECT_EQ(printed[0].spec, "%-8d");
    EXPECT_EQ(printed[0].text, "5       ");
    EXPECT_EQ(printed[1].text, "x");
}

}  // namespace
}  // namespace Port
