#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "tools/memmerge/engine/files/Files.h"
#include "tools/memmerge/engine/text/Conditionals.h"
#include "tools/memmerge/engine/text/Lexer.h"
#include "tools/memmerge/engine/text/Macros.h"

namespace memmerge {

Source sourceOf(InputFile file);

// What every parser of the engine reads: the tokens of the active text, with directives carried out and
// macros expanded. Directives count wherever they stand and take the rest of their line. After a failure the
// stream is of no more use.
class TokenStream : public Lexer {
public:
    // `startText` is read first. There is no present token before the first advance().
    TokenStream(std::string name, std::string text, const std::string& startText = {});
    explicit TokenStream(InputFile file, const std::string& startText = {});
    explicit TokenStream(Source source, const std::string& startText = {});

    void advance();
    // Answers the present token and advances.
    Token take();
    // Advances if the present token is this sign or keyword.
    bool takeIf(std::string_view word);
    // Passes blanks that were read in other modes than the present ones.
    void skipBlanks();
    // Makes this token the present one again; the present one comes next.
    void backUp(Token token);

    // The short way through a list of numbers: see Scanner::takePlainNumber. The present token stays.
    std::string_view takePlainNumber(std::size_t longest) {
        const bool isPlain = waiting_.empty() && !input().macro && input().pragmas == 0;
        return isPlain ? input().scanner.takePlainNumber(radix(), longest) : std::string_view();
    }

    // Message 11 for the present token.
    [[noreturn]] void unexpected(const char* expected, Result result = Result::BadDefinition) const {
        refuse(result, Message::UnexpectedSymbol, expected);
    }
    // Advances over this sign, which has to be the present token.
    void expect(const char* sign);
    void expectTerminator();

    // For directives and expressions: as advance(), but also while output is switched off.
    void nextPreprocessed();
    void replaceToken(Token token) { token_ = std::move(token); }
    bool isActive() const { return readsInactiveText_ || conditionals_.isActive(); }
    Setting<bool> readingInactiveText() { return {readsInactiveText_, true}; }
    Macros& macros() { return macros_; }

    struct Collected {
        std::string text;
        bool beginsAsExpression = false;  // with a number or a parenthesis
    };
    // The following tokens as they are written, without comments and outer blanks, up to the first that
    // `ends` them or the end of the text. That one is then the present token.
    Collected collectText(const std::function<bool(const Token&)>& ends);
    std::string collectLine();

private:
    void inputEnds() override;
    bool isDueDirective();
    bool expandsMacros();

    // In Directives.cpp.
    void runDirective();
    void finishLine();
    void include();
    void report();
    void pragma();
    void leaveFunction();

    Macros macros_{*this};
    Conditionals conditionals_{*this};
    std::vector<Token> waiting_;  // the next one last
    bool readsInactiveText_ = false;
};

// Lines for the listing that "#pragma trace" asks for.
void traceDirective(const Token& directive);
void traceToken(const char* kind, const Token& token, const std::string& restOfLine);

// Writes what a parser would read of a file: to a file with the same extension rule or, without a name, to
// the listing.
void ParsePreprocessToFile(const std::string& name, std::string_view rule, const std::string& startText,
                           const std::string& outputName);

}  // namespace memmerge
