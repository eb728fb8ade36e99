#include "foundation/portability/dorform.h"

#include <array>
#include <cstdarg>
#include <string>

#include "foundation/portstd/Port_Printf.h"

char* dorform(const char* format, ...) {
    thread_local std::array<std::string, 32> texts;
    thread_local std::size_t next = 0;
    std::va_list arguments;
    va_start(arguments, format);
    // An argument may be the very text that is about to make room.
    std::string text = Port::vformatted(format, arguments);
    va_end(arguments);
    std::string& place = texts[next++ % texts.size()];
    place = std::move(text);
    return place.data();
}
