/*
 * Parses a property filter file by recursive descent, with one token of lookahead. The stream is
 * read whole, the scanner cuts it into tokens on demand, and each complete include or rule goes
 * straight to the filter, if there is one. The parser and its scanner report through one progress
 * object for the process, which RnlPropFilt_yyinit has to reset before each file. Syntax errors
 * leave the parser as an exception and become the answer 1.
 */
#include "tools/netlist/utilities/filters/FilterParser.h"

#include "platform/files/Uninterrupted.h"
#include "tools/netlist/utilities/filters/Rnl_PropFilter.h"
#include "tools/netlist/utilities/filters/detail/FilterScanner.h"

using namespace netlist;

std::FILE* RnlPropFilt_yyin = nullptr;
int RnlPropFiltParserStatus = 0;

namespace {

// Further elements are still parsed, so that the rest of the file keeps its meaning, but each one
// is reported and dropped.
constexpr std::size_t kLongestList = 32;

FilterProgress progress;

// Without the carriage returns that stand before line feeds.
std::string contentOf(std::FILE* file) {
    std::string text;
    // The character is appended after the body has run, so a carriage return before it can still
    // be taken off: "a\r\n" becomes "a\n". One that stands elsewhere stays.
    for (char c; platform::readStream(file, &c, 1) == 1; text += c) {
        if (c == '\n' && text.ends_with('\r')) text.pop_back();
    }
    return text;
}

//   file        { include } { rule }
//   include     "#include" TEXT [ "{" [ definition { "," definition } ] "}" ]
//   definition  TEXT "=" TEXT
//   rule        TEXT TEXT TEXT TEXT [ "{" [ value { "," value } ] "}" TEXT ] TEXT
//   value       TEXT [ "=" [ TEXT ] ]  |  "=" TEXT  |  "scale:" TEXT
class Parser {
public:
    // Thrown by demand() and caught in parseFilterFile. Statements that the filter has already
    // been given are not taken back.
    struct SyntaxError {};

    Parser(std::string_view text, Rnl_PropFilter* filter) : scanner_(text, progress), filter_(filter) {}

    void parseFile() {
        while (accept(FilterToken::Include)) parseInclude();
        while (!isAt(FilterToken::End)) parseRule();
    }

private:
    // A token is scanned only when it is needed, so that an error has the right line.
    bool isAt(FilterToken::Kind kind) {
        if (!next_) next_ = scanner_.next();
        return next_->kind == kind;
    }

    // Uses up the token only if it is of this kind. Otherwise it stays in next_ for the next
    // question.
    bool accept(FilterToken::Kind kind) {
        if (!isAt(kind)) return false;
        next_.reset();
        return true;
    }

    std::string demand(FilterToken::Kind kind) {
        if (!isAt(kind)) throw SyntaxError();
        return std::exchange(next_, std::nullopt)->text;
    }
    std::string text() { return demand(FilterToken::Text); }

    // From behind its opening brace.
    Rnl_PropFiltDataArray parseList(Rnl_PropFiltData (Parser::*parseElement)()) {
        Rnl_PropFiltDataArray list;
        if (accept(FilterToken::Close)) return list;
        do {
            Rnl_PropFiltData element = (this->*parseElement)();
            if (list.size() < kLongestList) {
                list.push_back(std::move(element));
            } else {
                progress.complain("maximum data count exceeded");
            }
        } while (accept(FilterToken::Comma));
        demand(FilterToken::Close);
        return list;
    }

    Rnl_PropFiltData parseDefinition() {
        std::string name = text();
        demand(FilterToken::Equals);
        return {std::move(name), text()};
    }

    // "a=b" gives a and b, "a" and "a=" give a and an empty text, "=b" gives an empty text and b.
    // A scale is stored under the name "scale".
    Rnl_PropFiltData parseValue() {
        if (accept(FilterToken::Scale)) return {"scale", text()};
        if (accept(FilterToken::Equals)) return {"", text()};
        std::string external = text();
        // isAt only looks, so behind "a=" a comma or a closing brace is left for parseList.
        const bool hasInternal = accept(FilterToken::Equals) && isAt(FilterToken::Text);
        return {std::move(external), hasInternal ? text() : ""};
    }

    void parseInclude() {
        const std::string file = text();
        Rnl_PropFiltDataArray definitions;
        if (accept(FilterToken::Open)) definitions = parseList(&Parser::parseDefinition);
        if (filter_) filter_->add_filter_file(file.c_str(), &definitions);
    }

    void parseRule() {
        const std::string externalName = text();
        const std::string externalType = text();
        const std::string internalName = text();
        const std::string internalType = text();
        Rnl_PropFiltDataArray values;
        // Stays empty for a rule without braces, and the filter then gets a null, which differs
        // from any text that was given.
        std::optional<std::string> exclusive;
        if (accept(FilterToken::Open)) {
            values = parseList(&Parser::parseValue);
            exclusive = text();
        }
        const std::string replace = text();
        // Left only after the whole rule has been read, so a check without a filter finds the same
        // syntax errors.
        if (!filter_) return;
        filter_->begin_filter(externalName.c_str(), externalType.c_str(), internalName.c_str(),
                              internalType.c_str(), &values, exclusive ? exclusive->c_str() : nullptr,
                              replace.c_str());
    }

    FilterScanner scanner_;
    Rnl_PropFilter* filter_;
    std::optional<FilterToken> next_;
};

}  // namespace

void RnlPropFilt_yyinit() { progress = {}; }

int RnlPropFilt_yyparse() { return parseFilterFile(nullptr); }

int netlist::parseFilterFile(Rnl_PropFilter* filter) {
    // The parser works on a view of this text, which therefore has to outlive it.
    const std::string text = contentOf(RnlPropFilt_yyin ? RnlPropFilt_yyin : stdin);
    try {
        Parser(text, filter).parseFile();
        // Says that the end was reached, not that there were no complaints: a list that is too
        // long is reported and still ends here.
        return 0;
    } catch (const Parser::SyntaxError&) {
        progress.complain("Syntax error");
        return 1;
    }
}
