#pragma once

#include <cstdarg>

#include "platform/Export.h"

// Scanning with the conversions of FormatSpec.h: each stores into the type that it names there, so
// "%ld" into 32 bits and "%lU" into 64. Decimal points are points whatever the locale.
namespace Port {

// The result is the number of values stored ("%n" not counted), or -1 when the text ended before the
// first of them. A text without a width may need as much room as the scanned text has left.
DORVEL_API int sscanf(const char* text, const char* format, ...);
DORVEL_API int vsscanf(const char* text, const char* format, va_list arguments);
DORVEL_API int swscanf(const wchar_t* text, const wchar_t* format, ...);
DORVEL_API int vswscanf(const wchar_t* text, const wchar_t* format, va_list arguments);

}  // namespace Port
