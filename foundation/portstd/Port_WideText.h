#pragma once

#include <string>
#include <string_view>

#include "platform/Export.h"

// 8-bit texts are UTF-8, whatever the locale. Both ways never fail: a byte that is no UTF-8 becomes the
// character of the same value, a wide character that is none becomes '?'.
namespace Port {

DORVEL_API std::wstring toWide(std::string_view text);
DORVEL_API std::string toUtf8(std::wstring_view text);

// These do the same for texts that end with a 0. The caller frees the result with delete[]; it is null for
// null.
DORVEL_API wchar_t* mbstowcs(const char* text);
DORVEL_API char* wcstombs(const wchar_t* text);
// The text needn't be UTF-8 here: every byte becomes the character of the same value.
DORVEL_API wchar_t* strtowcs(const char* text);

DORVEL_API wchar_t* wcsdup(const wchar_t* text);

// Splits the text into lines of at most `width` characters, broken at blanks where there are any; a width of
// 0 breaks nothing. Each line keeps its line feed, and a broken one gets it, so that the lines written one
// after the other are the wrapped text. The caller frees the lines with wcsdel.
DORVEL_API wchar_t** wcswrap(const wchar_t* text, int width, int* count);
DORVEL_API void wcsdel(wchar_t** lines, int count);

}  // namespace Port
