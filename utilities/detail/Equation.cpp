/*
 * Evaluates an equation by recursive descent, straight into a table of 64 bits without building a
 * tree. A name becomes the set of entries that its address line selects, and an operator works on
 * all 64 entries at once. Reader looks one token ahead: its methods decide by symbol() and call
 * advance() once they have used a token. An empty optional means that the text ended too early;
 * other errors are thrown from where they are found.
 */
#include "utilities/detail/Equation.h"

#include <iterator>
#include <optional>
#include <string_view>

#include "foundation/portability/text/UT_STR.h"

namespace {

// Entries that the address lines 0 to 5 select.
constexpr LookupTable kLines[] = {0xAAAAAAAAAAAAAAAA, 0xCCCCCCCCCCCCCCCC, 0xF0F0F0F0F0F0F0F0,
                                  0xFF00FF00FF00FF00, 0xFFFF0000FFFF0000, 0xFFFFFFFF00000000};

// Parentheses, and operators that wait for their right side.
constexpr int kDeepest = 1000;

// Also what symbol() gives at the end of the text, where the token is empty.
constexpr char kNone = 0;

bool isOperator(char symbol) { return symbol == '*' || symbol == '@' || symbol == '+'; }

// Whether the operator before an operand gets it rather than the one behind it.
bool comesFirst(char before, char behind) {
    // Equal operators group from the left, and '+' binds weakest: a*b+c is (a*b)+c. Mixed '*' and
    // '@' group from the right: a*b@c is a*(b@c).
    return before == behind || (before != kNone && before != '+' && behind == '+');
}

LookupTable combine(char symbol, LookupTable left, LookupTable right) {
    return symbol == '*' ? left & right : symbol == '@' ? left ^ right : left | right;
}

class Reader {
public:
    Reader(const char* text, const std::function<int(const char*)>& lineOf) : text_(text), lineOf_(lineOf) {
        advance();
    }

    LookupTable read() {
        const auto table = operation(kNone, 0);
        if (!table) throw EquationError{"Empty equate string - ignoring.", {}};
        // operand() refuses other tokens, so only the end or a ')' without its '(' can be left.
        if (symbol() == ')') throw EquationError{"Too many right parens.", {}};
        return *table;
    }

private:
    // The operand of the operator before it, with the operators that come before that one. Nothing when the
    // text ends too early.
    std::optional<LookupTable> operation(char before, int depth) {
        auto table = operand(depth);
        while (table && isOperator(symbol()) && !comesFirst(before, symbol())) {
            // Kept, because advance() replaces the token.
            const char combined = symbol();
            advance();
            // a+b+c stays in this loop at one depth, while a*b@c*d goes deeper with each operator.
            const auto right = operation(combined, depth + 1);
            if (!right) return right;
            table = combine(combined, *table, *right);
        }
        return table;
    }

    std::optional<LookupTable> operand(int depth) {
        if (depth > kDeepest) throw EquationError{"Equate string is nested too deeply.", {}};
        bool isInverted = false;
        for (; symbol() == '~'; advance()) isInverted = !isInverted;
        if (symbol() == kNone) return std::nullopt;
        const LookupTable table = symbol() == '(' ? group(depth) : value();
        advance();
        // Refuses two operands in a row, such as "a b" or "10".
        if (symbol() != kNone && symbol() != ')' && !isOperator(symbol())) refuseToken();
        return isInverted ? ~table : table;
    }

    LookupTable group(int depth) {
        advance();
        const auto table = operation(kNone, depth + 1);
        // The ')' stays the present token; operand() steps over it.
        if (!table || symbol() != ')') throw EquationError{"Unmatched '('.", {}};
        return *table;
    }

    LookupTable value() const {
        if (symbol() == '0' || symbol() == '1') return symbol() == '1' ? ~LookupTable(0) : 0;
        if (!UT_STR::IsAlpha(symbol())) refuseToken();
        const int line = lineOf_(token_.c_str());
        if (line < 0) throw EquationError{"Unknown literal \"%s\".", token_};
        return static_cast<std::size_t>(line) < std::size(kLines) ? kLines[line] : 0;
    }

    [[noreturn]] void refuseToken() const { throw EquationError{"Unexpected '%s'.", token_}; }

    // The first character of the present token: a name, or one character of any other kind.
    char symbol() const { return token_[0]; }
    void advance() {
        while (UT_STR::IsSpace(*text_)) ++text_;
        const char* const start = text_;
        if (UT_STR::IsAlpha(*text_)) {
            while (UT_STR::IsAlnum(*text_)) ++text_;
        } else if (*text_) {
            // Not done at the terminating zero, so further calls stay there.
            ++text_;
        }
        token_.assign(start, text_);
    }

    const char* text_;
    const std::function<int(const char*)>& lineOf_;
    std::string token_;
};

}  // namespace

LookupTable evaluateEquation(const char* equation, const std::function<int(const char* name)>& lineOf) {
    // Of "x=a*b" only "a*b" is read.
    const char* const assignment = UT_STR::FindChar(equation, '=');
    return Reader(assignment ? assignment + 1 : equation, lineOf).read();
}
