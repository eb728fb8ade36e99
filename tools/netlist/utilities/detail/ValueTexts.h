#pragma once

#include <optional>
#include <string>

#include "tools/netlist/database/objects/RN_PROPERTY.h"

namespace netlist {

// The number that is the whole text, but for blanks before it: decimal and finite.
std::optional<double> decimalNumber(const std::string& text);

// What a text says as the value of a property.
struct ParsedValue {
    std::optional<RN_PROPERTY::Value> value;
    char* message = nullptr;  // dorform's: why there is no value, or what was ignored
};

// The property's name is for the messages.
ParsedValue parseTiming(const char* name, const char* text);
ParsedValue parseTimingWithText(const char* name, const char* text);

}  // namespace netlist
