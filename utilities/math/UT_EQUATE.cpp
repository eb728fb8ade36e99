/*
 * Translates between the contents of a lookup table and an equation, by way of a 64-bit number in
 * which bit i is the entry at address i. Hexadecimal digits are shifted into that number and
 * written out as a sum of products; in the other direction an equation is evaluated into it and
 * printed as digits. Bit k of an address is the value of the k-th line. Each public call first
 * clears the message, and a later note replaces an earlier one, so at most one remains.
 */
#include "utilities/math/UT_EQUATE.h"

#include <algorithm>
#include <string_view>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/text/UT_STR.h"
#include "platform/bytes/HexDigits.h"
#include "utilities/detail/Equation.h"

namespace {

constexpr const char* kInitialState = "INITSTATE";
// The position of a digit is its value. Only capitals are listed, so digits are raised to upper
// case before the search.
constexpr std::string_view kDigits = platform::kUpperHexDigits;
constexpr int kBitsPerDigit = 4;

// Two lines have 4 entries and need 1 digit, six have 64 and need 16. One line would give 0, so
// canHave() must come first.
std::size_t digitsFor(int lines) { return (std::size_t(1) << lines) / kBitsPerDigit; }

bool beginsAsHexadecimal(std::string_view text) { return text.starts_with("0x") || text.starts_with("0X"); }

// What stands behind the first '=', or everything.
std::string_view assigned(std::string_view text) { return text.substr(text.find('=') + 1); }

}  // namespace

template <class... Values>
void UT_EQUATE::note(const char* format, const Values&... values) {
    message_.reset(Port_MsgDispatcher::translateMsg("Utilities", format, values...));
}

bool UT_EQUATE::canHave(int lines) {
    if (lines >= 2 && lines <= 6) return true;
    note("Wrong number of address lines.");
    return false;
}

UT_EQUATE::STATUS UT_EQUATE::gen_equatestr(const char* initstate, const char* const* names, int n,
                                           const char* lhs, char*& result) {
    message_.reset();
    if (!canHave(n)) return BadNumberOfLines;
    // Without a '=' the whole text counts as the initial state, even in assignment form.
    std::string_view digits = isAssignment_ ? assigned(initstate) : initstate;
    if (isAssignment_ && beginsAsHexadecimal(digits)) digits.remove_prefix(2);
    const std::size_t width = digitsFor(n);
    STATUS status = Done;
    if (digits.size() > width) {
        note("Extra bits specified in the %s - ignoring.", kInitialState);
        status = DoneWithWarning;
        // The last digits belong to the lowest addresses and are kept: "12" for two lines is read
        // as "2".
        digits.remove_prefix(digits.size() - width);
    } else if (digits.size() < width && !isAssignment_) {
        note("INITSTATE string shorter than width of the ROM - padding with zeros.");
        status = DoneWithWarning;
    }
    // Starting from 0 is what pads a short state; the missing digits are the high ones.
    LookupTable table = 0;
    for (const char digit : digits) {
        const std::size_t value = kDigits.find(UT_STR::ToUpper(digit));
        if (value == kDigits.npos) {
            note("Bad character '%c' in %s string.", digit, kInitialState);
            return BadCharacter;
        }
        // At most 16 digits are left, so nothing is shifted out. "28" becomes 2 * 16 + 8 = 40.
        table = table << kBitsPerDigit | value;
    }
    text_.reset();
    text_.append(lhs);
    text_.append(isAssignment_ ? "=" : " = ");
    appendProducts(table, names, n);
    // Points into the text that the next call overwrites. The error returns above leave `result`
    // as it was.
    result = text_.data();
    return status;
}

// A product for each entry that is 1.
void UT_EQUATE::appendProducts(std::uint64_t table, const char* const* names, int n) {
    // Stays empty until the first product is written, which also tells at the end that the table
    // has no 1.
    const char* separator = "";
    for (int address = 0; address < 1 << n; ++address) {
        if (!(table >> address & 1)) continue;
        text_.append(separator);
        separator = isAssignment_ ? "+" : " + ";
        for (int line = 0; line < n; ++line) {
            if (line > 0) text_.append('*');
            if (!(address >> line & 1)) text_.append('~');
            text_.append(names[line]);
        }
    }
    if (!*separator) text_.append('0');
}

UT_EQUATE::STATUS UT_EQUATE::gen_hex(const char* equation, const char* const* names, int n, const char* lhs,
                                     char*& result) {
    message_.reset();
    result = nullptr;
    if (!canHave(n)) return BadNumberOfLines;
    LookupTable table;
    if (!evaluate(equation, names, n, table)) return Invalid;
    // Plain digits outlive the object.
    thread_local char digits[17];
    const std::size_t width = digitsFor(n);
    // Fills in the digits from the right, lowest bits first. Bits above the width are dropped,
    // whatever the evaluation left there.
    for (std::size_t i = width; i > 0; table >>= kBitsPerDigit) digits[--i] = kDigits[table % kDigits.size()];
    digits[width] = 0;
    if (!isAssignment_) {
        result = digits;
    } else {
        text_.reset();
        // The cast gives the three parts one type, which the list in braces needs.
        for (const char* const part : {lhs, "=0x", static_cast<const char*>(digits)}) text_.append(part);
        result = text_.data();
    }
    return Done;
}

bool UT_EQUATE::evaluate(const char* equation, const char* const* names, int n, std::uint64_t& table) {
    const auto compare = isAssignment_ ? UT_STR::Compare : UT_STR::ICompare;
    try {
        table = evaluateEquation(equation, [&](const char* name) {
            const auto* const end = names + n;
            // The index found says which address line a name stands for; -1 marks it as unknown.
            // Of two equal names the first counts.
            const auto* const found =
                std::find_if(names, end, [&](const char* line) { return compare(line, name) == 0; });
            return found == end ? -1 : static_cast<int>(found - names);
        });
        return true;
    } catch (const EquationError& error) {
        // Faults in the equation arrive as exceptions and end here, so callers see just false and
        // the message.
        note(error.format, error.subject);
        return false;
    }
}

UT_EQUATE::STATUS UT_EQUATE::validate(const char* text, const char* lhs, const char* const* names, int n) {
    message_.reset();
    if (isAssignment_) {
        const char* const equals = UT_STR::FindChar(text, '=');
        if (!equals) {
            note("Missing = .");
            return Invalid;
        }
        // Compares only as many characters as stand before the '=', so a beginning of `lhs` is
        // enough.
        if (UT_STR::INCompare(text, lhs, equals - text) != 0) {
            note("Invalid left hand side, \"%s\".", lhs);
            return Invalid;
        }
        // Only the digits are checked, not their number: `n` plays no part for an initial state.
        if (beginsAsHexadecimal(equals + 1)) return validateDigits(equals + 1);
    }
    LookupTable table;
    return evaluate(text, names, n, table) ? Done : Invalid;
}

// Expects text that begins with "0x", which it skips unseen.
UT_EQUATE::STATUS UT_EQUATE::validateDigits(const char* initstate) {
    const char* digit = initstate + 2;
    if (!*digit) {
        note("Invalid hexdecimal string \"%s\".", initstate);
        return Invalid;
    }
    while (UT_STR::IsXDigit(*digit)) ++digit;
    if (!*digit) return Done;
    note("Invalid hexdecimal digit <%c> in string \"%s\".", *digit, initstate);
    return Invalid;
}
