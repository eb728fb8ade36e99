/*
 * Formats printf-style arguments into a string, measuring the length in a first pass.
 */
#include "tests/board/Journal.h"

#include <cstdarg>
#include <cstdio>

namespace board {

std::string text(const char* format, ...) {
    va_list arguments, again;
    va_start(arguments, format);
    // The measuring pass uses up its argument list, so the writing pass needs a copy.
    va_copy(again, arguments);
    std::string line(static_cast<std::size_t>(std::vsnprintf(nullptr, 0, format, arguments)), '\0');
    std::vsnprintf(line.data(), line.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    return line;
}

}  // namespace board
