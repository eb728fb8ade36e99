/*
 * Runs tables of examples through both directions of the translation and through validation, and
 * compares status, text and message together. Plain and assignment form differ in blanks,
 * prefixes, padding warnings and the case of names, so both appear. The expected digits can be
 * worked out by hand: for two lines A0 is A and A1 is C; for three, A0 is AA, A1 is CC and A2 is
 * F0.
 */
#include "utilities/math/UT_EQUATE.h"

#include <gtest/gtest.h>

#include <string>

#include "foundation/portstd/Port_WideText.h"

namespace {

// Six names are enough even for the cases that ask for seven lines, because those are refused
// before a name is read.
const char* const kLines[] = {"A0", "A1", "A2", "A3", "A4", "A5"};

std::string messageOf(const UT_EQUATE& tables) {
    const wchar_t* const message = tables.geterrmsg();
    return message ? Port::toUtf8(message) : "";
}

TEST(AddressLineEquation, IsMadeFromAnInitialState) {
    // A state is read as bits, the last one for address 0. "O=0x9" is 1001, so addresses 0 and 3
    // give ~A0*~A1 and A0*A1. The "a" for three lines lacks a digit, but only the plain form warns
    // about that.
    const struct {
        unsigned char assignments;
        const char* state;
        int lines;
        UT_EQUATE::STATUS status;
        const char* equation;
        const char* message;
    } cases[] = {
        {0, "8", 2, UT_EQUATE::Done, "O = A0*A1", ""},
        {0, "6", 2, UT_EQUATE::Done, "O = A0*~A1 + ~A0*A1", ""},
        {0, "0", 2, UT_EQUATE::Done, "O = 0", ""},
        {0, "1", 3, UT_EQUATE::DoneWithWarning, "O = ~A0*~A1*~A2",
         "INITSTATE string shorter than width of the ROM - padding with zeros."},
        {0, "12", 2, UT_EQUATE::DoneWithWarning, "O = A0*~A1",
         "Extra bits specified in the INITSTATE - ignoring."},
        {1, "O=0x9", 2, UT_EQUATE::Done, "O=~A0*~A1+A0*A1", ""},
        {1, "a", 3, UT_EQUATE::Done, "O=A0*~A1*~A2+A0*A1*~A2", ""},
        {1, "0X8000000000000000", 6, UT_EQUATE::Done, "O=A0*A1*A2*A3*A4*A5", ""},
        {0, "G", 2, UT_EQUATE::BadCharacter, nullptr, "Bad character 'G' in INITSTATE string."},
        {0, "0", 1, UT_EQUATE::BadNumberOfLines, nullptr, "Wrong number of address lines."},
        {0, "0", 7, UT_EQUATE::BadNumberOfLines, nullptr, "Wrong number of address lines."},
    };
    for (const auto& [assignments, state, lines, status, equation, message] : cases) {
        UT_EQUATE tables(assignments);
        // Calls that fail leave the pointer alone, so it must start as the null that those cases
        // expect.
        char* result = nullptr;
        EXPECT_EQ(tables.gen_equatestr(state, kLines, lines, "O", result), status) << state;
        EXPECT_STREQ(result, equation);
        EXPECT_EQ(messageOf(tables), message);
    }
}

TEST(AddressLineEquation, GivesAnInitialState) {
    // The mixed cases pin down the grouping from the right. A0*A1@A2 is AA & (CC ^ F0) = AA & 3C =
    // 28, where grouping from the left would give 88 ^ F0 = 78. Likewise A0*A1@A2@1 is AA & (CC ^
    // 0F) = AA & C3 = 82.
    const struct {
        const char* equation;
        int lines;
        const char* state;
        const char* message;
    } cases[] = {
        {"A0+A1", 2, "E", ""},
        {"O = ~(a0 * A1)", 2, "7", ""},
        {"A0@A1", 2, "6", ""},
        {"~~1", 6, "FFFFFFFFFFFFFFFF", ""},
        {"A5", 6, "FFFFFFFF00000000", ""},
        {"A0*A1@A2", 3, "28", ""},  // A0*(A1@A2)
        {"A0@A1*A2", 3, "6A", ""},  // A0@(A1*A2)
        {"A0+A1*A2+0", 3, "EA", ""},
        {"A0*A1@A2@1", 3, "82", ""},
        {"A0+", 2, nullptr, "Empty equate string - ignoring."},
        {"A0=", 2, nullptr, "Empty equate string - ignoring."},
        {"(A0", 2, nullptr, "Unmatched '('."},
        {"(A0+", 2, nullptr, "Unmatched '('."},
        {"A0)", 2, nullptr, "Too many right parens."},
        {"()", 2, nullptr, "Unexpected ')'."},
        {"A0 A1", 2, nullptr, "Unexpected 'A1'."},
        {"A0+#", 2, nullptr, "Unexpected '#'."},
        {"B7", 2, nullptr, "Unknown literal \"B7\"."},
        {"A0", 7, nullptr, "Wrong number of address lines."},
    };
    for (const auto& [equation, lines, state, message] : cases) {
        UT_EQUATE tables;
        // Needs no start value, since gen_hex sets it to null before anything can fail.
        char* result;
        EXPECT_EQ(tables.gen_hex(equation, kLines, lines, result) == UT_EQUATE::Done, state != nullptr);
        EXPECT_STREQ(result, state) << equation;
        EXPECT_EQ(messageOf(tables), message);
    }
    UT_EQUATE assignments(true);
    char* result;
    EXPECT_EQ(assignments.gen_hex("A0", kLines, 3, "Out", result), UT_EQUATE::Done);
    EXPECT_STREQ(result, "Out=0xAA");
    // In assignment form the case of names counts, so a0 is unknown here, though the plain form
    // accepts it.
    EXPECT_EQ(assignments.gen_hex("a0", kLines, 3, "Out", result), UT_EQUATE::Invalid);
}

TEST(AddressLineEquation, MayBeAnyLengthButNotAnyDepth) {
    UT_EQUATE tables;
    char* result;
    std::string sum = "A0";
    // Adding A1 again and again changes nothing after the first time, so the answer stays that of
    // A0+A1.
    for (int i = 0; i < 100'000; ++i) sum += "+A1";
    EXPECT_EQ(tables.gen_hex(sum.c_str(), kLines, 2, result), UT_EQUATE::Done);
    EXPECT_STREQ(result, "E");
    // Length is no obstacle, but parentheses nest; this many must end in a message and not exhaust
    // the stack.
    EXPECT_EQ(tables.gen_hex(std::string(100'000, '(').c_str(), kLines, 2, result), UT_EQUATE::Invalid);
    EXPECT_EQ(messageOf(tables), "Equate string is nested too deeply.");
    EXPECT_EQ(tables.gen_hex(std::string(100'000, 'A').c_str(), kLines, 2, result), UT_EQUATE::Invalid);
}

TEST(AddressLineEquation, IsChecked) {
    // An empty message stands for a text that is accepted. The case of the left side doesn't
    // matter, as "o=A0" shows, while that of a line's name does in an assignment. In plain form
    // anything may stand before the '=', so "x=A0" passes.
    const struct {
        unsigned char assignments;
        const char* text;
        const char* message;
    } cases[] = {
        {0, "a0*(A1+~A2)", ""},
        {0, "x=A0", ""},
        {0, "", "Empty equate string - ignoring."},
        {1, "O=0x1f", ""},
        {1, "o=A0", ""},
        {1, "O=0x1G", "Invalid hexdecimal digit <G> in string \"0x1G\"."},
        {1, "O=0x", "Invalid hexdecimal string \"0x\"."},
        {1, "Q=A0", "Invalid left hand side, \"O\"."},
        {1, "A0*A1", "Missing = ."},
        {1, "O=A0*a1", "Unknown literal \"a1\"."},
    };
    for (const auto& [assignments, text, message] : cases) {
        UT_EQUATE tables(assignments);
        EXPECT_EQ(tables.validate(text, "O", kLines, 3), *message ? UT_EQUATE::Invalid : UT_EQUATE::Done)
            << text;
        EXPECT_EQ(messageOf(tables), message);
    }
}

}  // namespace
