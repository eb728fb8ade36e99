/*
 * Evaluates an expression while reading it from the token stream, by precedence climbing and
 * without building a tree. Operands and operators alternate: above() takes an operand, then
 * applies operators as long as they bind tightly enough, and calls itself for each right side. A
 * malformed expression is thrown out of the recursion and becomes an empty result at the entry
 * point.
 */
#include "tools/memmerge/engine/text/Expression.h"

#include <cmath>

#include "tools/memmerge/engine/text/TokenStream.h"

namespace memmerge {
namespace {

// A higher precedence binds more tightly.
struct Operator {
    std::string_view sign;
    int precedence;
    double (*apply)(double, double);
};

// Keeps shift counts within 0 to 63: a count of 65 shifts by 1, and -1 shifts by 63.
constexpr std::int64_t kShiftMask = 63;

// Shifts without a sign, so that bits pushed out at the top are simply lost; 3 << 65 gives 6.
double shiftedLeft(double a, double b) {
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(truncated(a)) << (truncated(b) & kShiftMask));
}
// Operators that are reserved.
double never(double, double) { return 0; }

// Division keeps its fraction, so 7 / 2 * 2 is 7. The right side has been read and evaluated
// before apply is called, so "&&" and "||" don't cut it short, and an error there counts even if
// the left side has decided the result.
constexpr Operator kOperators[] = {
    {"!", 15, never},
    {"*", 13, [](double a, double b) { return a * b; }},
    {"/", 13, [](double a, double b) { return a / b; }},
    {"%", 13, [](double a, double b) { return std::fmod(a, b); }},
    {"+", 12, [](double a, double b) { return a + b; }},
    {"-", 12, [](double a, double b) { return a - b; }},
    {"<<", 11, shiftedLeft},
    {">>", 11, [](double a, double b) -> double { return truncated(a) >> (truncated(b) & kShiftMask); }},
    {"<", 10, [](double a, double b) -> double { return a < b; }},
    {">", 10, [](double a, double b) -> double { return a > b; }},
    {"<=", 10, [](double a, double b) -> double { return a <= b; }},
    {">=", 10, [](double a, double b) -> double { return a >= b; }},
    {"<~", 10, never},
    {">~", 10, never},
    {"==", 9, [](double a, double b) -> double { return a == b; }},
    {"!=", 9, [](double a, double b) -> double { return a != b; }},
    {"=~", 9, never},
    {"!~", 9, never},
    {"&", 8, [](double a, double b) -> double { return truncated(a) & truncated(b); }},
    {"^", 7, [](double a, double b) -> double { return truncated(a) ^ truncated(b); }},
    {"|", 6, [](double a, double b) -> double { return truncated(a) | truncated(b); }},
    {"&&", 5, [](double a, double b) -> double { return a != 0 && b != 0; }},
    {"||", 4, [](double a, double b) -> double { return a != 0 || b != 0; }},
};

class Evaluation {
public:
    // Carries nothing: the details have been listed by refuse(), or the caller finds the offending
    // token still present.
    struct Malformed {};

    Evaluation(TokenStream& in, std::initializer_list<std::string_view> terminators)
        : in_(in), terminators_(terminators) {}

    double whole() {
        const double value = above(0);
        // A parenthesis ends above() at any level, so one without an opening partner turns up
        // here.
        if (in_.token().is(")")) refuse(Message::UnmatchedParenthesis, "end of sub expression");
        return value;
    }

private:
    [[noreturn]] void refuse(Message message, const char* text) const {
        listErrorAt(in_.token().place, message, in_.token().shown(), text);
        throw Malformed();
    }

    // Null at the end of an expression or of its parentheses.
    const Operator* presentOperator() const {
        const Token& token = in_.token();
        if (token.is(")") || token.isOneOf(terminators_)) return nullptr;
        const auto* const found =
            std::ranges::find_if(kOperators, [&](const Operator& o) { return token.is(o.sign); });
        if (found == std::end(kOperators)) refuse(Message::IllegalToken, "expression operator");
        return found;
    }

    // An operand and all that is bound to it more tightly than by this precedence.
    double above(int precedence) {
        // In 2 + 3 * 4 the call for the right of "+" goes on at "*", as 13 > 12, and returns 12,
        // for 14 in all. In 10 - 4 - 3 it stops at the second "-", as 12 > 12 fails, so the left
        // pair is taken first and the result is 3.
        double value = operand();
        in_.nextPreprocessed();
        for (const Operator* next = presentOperator(); next && next->precedence > precedence;
             next = presentOperator()) {
            value = next->apply(value, above(next->precedence));
        }
        return value;
    }

    double operand() {
        in_.nextPreprocessed();
        // A reference to the stream's token, which shows the next one after each read; the sign
        // therefore has to be noted before its number is read.
        const Token& token = in_.token();
        if (token.isNumber()) return token.value;
        if (token.is("(")) return parenthesised();
        if (!token.isOneOf({"!", "~"})) throw Malformed();
        const bool isComplement = token.is("~");
        in_.nextPreprocessed();
        if (!token.isNumber()) refuse(Message::IllegalToken, "expression value");
        // Both work on the whole part: ~5 is -6, and !0.5 is 1.
        return isComplement ? ~truncated(token.value) : truncated(token.value) == 0;
    }

    double parenthesised() {
        // Each open parenthesis is a level of recursion, and this bounds it.
        const auto nested = in_.nested();
        const double value = above(0);
        if (!in_.token().is(")")) refuse(Message::UnmatchedParenthesis, "end of expression");
        return value;
    }

    TokenStream& in_;
    std::initializer_list<std::string_view> terminators_;
};

}  // namespace

std::optional<double> evaluateExpression(TokenStream& in,
                                         std::initializer_list<std::string_view> terminators) {
    try {
        return Evaluation(in, terminators).whole();
    } catch (const Evaluation::Malformed&) {
        return std::nullopt;
    }
}

}  // namespace memmerge
