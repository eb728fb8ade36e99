/*
 * Cuts the text of one source into tokens and keeps count of offset and line. scan() tries the
 * kinds of token in a fixed order, and the rules it is given decide what a character means: the
 * modes, the radix, the keywords and the parameters of the macro being read. The helpers that may
 * fail look ahead without moving, so the next kind can be tried from the same place. Text is
 * passed by way of take() or passLineEnd() wherever it may contain line ends, because only
 * passLineEnd() counts them.
 */
#include "tools/memmerge/engine/text/Scanner.h"

#include "platform/bytes/HexDigits.h"
#include "platform/bytes/Letters.h"
#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {
namespace {

constexpr std::string_view kDirectives[] = {
    "{",      "if",      "ifdef",     "ifndef",   "else",   "elif",     "endif",       "include",
    "define", "set",     "undef",     "for",      "endfor", "while",    "endwhile",    "switch",
    "case",   "default", "endswitch", "continue", "break",  "function", "endfunction", "return",
    "error",  "warning", "info",      "emit",     "pragma", "export",   "global",
};
constexpr std::string_view kPredefined[] = {"defined", "__FILE__", "__LINE__", "__DATE__", "__TIME__"};

// Each before those that it begins with.
constexpr std::string_view kLongOperators[] = {
    "!=", "!~", "&&", "||", "==", ">>=", ">>", ">=", ">~", "<<=", "<<", "<=", "<~",
    "=~", "%=", "&=", "*=", "+=", "-=",  "/=", "^=", "|=", "++",  "--", "->", "*/"};
constexpr std::string_view kSigns = "!<>=+-*/%&|^~\"#$'(),.:;?@[\\]`{}";
constexpr std::string_view kPathSymbolSigns = "/\\.:*";

struct Prefix {
    char letter;
    unsigned radix;
};
constexpr Prefix kPrefixes[] = {{'x', 16}, {'o', 8}, {'n', 2}};

struct Escape {
    char letter, meaning;
};
constexpr Escape kEscapes[] = {{'a', '\a'}, {'b', '\b'}, {'f', '\f'}, {'n', '\n'},
                               {'r', '\r'}, {'t', '\t'}, {'v', '\v'}};

bool isSpace(char c) { return c == ' ' || c == '\t' || c == '\f'; }
bool isLineEnd(char c) { return c == '\n' || c == '\r'; }
// Relies on valueOfHexDigit() giving at least 16 for whatever is no hex digit.
bool isDigitOf(unsigned radix, char c) { return platform::valueOfHexDigit(c) < radix; }

// NUL behind the end.
char at(std::string_view text, std::size_t index) { return index < text.size() ? text[index] : '\0'; }

std::size_t endOfRun(std::string_view text, std::size_t from, auto belongs) {
    while (from < text.size() && belongs(text[from])) ++from;
    return from;
}

std::size_t nameLength(std::string_view text) {
    // A "-" within a name belongs to it, so "a-b" is one name and not a subtraction.
    return endOfRun(text, 0, [](char c) { return isWordCharacter(c) || c == '-'; });
}

bool isParameter(std::string_view text, std::span<const std::string> parameters) {
    return !parameters.empty() && std::ranges::count(parameters, text.substr(0, nameLength(text))) > 0;
}

// Takes at most mostDigits digits and keeps the low eight bits: octal "777" is 511 and ends as
// 255. Without any digit the code is 0.
char takeCode(std::string_view& text, unsigned radix, unsigned mostDigits) {
    unsigned code = 0;
    for (; mostDigits > 0 && isDigitOf(radix, at(text, 0)); --mostDigits) {
        code = code * radix + platform::valueOfHexDigit(text.front());
        text.remove_prefix(1);
    }
    return static_cast<char>(code);
}

struct DirectiveMark {
    std::string_view word;  // empty: none
    std::size_t length = 0;
};

DirectiveMark directiveAt(std::string_view text) {
    if (!text.starts_with('#')) return {};
    const std::size_t start = endOfRun(text, 1, isSpace);
    // The word is compared as a whole, so "#iffy" is no "#if". Blanks may stand behind the "#",
    // and "{" is a word by itself.
    const std::size_t end = at(text, start) == '{' ? start + 1 : endOfRun(text, start, isWordCharacter);
    const auto* const found = std::ranges::find(kDirectives, text.substr(start, end - start));
    // Hands out the word from the table, which lives as long as the program, and not the piece of
    // the text.
    return found == std::end(kDirectives) ? DirectiveMark{} : DirectiveMark{*found, end};
}

// Comments of this kind nest. 0 when it doesn't end.
std::size_t blockCommentLength(std::string_view text) {
    std::size_t depth = 0;
    for (std::size_t i = 0; i + 1 < text.size(); ++i) {
        const std::string_view pair = text.substr(i, 2);
        if (pair != "/*" && pair != "*/") continue;
        ++i;
        if (pair == "/*") {
            ++depth;
        } else if (--depth == 0) {
            return i + 1;
        }
    }
    return 0;
}

std::size_t lineLength(std::string_view text) {
    return endOfRun(text, 0, [](char c) { return !isLineEnd(c); });
}

}  // namespace

