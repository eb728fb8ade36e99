/*
 * Checks the scanner by writing all tokens of a text into one string, each as a letter for its
 * kind followed by its text, so that a case is a pair of strings. Stray characters yield no token
 * and are checked through the captured standard output.
 */
#include "engine/bsdl/detail/BsdlScanner.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// "D12 X1X S," for a decimal, masked bits and a symbol.
std::string tokens(std::string_view text, BsdlSymbols symbols = BsdlSymbols::Plain) {
    // The kind's number is the index here, so a change to the order of TokenKind must be made
    // here, too.
    constexpr char kLetters[] =
        "EIHBXDRPV\"S!";  // in the order of TokenKind; "P" is a real with a power of ten
    BsdlScanner scanner(text, symbols);
    std::string result;
    for (Token token = scanner.next(); token.kind != TokenKind::End; token = scanner.next()) {
        if (!result.empty()) result += ' ';
        result += kLetters[static_cast<int>(token.kind)];
        result += token.text;
    }
    return result;
}

TEST(BsdlScanner, TakesTheLongestToken) {
    // "9X" is split, as 9 is no masked bit, while "01X1" stays whole: as masked bits it has four
    // characters, as bits two.
    const struct {
        const char* text;
        const char* tokens;
    } cases[] = {
        {"ENTITY_1 G1 A_", "IENTITY_1 IG1 IA_"},
        {"0101 01X1 X 2 102", "B0101 X01X1 XX D2 D102"},
        {"FACE A1 1E3 12E4A 7F", "HFACE HA1 H1E3 H12E4A H7F"},
        {"1.5 1.5E-3 10E3 1.0E6 2E-3", "R1.5 P1.5E-3 P10E3 P1.0E6 P2E-3"},
        {"9X 12G 1.E3", "D9 XX D12 IG B1 S. HE3"},
        {"A:=B:C(7)<>", "HA S:= HB S: HC S( D7 S) S<>"},
        {"ATTRIBUTE X--, A\r\n;--", "XX S;"},
        {"\"A -- $\"&\"\"; \"SAY \"\"A\"\"\"", "\"A -- $ S& \" S; \"SAY \"\"A\"\""},
        {"+ $A \x80", "!+ !$ HA !\x80"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(tokens(text), expected) << text;
    EXPECT_EQ(tokens("$A_1+1<<2 ?!~=*-", BsdlSymbols::Isc), "V$A_1 S+ B1 S<< D2 S? S! S~ S= S* S-");
}

TEST(BsdlScanner, ShowsStrayCharactersAndGoesOn) {
    testing::internal::CaptureStdout();
    EXPECT_EQ(tokens("< _ \"ABC\n\"DE\""), "HABC \"DE");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "<_\"");
}

}  // namespace
