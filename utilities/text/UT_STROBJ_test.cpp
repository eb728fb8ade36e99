/*
 * Checks both text classes through their public calls, with no text held apart from the empty one
 * throughout.
 */
#include "utilities/text/UT_STROBJ.h"

#include <gtest/gtest.h>

#include <cstring>

#include "utilities/text/UT_STRING.h"

namespace {

TEST(StringObject, HoldsATextOrNone) {
    UT_STROBJ text;
    EXPECT_EQ(text.append(nullptr), nullptr);
    EXPECT_STREQ(text.append("abc"), "abc");
    // The argument points into the object's own text, so append() has to read it before the old
    // memory goes: "abc" and "bc" give "abcbc".
    EXPECT_STREQ(text.append(text.c_str() + 1), "abcbc");
    EXPECT_EQ(text.length(), 5);
    text[0] = 'x';
    EXPECT_STREQ((UT_STROBJ() + text + UT_STROBJ()).c_str(), "xbcbc");
    EXPECT_EQ((UT_STROBJ() + UT_STROBJ()).c_str(), nullptr);
    UT_STROBJ other("other");
    other = text;
    text = text;
    EXPECT_NE(other.c_str(), text.c_str());
    EXPECT_EQ(other, text);
    EXPECT_EXIT(text[5], testing::ExitedWithCode(19), "Index out of bounds.");
}

TEST(StringObject, SortsNoTextFirst) {
    const UT_STROBJ sorted[] = {UT_STROBJ(), UT_STROBJ(""), UT_STROBJ("a"), UT_STROBJ("b")};
    for (const auto& a : sorted) {
        // The array is in sorting order, so the order of two addresses is the expected answer.
        for (const auto& b : sorted) EXPECT_EQ(a <=> b, &a <=> &b) << &a - sorted << &b - sorted;
    }
}

TEST(StringObject, CanBePartOfALargerOne) {
    struct Larger : UT_STROBJ {
        char more[100];
    };
    auto* const object = new Larger;
    // Writing every added byte needs operator new to have made room for the whole derived object.
    std::memset(object->more, 'x', sizeof object->more);
    delete object;
    delete new UT_STROBJ("abc");
}

TEST(StringBuffer, GrowsAtItsEnd) {
    UT_STRING text(3);
    text.append("0123456789");
    // A zero character adds nothing: ten digits and the "a" make 11.
    text.append('\0');
    text.append('a');
    EXPECT_STREQ(text.c_str(), "0123456789a");
    EXPECT_EQ(text.length(), 11);
    text.reset();
    EXPECT_STREQ(text.c_str(), "");
}

}  // namespace
