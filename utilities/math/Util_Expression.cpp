/*
 * Evaluates an expression in one pass by recursive descent, without building a tree. Evaluation
 * stays one token ahead: advance puts the kind of the token into symbol_ and its value into
 * value_, operand consumes a value, a prefix or a parenthesis, and operation joins operands while
 * the next operator is strong enough. Grammar supplies the operators, the words and the
 * arithmetic, once for numbers and once for bool. Errors leave as exceptions from any depth, so a
 * result means that the text was read to its end.
 */
#include "utilities/math/Util_Expression.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string_view>

#include "foundation/portability/text/UT_STR.h"
#include "utilities/math/Util_Exception.h"

namespace Util {
namespace {

// How strongly an operator holds the operand on either side. Of the two that an operand stands between the
// stronger one gets it, the second one when both are equal.
struct Operator {
    char symbol;
    int left;
    int right;
};
// Between * and ^: -2^2 negates the finished power, while -7/2 divides the negated 7. For bool it
// makes !1|1 mean !(1|1).
constexpr int kPrefixRight = 5;

// Values are carried in 64 bits, whatever the type of the result.
template <class T>
struct Grammar {
    using Value = std::int64_t;

    // With right above left, equal operators group from the left: in 2-3-4 the second - has 1 on
    // its left, less than the 2 the first one demands, so 2-3 comes first. For ^ it is the other
    // way round, and 2^3^2 raises 2 to 9.
    static constexpr Operator kOperators[] = {
        {'+', 1, 2}, {'-', 1, 2}, {'*', 3, 4}, {'/', 3, 4}, {'^', 7, 6}};
    static constexpr char kPrefix = '-';

    static Value number(std::int32_t number) { return inRange(number); }
    static const Value* word(std::string_view) { return nullptr; }

    // Unsigned, because negating the lowest 64-bit value would overflow a signed type; here it
    // wraps to itself.
    static Value negate(Value value) { return static_cast<Value>(0 - static_cast<std::uint64_t>(value)); }
    static Value combine(char symbol, Value left, Value right) {
        // Unsigned arithmetic wraps without undefined behaviour. Operands of short and int are at
        // most 2^31 in size, so their sums and products are exact in 64 bits and inRange sees the
        // true result.
        const auto a = static_cast<std::uint64_t>(left), b = static_cast<std::uint64_t>(right);
        switch (symbol) {
            case '+':
                return inRange(static_cast<Value>(a + b));
            case '-':
                return inRange(static_cast<Value>(a - b));
            case '*':
                return inRange(static_cast<Value>(a * b));
            case '/':
                if (right == 0) throw DivZeroException(PORT_ORIGIN("Utilities"));
                // The lowest value divided by -1 has no signed 64-bit result, and the plain
                // division would be undefined.
                return right == -1 ? negate(left) : left / right;
            default:
                return power(left, static_cast<std::int32_t>(right));
        }
    }

private:
    static Value power(Value base, std::int32_t exponent) {
        const double result = std::pow(static_cast<double>(base), exponent);
        // The check must precede the cast, which is undefined for a double out of range, such as
        // the infinity from 0^-1. -2^63 is still allowed, 2^63 is not.
        if (!(result >= -0x1p63 && result < 0x1p63)) throw IntOverflowException(PORT_ORIGIN("Utilities"));
        return inRange(static_cast<Value>(result));
    }
    static Value inRange(Value value) {
        // A value that the cast changes doesn't fit: 32768 becomes -32768 as a short. For long
        // long the cast changes nothing, so this never throws.
        if (value != static_cast<T>(value)) throw IntOverflowException(PORT_ORIGIN("Utilities"));
        return value;
    }
};

template <>
struct Grammar<bool> {
    using Value = bool;

    // The 0 on the right lets | and & take in every operator that follows, up to a closing
    // parenthesis or the end.
    static constexpr Operator kOperators[] = {{'+', 1, 2}, {'*', 3, 4}, {'|', 7, 0}, {'&', 7, 0}};
    static constexpr char kPrefix = '!';

    static bool number(std::int32_t number) { return number != 0; }
    static const bool* word(std::string_view name) {
        struct Word {
            std::string_view name;
            bool value;
        };
        static constexpr Word kWords[] = {{"true", true},   {"TRUE", true},   {"yes", true}, {"YES", true},
                                          {"false", false}, {"FALSE", false}, {"no", false}, {"NO", false}};
        const auto* const found = std::ranges::find(kWords, name, &Word::name);
        // Null sends the caller on to the variables. The pointer stays valid because the table is
        // static.
        return found == std::end(kWords) ? nullptr : &found->value;
    }