std::optional<char> decodeEscape(std::string_view& text) {
    // The text must not be empty. What is used up is removed from its front, even when nothing is
    // returned.
    const char first = text.front();
    text.remove_prefix(1);
    if (first != '\\' || text.empty()) return first;
    // A backslash before a line end joins the lines: it yields no character, and the line ends
    // that follow directly are passed with it.
    if (isLineEnd(text.front())) {
        text.remove_prefix(endOfRun(text, 0, isLineEnd));
        return std::nullopt;
    }
    // Up to three octal digits: "\101" is 64 + 1 = 65, an "A".
    if (isDigitOf(8, text.front())) return takeCode(text, 8, 3);
    const char letter = text.front();
    text.remove_prefix(1);
    if (platform::lower(letter) == 'x') return takeCode(text, 16, 2);
    const auto* const escape = std::ranges::find(kEscapes, letter, &Escape::letter);
    // An unknown letter stands for itself; that is also how an escaped quote or backslash gets
    // through.
    return escape == std::end(kEscapes) ? letter : escape->meaning;
}

// The source is moved into place_ and its text is reached from there, so place_ has to be
// initialized before text_. Neither the source nor its text may be null.
Scanner::Scanner(std::shared_ptr<const Source> source)
    : place_{std::move(source)}, text_(*place_.source->text) {}

void Scanner::scan(Token& token, const Rules& rules) {
    token.place = place_;
    if (rest().empty()) return make(token, TokenType::End, 0);
    const char first = rest().front();
    if (isSpace(first)) return make(token, TokenType::Whitespace, endOfRun(rest(), 0, isSpace));
    if (isLineEnd(first)) {
        passLineEnd();
        token.type = TokenType::LineEnd;
        // "\r\n", "\r" and "\n" all arrive as "\n".
        token.text.assign(1, '\n');
        return;
    }
    // Numbers come before names, since with radix 16 "fa" is the number 250. A parameter of that
    // name is exempt, or its argument would never be put in.
    if (!isParameter(rest(), rules.parameters) && scanNumber(token, rules.radix)) return;
    if (isWordCharacter(first)) return scanName(token, rules);
    if (first == '#' && scanMark(token, rules)) return;
    if ((first == '"' || first == '\'') && !(rules.modes & kRawQuotes)) return scanString(token, rules);
    if (!scanComment(token, rules)) scanSign(token, rules);
}

std::optional<char> Scanner::takeEscaped() {
    if (rest().empty()) return '\\';
    if (isLineEnd(rest().front())) {
        passLineEnd();
        return std::nullopt;
    }
    std::string_view behind = rest();
    const std::optional<char> character = decodeEscape(behind);
    // decodeEscape() worked on a copy of the view; the scanner now moves by as much as that used,
    // counting lines on the way.
    take(rest().size() - behind.size());
    return character;
}

