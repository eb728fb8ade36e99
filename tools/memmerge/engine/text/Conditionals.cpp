/*
 * Decides which text between conditional directives counts, and repeats loop bodies by moving the
 * scanner back. Opening directives push an element, branches take it off and push it again with a
 * new state, and closing directives remove it. The top element alone answers whether text is
 * active, so each new element has to take the state of the enclosing one into account when it is
 * made. The turns of all loops in a stream draw on common limits.
 */
#include "tools/memmerge/engine/text/Conditionals.h"

#include "tools/memmerge/engine/text/Expression.h"
#include "tools/memmerge/engine/text/TokenStream.h"

namespace memmerge {
namespace {

// What may follow an open directive, and the message for an input that ends first. "elif" and
// "else" are listed as well because a branch replaces the directive of its element.
struct Opener {
    std::string_view word;
    std::string_view closer;
    bool hasBranches;
    const char* whenLeftOpen;
};
constexpr const char* kNoElseOrEndif = "expected a #else or #endif, but encountered EOF instead";
constexpr const char* kNoEndif = "expected a #endif, but encountered EOF instead";
constexpr Opener kOpeners[] = {
    {"if", "endif", true, kNoElseOrEndif},
    {"ifdef", "endif", true, kNoElseOrEndif},
    {"ifndef", "endif", true, kNoElseOrEndif},
    {"elif", "endif", true, kNoEndif},
    {"else", "endif", false, kNoEndif},
    {"for", "endfor", false, "expected a #endfor, but encountered EOF instead"},
    {"while", "endwhile", false, "expected a #endwhile, but encountered EOF instead"},
};

// The directives that need an open element, with the message for when there is none.
struct Closer {
    std::string_view word;
    const char* whenAlone;
};
constexpr const char* kNoConditional = "a #if #ifdef #ifndef or #else directive expected";
constexpr Closer kClosers[] = {
    {"else", "a #if directive expected"},
    {"elif", kNoConditional},
    {"endif", kNoConditional},
    {"endfor", "a #for directive expected"},
    {"endwhile", "a #while directive expected"},
};

// The result of the search is used unchecked: elements are made only from directives that are in
// the table.
const Opener& openerOf(const Token& token) {
    return *std::ranges::find(kOpeners, token.directive, &Opener::word);
}

}  // namespace

Conditionals::Element Conditionals::opened() const { return {in_.token(), in_.depth()}; }

// Takes off the element that the present directive ends. A loop has to end in the text that it began in.
Conditionals::Element Conditionals::close() {
    const Token& closer = in_.token();
    // A conditional, unlike a loop, may be ended from another input than the one that opened it.
    if (open_.empty() || (open_.back().isLoop() && open_.back().depth != in_.depth())) {
        in_.refuse(Result::PreprocessorError, Message::UnmatchedDirective,
                   std::ranges::find(kClosers, closer.directive, &Closer::word)->whenAlone);
    }
    Element element = std::move(open_.back());
    const Opener& opener = openerOf(element.directive);
    const bool isBranch = closer.isDirective("else") || closer.isDirective("elif");
    // After #else the element's directive is "else", which has no branches, so a second #else or
    // an #elif is refused here. So is #endfor for a #while, whose closer is "endwhile".
    if (isBranch ? !opener.hasBranches : closer.directive != opener.closer) {
        in_.refuse(Result::PreprocessorError, Message::MismatchedDirective, element.directive.text,
                   element.directive.place.line);
    }
    open_.pop_back();
    return element;
}

bool Conditionals::readCondition(std::initializer_list<std::string_view> terminators) {
    const auto modes = in_.withModes(kCondition);
    const std::optional<double> value = evaluateExpression(in_, terminators);
    if (!value) in_.refuse(Result::BadDefinition, Message::IllegalToken, "valid conditional expression");
    // The fraction is dropped before the test, so a condition of 0.5 is false.
    return truncated(*value) != 0;
}

void Conditionals::beginIf() {
    // Copied first, because reading the condition replaces the present token.
    Element element = opened();
    // isActive() still speaks of the enclosing element here. In skipped text the condition isn't
    // read at all, so errors in it go unnoticed.
    element.isActive = element.isTaken = isActive() && readCondition({"\n"});
    open_.push_back(std::move(element));
}

void Conditionals::beginIfDefined() {
    Element element = opened();
    if (isActive()) {
        const std::optional<bool> isDefined = in_.macros().readIsDefined();
        if (!isDefined)
            failAt(in_.token().place, Result::PreprocessorError, Message::LineEnded, "macro name expected");
        // A defined name gives true == true for #ifdef and true == false for #ifndef; an undefined
        // one turns both round.
        element.isActive = element.isTaken = *isDefined == element.directive.isDirective("ifdef");
    }
    open_.push_back(std::move(element));
}

void Conditionals::beginElif() {
    Element element = close();
    element.directive = in_.token();
    // close() has taken the element off, so isActive() tells of the enclosing text. Once a branch
    // has been taken, later conditions aren't evaluated.
    element.isActive = !element.isTaken && isActive() && readCondition({"\n"});
    element.isTaken |= element.isActive;
    open_.push_back(std::move(element));
}

void Conditionals::beginElse() {
    Element element = close();
    element.directive = in_.token();
    element.isActive = !element.isTaken && isActive();
    element.isTaken = true;
    open_.push_back(std::move(element));
}

void Conditionals::endIf() { close(); }

void Conditionals::expectClauseEnd() const {
    // The ';' has to stand in the loop's own text and not come from an expansion, since turn()
    // looks for it again without expanding macros.
    if (!in_.token().is(";") || !in_.isAtFloor()) in_.refuseDirective("';' terminator expected");
}

// Reads the condition from its start.
bool Conditionals::testLoop(const Element& loop) {
    in_.input().scanner.moveTo(loop.head);
    const bool isFor = loop.directive.isDirective("for");
    // The line end is accepted as a terminator too, so that a missing ';' stops the reading there
    // and is then reported by expectClauseEnd(). What follows the condition, the step, is left for
    // finishLine() to pass over.
    const bool holds = isFor ? readCondition({";", "\n"}) : readCondition({"\n"});
    if (isFor) expectClauseEnd();
    if (holds && in_.input().pragmas & kTraceDirectives) traceDirective(loop.directive);
    return holds;
}

void Conditionals::beginLoop() {
    Element loop = opened();
    if (isActive()) {
        if (loop.directive.isDirective("for")) {
            in_.macros().assign({";", "\n"});
            expectClauseEnd();
        }
        // Behind the first clause of a #for, which therefore runs just once.
        loop.head = in_.input().scanner.place();
        loop.isActive = testLoop(loop);
    }
    open_.push_back(std::move(loop));
}

// Goes back to the head of the loop, makes its step, and tells whether it goes on.
bool Conditionals::turn(const Element& loop) {
    // The distance from the condition to the closing directive: 10 turns of a loop that spans 100
    // bytes add 1000.
    repeatedBytes_ += in_.input().scanner.place().offset - loop.head.offset;
    // Neither count is reset between loops, so nested loops use up the limits together.
    if (++turns_ > textLimits.loopTurns || repeatedBytes_ > textLimits.repeatedBytes) {
        in_.refuseDirective("the loop doesn't end");
    }
    if (loop.directive.isDirective("for")) {
        in_.input().scanner.moveTo(loop.head);
        // Passes over the condition without evaluating it, to reach the step behind it; as in C,
        // the step comes before the next test.
        do {
            in_.nextLexical();
        } while (!in_.token().isOneOf({";", "\n"}));
        expectClauseEnd();
        in_.macros().assign({";", "\n"});
        if (!in_.token().endsLine()) in_.refuseDirective("EOL terminator expected");
        // Drops expansions that the step has opened, so that testLoop() moves the scanner of the
        // loop's own input.
        in_.popTo(loop.depth);
    }
    return testLoop(loop);
}

void Conditionals::endLoop() {
    Element loop = close();
    // A loop that was never entered or was left by #break is finished now that close() has removed
    // it.
    if (!loop.isActive && !loop.continues) return;
    loop.isActive = true;
    loop.continues = false;
    // Kept before turn() moves the scanner back, because reading goes on from here when the
    // condition fails.
    const Place end = in_.input().scanner.place();
    if (turn(loop)) return open_.push_back(std::move(loop));
    in_.popTo(loop.depth);
    in_.input().scanner.moveTo(end);
}

std::size_t Conditionals::innermostLoop() const {
    for (std::size_t i = open_.size(); i-- > 0;) {
        if (open_[i].isLoop()) return i;
    }
    failAt(in_.token().place, Result::PreprocessorError, Message::NoLoop, std::string(in_.token().directive));
}

void Conditionals::breakLoop() {
    // Conditionals opened inside the loop lie above it and have to be switched off too, since
    // isActive() looks only at the top.
    for (std::size_t i = innermostLoop(); i < open_.size(); ++i) {
        open_[i].isActive = false;
        open_[i].isTaken = true;
    }
}

// The rest of the body is passed over, and the closing directive makes the turn.
void Conditionals::continueLoop() {
    const std::size_t loop = innermostLoop();
    breakLoop();
    open_[loop].continues = true;
}

void Conditionals::checkClosed() const {
    // An element of an outer input is no error here; its own input may still close it.
    if (open_.empty() || open_.back().depth < in_.depth()) return;
    const Token& directive = open_.back().directive;
    failAt(directive.place, Result::PreprocessorError, Message::UnmatchedDirective, directive.text,
           openerOf(directive).whenLeftOpen);
}

void Conditionals::abandon() {
    while (!open_.empty() && open_.back().depth >= in_.depth()) open_.pop_back();
}

}  // namespace memmerge
