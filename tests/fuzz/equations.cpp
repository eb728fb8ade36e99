/*
 * Evaluates damaged expressions in four value types, and checks damaged equations and turns them
 * into strings and hex tables. Both work on a copy of the bytes, because the parsers want a
 * terminated string.
 */
#include "foundation/portability/messages/Port_Exception.h"
#include "tests/fuzz/formats.h"
#include "utilities/math/UT_EQUATE.h"
#include "utilities/math/Util_Expression.h"

namespace {

template <class T>
void evaluate(const std::string& text) try {
    // The names that the seeds use. With x as 1, x+32767 makes 32768, one more than a short holds.
    const typename Util::Expression<T>::Variables variables{{"x", T(1)}, {"Long_1", T(0)}};
    Util::Expression<T>(text.c_str())(&variables);
} catch (const Port::Exception&) {
}

}  // namespace

std::vector<std::string> expressionSeeds() { return {"-(x+32767)*2/7-x^3^-2", "!(x+0)&yes|Long_1*1"}; }

void readExpression(std::string_view bytes, const char*) {
    const std::string text(bytes);
    evaluate<short>(text);
    evaluate<int>(text);
    evaluate<long long>(text);
    evaluate<bool>(text);
}

std::vector<std::string> equationSeeds() {
    return {"O = ~(A0 * a1) + A2@~1", "O=0x9F", "(((A0+A1)*0)@A2)*A1"};
}

void readEquation(std::string_view bytes, const char*) {
    const std::string text(bytes);
    const char* const lines[] = {"A0", "A1", "A2"};
    // The tables are built anew for each setting, so the second pass doesn't start from what the
    // first one left.
    for (const bool assignments : {false, true}) {
        UT_EQUATE tables(assignments);
        char* result;
        tables.validate(text.c_str(), "O", lines, 3);
        tables.gen_equatestr(text.c_str(), lines, 3, "O", result);
        tables.gen_hex(text.c_str(), lines, 3, "O", result);
    }
}
