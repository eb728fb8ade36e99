/*
 * Evaluates texts and compares the outcomes as strings, so that values and errors fit into the
 * same tables. valueOf makes this possible by turning each expected exception into a short name,
 * or into its message for parser errors. The tests go from arithmetic in three widths and truth
 * values to variables, refused texts and the reuse of an object.
 */
#include "utilities/math/Util_Expression.h"

#include <gtest/gtest.h>

#include <string>

#include "utilities/math/Util_Exception.h"

namespace Util {
namespace {

// The value as text, or the name of what was thrown.
template <class T>
std::string valueOf(const std::string& text, const typename Expression<T>::Variables* variables = nullptr) {
    try {
        // A bool is promoted to int here and so becomes "1" or "0".
        return std::to_string(Expression<T>(text.c_str())(variables));
    } catch (const IntOverflowException&) {
        return "overflow";
    } catch (const DivZeroException&) {
        return "division by 0";
    } catch (const NoVarsException&) {
        return "no variables";
    } catch (const UndefVarException&) {
        return "undefined";
    } catch (const ParserException& error) {
        // Narrowing character by character keeps the message intact as long as it is ASCII.
        const std::wstring message = error.getLocalized();
        return std::string(message.begin(), message.end());
    }
}

TEST(Expression, ComputesNumbers) {
    // -32768 overflows a short because 32768 is checked before the minus applies. 2^-1+0^0*-3 is 0
    // + 1 * -3, as 0.5 loses its fraction. For long long 2^62*2 is a product and wraps, whereas
    // 2^63 is a power and fails.
    const struct {
        const char* text;
        const char* asShort;
        const char* asInt;
        const char* asLongLong;
    } cases[] = {
        {"", "0", "0", "0"},
        {"2^3^2", "512", "512", "512"},
        {"(2^3)^2-2-3*4", "50", "50", "50"},
        {"-2^2", "-4", "-4", "-4"},
        {"2-3-4", "-5", "-5", "-5"},
        {" \t-7 / 2", "-3", "-3", "-3"},
        {"2^-1+0^0*-3", "-3", "-3", "-3"},
        {"7/0", "division by 0", "division by 0", "division by 0"},
        {"-32768", "overflow", "-32768", "-32768"},
        {"-(-32767-1)", "-32768", "32768", "32768"},
        {"-(-32767-1)+0", "overflow", "32768", "32768"},
        {"2^15", "overflow", "32768", "32768"},
        {"2147483647+1", "overflow", "overflow", "2147483648"},
        {"99999999999", "overflow", "2147483647", "2147483647"},
        {"0^-1", "overflow", "overflow", "overflow"},
        {"2^63", "overflow", "overflow", "overflow"},
        {"(-2)^63/-1", "overflow", "overflow", "-9223372036854775808"},
        {"2^62*2", "overflow", "overflow", "-9223372036854775808"},
    };
    for (const auto& [text, asShort, asInt, asLongLong] : cases) {
        EXPECT_EQ(valueOf<short>(text), asShort) << text;
        EXPECT_EQ(valueOf<int>(text), asInt) << text;
        EXPECT_EQ(valueOf<long long>(text), asLongLong) << text;
    }
}

TEST(Expression, ComputesTruth) {
    // !0*0|1+1 reads as (!0)*(0|(1+1)), which is 1*1.
    for (const char* text :
         {"1*0+1", "!1+1", "yes", "TRUE", "1&0|1", "1+0*0", "0+2", "1+1&0", "!(0|no)", "!0*0|1+1"}) {
        EXPECT_EQ(valueOf<bool>(text), "1") << text;
    }
    // 0&1+1 shows the difference from *: it is 0&(1+1), while 0*1+1 would be 1.
    for (const char* text : {"", "!1|1", "(1+1)&0", "0*1|1", "FALSE", "0&1+1", "!0*0"}) {
        EXPECT_EQ(valueOf<bool>(text), "0") << text;
    }
}

TEST(Expression, TakesVariables) {
    const Expression<int>::Variables numbers{{"x", 4}, {"Long_1", 2}};
    EXPECT_EQ(valueOf<int>("x^Long_1", &numbers), "16");
    // The case of a name matters, and the factor 0 doesn't save the unknown name, because names
    // are looked up as they are read.
    EXPECT_EQ(valueOf<int>("0*X", &numbers), "undefined");
    EXPECT_EQ(valueOf<int>("x+1"), "no variables");
    // True mixes capital and small letters, so it is a variable; yes is a word and hides the
    // variable.
    const Expression<bool>::Variables truths{{"True", false}, {"yes", false}};
    EXPECT_EQ(valueOf<bool>("True", &truths), "0");
    EXPECT_EQ(valueOf<bool>("yes", &truths), "1");
}

TEST(Expression, RefusesWhatIsNone) {
    const auto nested = [](int depth) { return std::string(depth, '(') + '1' + std::string(depth, ')'); };
    const std::string character = "Parser error\n", order = "parse error", depth = "parser stack overflow";
    // Numbers know no !, so "1!2" fails on the character. A + is no prefix, so "+1" fails on the
    // order. In nested(198) the 1 is reached with 199 pending and needs one more than the limit.
    const struct {
        std::string text;
        std::string message;
    } cases[] = {
        {"1 ", character}, {" ", character}, {"_x", character},    {"1!2", character}, {"1 2", order},
        {"1+", order},     {"*1", order},    {"()", order},        {"(1", order},      {"1)", order},
        {"+1", order},     {"(1 2)", order}, {nested(198), depth}, {nested(50), "1"},
    };
    for (const auto& [text, message] : cases) EXPECT_EQ(valueOf<int>(text), message) << text;
}

TEST(Expression, CanGetAnotherText) {
    Expression<int> expression;
    EXPECT_EQ(expression.Get(), "");
    EXPECT_TRUE(expression.Set("1+"));
    // A failed evaluation leaves the object usable, as the reading state lives in a separate
    // Evaluation.
    EXPECT_THROW(expression(nullptr), ParserException);
    expression.Set("1+1");
    EXPECT_EQ(expression(nullptr), 2);
    EXPECT_EQ(expression.Get(), "1+1");
}

}  // namespace
}  // namespace Util
