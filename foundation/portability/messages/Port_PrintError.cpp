/*
 * Writes the text without adding a line end, then flushes.
 */
#include "foundation/portability/messages/Port_PrintError.h"

#include <cstdio>

namespace Port {

void PrintError(const char* text) {
    std::fputs(text, stderr);
    std::fflush(stderr);
}

}  // namespace Port
