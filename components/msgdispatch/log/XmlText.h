#pragma once

#include <string>
#include <string_view>

// What XML can hold of a text: most control characters become U+FFFD.
std::wstring xmlText(std::wstring_view text);

// The same as it is written, in the content of an element or between double quotes in an attribute.
std::wstring xmlEscaped(std::wstring_view text);
std::wstring xmlAttribute(std::wstring_view text);
