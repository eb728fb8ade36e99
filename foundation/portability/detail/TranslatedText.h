#pragma once

#include <initializer_list>
#include <string>

#include "foundation/portstd/FormatSpec.h"

namespace Port {

// A message's text with its arguments in their places, in the user's language when the application's
// catalogue knows the format.
std::wstring translatedText(const char* application, const char* format,
                            std::initializer_list<FormatArgument> values);

}  // namespace Port
