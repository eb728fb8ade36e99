#pragma once

#include <cstdarg>
#include <cstddef>
#include <span>
#include <string>
#include <vector>

#include "foundation/portstd/FormatSpec.h"
#include "platform/Export.h"

// Printing with the conversions of FormatSpec.h. Numbers look the same whatever the locale, 8-bit
// texts are UTF-8. A conversion that the system doesn't know, or that finds no argument, stays in the
// text as it was written. An argument list that is passed on can be read again afterwards.
namespace Port {

// Into the caller's buffer, which must hold the text; the result is its length.
DORVEL_API int sprintf(char* buffer, const char* format, ...);
DORVEL_API int vsprintf(char* buffer, const char* format, va_list arguments);

// At most size - 1 characters and always a terminating 0 (nothing for size 0). The result is the
// length of the whole text, also when it didn't fit.
DORVEL_API int snprintf(char* buffer, std::size_t size, const char* format, ...);
DORVEL_API int vsnprintf(char* buffer, std::size_t size, const char* format, va_list arguments);
DORVEL_API int swprintf(wchar_t* buffer, std::size_t size, const wchar_t* format, ...);
DORVEL_API int vswprintf(wchar_t* buffer, std::size_t size, const wchar_t* format, va_list arguments);

// To standard output; the result is the number of bytes, negative when writing failed.
DORVEL_API int printf(const char* format, ...);

// As a text of any length.
DORVEL_API std::string formatted(const char* format, ...);
DORVEL_API std::string vformatted(const char* format, va_list arguments);
DORVEL_API std::wstring vformatted(const wchar_t* format, va_list arguments);
DORVEL_API std::string formattedFrom(const char* format, std::span<const FormatArgument> arguments);

// One argument as its conversion alone prints it.
struct PrintedArgument {
    std::string spec;      // the conversion as written, a '*' replaced by its value
    std::string text;      // of a wide text all of it, whatever the width; "UNKNOWN" for an unknown conversion
    FormatArgument value;  // Missing for an unknown conversion
};

// The arguments of a call one by one, in the order of the format; "%%" and "%n" have none.
DORVEL_API std::vector<PrintedArgument> printArguments(const char* format, va_list list);
DORVEL_API std::vector<PrintedArgument> printArguments(const char* format, std::span<const FormatArgument> list);

}  // namespace Port
