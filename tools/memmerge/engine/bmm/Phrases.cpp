/*
 * Reads the pieces that the map language and the short form share: bracketed ranges, instance
 * paths and block locations. Ranges and paths come from the token stream, which is left at the
 * token behind them, and malformed ones are refused on the spot. Locations are read from plain
 * text instead, and their errors are returned, so that the caller can report them.
 */
#include "tools/memmerge/engine/bmm/Phrases.h"

#include <charconv>

#include "platform/bytes/Letters.h"
#include "tools/memmerge/engine/text/Expression.h"

namespace memmerge {
namespace {

// Entered while "[" or ":" is still the present token. The fraction is dropped and no range is
// checked, so limits are up to the caller.
std::uint32_t readBound(TokenStream& in, const char* whenMalformed) {
    const std::optional<double> value = evaluateExpression(in, {":", "]"});
    if (!value) in.refuse(Result::BadDefinition, Message::IllegalToken, whenMalformed);
    return static_cast<std::uint32_t>(truncated(*value));
}

// Behind a separator a name may also be a number or a predefined word, as in top/2/ram.
bool isSegment(const Token& token) {
    return token.isWord() || token.isNumber() || token.type == TokenType::Predefined;
}

// "[3]" directly behind a name belongs to it; other brackets are left to the caller.
std::string readIndex(TokenStream& in) {
    // In "a[15:8]" the colon shows that this is a range and no index. The tokens then go back in
    // reverse order, the number first, so that the caller finds the bracket again.
    if (!in.token().is("[")) return {};
    const Token opening = in.take();
    if (in.token().type == TokenType::Integer) {
        const Token number = in.take();
        if (in.takeIf("]")) return '[' + number.text + ']';
        in.backUp(number);
    }
    in.backUp(opening);
    return {};
}

InstancePath takeInstancePath(TokenStream& in, PathUse use) {
    // Blanks and line ends count as tokens here, which is what ends a path. The modes last until
    // the function returns.
    const auto modes = in.withModes(kBlanks | kLineEnds | kNoDirectives | kLiteralTruth);
    InstancePath path{.text = {}, .isAbsolute = in.token().isOneOf({"/", "*/"})};
    while (path.isAbsolute && in.token().isOneOf({"/", ".", "*/"})) in.advance();
    const bool beginsWithName = path.isAbsolute        ? isSegment(in.token())
                                : use == PathUse::Info ? in.token().isWord()
                                                       : in.token().type == TokenType::Identifier;
    // A lone "/" is a valid path without text for Info; with no slash a name is still needed.
    if (!beginsWithName && path.isAbsolute && use == PathUse::Info) return path;
    if (!beginsWithName) in.unexpected("BRAM instance name");
    // Each round takes a name, its index and a separator: "top/u1.ram[3]" is read as "top/", "u1."
    // and "ram[3]". Only a slash may end a path, and not that of a lane.
    for (;;) {
        path.text += in.take().text;
        path.text += readIndex(in);
        if (!in.token().isOneOf({"/", "."})) return path;
        path.text += in.take().text;
        if (isSegment(in.token())) continue;
        if (use != PathUse::Lane && path.text.ends_with('/')) return path;
        in.unexpected("BRAM instance path name");
    }
}

void skipSpaces(std::string_view& text) {
    // If there are only spaces, find_first_not_of gives npos, and the minimum keeps the cut within
    // the text.
    text.remove_prefix(std::min(text.size(), text.find_first_not_of(' ')));
}

std::optional<std::int64_t> takeDecimal(std::string_view& text) {
    skipSpaces(text);
    // An unsigned target makes from_chars refuse a sign, so "-" is left to serve as an operator.
    // The wider return type leaves room for the arithmetic in takeCoordinate.
    std::uint32_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || value > INT32_MAX) return std::nullopt;
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    skipSpaces(text);
    return value;
}

// There's no precedence: "2+3*4" gives 20. Values in between may be negative, as in "2-5+4", but
// the result may not.
std::optional<std::uint32_t> takeCoordinate(std::string_view& text) {
    std::optional<std::int64_t> value = takeDecimal(text);
    while (value && !text.empty() && std::string_view("*+-/").find(text.front()) != text.npos) {
        const char sign = text.front();
        text.remove_prefix(1);
        const std::optional<std::int64_t> operand = takeDecimal(text);
        if (!operand || (sign == '/' && *operand == 0)) return std::nullopt;
        value = sign == '*'   ? *value * *operand
                : sign == '+' ? *value + *operand
                : sign == '-' ? *value - *operand
                              : *value / *operand;
        // With both operands at most INT32_MAX in size, the next product stays below 2^62 and
        // can't overflow.
        if (std::abs(*value) > INT32_MAX) return std::nullopt;
    }
    if (!value || *value < 0) return std::nullopt;
    return static_cast<std::uint32_t>(*value);
}

// In upper case; NUL at the end.
char takeLetter(std::string_view& text) {
    if (text.empty()) return '\0';
    const char letter = platform::upper(text.front());
    text.remove_prefix(1);
    return letter;
}

}  // namespace

BracketRange readBracketRange(TokenStream& in) {
    if (!in.token().is("["))
        in.refuse(Result::BadDefinition, Message::IllegalToken, "opening range bracket '['");
    BracketRange range{};
    // Sets both ends, so a single bound such as [7] gives 7 and 7.
    range.first = range.second = readBound(in, "invalid starting expression token");
    if (in.token().is(":")) range.second = readBound(in, "invalid ending expression token");
    if (!in.takeIf("]")) in.refuse(Result::BadDefinition, Message::IllegalToken, "closing range bracket ']'");
    return range;
}

InstancePath readInstancePath(TokenStream& in, PathUse use) {
    // The blank modes have ended by the time this returns, and the blanks behind the path can be
    // skipped.
    InstancePath path = takeInstancePath(in, use);
    in.skipBlanks();
    return path;
}

ParsedLocation readLocation(std::string_view text) {
    const ParsedLocation noNumber{{}, Message::IllegalToken, "numeric BRAM LOC value"};
    const char firstLetter = takeLetter(text);
    if (firstLetter != 'R' && firstLetter != 'X') return {{}, Message::UnexpectedSymbol, "R or X"};
    const std::optional<std::uint32_t> first = takeCoordinate(text);
    if (!first) return noNumber;
    const char secondLetter = takeLetter(text);
    if (secondLetter != 'C' && secondLetter != 'Y') return {{}, Message::UnexpectedSymbol, "C or Y"};
    const std::optional<std::uint32_t> second = takeCoordinate(text);
    // Text left behind the second number is an error too.
    if (!second || !text.empty()) return noNumber;
    // The row comes first in Location, so X3Y7 and R7C3 both give {7, 3}.
    return {firstLetter == 'R' ? Location{*first, *second} : Location{*second, *first}};
}

}  // namespace memmerge
