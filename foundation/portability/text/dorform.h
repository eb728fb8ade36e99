#pragma once

#include <initializer_list>

#include "foundation/portstd/FormatSpec.h"
#include "platform/Export.h"

// A formatted text, with the portable conversions, for use at once. It belongs to the calling thread
// and stands until that thread has formatted 32 more.
DORVEL_API char* vdorform(const char* format, std::initializer_list<Port::FormatArgument> values);
char* dorform(const char* format, auto... values) { return vdorform(format, {values...}); }
