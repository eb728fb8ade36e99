/*
 * Delivers tokens from a stack of inputs: the text at the bottom, with included files and macro
 * expansions above it. Scanning takes place in the top input; when that ends it is popped and
 * reading goes on in the one below, unless the floor forbids it. Lookahead crosses the same
 * borders without popping anything. Every push is charged against a limit on size and checked
 * against one on depth, so runaway expansion is refused.
 */
#include "tools/memmerge/engine/text/Lexer.h"

#include "tools/memmerge/engine/text/Macros.h"

namespace memmerge {
namespace {

// What an expansion counts for at least, so that empty ones can't go on for ever.
constexpr std::uint64_t kSmallestExpansion = 8;

constexpr const char* kTooDeep = "includes, macros or parentheses are nested too deeply";

// Follows the chain of calls, which can be longer than the stack of inputs; push() therefore
// limits the larger of the two.
std::size_t callersOf(const Source& source) {
    std::size_t count = 0;
    for (const Source* outer = source.caller.source.get(); outer; outer = outer->caller.source.get()) ++count;
    return count;
}

}  // namespace

Lexer::Lexer(Source source) {
    inputs_.push_back({Scanner(std::make_shared<const Source>(std::move(source)))});
}

void Lexer::nextLexical() {
    do {
        scan();
    } while (!finishToken());
}

void Lexer::scan() {
    // Inputs pushed above the depth where the radix was set are read with radix 0.
    Scanner::Rules rules{modes_, depth() > radixDepth_ ? 0 : radix_, keywords_};
    if (const Macro* const macro = input().macro.get()) {
        rules.modes |= kDefinition;
        rules.parameters = macro->parameters;
    }
    input().scanner.scan(token_, rules);
}

// False for a token that is dropped.
bool Lexer::finishToken() {
    switch (token_.type) {
        case TokenType::Comment:
            return input().pragmas & kShowComments && floor_ == 0;
        case TokenType::Whitespace:
            return showsBlank(kBlanks) && (hasMode(kNoDirectives) || !input().scanner.isAtDirective());
        case TokenType::LineEnd:
            return showsBlank(kLineEnds);
        case TokenType::String:
            if (!hasMode(kNoJoining)) joinStrings();
            return true;
        case TokenType::End:
            if (isAtFloor()) return true;
            // The outermost input stays, so that there is always one to read from.
            if (depth() == 1) {
                inputEnds();
                return true;
            }
            // The end of an inner input is no token to the caller; nextLexical() goes on in the
            // input below.
            pop();
            return false;
        default:
            break;
    }
    if (!token_.is("\\") || hasMode(kRawEscapes)) return true;
    const std::optional<char> escaped = input().scanner.takeEscaped();
    token_.type = TokenType::Character;
    token_.text.assign(1, escaped.value_or(' '));
    // With nothing to take, the backslash is dropped, and the blank put in as its text is never
    // seen.
    return escaped.has_value();
}

bool Lexer::showsBlank(Mode mode) {
    if (!input().macro || isAtFloor()) return hasMode(mode);
    // Blanks inside an expansion aren't handed out, only remembered.
    hasHiddenBlank_ = true;
    return false;
}

void Lexer::joinStrings() {
    // ahead() also looks past the end of an expansion, so a string that ends a macro joins one
    // that follows its call: "ab" and "cd" become "abcd", at the place of the first.
    for (Ahead next = ahead(); next.rest.starts_with('"'); next = ahead()) {
        Token joined = std::move(token_);
        moveTo(next);
        scan();
        if (token_.type != TokenType::String) return;
        joined.text += token_.text;
        token_ = std::move(joined);
    }
}

Setting<std::vector<const KeywordTable*>> Lexer::withKeywords(const KeywordTable& table) {
    std::vector<const KeywordTable*> tables = keywords_;
    tables.push_back(&table);
    return {keywords_, std::move(tables)};
}

void Lexer::pushText(std::string name, std::string text) {
    push({std::move(name), std::make_shared<const std::string>(std::move(text))});
}

void Lexer::push(Source source, std::shared_ptr<Macro> macro) {
    // Both limits are checked before anything is pushed, so a refusal leaves the stack as it was.
    if (std::max(depth(), callersOf(source)) > textLimits.depth) refuseDirective(kTooDeep);
    charge(std::max<std::uint64_t>(source.text->size(), kSmallestExpansion));
    Input pushed{Scanner(std::make_shared<const Source>(std::move(source))), input().pragmas,
                 std::move(macro), input().forcesMacros};
    inputs_.push_back(std::move(pushed));
}

void Lexer::pop() {
    // Has to come while the ending input is still on top.
    inputEnds();
    inputs_.pop_back();
}

void Lexer::popTo(std::size_t depth) {
    while (this->depth() > depth) pop();
}

Lexer::Ahead Lexer::ahead() const {
    for (std::size_t level = depth();; --level) {
        std::string_view rest = inputs_[level - 1].scanner.rest();
        // At the floor a line end stops the search, so lookahead for a directive stays within its
        // line.
        const char* const blanks = level == floor_ ? " \t\f" : " \t\f\r\n";
        rest.remove_prefix(std::min(rest.size(), rest.find_first_not_of(blanks)));
        // The rest is empty only if nothing but blanks is left down to the floor or the outermost
        // input.
        if (!rest.empty() || level == 1 || level == floor_) return {level, rest};
    }
}

// Ends the inputs that ahead() looked past, so an Ahead found earlier is of no use afterwards.
void Lexer::moveTo(const Ahead& ahead) {
    popTo(ahead.depth);
    input().scanner.skipBlanks();
}

bool Lexer::takePastingMark() {
    const Ahead next = ahead();
    // Outside a macro body "##" is ordinary text.
    if (!next.rest.starts_with("##") || !inputs_[next.depth - 1].macro) return false;
    moveTo(next);
    // Read into a token of its own, so that token_ keeps the left side of the pasting.
    Token mark;
    input().scanner.scan(mark, {.modes = kDefinition});
    return true;
}

void Lexer::charge(std::uint64_t bytes) {
    // A running total that closing an input doesn't lower; 1000 empty expansions count as 8000
    // bytes.
    expanded_ += bytes;
    if (expanded_ > textLimits.expandedBytes) refuseDirective("includes and macros expand to too much text");
}

// The level lasts as long as the returned setting, so the caller has to keep it in a variable.
Setting<std::size_t> Lexer::nested() {
    if (nesting_ > textLimits.depth) refuseDirective(kTooDeep);
    return {nesting_, nesting_ + 1};
}

}  // namespace memmerge
