#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace memmerge {

struct Source;

// Where something stands in a text that is being read. It keeps that text alive.
struct Place {
    std::shared_ptr<const Source> source;  // null: nowhere
    std::size_t offset = 0;
    std::size_t lineStart = 0;
    std::uint32_t line = 1;

    // From this offset of the text up to the end of its line.
    std::string restOfLine(std::size_t from) const;
    // For a message: the line with a caret under this place, then the lines that called the macros it is in.
    std::string context() const;
};

// A file, an option text or the body of a macro.
struct Source {
    std::string name;
    std::shared_ptr<const std::string> text;
    Place caller = {};    // of a macro; nowhere for all others
    bool isFile = false;  // whose name and lines tell people something
};

}  // namespace memmerge
