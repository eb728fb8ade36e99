/*
 * Cuts text into tokens by looking at the first character and measuring what may follow it. next()
 * skips blanks and comments, then lets word(), number(), string() or symbol() find the length, and
 * token() takes that many characters off the front of `rest_`. Tokens are views into the caller's
 * text, which must outlive them. An End from string() or symbol() has taken nothing; next() then
 * drops one character and goes on, so the caller gets an End only when the text is used up.
 */
#include "engine/bsdl/detail/BsdlScanner.h"

#include <algorithm>
#include <array>
#include <cstdio>

namespace {

enum CharacterSet : unsigned char {
    kLetters = 1,
    kDigits = 2,
    kWordCharacters = 4,
    kHexDigits = 8,
    kMaskedBits = 16,
    kBits = 32,
    kBlanks = 64,
    kSymbols = 128,
};

// One byte per character with a bit for each of its sets: '1' has kDigits, kWordCharacters,
// kHexDigits, kMaskedBits and kBits. The eight sets fill the byte, so another one needs a wider
// type.
constexpr auto kSetsOfCharacter = [] {
    std::array<unsigned char, 256> sets{};
    const auto add = [&](std::string_view characters, int added) {
        for (const char c : characters)
            sets[static_cast<unsigned char>(c)] |= static_cast<unsigned char>(added);
    };
    add("ABCDEFGHIJKLMNOPQRSTUVWXYZ", kLetters | kWordCharacters);
    add("0123456789", kDigits | kWordCharacters | kHexDigits);
    add("_", kWordCharacters);
    add("ABCDEF", kHexDigits);
    add("01X", kMaskedBits);
    add("01", kBits);
    add(" \t\b\n\r\f", kBlanks);
    add(",():;&*.[]'", kSymbols);
    return sets;
}();

// Without the cast, a character such as '\x80' would be a negative index where char is signed.
constexpr bool isIn(CharacterSet set, char c) {
    return (kSetsOfCharacter[static_cast<unsigned char>(c)] & set) != 0;
}

// How many characters from `start` on are in the set.
std::size_t run(std::string_view text, CharacterSet set, std::size_t start = 0) {
    std::size_t end = start;
    while (end < text.size() && isIn(set, text[end])) ++end;
    return end - start;
}

constexpr std::string_view kIscSymbols = "+-~?!=";

// The length of a real number with an exponent at the start of the text, or 0. "1E3" is none, as it may be
// hexadecimal.
std::size_t exponentRealLength(std::string_view text, std::size_t mantissa) {
    // `mantissa` is the length of what stands before the E. "10E3" gives 4, "2E-3" also 4 thanks
    // to its sign, and "1E3" gives 0.
    if (mantissa >= text.size() || text[mantissa] != 'E') return 0;
    std::size_t exponent = mantissa + 1;
    const bool hasSign = exponent < text.size() && (text[exponent] == '+' || text[exponent] == '-');
    if (hasSign) ++exponent;
    const std::size_t digits = run(text, kDigits, exponent);
    return digits == 0 || (mantissa == 1 && !hasSign) ? 0 : exponent + digits;
}

}  // namespace

Token BsdlScanner::token(TokenKind kind, std::size_t length) {
    const Token result{kind, rest_.substr(0, length)};
    rest_.remove_prefix(length);
    return result;
}

Token BsdlScanner::next() {
    for (;;) {
        skipBlanks();
        if (rest_.empty()) return {TokenKind::End, rest_};
        const char first = rest_.front();
        if (isIn(kLetters, first)) {
            const Token found = word();
            if (found.text != "ATTRIBUTE") return found;
        } else if (isIn(kDigits, first)) {
            return number();
        } else {
            const Token found = first == '"' ? string() : symbol();
            if (found.kind != TokenKind::End) return found;
            // A stray character is shown and left out.
            std::putchar(first);
            rest_.remove_prefix(1);
        }
    }
}

