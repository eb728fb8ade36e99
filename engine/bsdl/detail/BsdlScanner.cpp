#include "engine/bsdl/detail/BsdlScanner.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr std::string_view kDigits = "0123456789";
constexpr std::string_view kMaskedBits = "01X";
constexpr std::string_view kHexDigits = "0123456789ABCDEF";
constexpr std::string_view kBlanks = " \t\b\n\r\f";
constexpr std::string_view kPlainSymbols[] = {":=", "<>", ",", "(", ")", ".", "[",
                                              "]",  ":",  "*", "'", "&", ";"};
constexpr std::string_view kIscSymbols[] = {"<<", ">>", "+", "-", "~", "?", "!", "="};

constexpr bool isLetter(char c) {
    return c >= 'A' && c <= 'Z';
}
constexpr bool isWordCharacter(char c) {
    return isLetter(c) || (c >= '0' && c <= '9') || c == '_';
}

// How many characters from `start` on are in the set.
std::size_t run(std::string_view text, std::string_view set, std::size_t start = 0) {
    return std::min(text.find_first_not_of(set, start), text.size()) - std::min(start, text.size());
}

std::size_t wordLength(std::string_view text) {
    return static_cast<std::size_t>(std::ranges::find_if_not(text, isWordCharacter) - text.begin());
}

// The length of a real number with an exponent at the start of the text, or 0. "1E3" is none, as it may be
// hexadecimal.
std::size_t exponentRealLength(std::string_view text, std::size_t mantissa) {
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
        if (isLetter(first)) {
            const Token found = word();
            if (found.text != "ATTRIBUTE") return found;
        } else if (kDigits.find(first) != kDigits.npos) {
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
        rest_.remove_prefix(std::min(rest_.find('\n'), rest_.size()));
    }
}

Token BsdlScanner::word() {
    const std::size_t length = wordLength(rest_);
    const std::string_view text = rest_.substr(0, length);
    if (run(text, kMaskedBits) == length) return token(TokenKind::MaskedBits, length);
    if (run(text, kHexDigits) == length) return token(TokenKind::Hexadecimal, length);
    return token(TokenKind::Identifier, length);
}

Token BsdlScanner::number() {
    const std::size_t digits = run(rest_, kDigits);
    const bool isBits = rest_.substr(0, digits).find_first_not_of("01") == rest_.npos;
    const std::size_t decimals = rest_.substr(digits).starts_with('.') ? run(rest_, kDigits, digits + 1) : 0;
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
    const auto& longest = *std::ranges::max_element(readings, {}, [](const auto& r) { return r.length; });
    return token(longest.kind, longest.length);
}

// A quote within a string is written twice. The token of a string that doesn't end on its line is an End.
Token BsdlScanner::string() {
    std::size_t end = 0;
    do {
        end = rest_.find_first_of("\"\n", end + 1);
        if (end == rest_.npos || rest_[end] == '\n') return {};
        ++end;
    } while (end < rest_.size() && rest_[end] == '"');
    const Token quoted = token(TokenKind::String, end);
    return {TokenKind::String, quoted.text.substr(1, end - 2)};
}

// The token of a character that stands for nothing here is an End.
Token BsdlScanner::symbol() {
    const auto begins = [&](std::string_view symbol) { return rest_.starts_with(symbol); };
    if (symbols_ == BsdlSymbols::Isc) {
        if (rest_.front() == '$' && rest_.size() > 1 && isLetter(rest_[1])) {
            return token(TokenKind::Variable, 1 + wordLength(rest_.substr(1)));
        }
        const auto* const found = std::ranges::find_if(kIscSymbols, begins);
        if (found != std::end(kIscSymbols)) return token(TokenKind::Symbol, found->size());
    }
    const auto* const found = std::ranges::find_if(kPlainSymbols, begins);
    if (found != std::end(kPlainSymbols)) return token(TokenKind::Symbol, found->size());
    if (std::string_view("<>_").find(rest_.front()) != std::string_view::npos) return {};
    return token(TokenKind::Illegal, 1);
}
