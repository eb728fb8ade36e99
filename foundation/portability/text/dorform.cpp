#include "foundation/portability/text/dorform.h"

#include <array>
#include <string>

#include "foundation/portstd/Port_Printf.h"

char* vdorform(const char* format, std::initializer_list<Port::FormatArgument> values) {
    thread_local std::array<std::string, 32> texts;
    thread_local std::size_t next = 0;
    // An argument may be the very text that is about to make room.
    std::string text = Port::vformatted(format, values);
    std::string& place = texts[next++ % texts.size()];
    place = std::move(text);
    return place.data();
}