void BsdlScanner::skipBlanks() {
    for (;;) {
        rest_.remove_prefix(run(rest_, kBlanks));
        if (!rest_.starts_with("--")) return;
        // Stops before the line end, which the next round skips as a blank. A comment at the end
        // of the text has none: find() gives npos, and the whole rest goes.
        rest_.remove_prefix(std::min(rest_.find('\n'), rest_.size()));
    }
}

Token BsdlScanner::word() {
    const std::size_t length = run(rest_, kWordCharacters);
    const std::string_view text = rest_.substr(0, length);
    if (run(text, kMaskedBits) == length) return token(TokenKind::MaskedBits, length);
    if (run(text, kHexDigits) == length) return token(TokenKind::Hexadecimal, length);
    return token(TokenKind::Identifier, length);
}

Token BsdlScanner::number() {
    const std::size_t digits = run(rest_, kDigits);
    const bool isBits = run(rest_, kBits) == digits;
    const std::size_t decimals = rest_.substr(digits).starts_with('.') ? run(rest_, kDigits, digits + 1) : 0;
    // A point counts only with digits behind it: "1.5" gives 1 + 1 + 1 = 3, while "1.E3" gives 0
    // and becomes "1", "." and "E3".
    const std::size_t real = decimals == 0 ? 0 : digits + 1 + decimals;

    // Of equally long readings the first one counts.
    const struct {
        TokenKind kind;
        std::size_t length;
    } readings[] = {
        {isBits ? TokenKind::Bits : TokenKind::Decimal, digits},
        {TokenKind::MaskedBits, run(rest_, kMaskedBits)},
        {TokenKind::ExponentReal, exponentRealLength(rest_, real ? real : digits)},
        {TokenKind::Real, real},
        {TokenKind::Hexadecimal, run(rest_, kHexDigits)},
    };
    // max_element() keeps the first of equals: "10E3" is four characters long as ExponentReal and
    // as Hexadecimal and becomes the former. "12E4A" has four against five and becomes
    // Hexadecimal.
    const auto& longest = *std::ranges::max_element(readings, {}, [](const auto& r) { return r.length; });
    return token(longest.kind, longest.length);
}

// A quote within a string is written twice. The token of a string that doesn't end on its line is an End.
Token BsdlScanner::string() {
    std::size_t end = 1;
    for (;; ++end) {
        if (end == rest_.size() || rest_[end] == '\n') return {};
        if (rest_[end] != '"') continue;
        // Looks behind the quote. A second one belongs to the text and is stepped over by the
        // loop; otherwise `end` is now the length with both quotes.
        ++end;
        if (end == rest_.size() || rest_[end] != '"') break;
    }
    // Only the outer quotes go; doubled ones within stay doubled in the token's text.
    const Token quoted = token(TokenKind::String, end);
    return {TokenKind::String, quoted.text.substr(1, end - 2)};
}

// The token of a character that stands for nothing here is an End.
Token BsdlScanner::symbol() {
    const char first = rest_[0];
    const char second = rest_.size() > 1 ? rest_[1] : '\0';
    // Pairs are tried first, or ":=" would begin with the symbol ":" and "<>" with a stray
    // character.
    if ((first == ':' && second == '=') || (first == '<' && second == '>'))
        return token(TokenKind::Symbol, 2);
    if (isIn(kSymbols, first)) return token(TokenKind::Symbol, 1);
    if (symbols_ == BsdlSymbols::Isc) {
        if (first == '$' && isIn(kLetters, second)) {
            return token(TokenKind::Variable, 1 + run(rest_, kWordCharacters, 1));
        }
        if (first == second && (first == '<' || first == '>')) return token(TokenKind::Symbol, 2);
        if (kIscSymbols.find(first) != std::string_view::npos) return token(TokenKind::Symbol, 1);
    }
    const bool isStray = first == '<' || first == '>' || first == '_';
    return isStray ? Token() : token(TokenKind::Illegal, 1);
}