std::string_view Scanner::takePlainNumber(unsigned radix, std::size_t longest) {
    const std::size_t before = place_.offset;
    skipBlanks();
    const std::size_t start = place_.offset;
    const std::size_t end = endOfRun(text_, start, [radix](char c) { return isDigitOf(radix, c); });
    const char behind = at(text_, end);
    // The digits need a blank or line end on both sides and may not be more than longest; digits
    // at the very end of the text don't qualify. On failure the blanks in front stay passed, but
    // the digits are left for scan().
    if (start == before || end - start > longest || !(isSpace(behind) || isLineEnd(behind))) return {};
    place_.offset = end;
    return {text_.data() + start, end - start};
}

bool Scanner::isAtDirective() const { return !directiveAt(rest()).word.empty(); }

void Scanner::skipBlanks() {
    for (;;) {
        place_.offset = endOfRun(text_, place_.offset, isSpace);
        if (!isLineEnd(at(text_, place_.offset))) return;
        passLineEnd();
    }
}

// Counts the lines on the way.
std::string_view Scanner::take(std::size_t count) {
    const std::string_view taken = rest().substr(0, count);
    // The count must not exceed what is left. If it ends between the two characters of "\r\n",
    // both are passed.
    for (const std::size_t end = place_.offset + count; place_.offset < end;) {
        if (isLineEnd(text_[place_.offset])) {
            passLineEnd();
        } else {
            ++place_.offset;
        }
    }
    return taken;
}

void Scanner::passLineEnd() {
    const char first = text_[place_.offset++];
    const char second = at(text_, place_.offset);
    // Two different line-end characters make one line end, as in "\r\n"; two equal ones make two.
    if (isLineEnd(second) && second != first) ++place_.offset;
    place_.lineStart = place_.offset;
    ++place_.line;
}

void Scanner::make(Token& token, TokenType type, std::size_t length) {
    token.type = type;
    token.text = take(length);
}

bool Scanner::scanNumber(Token& token, unsigned radix) {
    const std::string_view text = rest();
    const bool isNegative = text.front() == '-';
    std::size_t i = isNegative ? 1 : 0;
    // 0 stands for no radix set. A leading zero alone doesn't mean octal: "07" is decimal, "0o7"
    // is octal, and "0n101" is 5.
    if (radix == 0) radix = 10;
    const auto* const prefix =
        std::ranges::find(kPrefixes, platform::lower(at(text, i + 1)), &Prefix::letter);
    if (at(text, i) == '0' && prefix != std::end(kPrefixes)) {
        radix = prefix->radix;
        i += 2;
    }
    const bool isKnownRadix = radix == 2 || radix == 8 || radix == 10 || radix == 16;
    // Nothing has been taken yet, so scan() can go on to read the same text as a name, as it does
    // with "0x" that has no digit behind it.
    if (!isKnownRadix || !isDigitOf(radix, at(text, i))) return false;

    // A double holds whole numbers exactly up to 2 to the power of 53; larger ones may be rounded.
    double value = 0;
    for (; isDigitOf(radix, at(text, i)); ++i) value = value * radix + platform::valueOfHexDigit(text[i]);
    const bool isReal = at(text, i) == '.';
    if (isReal) {
        // Each digit is divided by the next power of the radix: "2.5" is 2 + 5/10, and with radix
        // 16 it is 2 + 5/16. A dot without digits behind it still makes the number real.
        for (double unit = radix; isDigitOf(radix, at(text, ++i)); unit *= radix) {
            value += platform::valueOfHexDigit(text[i]) / unit;
        }
    }
    // The suffixes of C end a number; any other letter makes all of it a name.
    const char behind = platform::lower(at(text, i));
    if (isWordCharacter(behind) && behind != 'l' && behind != 'u') return false;
    make(token, isReal ? TokenType::Real : TokenType::Integer, i);
    token.value = isNegative ? -value : value;
    return true;
}