    static bool negate(bool value) { return !value; }
    static bool combine(char symbol, bool left, bool right) {
        // Both sides are already computed, so an error on the right is thrown even when the left
        // one decides.
        return symbol == '+' || symbol == '|' ? left || right : left && right;
    }
};

// Computes the value while it reads the text.
template <class T>
class Evaluation {
public:
    using Value = typename Grammar<T>::Value;
    using Variables = typename Expression<T>::Variables;

    Evaluation(const char* text, const Variables* variables) : text_(text), variables_(variables) {
        advance();
    }

    Value result() {
        // Holds for the empty text alone. One of mere blanks has already thrown in advance.
        if (symbol_ == kEnd) return Value();
        const Value value = operation(0, 1);
        // Something is left over, such as the ) in "1)" or the second value in "1 2".
        if (symbol_ != kEnd) fail("parse error");
        return value;
    }

private:
    static constexpr char kEnd = 0;
    static constexpr char kValue = '0';
    // What may be pending at a time: the start, operands, operators and parentheses.
    static constexpr int kMostPending = 199;

    // An operand with the operators after it that hold it at least as strongly as the one before it.
    Value operation(int strength, int pending) {
        Value value = operand(pending);
        // In 2+3*4 the + passes strength 2 on; the inner call reads 3, accepts * because its left
        // 3 is at least 2, and returns 12 to be added. The end, a ) or another value is no
        // operator, so it ends the loop and is left to the caller.
        for (const Operator* next; (next = find(symbol_)) && next->left >= strength;) {
            advance();
            value = Grammar<T>::combine(next->symbol, value, operation(next->right, pending + 2));
        }
        return value;
    }

    Value operand(int pending) {
        limit(pending + 1);
        // Both are copied because advance overwrites them.
        const char symbol = symbol_;
        Value value = value_;
        if (symbol != kValue && symbol != '(' && symbol != Grammar<T>::kPrefix) fail("parse error");
        advance();
        if (symbol == Grammar<T>::kPrefix) return Grammar<T>::negate(operation(kPrefixRight, pending + 1));
        if (symbol == '(') {
            value = operation(0, pending + 1);
            if (symbol_ != ')') fail("parse error");
            // Here (, the value and ) count together. Around a single value 196 pairs are the
            // limit: the innermost is read with pending 196, and 196 + 3 is 199.
            limit(pending + 3);
            advance();
        }
        return value;
    }

    // Reads on to the next value or symbol.
    void advance() {
        symbol_ = kEnd;
        if (!*text_) return;
        while (UT_STR::IsSpace(*text_)) ++text_;
        const char* const start = text_;
        if (UT_STR::IsDigit(*start)) {
            while (UT_STR::IsDigit(*text_)) ++text_;
            value_ = Grammar<T>::number(UT_STR::AToI(start));
            symbol_ = kValue;
        } else if (UT_STR::IsAlpha(*start)) {
            while (UT_STR::IsAlnum(*text_) || *text_ == '_') ++text_;
            value_ = named({start, text_});
            symbol_ = kValue;
        } else if (find(*start) || *start == Grammar<T>::kPrefix || *start == '(' || *start == ')') {
            symbol_ = *text_++;
        } else {
            // The default text tells unreadable characters from tokens in a wrong order, which go
            // through fail. A blank at the end lands here too, since the terminator after it
            // begins no token.
            throw ParserException(PORT_ORIGIN("Utilities"));
        }
    }

    Value named(std::string_view name) const {
        // Words come first, so a bool variable named yes is never looked at.
        if (const Value* const word = Grammar<T>::word(name)) return *word;
        if (!variables_) throw NoVarsException(PORT_ORIGIN("Utilities"));
        const auto variable = variables_->find(name);
        if (variable == variables_->end()) throw UndefVarException(PORT_ORIGIN("Utilities"));
        return variable->second;
    }

    static const Operator* find(char symbol) {
        const auto* const found = std::ranges::find(Grammar<T>::kOperators, symbol, &Operator::symbol);
        return found == std::end(Grammar<T>::kOperators) ? nullptr : found;
    }
    static void limit(int pending) {
        if (pending > kMostPending) fail("parser stack overflow");
    }
    [[noreturn]] static void fail(const char* text) { throw ParserException(PORT_ORIGIN("Utilities"), text); }

    const char* text_;  // what is still to be read
    const Variables* variables_;
    char symbol_ = kEnd;
    Value value_ = Value();
};

}  // namespace

template <class T>
T Expression<T>::operator()(const Variables* variables) const {
    return static_cast<T>(Evaluation<T>(text_.c_str(), variables).result());
}

template class Expression<short>;
template class Expression<int>;
template class Expression<long long>;
template class Expression<bool>;

}  // namespace Util
