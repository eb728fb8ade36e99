#pragma once

#include <string>

#include "foundation/portability/text/Port_Range.h"

// How a family's definition describes the names of its parts.
namespace PartPattern {

// Longer names of parts, which come from outside, fit no pattern.
inline constexpr std::size_t kLongestName = 255;

// The regular expression for a pattern such as "dq3b_e": '_' stands for a number, and the prefix "d" or "dq"
// may be missing. One behind a '#' is a regular expression already.
std::string expressionOf(const std::string& pattern);

// Where the device stands in a part's name. Empty when the name doesn't fit, when it is too long, and without
// a pattern.
Port_Range deviceIn(const std::string& name, const std::string& pattern);

// Where the speed grade stands in what follows the device in a part's name: with a '-' in front of it, best
// at the end ("pk100-4"), then before another '-', then anywhere. `format` is the expression for a grade
// without its '-'; an empty one stands for a number that "i" or "q" may follow.
Port_Range speedIn(const std::string& rest, const std::string& format);

}  // namespace PartPattern
