#pragma once

#include <string_view>
#include <utility>

// Fields of a value. A separator of 0 is absent. What StaticAcdRead offers on top of these says more.
namespace AcdFields {

std::string_view select(std::string_view text, char sep1, short index1, char sep2, short index2);
// The number of fields, also empty ones; 0 of an empty text.
short count(std::string_view text, char separator);
std::pair<short, short> maxIndex(std::string_view text, char sep1, char sep2);

}  // namespace AcdFields
