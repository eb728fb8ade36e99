/*
 * Turns the scanner's tokens into checked values such as names, numbers, bits and keywords, with
 * one token of lookahead. next_ holds the token to come; the tests look at it, and take() hands it
 * out and scans the one after it. The readers test before they take, so the exception from fail()
 * carries the offending token itself.
 */
#include "engine/bsdl/detail/BsdlTokens.h"

#include <algorithm>
#include <charconv>

namespace {

// Words that are never names. Other keywords may be: a port called CLOCK is one in the list of boundary
// cells, although the function of a cell is called so, too.
constexpr std::string_view kReserved[] = {
    "ALL",
    "BIT_VECTOR",
    "BODY",
    "BOUNDARY_CELLS",
    "BOUNDARY_LENGTH",
    "BOUNDARY_REGISTER",
    "BSDL_EXTENSION",
    "BUFFER",
    "CELL_INFO",
    "COMPLIANCE_PATTERNS",
    "COMPONENT_CONFORMANCE",
    "CONSTANT",
    "DOWNTO",
    "END",
    "ENTITY",
    "FALSE",
    "GENERIC",
    "IDCODE_REGISTER",
    "INOUT",
    "INSTRUCTION_CAPTURE",
    "INSTRUCTION_DISABLE",
    "INSTRUCTION_GUARD",
    "INSTRUCTION_LENGTH",
    "INSTRUCTION_OPCODE",
    "INSTRUCTION_PRIVATE",
    "INSTRUCTION_SEQUENCE",
    "INSTRUCTION_USAGE",
    "INTEST_EXECUTION",
    "IS",
    "LINKAGE",
    "OF",
    "OUT",
    "PACKAGE",
    "PHYSICAL_PIN_MAP",
    "PIN_MAP",
    "PIN_MAP_STRING",
    "PORT",
    "PORT_GROUPING",
    "POSITIVE",
    "RANGE",
    "RECORD",
    "REGISTER_ACCESS",
    "RUNBIST_EXECUTION",
    "SIGNAL",
    "STD_1149_1_2002",
    "STRING",
    "SUBTYPE",
    "TAP_SCAN_CLOCK",
    "TAP_SCAN_IN",
    "TAP_SCAN_MODE",
    "TAP_SCAN_OUT",
    "TAP_SCAN_RESET",
    "TO",
    "TRUE",
    "TYPE",
    "USE",
    "USERCODE_REGISTER",
};
// isName() finds reserved words by binary search, which would miss some in an unsorted list; a
// word added at the wrong place stops the build here.
static_assert(std::ranges::is_sorted(kReserved));

// "1E3", which may be a real number as well as a hexadecimal one.
bool looksReal(const Token& token) {
    // For "1E3" the E is at 1, with digits before and after it. "E3", "1E" and "1E3F" are refused:
    // no digits in front, none behind, or something else among them.
    const std::size_t exponent = token.text.find('E');
    return token.kind == TokenKind::Hexadecimal && exponent != 0 && exponent != token.text.npos &&
           exponent + 1 < token.text.size() && token.text.find_first_not_of("0123456789") == exponent &&
           token.text.find_first_not_of("0123456789", exponent + 1) == token.text.npos;
}

}  // namespace

Token BsdlTokens::take() {
    const Token taken = next_;
    next_ = scanner_.next();
    return taken;
}

bool BsdlTokens::isName() const {
    // A name such as "F" may come as a hexadecimal token, so the kind alone doesn't rule it out;
    // reserved words are looked up for identifiers.
    return is(TokenKind::Hexadecimal) || is(TokenKind::MaskedBits) ||
           (is(TokenKind::Identifier) && !std::ranges::binary_search(kReserved, next_.text));
}

std::string BsdlTokens::name() {
    if (!isName()) fail("a name");
    return takeText();
}

std::string BsdlTokens::portReference() {
    std::string port = name();
    if (accept("(")) {
        // The number is written anew from its value, so that one signal has one spelling, without
        // leading zeros.
        port += '(' + std::to_string(number()) + ')';
        expect(")");
    }
    return port;
}

int BsdlTokens::number(int most) {
    const std::string_view text = next_.text;
    int value = 0;
    if (!is(TokenKind::Bits) && !is(TokenKind::Decimal)) fail("a number");
    // The conversion fails for a number too large for an int, the comparison for one above the
    // caller's limit. Bits "101" give 101, not 5.
    if (std::from_chars(text.data(), text.data() + text.size(), value).ec != std::errc() || value > most) {
        fail("a number up to " + std::to_string(most));
    }
    take();
    return value;
}

std::string BsdlTokens::bits() {
    if (!is(TokenKind::Bits)) fail("bits");
    return takeText();
}

std::string BsdlTokens::maskedBits() {
    // Without an "X" among them the bits come as plain ones, so both kinds fit.
    if (!is(TokenKind::Bits) && !is(TokenKind::MaskedBits)) fail("bits");
    return takeText();
}

bool BsdlTokens::isReal() const {
    // Whole numbers count, too: "5" and "10" are decimal and bit tokens, and "1E3" may come as a
    // hexadecimal one.
    return is(TokenKind::Real) || is(TokenKind::ExponentReal) || is(TokenKind::Decimal) ||
           is(TokenKind::Bits) || looksReal(next_);
}

std::string BsdlTokens::real() {
    if (!isReal()) fail("a number");
    return takeText();
}

int BsdlTokens::oneOf(std::span<const std::string_view> keywords, const char* expected) {
    const auto found = std::ranges::find(keywords, next_.text);
    // A quoted string may spell a keyword without being one. The answer is an index, so callers
    // depend on the order of their list.
    if (found == keywords.end() || is(TokenKind::String)) fail(expected);
    take();
    return static_cast<int>(found - keywords.begin());
}
