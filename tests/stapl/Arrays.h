#pragma once

#include <string_view>
#include <vector>

namespace stapl {

// The bits, from index 0 on, of an array that is written as "$" and hexadecimal digits or as "@" and its
// compressed form, without white space. Throws std::runtime_error when it is neither.
std::vector<bool> bitsOf(std::string_view literal);

}  // namespace stapl
