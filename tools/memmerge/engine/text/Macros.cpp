/*
 * Keeps the macros of a token stream in a stack of scopes and replaces names by pushing text onto
 * that stream, which is then scanned in their place. expand() looks at the present token; for a
 * macro's name call() reads the arguments, puts them as macros into a new scope and pushes the
 * body. Once the body has been read, leave() frees the name again and drops that scope, so calls
 * have to end in the reverse order of their beginning. The directives read their own arguments
 * from the same stream and work on the innermost scope, unless they export a macro.
 */
#include "tools/memmerge/engine/text/Macros.h"

#include <iomanip>
#include <sstream>

#include "platform/bytes/Letters.h"
#include "tools/memmerge/engine/messages/Listing.h"
#include "tools/memmerge/engine/text/Expression.h"
#include "tools/memmerge/engine/text/TokenStream.h"

namespace memmerge {
namespace {

constexpr const char* kNameExpected = "macro name expected";
constexpr const char* kWrongKind = "illegal macro type for preprocessor directive";

std::shared_ptr<const std::string> shared(std::string text) {
    return std::make_shared<const std::string>(std::move(text));
}

std::shared_ptr<Macro> simpleMacro(std::string body) {
    return std::make_shared<Macro>(Macro{.body = shared(std::move(body))});
}

std::string formattedTime(const char* format) {
    const std::tm now = localTime();
    std::ostringstream text;
    // A new stream takes the global locale; the classic one keeps the names of months and "AM" or
    // "PM" the same everywhere.
    text.imbue(std::locale::classic());
    text << std::put_time(&now, format);
    return text.str();
}

// The decimal text of an integer expression.
std::string valueOf(TokenStream& in, std::string expression) {
    // Evaluation moves the stream, so its depth and the token that ended the expression are kept
    // here and restored below. To the caller it looks as if nothing had been read.
    const std::size_t depth = in.depth();
    const Token terminator = in.token();
    in.pushText("rescan", std::move(expression));
    std::optional<double> value;
    {
        // Holds only for this block: the evaluation must not run on into the text that stands
        // behind the pushed one.
        const auto confined = in.confinedToInput();
        value = evaluateExpression(in, {"\n"});
    }
    if (!value) in.refuse(Result::BadDefinition, Message::IllegalToken, "valid integer expression");
    in.popTo(depth);
    in.replaceToken(terminator);
    return std::to_string(truncated(*value));
}

}  // namespace

void Macros::expectName() const {
    if (in_.token().type != TokenType::Identifier) in_.refuseDirective(kNameExpected);
}

// "NAME(" begins a list of parameters and "NAME (" doesn't. The "(" is left as the present token.
Macros::Heading Macros::readHeading() {
    // The name has to arrive as it is written. If it were expanded, a name that is already a macro
    // would be replaced by its body.
    const auto modes = in_.withModes(kNoMacros);
    in_.nextPreprocessed();
    expectName();
    Heading heading{in_.token(), false};
    const std::string_view behind = in_.input().scanner.rest();
    // Any character directly behind the name counts, not just "(". For "NAME+" define() therefore
    // calls readParameters(), which refuses the "+". A name at the very end of the input has no
    // parameters.
    heading.hasParameters =
        !behind.empty() && std::string_view(" \t\f\r\n").find(behind.front()) == behind.npos;
    if (heading.hasParameters) in_.nextPreprocessed();
    return heading;
}

std::vector<std::string> Macros::readParameters() {
    if (!in_.token().is("(")) in_.refuseDirective("illegal token after macro name");
    std::vector<std::string> names;
    for (in_.nextPreprocessed(); !in_.token().is(")");) {
        // The end of the text is no identifier either, so a list without its ")" is refused here
        // instead of looping on.
        if (in_.token().type != TokenType::Identifier) in_.refuseDirective("formal parameter name expected");
        names.push_back(in_.token().text);
        in_.nextPreprocessed();
        if (in_.token().is(",")) in_.nextPreprocessed();
    }
    return names;
}

void Macros::define() {
    // Both modes last until the line has been collected: names in the body wait for the call to be
    // expanded, and "##" is scanned as a pasting mark, where it would otherwise begin a comment.
    const auto modes = in_.withModes(kNoMacros | kDefinition);
    const Heading heading = readHeading();
    Macro macro;
    if (heading.hasParameters) macro = {Macro::WithParameters, readParameters()};
    store(heading.name, std::move(macro), in_.collectLine());
}

void Macros::defineFunction() {
    const auto modes = in_.withModes(kNoMacros | kDefinition);
    const Token directive = in_.token();
    Heading heading{};
    Macro macro;
    // In inactive text the heading is neither read nor checked, but the body below is still passed
    // up to its "#endfunction".
    if (in_.isActive()) {
        heading = readHeading();
        if (heading.hasParameters) {
            macro = {Macro::Function, readParameters()};
        } else {
            // Only listed, not thrown, so that reading goes on to the matching "#endfunction".
            listErrorAt(heading.name.place, Message::UnexpectedKeyword, heading.name.text, kWrongKind);
        }
    }
    // Has to be asked before readingInactiveText() takes hold in the next line.
    const bool isWanted = in_.isActive();
    const auto reading = in_.readingInactiveText();
    std::size_t inner = 0;
    // Functions may nest. With one inside, inner goes to 1; the first "#endfunction" finds 1,
    // lowers it to 0 and is collected as text; the second finds 0 and ends the body.
    std::string body = in_.collectText([&inner](const Token& token) {
                              if (token.isDirective("function")) ++inner;
                              return token.isDirective("endfunction") && inner-- == 0;
                          })
                           .text;
    if (in_.token().isEnd()) {
        failAt(directive.place, Result::PreprocessorError, Message::UnmatchedDirective, directive.text,
               "expected a #endfunction, but encountered EOF instead");
    }
    // A body that runs to its end thus returns as well. The line end keeps the directive apart
    // from the last line of the body.
    if (macro.kind == Macro::Function) body += "\n#return";
    if (isWanted) store(heading.name, std::move(macro), std::move(body));
}

void Macros::store(const Token& name, Macro macro, std::string body) {
    // A new name gets an empty slot here. After "#define A 1", the same line again only warns and
    // keeps the first macro, while "#define A 2" fails. Within a call that has arguments, the slot
    // belongs to the call's scope and goes when the call ends.
    std::shared_ptr<Macro>& slot = scopes_.back()[name.text];
    if (slot && *slot->body != body) failAt(name.place, Result::PreprocessorError, Message::MacroRedefined);
    if (slot) return listWarningAt(name.place, Message::MacroRepeated);
    macro.body = shared(std::move(body));
    slot = std::make_shared<Macro>(std::move(macro));
}

void Macros::assign(std::initializer_list<std::string_view> terminators) {
    const auto modes = in_.withModes(kDefinition);
    // Noted before the value is read, since reading may begin or end calls and so change which
    // scope is the innermost.
    const std::size_t scope = scopes_.size() - 1;
    const Heading heading = readHeading();
    if (heading.hasParameters) {
        listErrorAt(in_.token().place, Message::UnexpectedKeyword, in_.token().shown(), kWrongKind);
        in_.refuseDirective("illegal token after macro name. Only simple macro definitions are allowed");
    }
    TokenStream::Collected value =
        in_.collectText([&](const Token& token) { return token.isOneOf(terminators); });
    // The result is stored, not the formula: "2+3" becomes "5".
    if (value.beginsAsExpression) value.text = valueOf(in_, std::move(value.text));
    // Replaces an older macro without complaint, unlike store(). If scopes were dropped while the
    // value was read, the index is lowered to the last one left: index 2 becomes 1 when two scopes
    // remain.
    scopes_[std::min(scope, scopes_.size() - 1)][heading.name.text] = simpleMacro(std::move(value.text));
}

void Macros::undefine() {
    const auto modes = in_.withModes(kNoMacros);
    in_.nextPreprocessed();
    expectName();
    // A name that the innermost scope doesn't have is passed over silently. A body that is being
    // read just now stays alive, because its input shares the macro.
    scopes_.back().erase(in_.token().text);
}

void Macros::moveTo(std::size_t scope) {
    const auto modes = in_.withModes(kNoMacros);
    in_.nextPreprocessed();
    if (in_.token().endsLine())
        failAt(in_.token().place, Result::PreprocessorError, Message::LineEnded, kNameExpected);
    for (; !in_.token().endsLine(); in_.nextPreprocessed()) {
        expectName();
        // Taken out before it is inserted, so a move within a single scope finds the name free. An
        // unknown name gives an empty entry and is skipped.
        Scope::node_type entry = scopes_.back().extract(in_.token().text);
        if (entry && !scopes_[scope].insert(std::move(entry)).inserted) {
            in_.refuse(Result::PreprocessorError, Message::IllegalIdentifier,
                       "macro name already exists in previous scope");
        }
    }
}

void Macros::expandInline() {
    const Place place = in_.token().place;
    std::string text;
    {
        const auto confined = in_.confinedToInput();
        const auto modes = in_.withModes(kNoMacros);
        text = in_.collectText([](const Token& token) { return token.isOneOf({"}", "\n"}); }).text;
    }
    if (in_.token().endsLine()) {
        failAt(in_.token().place, Result::PreprocessorError, Message::MissingKeyword, "end-of-line",
               "terminating '}' not found before the end of the line");
    }
    const std::shared_ptr<Macro> macro = simpleMacro(std::move(text));
    // The text stands within the body of the enclosing macro and may name the same parameters. Its
    // own kind stays Simple, so leave() drops no scope for it.
    if (in_.input().macro) macro->parameters = in_.input().macro->parameters;
    in_.push({"inline", macro->body, place}, macro);
    // Must follow push(), since input() is the new text only from then on.
    in_.input().forcesMacros = true;
}

std::optional<bool> Macros::readIsDefined() {
    const auto modes = in_.withModes(kPlainNames);
    in_.nextPreprocessed();
    const bool isEnclosed = in_.token().is("(");
    if (isEnclosed) in_.nextPreprocessed();
    if (in_.token().endsLine()) return std::nullopt;
    expectName();
    const bool isDefined = scopes_.back().contains(in_.token().text);
    if (isEnclosed) {
        in_.nextPreprocessed();
        if (!in_.token().is(")")) in_.refuseDirective("enclosing ')' expected");
    }
    return isDefined;
}

std::shared_ptr<Macro> Macros::find(const std::string& name) const {
    // From the innermost scope outwards, so an argument hides an outer macro of the same name.
    for (auto scope = scopes_.rbegin(); scope != scopes_.rend(); ++scope) {
        if (const auto found = scope->find(name); found != scope->end()) return found->second;
    }
    return nullptr;
}

bool Macros::expand() {
    const Token& token = in_.token();
    // Names come before pasting: a parameter to the left of "##" is first replaced by its
    // argument, and pasting is tried again with the tokens of that argument.
    if (token.type == TokenType::Predefined && replacePredefined()) return true;
    if (token.type == TokenType::Identifier && call(false)) return true;
    if (!in_.input().macro || token.isBlank() || token.isEnd()) return false;
    if (token.is("#")) return stringize();
    if (!in_.takePastingMark()) return false;
    paste();
    return true;
}

bool Macros::call(bool isQuoted) {
    const std::shared_ptr<Macro> macro = find(in_.token().text);
    if (!macro) return false;
    if (in_.input().pragmas & kTraceMacros) trace(*macro);
    // Ends recursion: with "#define A A+1" the A in the body stands for itself and the result is
    // "A+1".
    if (macro->isInUse) return false;
    // Built before the arguments are read, which moves the present token away from the name.
    Source body{in_.token().text, isQuoted ? shared('"' + *macro->body + '"') : macro->body,
                in_.token().place};
    // The scope is added only when all arguments have been read, and the macro is marked as in use
    // only after that. So in f(f(1)) the inner call is expanded as usual.
    if (macro->kind != Macro::Simple) scopes_.push_back(readArguments(*macro));
    macro->isInUse = true;
    in_.push(std::move(body), macro);
    return true;
}

void Macros::leave(Macro& macro) {
    macro.isInUse = false;
    if (macro.kind != Macro::Simple) scopes_.pop_back();
}

// The arguments are expanded where the call stands, so none of them sees the others.
Macros::Scope Macros::readArguments(const Macro& macro) {
    const auto nested = in_.nested();
    const auto modes = in_.withModes(0, kBlanks);
    in_.nextPreprocessed();
    if (!in_.token().is("(")) in_.refuseDirective("opening macro '(' expected");
    // A macro without parameters still needs its "()"; this goes on to the ")" that is checked
    // below.
    if (macro.parameters.empty()) in_.nextPreprocessed();
    Scope arguments;
    for (const std::string& parameter : macro.parameters) {
        if (in_.token().is(")")) in_.refuseDirective("too few arguments for macro");
        std::size_t open = 0;
        std::string text = in_.collectText([&open](const Token& token) {
                                  if (token.is("(")) ++open;
                                  // Commas within parentheses don't separate: of "(1,2),3" the
                                  // first argument is "(1,2)", as open is 1 at the first comma and
                                  // 0 again at the second.
                                  return token.is(")") ? open-- == 0 : token.is(",") && open == 0;
                              })
                               .text;
        if (in_.token().isEnd()) break;
        if (text.empty()) in_.refuseDirective("missing macro argument");
        // As a simple macro the argument is found by find() like any other name when the body
        // mentions the parameter.
        arguments[parameter] = simpleMacro(std::move(text));
    }
    if (in_.token().is(",")) in_.refuseDirective("too many arguments for macro");
    if (!in_.token().is(")")) in_.refuseDirective("closing macro ')' expected");
    return arguments;
}

bool Macros::replacePredefined() {
    const std::string name = in_.token().text;
    const Place place = in_.token().place;
    std::string text;
    if (name == "defined") {
        if (!in_.hasMode(kCondition)) return false;
        const std::optional<bool> isDefined = readIsDefined();
        text = !isDefined ? "0\n" : *isDefined ? "1" : "0";  // a line end that was met is given back
    } else if (name == "__FILE__") {
        text = place.source->name;
    } else if (name == "__LINE__") {
        text = std::to_string(place.line);
    } else if (name == "__DATE__") {
        text = formattedTime("%b %d %Y");
    } else if (name == "__TIME__") {
        text = formattedTime("%I:%M:%S %p");
    } else {
        // A mode for places where the words are meant literally; a path sets it, so that a folder
        // may be called "true".
        if (in_.hasMode(kLiteralTruth)) return false;
        text = platform::equalWithoutCase(name, "true") ? "1" : "0";
    }
    in_.pushText("rescan", std::move(text));
    return true;
}

bool Macros::stringize() {
    in_.nextLexical();
    // The "#" has been passed by then; the number behind it stays as the present token.
    if (in_.token().type == TokenType::Integer) return false;
    expectName();
    return call(true);
}

void Macros::paste() {
    const auto nested = in_.nested();
    const std::string left = in_.token().text;
    // The right side may be pasted or expanded itself before it arrives, hence the nesting above.
    // The joined text is scanned afresh, so "ab" and "1" become the one name "ab1", which may be a
    // macro again.
    in_.nextPreprocessed();
    in_.pushText("rescan", left + in_.token().text);
}

void Macros::trace(const Macro& macro) {
    const Token& name = in_.token();
    if (macro.kind == Macro::Simple) return traceToken("Macro", name, *macro.body);
    listing().print("\nTRACE: %s, file \"%s\", line %ld '%s(", "Macro", name.place.source->name,
                    name.place.line, name.text);
    for (const std::string& parameter : macro.parameters) {
        listing().print(&parameter == &macro.parameters.front() ? " %s" : ", %s", parameter);
    }
    listing().print(" )' %s\n", *macro.body);
}

}  // namespace memmerge
