#include "foundation/portstd/Port_Scanf.h"

#include <gtest/gtest.h>

#include <cstdint>

namespace Port {
namespace {

TEST(Scanning, StoresEachConversionIntoItsOwnType) {
    std::int16_t small = 0;
    std::int32_t plain = 0, formerlyLong = 0;
    std::uint64_t large = 0;
    double real = 0;
    char word[8];
    wchar_t wide[8];
    EXPECT_EQ(sscanf("-7 12 ff 18446744073709551615 2.5e3 abc \xC3\xA4\xFF", "%hI %ld %lx %lU %lf %s %z",
                     &small, &plain, &formerlyLong, &large, &real, word, wide),
              7);
    EXPECT_EQ(small, -7);
    EXPECT_EQ(plain, 12);
    EXPECT_EQ(formerlyLong, 255);
    EXPECT_EQ(large, UINT64_MAX);
    EXPECT_EQ(real, 2500);
    EXPECT_STREQ(word, "abc");
    EXPECT_STREQ(wide, L"\u00E4\u00FF");
}

}  // namespace
}  // namespace Port
