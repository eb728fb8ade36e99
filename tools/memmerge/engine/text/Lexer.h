#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "tools/memmerge/engine/messages/Messages.h"
#include "tools/memmerge/engine/text/Scanner.h"
#include "tools/memmerge/engine/text/Token.h"

namespace memmerge {

// Where a text that would never end is given up.
struct TextLimits {
    std::size_t depth = 200;  // of includes, macros, references and parentheses
    std::uint64_t loopTurns = 10'000'000;
    std::uint64_t expandedBytes = 256 << 20;  // of macros, includes, references and copied names
    std::uint64_t repeatedBytes = 1 << 30;    // that loops read again
};
inline TextLimits textLimits;

// Gives a variable another value for as long as it lives.
template <class Value>
class [[nodiscard]] Setting {
public:
    Setting(Value& variable, Value value)
        : variable_(variable), before_(std::exchange(variable, std::move(value))) {}
    ~Setting() { variable_ = std::move(before_); }
    Setting(const Setting&) = delete;

private:
    Value& variable_;
    Value before_;
};

// What "#pragma" switches, for the rest of an input and all that it includes or calls; bits.
enum Pragma : std::uint32_t {
    kShowComments = 1 << 0,
    kHideOutput = 1 << 1,
    kTraceDirectives = 1 << 2,
    kTraceMacros = 1 << 3,
    kTraceTokens = 1 << 4,
};

struct Macro;

// The tokens of a text and of the texts that are pushed onto it, before directives and macros are looked at:
// without comments, with strings joined, and with blanks as the modes say.
class Lexer {
public:
    struct Input {
        Scanner scanner;
        std::uint32_t pragmas = 0;
        std::shared_ptr<Macro> macro = {};  // whose body this is
        bool forcesMacros = false;          // they are expanded even where a definition is being read
    };

    explicit Lexer(Source source);
    virtual ~Lexer() = default;
    Lexer(const Lexer&) = delete;

    const Token& token() const { return token_; }
    void nextLexical();

    // These hold from the next token on.
    Setting<std::uint32_t> withModes(std::uint32_t on, std::uint32_t off = 0) {
        return {modes_, (modes_ & ~off) | on};
    }
    Setting<unsigned> withRadix(unsigned radix) { return {radix_, radix}; }
    Setting<std::vector<const KeywordTable*>> withKeywords(const KeywordTable& table);
    // Texts that are pushed meanwhile, such as the bodies of macros, have decimal numbers. That is no radix
    // of an input: what an included file sets holds for all that follows it.
    Setting<std::size_t> withDecimalMacros() { return {radixDepth_, ahead().depth}; }
    // The present input ends at its end, and shows its blanks even when it is a macro's body.
    Setting<std::size_t> confinedToInput() { return {floor_, depth()}; }

    void setModes(std::uint32_t modes) { modes_ = modes; }
    void setRadix(unsigned radix) { radix_ = radix; }
    bool hasMode(Mode mode) const { return modes_ & mode; }
    unsigned radix() const { return radix_; }

    // The text is read before the rest.
    void pushText(std::string name, std::string text);
    void push(Source source, std::shared_ptr<Macro> macro = {});
    // Leaves the inputs above this depth unread.
    void popTo(std::size_t depth);
    std::size_t depth() const { return inputs_.size(); }
    Input& input() { return inputs_.back(); }
    bool isAtFloor() const { return depth() == floor_; }

    // What stands behind the next blanks and line ends, in the input that has it.
    std::string_view peek() const { return ahead().rest; }
    // Goes on to there, if that is a pasting mark in a macro's body, and passes the mark.
    bool takePastingMark();

    // Counts text that wasn't written where it is read.
    void charge(std::uint64_t bytes);
    // One level deeper for as long as the result lives.
    Setting<std::size_t> nested();

    // Errors at the present token, which the message names first.
    [[noreturn]] void refuse(Result result, Message message, const auto&... values) const {
        failAt(token_.place, result, message, token_.shown(), values...);
    }
    [[noreturn]] void refuseDirective(const char* reason) const {
        refuse(Result::PreprocessorError, Message::UnexpectedKeyword, reason);
    }

protected:
    // Called for each input, the outermost too, before it is left.
    virtual void inputEnds() = 0;

    Token token_;
    bool hasHiddenBlank_ = false;  // since the last token that was delivered

private:
    struct Ahead {
        std::size_t depth;
        std::string_view rest;
    };

    void scan();
    bool finishToken();
    bool showsBlank(Mode mode);
    void joinStrings();
    Ahead ahead() const;
    void moveTo(const Ahead& ahead);
    void pop();

    std::vector<Input> inputs_;
    std::size_t floor_ = 0;
    std::uint32_t modes_ = 0;
    unsigned radix_ = 0;
    std::size_t radixDepth_ = SIZE_MAX;  // of the last input that has it
    std::vector<const KeywordTable*> keywords_;
    std::uint64_t expanded_ = 0;
    std::size_t nesting_ = 0;
};

}  // namespace memmerge
