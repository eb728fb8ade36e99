#pragma once

#include <map>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace Util {

// The text of an expression, and its value for given variables. There are expressions of short, int,
// long long and bool; one without a text is 0 or false.
//
// Numbers: + - * / ^ and parentheses, with the usual order: -2^2 is -4 and 2^3^2 is 2^9. Quotients and
// powers lose their fraction. Results that don't fit into a short or an int are errors, those of a
// long long wrap around, except for powers.
//
// Truth: + is "or", * is "and", ! is "not", in this order from weak to strong. | and & also mean "or" and
// "and", but take only the one value before them and all that follows: a*b|c+d is a*(b|(c+d)). The words
// true, yes, false and no are values when they are all in small or all in capital letters, and so is any
// number.
//
// A name is a letter with letters, digits and underscores after it. No blank may follow the last character.
template <class T>
class DORVEL_API Expression {
public:
    using Variables = std::map<const Port::StringBase<char>, T>;

    Expression() = default;
    explicit Expression(const char* text) : text_(text) {}

    // Takes any text: what is wrong with it shows when it is evaluated.
    bool Set(const char* text) {
        text_ = text;
        return true;
    }
    Port::StringBase<char> Get() const { return text_; }

    // Throws one of the exceptions of Util_Exception.h when there is no value. `variables` may be null for a
    // text without names.
    T operator()(const Variables* variables) const;

private:
    Port::StringBase<char> text_;
};

extern template class Expression<short>;
extern template class Expression<int>;
extern template class Expression<long long>;
extern template class Expression<bool>;

}  // namespace Util
