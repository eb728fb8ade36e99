#pragma once

#include <cstddef>

#include "platform/Export.h"

// Functions on texts that end with a 0. Letters are those of ASCII, whatever the locale.
namespace Port {

// Answers a copy that the caller frees with delete[], and null for null.
DORVEL_API char* strdup(const char* text);

// Compares without regard to case. The answer is 0 when the texts are equal, else the difference of the first
// characters that differ, in upper case.
DORVEL_API int stricmp(const char* a, const char* b);
// These two change the text itself and answer it.
DORVEL_API char* strlwr(char* text);
DORVEL_API char* strupr(char* text);
DORVEL_API const char* strstr(const char* text, const char* part);
DORVEL_API void strrepl(char* text, char from, char to);
// Writes the number in decimal digits and a terminating 0, which take up to 11 characters.
DORVEL_API void uitoa(char* buffer, unsigned int value);

// Moves the first token of `text` into `token`, which must have room for all of `text`. Control
// characters, blanks and 127 before it are skipped; it ends at a character of `separators`, which is
// removed too. The result is that separator, 1 when the text ended first, 0 when there was no token.
DORVEL_API int strtok(char* text, char* token, const char* separators);

// Whether the whole text fits the pattern: '*' is any run of characters, '?' any one.
DORVEL_API bool strmatch(const char* text, const char* pattern);
// Letters fit in either case. A pattern with more than ten '*' fits nothing.
DORVEL_API bool strimatch(const char* text, const char* pattern);
// A backslash takes the meaning from a following '*', '?' or '\'. A pattern with a backslash before anything
// else fits nothing.
DORVEL_API bool strsimplematch(const char* text, const char* pattern);

// CRC-32 as in zip files.
DORVEL_API unsigned int strcrc32(const char* data, std::size_t count);

// strenc hides a text from a casual look into a file, and strdec shows it again; both change the text itself
// and answer it. A hidden text begins with a byte above 127; strdec leaves every other one alone, strenc
// leaves hidden and empty ones.
DORVEL_API char* strenc(char* text);
DORVEL_API char* strdec(char* text);

// "NAME=value" sets an environment variable, "NAME=" removes it. The answer is 0, or -1 when there is no
// name. No other thread may read the environment meanwhile.
DORVEL_API int putenv(const char* assignment);

}  // namespace Port
