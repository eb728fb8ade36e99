#include "tests/board/Journal.h"

#include <cstdarg>
#include <cstdio>

namespace board {

std::string text(const char* format, ...) {
    char line[256];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    return line;
}

}  // namespace board
