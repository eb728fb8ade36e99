/*
 * Takes a usage template apart by recursive descent, with one token read ahead. parseUsageTemplate
 * runs a Parser over the text; parse() takes the command word and then one form, or several in
 * parentheses, and parseParts calls the method that fits the present token. Such a method starts
 * on the first token of its piece and leaves the token behind it. A fault is thrown as a
 * UsageFault, which ends the parse, while brackets still open at the end of the text stay in open_
 * and are reported afterwards.
 */
#include "foundation/portability/detail/UsageTemplate.h"

#include <utility>

#include "foundation/portability/detail/UsageScanner.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/portstd/Port_Printf.h"

namespace Port {
namespace {

// Each bracket costs a few levels of recursion, so this also bounds the stack that a template can
// use. The 101st bracket open at once is refused.
constexpr std::size_t kDeepestNesting = 100;

class Parser {
public:
    explicit Parser(std::string_view text) : scanner_(text) { advance(); }

    // Fills the forms only when it comes to its end; a fault on the way leaves at most the command
    // in the result.
    void parse(UT_OPCODEINFO& result);
    std::size_t position() const { return scanner_.position(); }

    // The brackets that were not closed, as the characters that would close them.
    const std::string& open() const { return open_; }

private:
    void parseForms();
    void parseParts(UsageParts& parts, bool ofSwitch);
    void parseOption(UsageParts& parts);
    void parseRepeat(UsageParts& parts);
    void parseSwitch(UsageParts& parts, char closer);
    std::string switchName();
    UsageKeywords keywords();
    UsageVariable variable(bool hidden);
    UsageVariable::Range range();
    std::vector<std::string> extensions();

    void advance() { token_ = scanner_.next(); }
    bool is(char kind) const { return token_.kind == kind; }
    // The present token, which has to be of this kind.
    const UsageToken& expect(char kind, const char* otherwise) const;
    // Steps over a token that has to come next.
    UsageToken take(char kind, const char* otherwise);
    bool skip(char kind);
    // The inside of a bracket.
    void begin(char closer);
    void end();
    std::string checked(std::string keyword) const;
    // The position already counts the present token, so a check has to run before advance() if its
    // fault is to point at the token it is about.
    [[noreturn]] void fail(const char* format, auto... values) const {
        throw UsageFault{formatted(format, values...), position()};
    }

