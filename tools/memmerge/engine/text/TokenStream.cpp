#include "tools/memmerge/engine/text/TokenStream.h"

#include "tools/memmerge/engine/files/FileNames.h"

namespace memmerge {
namespace {

void writeTokens(TokenStream& in, TextOutput& output) {
    in.setModes(kBlanks | kLineEnds | kRootMark);
    for (in.advance(); !in.token().isEnd(); in.advance()) {
        const Token& token = in.token();
        if (token.followsHiddenBlank) output.write(" ");
        output.write(token.type == TokenType::String ? '"' + token.text + '"' : token.text);
        // The line's own end comes as a token too, so a comment that ends its line leaves an empty
        // one behind it.
        if (token.type == TokenType::Comment) output.write("\n");
    }
}

}  // namespace

Source sourceOf(InputFile file) {
    return {.name = std::move(file.name),
            .text = std::make_shared<const std::string>(std::move(file.content)),
            .isFile = true};
}

TokenStream::TokenStream(Source source, const std::string& startText) : Lexer(std::move(source)) {
    if (!startText.empty()) pushText("rescan", startText);
}

TokenStream::TokenStream(std::string name, std::string text, const std::string& startText)
    : TokenStream(Source{std::move(name), std::make_shared<const std::string>(std::move(text))}, startText) {}

TokenStream::TokenStream(InputFile file, const std::string& startText)
    : TokenStream(sourceOf(std::move(file)), startText) {}

void TokenStream::advance() {
    do {
        // Hidden text is still preprocessed, since a directive in it may switch output on again.
        // The end has to pass, or text that ends hidden would loop forever.
        nextPreprocessed();
    } while (input().pragmas & kHideOutput && !token_.isEnd());
}

Token TokenStream::take() {
    Token taken = token_;
    advance();
    return taken;
}

bool TokenStream::takeIf(std::string_view word) {
    const bool isThere = token_.is(word);
    if (isThere) advance();
    return isThere;
}

void TokenStream::skipBlanks() {
    while (token_.isBlank() && !hasMode(token_.endsLine() ? kLineEnds : kBlanks)) advance();
}

// With B present, backUp(A) makes A present and B the next.
void TokenStream::backUp(Token token) { waiting_.push_back(std::exchange(token_, std::move(token))); }

void TokenStream::expect(const char* sign) {
    if (!takeIf(sign)) unexpected(sign);
}

void TokenStream::expectTerminator() {
    if (!takeIf(";")) refuse(Result::BadDefinition, Message::MissingTerminator, ";");
}

void TokenStream::nextPreprocessed() {
    while (!waiting_.empty()) {
        token_ = std::move(waiting_.back());
        waiting_.pop_back();
        // The token was preprocessed when it was first read, so it isn't expanded again; a blank
        // is dropped if the present modes don't deliver it.
        if (!token_.isBlank() || hasMode(token_.endsLine() ? kLineEnds : kBlanks)) return;
    }
    for (;;) {
        nextLexical();
        if (input().pragmas & kTraceTokens)
            traceToken("Token", token_, token_.place.restOfLine(token_.place.offset));
        // What a directive or the arguments of a macro read has no part in this.
        const bool followsBlank = std::exchange(hasHiddenBlank_, false);
        // Asked before isActive(), because the #endif or #else that ends inactive text stands in
        // that text itself.
        if (isDueDirective()) {
            runDirective();
        } else if (token_.isEnd() || (isActive() && !(expandsMacros() && macros_.expand()))) {
            token_.followsHiddenBlank = followsBlank;
            break;
        }
        // What a macro expands to takes over the blank in front of its name.
        hasHiddenBlank_ = followsBlank;
    }
    // Checked on delivery, so an apostrophe as in "don't" does no harm in text that a condition
    // leaves out.
    if (token_.type == TokenType::OpenString) {
        failAt(token_.place, Result::BadDefinition, Message::MissingKeyword, "end-of-line", token_.text);
    }
}

// Those of a function are carried out whoever reads what it delivers.
bool TokenStream::isDueDirective() {
    if (token_.type != TokenType::Directive) return false;
    const bool isInFunction = input().macro && input().macro->kind == Macro::Function && !isAtFloor();
    return !hasMode(kNoDirectives) || token_.isDirective("{") || isInFunction;
}

bool TokenStream::expandsMacros() {
    if (hasMode(kPlainNames)) return false;
    return !hasMode(kNoMacros) || (input().forcesMacros && !isAtFloor());
}

void TokenStream::inputEnds() {
    // Runs while the ended input is still the present one, so an #if opened in a file has to be
    // closed there.
    conditionals_.checkClosed();
    Macro* const macro = input().macro.get();
    if (!macro) return;
    if (macro->kind == Macro::Function) hasHiddenBlank_ = false;
    macros_.leave(*macro);
}

TokenStream::Collected TokenStream::collectText(const std::function<bool(const Token&)>& ends) {
    const auto modes = withModes(kRawQuotes | kRawEscapes | kBlanks | kLineEnds | kNoDirectives | kRootMark);
    Collected collected;
    std::size_t length = 0;  // without the blanks at its end
    for (nextPreprocessed(); !token_.isEnd() && !ends(token_); nextPreprocessed()) {
        if (token_.type == TokenType::Comment || (length == 0 && token_.isBlank())) continue;
        if (length == 0) {
            collected.beginsAsExpression = token_.isNumber() || token_.is("(");
        } else if (token_.followsHiddenBlank) {
            collected.text += ' ';
        }
        collected.text += token_.text;
        // Blanks are added at first and cut off below unless more follows: "a b  " grows to 5
        // characters, but length stays 3.
        if (!token_.isBlank()) length = collected.text.size();
    }
    collected.text.resize(length);
    return collected;
}

std::string TokenStream::collectLine() { return collectText(&Token::endsLine).text; }

void traceDirective(const Token& directive) {
    traceToken("Directive", directive, directive.place.restOfLine(directive.place.offset));
}

void traceToken(const char* kind, const Token& token, const std::string& restOfLine) {
    const Place& place = token.place;
    if (token.type == TokenType::Directive) {
        listing().print("\nTRACE: %s, file \"%s\", line %ld \"%s\"\n", kind, place.source->name, place.line,
                        restOfLine);
    } else {
        listing().print("\nTRACE: %s, file \"%s\", line %ld '%s' \"%s\"\n", kind, place.source->name,
                        place.line, token.shown(), restOfLine);
    }
}

void ParsePreprocessToFile(const std::string& name, std::string_view rule, const std::string& startText,
                           const std::string& outputName) {
    InputFile file = openTextFile(name, rule);
    if (file.content.empty()) fail(Result::EmptyFile, Message::EmptyFile, file.name, "text");
    if (!file.content.ends_with('\n') && !file.content.ends_with('\r')) file.content += '\n';
    TokenStream in(std::move(file), startText);
    if (outputName.empty()) return writeTokens(in, listing());
    // Collected first: a failure in writeTokens() doesn't get as far as replaceFile(), so an older
    // output file stays as it was.
    TextBuffer text;
    writeTokens(in, text);
    replaceFile(composeFileName(outputName, rule), text.text());
}

}  // namespace memmerge
