/*
 * Cuts the text of a filter file into tokens for the parser. next() calls scan() until that yields
 * a token; blanks, line breaks, comments and echoed characters yield none. Whatever is consumed
 * goes through take(), which keeps the remaining text, the line number and the start of a line in
 * step. Faults go to the progress object, which counts them and sets the parser's global status.
 */
#include "tools/netlist/utilities/filters/detail/FilterScanner.h"

#include <algorithm>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "tools/netlist/database/RN_STATUS.h"
#include "tools/netlist/utilities/filters/FilterParser.h"

namespace netlist {
namespace {

constexpr int kErrorLimit = 20;
// The first length that is refused, for comments and runs of blanks too; quotes count.
constexpr std::size_t kEndlessToken = 1023;
constexpr std::size_t kLongestWord = 254;
constexpr std::size_t kLongestQuoted = 253;

struct Spelling {
    std::string_view text;
    FilterToken::Kind kind;
};

// Capitals matter here: "Scale:" is no such token. No spelling is the beginning of another, so
// their order is free.
constexpr Spelling kSpellings[] = {
    {"=", FilterToken::Equals}, {",", FilterToken::Comma},          {"{", FilterToken::Open},
    {"}", FilterToken::Close},  {"#include", FilterToken::Include}, {"scale:", FilterToken::Scale},
};

bool isBlank(char c) { return c == ' ' || c == '\t'; }
bool isOnLine(char c) { return c != '\n'; }
bool isQuotable(char c) { return UT_STR::IsAscii(c) && c != '"'; }

bool isOfWord(char c) {
    return c != '\0' && UT_STR::IsAscii(c) &&
           std::string_view("\t\n \"#,:={}").find(c) == std::string_view::npos;
}

// How many characters at the front pass the test.
std::size_t runOf(std::string_view text, bool (*test)(char)) {
    return static_cast<std::size_t>(std::ranges::find_if_not(text, test) - text.begin());
}

}  // namespace

void FilterProgress::complain(const char* what) {
    PORT_MESSAGE(kApplication).issueError("Line number %d: %s", line, what);
    // This makes the file count as faulty even if the parser gets to its end.
    RnlPropFiltParserStatus = 1;
    if (++errors < kErrorLimit) return;
    PORT_MESSAGE(kApplication).issueError("maximum error limit reached...aborting");
    endProcess();
}

FilterToken FilterScanner::next() {
    // The loop ends because scan() consumes at least one character each time.
    while (!rest_.empty()) {
        if (auto token = scan()) return std::move(*token);
    }
    return {};
}

std::optional<FilterToken> FilterScanner::scan() {
    if (rest_.starts_with('"')) return scanQuoted();
    // A line break is taken by itself, so that take() sees it last and marks the start of a line.
    // Blanks after it clear the mark, and an indented "#include" is no directive.
    std::size_t skipped = rest_.starts_with('\n') ? 1 : runOf(rest_, isBlank);
    if (rest_.starts_with("//")) skipped = runOf(rest_, isOnLine);
    if (skipped > 0) {
        take(skipped);
        return std::nullopt;
    }
    for (const auto& [text, kind] : kSpellings) {
        if (!rest_.starts_with(text) || (kind == FilterToken::Include && !atLineStart_)) continue;
        take(text.size());
        return FilterToken{kind};
    }
    const std::size_t length = runOf(rest_, isOfWord);
    if (length == 0) return echoCharacter();
    return textToken(take(length), kLongestWord);
}

std::optional<FilterToken> FilterScanner::scanQuoted() {
    const std::size_t inside = runOf(rest_.substr(1), isQuotable);
    // The length is checked before the closing quote is looked for, so a long text without one
    // ends the process instead of being echoed.
    refuseIfEndless(1 + inside);
    // Without a partner just the quote is echoed, and the text behind it is scanned as usual.
    if (!rest_.substr(1 + inside).starts_with('"')) return echoCharacter();
    return textToken(take(inside + 2).substr(1, inside), kLongestQuoted);
}

void FilterScanner::refuseIfEndless(std::size_t length) {
    if (length < kEndlessToken) return;
    progress_.complain("Token buffer overflow");
    endProcess();
}

std::string_view FilterScanner::take(std::size_t count) {
    refuseIfEndless(count);
    const std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(count);
    // Quoted texts may span lines, so a later complaint names the line on which the token ended.
    progress_.line += static_cast<int>(std::ranges::count(taken, '\n'));
    atLineStart_ = taken.ends_with('\n');
    return taken;
}

FilterToken FilterScanner::textToken(std::string_view text, std::size_t longest) {
    // The length is measured before the text is cut at a null character.
    if (text.size() <= longest) return {FilterToken::Text, std::string(text.substr(0, text.find('\0')))};
    progress_.complain("maximum string length exceeded");
    // An empty text takes the place of the long one, so that the parser can go on.
    return {FilterToken::Text};
}

std::nullopt_t FilterScanner::echoCharacter() {
    Port::File::getCout() << take(1).front();
    return std::nullopt;
}

}  // namespace netlist
