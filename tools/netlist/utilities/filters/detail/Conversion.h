#pragma once

#include <optional>
#include <string>

#include "tools/netlist/database/objects/RN_PROPERTY.h"

namespace netlist {

// The value of a property, which may be null, as one of another type. Numbers are multiplied by a scale that
// isn't 0. What can't be converted becomes 0, or an unset timing.
//
// Nothing for an empty text, and for an object, pin reference or parameter from anything else. Making a
// number, text or timing of one of those, or of no value, ends the process.
std::optional<RN_PROPERTY::Value> convert(const RN_PROPERTY* property, RN_PROP_TYPE type, double scale);

// A decimal number with blanks around it.
std::optional<double> floatOf(std::string text);

// For a rule that meets a value that it can't take.
[[noreturn]] void failSanity();

}  // namespace netlist