void Scanner::scanName(Token& token, const Rules& rules) {
    make(token, TokenType::Identifier, nameLength(rest()));
    const auto hasIt = [&token](const KeywordTable* table) { return table->names.contains(token.text); };
    // Checked before the keywords, so a table that lists such a word can't take it over. Only
    // "true" and "false" may be written in either case.
    if (std::ranges::count(kPredefined, token.text) || platform::equalWithoutCase(token.text, "true") ||
        platform::equalWithoutCase(token.text, "false")) {
        token.type = TokenType::Predefined;
    } else if (std::ranges::any_of(rules.keywords, hasIt)) {
        token.type = TokenType::Keyword;
    }
}

bool Scanner::scanMark(Token& token, const Rules& rules) {
    if (rest().starts_with("##")) {
        // In a definition "##" is the pasting mark; elsewhere it begins a comment that runs to the
        // end of the line.
        const bool pastes = rules.modes & kDefinition;
        make(token, pastes ? TokenType::Sign : TokenType::Comment, pastes ? 2 : lineLength(rest()));
        return true;
    }
    const DirectiveMark mark = directiveAt(rest());
    // A "#" without a known directive goes on to scanSign() and becomes a sign, which macro bodies
    // use to quote a parameter.
    if (mark.word.empty()) return false;
    make(token, TokenType::Directive, mark.length);
    token.directive = mark.word;
    return true;
}

void Scanner::scanString(Token& token, const Rules& rules) {
    const char quote = rest().front();
    std::string decoded;
    std::string_view behind = rest().substr(1);
    while (!behind.empty() && behind.front() != quote && !isLineEnd(behind.front())) {
        if (const std::optional<char> character = decodeEscape(behind)) decoded += *character;
    }
    // Without a closing quote on the line only the opening one is taken, and what follows is
    // scanned as ordinary tokens.
    if (!behind.starts_with(quote)) return make(token, TokenType::OpenString, 1);
    // The 1 is for the closing quote, where behind still stands: for "ab" in quotes, then a blank
    // and an x, that is 6 - 3 + 1 = 4.
    const std::string_view written = take(rest().size() - behind.size() + 1);
    token.type = quote == '"' ? TokenType::String : TokenType::CharacterConstant;
    token.text = rules.modes & kRawEscapes ? written.substr(1, written.size() - 2) : decoded;
}

bool Scanner::scanComment(Token& token, const Rules& rules) {
    if (rules.modes & kPathSymbols) return false;
    std::size_t length = 0;
    if (rest().starts_with("//")) {
        length = lineLength(rest());
    } else if (rest().starts_with("/*")) {
        length = blockCommentLength(rest());
        if (length == 0) fail(Result::BadDefinition, Message::OpenComment);
    } else if (rest().starts_with("*/") && !(rules.modes & kRootMark)) {
        length = 2;
    }
    if (length > 0) make(token, TokenType::Comment, length);
    return length > 0;
}

void Scanner::scanSign(Token& token, const Rules& rules) {
    const std::string_view text = rest();
    const auto begins = [text](std::string_view word) {
        return word[0] == text[0] && text.starts_with(word);
    };
    if (rules.modes & kPathSymbols && kPathSymbolSigns.find(text.front()) != text.npos) {
        return make(token, TokenType::Sign, begins("..") ? 2 : 1);
    }
    for (const KeywordTable* const table : rules.keywords) {
        // The first option that fits wins, so a table has to list a longer option before one that
        // it begins with. Options must not be empty, as begins() looks at their first character.
        const auto option = std::ranges::find_if(table->options, begins);
        if (option != table->options.end()) return make(token, TokenType::Keyword, option->size());
    }
    if (const auto* const sign = std::ranges::find_if(kLongOperators, begins);
        sign != std::end(kLongOperators)) {
        return make(token, TokenType::Sign, sign->size());
    }
    make(token, kSigns.find(text.front()) == text.npos ? TokenType::Character : TokenType::Sign, 1);
}

}  // namespace memmerge
