#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "utilities/text/UT_STRING.h"

// Lookup tables with 2 to 6 address lines, given as their contents (the initial state, in hexadecimal digits)
// or as an equation of the lines' names:
//
//     const char* const lines[] = {"A0", "A1"};
//     UT_EQUATE tables;
//     char* text;
//     tables.gen_equatestr("6", lines, 2, "O", text);  // "O = A0*~A1 + ~A0*A1"
//     tables.gen_hex("A0 @ A1", lines, 2, text);       // "6"
//
// Equations know ~ (not), * (and), @ (exclusive or), + (or), parentheses, 0 and 1. The + comes last; a row
// of * and @ is grouped from the right. What stands before a '=' doesn't count.
//
// A result is valid until the next call, and so is the message.
class DORVEL_API UT_EQUATE {
public:
    enum STATUS {
        Done = 1,
        DoneWithWarning = 2,
        BadCharacter = 3,  // in the initial state
        BadNumberOfLines = 4,
        Invalid = 5,
    };

    // With `assignments`, initial states read and are written as "O=0x6", equations have no blanks, and the
    // case of names counts.
    explicit UT_EQUATE(unsigned char assignments = 0) : isAssignment_(assignments) {}

    // `names` are those of the `n` address lines, the lowest one first; `lhs` is what goes before the '='.
    STATUS gen_equatestr(const char* initstate, const char* const* names, int n, const char* lhs,
                         char*& result);
    STATUS gen_hex(const char* equation, const char* const* names, int n, const char* lhs, char*& result);
    STATUS gen_hex(const char* equation, const char* const* names, int n, char*& result) {
        return gen_hex(equation, names, n, "", result);
    }
    // Done when the text is an equation. An assignment may also be an initial state, and must be one to
    // `lhs`, of which it may give only the beginning, in any case.
    STATUS validate(const char* text, const char* lhs, const char* const* names, int n);
    STATUS validate(const char* text, const char* const* names, int n) {
        return validate(text, "", names, n);
    }

    // What the last call has to say, in the user's language; null when that is nothing.
    wchar_t* geterrmsg() const { return message_.get(); }

private:
    template <class... Values>
    void note(const char* format, const Values&... values);
    bool canHave(int lines);
    void appendProducts(std::uint64_t table, const char* const* names, int n);
    bool evaluate(const char* equation, const char* const* names, int n, std::uint64_t& table);
    STATUS validateDigits(const char* initstate);

    const bool isAssignment_;
    UT_STRING text_{100};
    std::unique_ptr<wchar_t[]> message_;
};
