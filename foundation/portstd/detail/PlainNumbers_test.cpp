#include "foundation/portstd/detail/PlainNumbers.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include "foundation/portstd/Port_Printf.h"
#include "foundation/portstd/Port_Scanf.h"
#include "tests/support/TestFolder.h"

namespace Port {
namespace {

// Programs with a window take over the user's locale; here one with a decimal comma.
TEST(Numbers, LookTheSameInEveryLocale) {
    const platform::TestFolder folder;
    setenv("LOCPATH", folder.path().c_str(), 1);
    ASSERT_EQ(std::system(("localedef -i de_DE -f UTF-8 '" + folder / "de_DE.UTF-8" + "'").c_str()), 0);
    ASSERT_NE(std::setlocale(LC_ALL, "de_DE.UTF-8"), nullptr);
    char withComma[8];
    std::snprintf(withComma, sizeof withComma, "%.1f", 2.5);

    EXPECT_STREQ(withComma, "2,5") << "the locale is in force";
    EXPECT_EQ(formatted("%.1f %z", 2.5, L"\u20AC"), "2.5 \u20AC");
    double read = 0;
    EXPECT_EQ(sscanf("2.5", "%lf", &read), 1);
    EXPECT_EQ(read, 2.5);

    std::setlocale(LC_ALL, "C");
}

}  // namespace
}  // namespace Port