    UsageScanner scanner_;
    UsageToken token_;
    // The innermost bracket stands last: inside "(a [b" it holds ")]".
    std::string open_;
    // parseSwitch puts switches into the last form, so a form has to be added before its parts are
    // parsed. None is added meanwhile, which keeps the reference to its arguments valid.
    std::vector<UsageForm> forms_;
    // Above 0 while the arguments of a switch are parsed; a switch found then belongs to that
    // switch and not to the form.
    int switchDepth_ = 0;
    bool inRepeatableSwitch_ = false;
    bool inRepeat_ = false;
};

void Parser::parse(UT_OPCODEINFO& result) {
    result.command = take(UsageToken::Word, "The first word in the format string must be the cmd name.").text;
    if (is('(')) {
        parseForms();
    } else {
        parseParts(forms_.emplace_back().arguments, false);
        // A closing bracket also ends parseParts, and here none was opened.
        if (!is(UsageToken::End)) fail("Unexpected '%c' found.", token_.kind);
    }
    result.forms = std::move(forms_);
}

void Parser::parseForms() {
    while (!is(UsageToken::End)) {
        if (!is('(')) fail("Expecting an opening '('.");
        begin(')');
        parseParts(forms_.emplace_back().arguments, false);
        end();
        // The bar between forms may be left out, and one may stand at the end: "(a)(b)" and
        // "(a)|(b)|" both give two forms.
        if (skip('|') && !is('(') && !is(UsageToken::End)) fail("Unexpected '|' found.");
    }
}

// Up to a closing bracket or the end of the template.
void Parser::parseParts(UsageParts& parts, bool ofSwitch) {
    for (;;) {
        switch (token_.kind) {
            case UsageToken::End:
            case ')':
            case ']':
            case '}':
                return;
            case '[':
                parseOption(parts);
                break;
            case '{':
                parseRepeat(parts);
                break;
            case '<':
                parts.emplace_back(variable(false));
                break;
            case '&':
                // Only the first part of a form, option or repeat can be a hidden variable.
                // Anywhere else '&' goes to keywords(), which refuses a '<' after it.
                if (!ofSwitch && parts.empty()) {
                    advance();
                    if (!is('<')) fail("& can only hide literal or variable");
                    parts.emplace_back(variable(true));
                    break;
                }
                [[fallthrough]];
            case UsageToken::Word:
            case UsageToken::Number:
                parts.emplace_back(keywords());
                break;
            case '(':
                fail("Cannot nest groups '()'.");
            case '>':
                fail("Unexpected endvar '>' found.");
            case UsageToken::Switch:
            case UsageToken::HiddenSwitch:
                fail("Unexpected switch found.  Switches need to be enclosed by []s.");
            default:
                fail("Unexpected '%c' found.", token_.kind);
        }
    }
}

void Parser::parseOption(UsageParts& parts) {
    begin(']');
    // parseSwitch closes the bracket itself, so end() must not be called again here.
    if (token_.isSwitch()) return parseSwitch(parts, ']');
    UsageOption option;
    parseParts(option.parts, false);
    end();
    parts.emplace_back(std::move(option));
}

void Parser::parseRepeat(UsageParts& parts) {
    begin('}');
    if (token_.isSwitch()) return parseSwitch(parts, '}');
    // Only plain repeats count. A repeating switch has returned above and has a flag of its own,
    // so "{a {-b}}" passes while "{a {b}}" fails.
    if (std::exchange(inRepeat_, true)) fail("Cannot nest repeat {} clauses.");
    UsageRepeat repeat;
    parseParts(repeat.parts, false);
    end();
    inRepeat_ = false;
    parts.emplace_back(std::move(repeat));
}

void Parser::parseSwitch(UsageParts& parts, char closer) {
    UsageSwitch found;
    found.hidden = is(UsageToken::HiddenSwitch);
    found.repeatable = closer == '}';
    if (found.repeatable && std::exchange(inRepeatableSwitch_, true)) fail("Cannot nest repeating switches.");
    found.names.push_back(switchName());
    while (skip('|')) {
        if (!token_.isSwitch()) {
            fail(found.names.size() == 1 ? "Unexpected '|' found in switch statement."
                                         : "Illegal term found.  Switch expected.");
        }
        found.names.push_back(switchName());
    }
    ++switchDepth_;
    parseParts(found.arguments, true);
    --switchDepth_;
    if (found.repeatable) {
        // An unclosed repeating switch fails here at once, because end() would let the end of the
        // template pass.
        if (!is('}')) fail("Expecting a '}' to terminate switch.");
        inRepeatableSwitch_ = false;
    }
    end();

    // The switch's own bracket is off open_ by now, so a ']' still in it belongs to an option
    // around the switch. In "[[-a] b]" the switch is nested, in "([-a] b)" it is not. It still
    // goes to the form's switches unless another switch holds it.
    found.nested = !found.repeatable && (switchDepth_ > 0 || open_.find(']') != open_.npos);
    if (switchDepth_ > 0) {
        parts.emplace_back(std::move(found));
    } else {
        forms_.back().switches.push_back(std::move(found));
    }
}

// Starts on the sign; the token after it holds the name together with the sign. The name is
// checked before the last advance(), so a fault points at it.
std::string Parser::switchName() {
    advance();
    const std::string name = checked(expect(UsageToken::Word, "A switch name is expected.").text);
    for (const char* reserved : {"-help", "-h", "-?"}) {
        if (UT_STR::ICompare(name.c_str(), reserved) == 0)
            fail("The '%s' switch is reserved for help.", name);
    }
    if (name == "-f") fail("The '%s' switch is reserved for command files.", name);
    advance();
    return name;
}

UsageKeywords Parser::keywords() {
    UsageKeywords result;
    do {
        // A bar at the very end of the template is let pass: "a|" gives the one word "a".
        if (is(UsageToken::End)) break;
        const bool hidden = skip('&');
        // The caller comes here only on a word, a number or '&', so a missing word without '&' can
        // only follow a bar.
        if (!token_.isWord()) fail("Unexpected '%c' found.", hidden ? '&' : '|');
        result.words.push_back({checked(token_.text), hidden});
        advance();
        // A hidden word needs a bar behind it: "a|&b|c" hides b, while "a|&b" is refused.
        if (hidden && !is('|')) fail("Unexpected '&' found.");
    } while (skip('|'));
    return result;
}

// Starts on '<' and takes <name>, <name:1,9>, <name[c|h]> or <name<c>>. These inner brackets don't
// pass through begin(), so a missing one is a fault at once.
UsageVariable Parser::variable(bool hidden) {
    advance();
    UsageVariable result{.name = take(UsageToken::Word, "Literal expected inside of <>s.").text,
                         .hidden = hidden};
    if (skip('>')) return result;
    if (skip(':')) {
        result.range = range();
        take('>', "An endvar '>' is expected.");
    } else if (skip('[')) {
        result.extensions = extensions();
        take('>', "Expecting a closing '>'.");
    } else if (skip('<')) {
        result.defaultExtension = take(UsageToken::Word, "Illegal token found inside of <>s.").text;
        take('>', "Expecting a closing '>'.");
        // The first '>' closed the extension, this one closes the variable.
        take('>', "Expecting a closing '>'.");
    } else {
        fail("Unknown token found inside of <>s.");
    }
    return result;
}

UsageVariable::Range Parser::range() {
    const auto minimum = take(UsageToken::Number, "Number expected after ':'.").value;
    take(',', "A range indicator ',' is expected.");
    const auto maximum = expect(UsageToken::Number, "Number expected after ':'.").value;
    // Equal bounds are refused too, as in "<n:5,5>".
    if (minimum >= maximum) fail("The min range must be less than the max range.");
    advance();
    return {minimum, maximum};
}

std::vector<std::string> Parser::extensions() {
    std::vector<std::string> result;
    do {
        if (skip('&') && !is('|')) fail("Can't hide single literal argument.");
        if (!token_.isWord()) fail("Illegal token found inside of <>s.");
        result.push_back(token_.text);
        advance();
    } while (skip('|'));
    take(']', "Expecting a closing ']'.");
    return result;
}

const UsageToken& Parser::expect(char kind, const char* otherwise) const {
    if (!is(kind)) fail("%s", otherwise);
    return token_;
}

UsageToken Parser::take(char kind, const char* otherwise) {
    // A copy, because expect() returns token_ itself and advance() overwrites it.
    const UsageToken taken = expect(kind, otherwise);
    advance();
    return taken;
}

bool Parser::skip(char kind) {
    const bool there = is(kind);
    if (there) advance();
    return there;
}

void Parser::begin(char closer) {
    if (open_.size() == kDeepestNesting) fail("Too many nested brackets.");
    open_ += closer;
    advance();
}

void Parser::end() {
    // The bracket stays in open_, and the calls around this one return here in the same way, so
    // the parse runs out without a fault.
    if (is(UsageToken::End)) return;  // all that is open then is reported together
    if (!is(open_.back())) {
        // A closer that no open bracket waits for is a stray one: "[a}" gives "Unexpected '}'". If
        // an outer bracket waits for it, the inner one was forgotten: "(a [b)" gives "Closing ']'
        // expected."
        if (open_.find(token_.kind) == open_.npos) fail("Unexpected '%c' found.", token_.kind);
        fail("Closing '%c' expected.", open_.back());
    }
    open_.pop_back();
    advance();
}

std::string Parser::checked(std::string keyword) const {
    if (keyword.find('&') != keyword.npos) {
        fail("The character '%c' in keyword '%s' is not allowed.", '&', keyword);
    }
    return keyword;
}

}  // namespace

std::string joined(const std::vector<std::string>& words) {
    std::string text;
    // The bar depends on the text so far, so empty words at the front leave no trace.
    for (const std::string& word : words) text += (text.empty() ? "" : "|") + word;
    return text;
}

std::string UsageKeywords::joined(bool withHidden) const {
    std::vector<std::string> texts;
    for (const Word& word : words) {
        if (withHidden || !word.hidden) texts.push_back(word.text);
    }
    return Port::joined(texts);
}

UT_OPCODEINFO parseUsageTemplate(std::string_view text, std::vector<UsageFault>& faults) {
    UT_OPCODEINFO result;
    Parser parser(text);
    try {
        parser.parse(result);
        // One fault for each kind of bracket, however many are open: "a [b [c" gives a single one.
        for (const char closer : {')', '}', ']'}) {
            if (parser.open().find(closer) == std::string::npos) continue;
            faults.push_back({formatted("Closing '%c' expected.", closer), parser.position()});
        }
    } catch (const UsageFault& fault) {
        faults.push_back(fault);
    }
    // Needed for unclosed brackets, where parse() has already handed over its forms. Entries that
    // the caller left in faults count as well, so the vector should come in empty.
    if (!faults.empty()) result.forms.clear();
    return result;
}

}  // namespace Port
