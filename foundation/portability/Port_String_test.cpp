/*
 * Checks that a copied string hands out the same buffer as its source, and that appending to the
 * copy leaves the first text alone.
 */
#include "foundation/portability/Port_String.h"

#include <gtest/gtest.h>

#include <map>

#include "foundation/portability/Port_DUID.h"
#include "foundation/portability/Port_Regexp.h"

namespace {

using String = Port::StringBase<char>;

TEST(PortString, CopiesShareTheTextUntilOneChanges) {
    String first = "shared text";
    String second = first;
    EXPECT_EQ(first.c_str(), second.c_str());
    second += '!';
    EXPECT_EQ(first, "shared text");
    EXPECT_EQ(second, "shared text!");
}

}  // namespace
