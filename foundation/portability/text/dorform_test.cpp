/*
 * Checks that texts stand while their thread formats 30 more: with the two made here, all 32
 * places are filled.
 */
#include "foundation/portability/text/dorform.h"

#include <gtest/gtest.h>

#include <string>

namespace {

TEST(Dorform, KeepsTheLatestTexts) {
    const char* first = dorform("%d", 1);
    const char* second = dorform("<%s>", first);
    for (int i = 0; i < 30; ++i) dorform("%s", std::string(10'000, 'x').c_str());
    EXPECT_STREQ(first, "1");
    EXPECT_STREQ(second, "<1>");
}

}  // namespace
