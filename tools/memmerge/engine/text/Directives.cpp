// The dispatch of directives, and those that are neither about macros nor about conditions.
#include "platform/bytes/Letters.h"
#include "tools/memmerge/engine/text/Paths.h"
#include "tools/memmerge/engine/text/TokenStream.h"

namespace memmerge {
namespace {

// Opening a file takes as long as reading this many bytes.
constexpr std::uint64_t kCostOfFile = 1024;

struct TraceKind {
    std::string_view word;
    Pragma bit;
};
constexpr TraceKind kTraceKinds[] = {
    {"directives", kTraceDirectives}, {"macros", kTraceMacros}, {"tokens", kTraceTokens}};

// Ignores case, so "Enabled" is as good as "enabled".
bool isPragmaWord(const Token& token, std::string_view word) {
    return token.isWord() && platform::equalWithoutCase(token.text, word);
}

bool readIsEnabled(TokenStream& in) {
    in.nextLexical();
    const bool isEnabled = isPragmaWord(in.token(), "enabled");
    if (!isEnabled && !isPragmaWord(in.token(), "disabled"))
        in.unexpected("enabled, or disabled pragma mode");
    return isEnabled;
}

std::uint32_t readTraceKinds(TokenStream& in) {
    std::uint32_t bits = 0;
    do {
        in.nextLexical();
        const auto* const kind = std::ranges::find_if(
            kTraceKinds, [&in](const TraceKind& k) { return isPragmaWord(in.token(), k.word); });
        if (kind == std::end(kTraceKinds)) in.unexpected("preprocessor trace mode");
        bits |= kind->bit;
        in.nextLexical();
    } while (in.token().is(","));
    if (!in.token().endsLine())
        in.unexpected("either missing separating comma, or unknown preprocessor trace mode");
    return bits;
}

}  // namespace

void TokenStream::runDirective() {
    // Conditionals and loops have to be followed in skipped text as well; otherwise the #endif of
    // an inner #if would close the outer one. Their handlers ask isActive() themselves before they
    // evaluate anything.
    enum When { WhereActive, Always };
    struct Handler {
        std::string_view word;
        When when;
        void (*run)(TokenStream&);
    };
    // #switch and its kin are reserved and do nothing.
    static constexpr Handler kHandlers[] = {
        {"set", WhereActive, [](TokenStream& in) { in.macros_.assign({"\n"}); }},
        {"define", WhereActive, [](TokenStream& in) { in.macros_.define(); }},
        {"undef", WhereActive, [](TokenStream& in) { in.macros_.undefine(); }},
        {"export", WhereActive, [](TokenStream& in) { in.macros_.exportToCaller(); }},
        {"global", WhereActive, [](TokenStream& in) { in.macros_.exportToAll(); }},
        {"function", Always, [](TokenStream& in) { in.macros_.defineFunction(); }},
        {"return", WhereActive, [](TokenStream& in) { in.leaveFunction(); }},
        {"endfunction", Always,
         [](TokenStream& in) {
             in.refuse(Result::PreprocessorError, Message::UnmatchedDirective,
                       "a #function directive expected");
         }},
        {"if", Always, [](TokenStream& in) { in.conditionals_.beginIf(); }},
        {"ifdef", Always, [](TokenStream& in) { in.conditionals_.beginIfDefined(); }},
        {"ifndef", Always, [](TokenStream& in) { in.conditionals_.beginIfDefined(); }},
        {"elif", Always, [](TokenStream& in) { in.conditionals_.beginElif(); }},
        {"else", Always, [](TokenStream& in) { in.conditionals_.beginElse(); }},
        {"endif", Always, [](TokenStream& in) { in.conditionals_.endIf(); }},
        {"while", Always, [](TokenStream& in) { in.conditionals_.beginLoop(); }},
        {"for", Always, [](TokenStream& in) { in.conditionals_.beginLoop(); }},
        {"endwhile", Always, [](TokenStream& in) { in.conditionals_.endLoop(); }},
        {"endfor", Always, [](TokenStream& in) { in.conditionals_.endLoop(); }},
        {"break", WhereActive, [](TokenStream& in) { in.conditionals_.breakLoop(); }},
        {"continue", WhereActive, [](TokenStream& in) { in.conditionals_.continueLoop(); }},
        {"error", WhereActive, [](TokenStream& in) { in.report(); }},
        {"warning", WhereActive, [](TokenStream& in) { in.report(); }},
        {"info", WhereActive, [](TokenStream& in) { listing().write(in.collectLine() + '\n'); }},
        {"emit", WhereActive, [](TokenStream& in) { in.collectLine(); }},
        {"pragma", Always, [](TokenStream& in) { in.pragma(); }},
    };

    // Counts as one level while the directive runs, so that directives leading to further
    // directives meet the depth limit.
    const auto deeper = nested();
    const bool isActive = conditionals_.isActive();
    if (isActive && input().pragmas & kTraceDirectives) traceDirective(token_);
    // This one stands within a line, so it returns before the line modes are set and leaves the
    // rest of the line to be read as ordinary text.
    if (token_.isDirective("{")) {
        if (isActive) macros_.expandInline();
        return;
    }
    // Makes the present input the floor: its end is then handed over as a token, and the directive
    // can't read on into the text that called it.
    const auto confined = confinedToInput();
    // Line ends have to arrive as tokens here, since they terminate conditions and assignments and
    // stop finishLine().
    const auto modes = withModes(kLineEnds | kNoDirectives, ~0u);
    const auto decimal = withRadix(0);
    // Returns at once, because popTo() below would drop the file that has just been pushed.
    // include() finishes its line itself.
    if (isActive && token_.isDirective("include")) return include();
    const std::size_t ownDepth = depth();
    const auto* const handler = std::ranges::find(kHandlers, token_.directive, &Handler::word);
    // A word that isn't in the table runs nothing, and its line is passed over.
    if (handler != std::end(kHandlers) && (isActive || handler->when == Always)) handler->run(*this);
    // Arguments may have left expansions open; they have to go before the rest of the directive's
    // own line is read.
    popTo(ownDepth);
    finishLine();
}

// Unless the directive has read its line end already.
void TokenStream::finishLine() {
    const Place& place = input().scanner.place();
    // A scanner at the start of a line has just passed a line end. Reading on would swallow the
    // next line.
    if (place.offset == place.lineStart) return;
    // A lone quote in the rest of the line then begins no string, and a backslash takes no
    // character with it.
    const auto modes = withModes(kRawQuotes | kRawEscapes);
    do {
        nextLexical();
    } while (!token_.endsLine());
}

void TokenStream::include() {
    constexpr Result kError = Result::PreprocessorError;
    const std::size_t ownDepth = depth();
    // The opening quote has to come as a token of its own, so that the name behind it can be read
    // as a path.
    const auto modes = withModes(kRawQuotes);
    nextPreprocessed();
    if (!token_.isOneOf({"\"", "<"})) unexpected("leading file name bracket character, '\"' or '<'", kError);
    const std::string_view closer = token_.is("<") ? ">" : "\"";
    // For an empty name the closing bracket follows at once; a missing result from tryPath() then
    // becomes an empty name.
    const std::string name = peek().starts_with(closer) ? tryPath(*this).value_or("") : readPath(*this);
    if (!token_.isOneOf({"\"", ">"})) unexpected("trailing file name bracket character, '\"' or '>'", kError);
    // Both characters are brackets by now, but they have to be a pair: a name begun with '<' can't
    // end with '"'.
    if (!token_.is(closer))
        unexpected("trailing file name bracket character is different then leading", kError);
    const Token bracket = token_;
    popTo(ownDepth);
    // The including line has to be finished before the push, after which tokens come from the new
    // file.
    finishLine();
    // finishLine() has overwritten the token; with the bracket back in place, a refusal below
    // refers to this directive.
    token_ = bracket;
    // push() charges for the contents on top of this, so an empty file costs 1024 + 8.
    charge(kCostOfFile);
    InputFile file = openTextFile(name, "+h");
    // Ends a last line that has no line end, so that a directive there finds one.
    file.content += '\n';
    push(sourceOf(std::move(file)));
    input().pragmas &= ~kShowComments;
}

// Neither #error nor #warning ends anything.
void TokenStream::report() {
    // Kept because collectLine() moves on, while the message needs the kind and place of the
    // directive.
    const Token directive = token_;
    const auto modes = withModes(kNoMacros);
    const std::string text = collectLine();
    listMessage(directive.isDirective("error") ? kErrorMessages : kWarningMessages, directive.place,
                Message::Verbatim, {text});
}

void TokenStream::pragma() {
    const auto change = [this](std::uint32_t mask, std::uint32_t bits) {
        // Changes only the bits in the mask, and only for the present input; the change is gone
        // when that input is popped.
        input().pragmas = (input().pragmas & ~mask) | bits;
    };
    nextLexical();
    if (isPragmaWord(token_, "comments")) {
        change(kShowComments, readIsEnabled(*this) ? kShowComments : 0u);
    } else if (isPragmaWord(token_, "output")) {
        // The bit hides output, so "enabled" clears it.
        change(kHideOutput, readIsEnabled(*this) ? 0u : kHideOutput);
    } else if (isPragmaWord(token_, "trace")) {
        change(kTraceDirectives | kTraceMacros | kTraceTokens, readTraceKinds(*this));
    } else {
        unexpected("comments, output, or trace #pragma type");
    }
}

void TokenStream::leaveFunction() {
    if (!input().macro || input().macro->kind != Macro::Function) {
        refuseDirective("#return directives can only be used in function macros");
    }
    // Conditionals that the function has open would otherwise count as unclosed when its input
    // ends, which skipping the rest brings about.
    conditionals_.abandon();
    input().scanner.skipRest();
}

}  // namespace memmerge
