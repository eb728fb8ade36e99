#pragma once

#include <cstdint>
#include <string>

namespace Port::detail {

// Takes one character from the front of a UTF-8 text and moves `next` behind it; a byte that begins
// none is taken as the character of the same value. Never looks behind a terminating 0 or `end`.
wchar_t takeCharacter(const char*& next, const char* end);

// Writes the character to `out` (room for 4 bytes) and gives the count; '?' for what is no character.
int putCharacter(wchar_t character, char* out);

}  // namespace Port::detail
