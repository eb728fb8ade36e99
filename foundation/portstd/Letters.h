#pragma once

#include "platform/bytes/Letters.h"

// Letters and digits under the names that the text libraries and their users say.
namespace Port {

using platform::isDigit;
using platform::lower;
using platform::upper;

}  // namespace Port
