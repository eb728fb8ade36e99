#pragma once

#include <string>
#include <string_view>

// A text as it stands in the content of an XML element or between double quotes in an attribute. What XML
// can't hold, such as most control characters, becomes U+FFFD.
std::wstring xmlEscaped(std::wstring_view text);
std::wstring xmlAttribute(std::wstring_view text);
