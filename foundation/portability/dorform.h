#pragma once

#include "platform/Export.h"

// A formatted text, with the portable conversions, for use at once. It belongs to the calling thread
// and stands until that thread has formatted 32 more.
DORVEL_API char* dorform(const char* format, ...);
