#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "foundation/portstd/FormatSpec.h"
#include "platform/Export.h"

// Printing with the conversions of FormatSpec.h. Numbers look the same whatever the locale; 8-bit texts are
// UTF-8. The arguments know their types: a conversion that the system doesn't know, that finds no argument
// or one of another type, stays in the text as it was written. Nothing is padded with more than a million
// blanks or zeros.
namespace Port {

// These write at most size - 1 characters and always a terminating 0, or nothing when the size is 0. They
// answer the length of the whole text, also when it didn't fit.
DORVEL_API int vsnprintf(char* buffer, std::size_t size, const char* format, FormatArguments arguments);
DORVEL_API int vswprintf(wchar_t* buffer, std::size_t size, const wchar_t* format, FormatArguments arguments);
// The buffer must have room for the whole text.
DORVEL_API int vsprintf(char* buffer, const char* format, FormatArguments arguments);
// Prints to standard output. The answer is the number of bytes, or negative when writing failed.
DORVEL_API int vprintf(const char* format, FormatArguments arguments);
DORVEL_API std::string vformatted(const char* format, FormatArguments arguments);
DORVEL_API std::wstring vformatted(const wchar_t* format, FormatArguments arguments);

template <class... Values>
int snprintf(char* buffer, std::size_t size, const char* format, Values... values) {
    return vsnprintf(buffer, size, format, {FormatArgument(values)...});
}
template <class... Values>
int swprintf(wchar_t* buffer, std::size_t size, const wchar_t* format, Values... values) {
    return vswprintf(buffer, size, format, {FormatArgument(values)...});
}
template <class... Values>
int sprintf(char* buffer, const char* format, Values... values) {
    return vsprintf(buffer, format, {FormatArgument(values)...});
}
template <class... Values>
int printf(const char* format, Values... values) {
    return vprintf(format, {FormatArgument(values)...});
}
template <class... Values>
std::string formatted(const char* format, Values... values) {
    return vformatted(format, {FormatArgument(values)...});
}

// One argument as its conversion alone prints it.
struct PrintedArgument {
    std::string spec;      // the conversion as written, a '*' replaced by its value
    std::string text;      // a wide text is whole, whatever the width; "UNKNOWN" for an unknown conversion
    FormatArgument value;  // Missing for an unknown conversion
};

// The arguments of a call one by one, in the order of the format; "%%" and "%n" have none.
DORVEL_API std::vector<PrintedArgument> printArguments(const char* format, FormatArguments arguments);

}  // namespace Port
