#pragma once

#include <cstdint>
#include <functional>
#include <string>

// The contents of a lookup table of up to 6 address lines: bit `a` is the entry at address `a`.
using LookupTable = std::uint64_t;

// Why a text is no equation: the format of a message, and what it is about.
struct EquationError {
    const char* format;
    std::string subject;
};

// The table that an equation describes; UT_EQUATE.h tells how it is written. `lineOf` gives the number of the
// address line of a name, from 0, and -1 for an unknown one. Throws EquationError.
LookupTable evaluateEquation(const char* equation, const std::function<int(const char* name)>& lineOf);
