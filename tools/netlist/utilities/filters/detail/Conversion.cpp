/*
 * Turns the value of a property into a value of another type. convert() chooses by the type
 * wanted, and asText(), asNumber(), asTiming() and asTimingWithText() then look at the type given.
 * Texts that can't be read as a number or timing give a neutral value instead of stopping the
 * translation, whereas a type that has no such conversion ends the process.
 */
#include "tools/netlist/utilities/filters/detail/Conversion.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/portability/text/dorform.h"
#include "tools/netlist/utilities/Rnl_Util.h"
#include "tools/netlist/utilities/detail/ValueTexts.h"

namespace netlist {
namespace {

using Value = RN_PROPERTY::Value;

bool isConvertible(RN_PROP_TYPE type) {
    return type == RN_PROP_INTEGER || type == RN_PROP_FLOAT || type == RN_PROP_STRING ||
           type == RN_PROP_TIMING || type == RN_PROP_TIMINGSTR;
}

// Casting a double that an int can't hold is undefined, so it is clamped first and NaN becomes 0.
// 2.9 gives 2, -2.9 gives -2, and -1e30 gives -2147483648.
int truncated(double number) {
    using Limits = std::numeric_limits<int>;
    return std::isnan(number) ? 0
                              : static_cast<int>(std::clamp<double>(number, Limits::min(), Limits::max()));
}

double scaled(double number, double scale) { return scale == 0 ? number : number * scale; }

const char* asText(const RN_PROPERTY& property) {
    const Value& value = property.value();
    if (const auto* const number = std::get_if<int>(&value)) return dorform("%d", *number);
    if (const auto* const number = std::get_if<double>(&value)) return dorform("%f", *number);
    if (const auto* const timing = std::get_if<RN_PROP_TIMING_DATA>(&value))
        return Rnl_Util::form_timing(*timing);
    if (const auto* const string = std::get_if<RN_PROPERTY::Text>(&value))
        return orEmpty(string->text.text());
    // What remains of the convertible types is a timing with text.
    return Rnl_Util::form_timingstr(&property);
}

// With `whole` a text has to be an integer.
double asNumber(const RN_PROPERTY& property, bool whole) {
    if (const auto* const number = std::get_if<int>(&property.value())) return *number;
    if (const auto* const number = std::get_if<double>(&property.value())) return *number;
    // A timing counts as 0, without a message.
    if (property.get_type() != RN_PROP_STRING) return 0;
    const char* const text = asText(property);
    // An integer is tried first. "4.5" then passes as a float, but with `whole` it is reported and
    // becomes 0.
    if (int number = 0; UT_STR::StrToINT32(text, &number)) return number;
    if (const auto number = floatOf(text); number && !whole) return *number;
    PORT_MESSAGE(kApplication)
        .issueWarning(
            "Unexpected value of '%s' found for parameter '%s'. Unable to convert this to the expected "
            "numeric value.\n",
            text, property.get_name());
    return 0;
}

Value asTiming(const RN_PROPERTY* property) {
    if (property && property->get_type() == RN_PROP_TIMING) return property->value();
    if (!property || property->get_type() != RN_PROP_STRING) return RN_PROP_TIMING_DATA();
    const ParsedValue parsed = parseTiming(property->get_name(), asText(*property));
    if (parsed.value) return *parsed.value;
    PORT_MESSAGE(kApplication)
        .issueInternal("Unable to convert string property to timing, %s.\n", parsed.message);
    return RN_PROP_TIMING_DATA();
}

// Unlike asTiming(), it gives the unset timing for an unreadable text without a message.
Value asTimingWithText(const RN_PROPERTY* property) {
    const RN_PROPERTY::TimingText unset{{}, ""};
    if (property && property->get_type() == RN_PROP_TIMINGSTR) return property->value();
    if (!property || property->get_type() != RN_PROP_STRING) return unset;
    return parseTimingWithText(property->get_name(), asText(*property)).value.value_or(unset);
}

}  // namespace

void failSanity() { PORT_MESSAGE(kApplication).issueFatal(kExitCode, "Filter file sanity error\n"); }

// The text is taken by value because Trim() gets a writable pointer into it.
std::optional<double> floatOf(std::string text) { return decimalNumber(UT_STR::Trim(text.data())); }

std::optional<Value> convert(const RN_PROPERTY* property, RN_PROP_TYPE type, double scale) {
    // A null property passes and gets the defaults below: 0, an unset timing, or nothing for a
    // string.
    if (property && isConvertible(type) && !isConvertible(property->get_type())) failSanity();
    switch (type) {
        case RN_PROP_NODATA:
            return std::monostate();
        case RN_PROP_INTEGER:
            // The number is cut before and after scaling: 4.7 with a scale of 2 becomes 4 and then
            // 8, not 9. 3 with a scale of 1.5 becomes 4.5 and then 4.
            return property ? truncated(scaled(truncated(asNumber(*property, true)), scale)) : 0;
        case RN_PROP_FLOAT:
            return property ? scaled(asNumber(*property, false), scale) : 0.0;
        case RN_PROP_STRING:
            if (const char* const text = property ? asText(*property) : ""; *text)
                return RN_PROPERTY::Text{text};
            return std::nullopt;
        case RN_PROP_TIMING:
            return asTiming(property);
        case RN_PROP_TIMINGSTR:
            return asTimingWithText(property);
        default:
            // These types are copied from their own kind and made from no other, so a text doesn't
            // become a parameter.
            if (property && property->get_type() == type) return property->value();
            return std::nullopt;
    }
}

}  // namespace netlist
