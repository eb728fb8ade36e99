#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "tools/memmerge/engine/devices/Sites.h"
#include "tools/memmerge/engine/text/TokenStream.h"

// What memory maps and the language of "-mf" have in common. Each reader begins at the present token and
// leaves the one behind what it has read.
namespace memmerge {

// More than any device has, and what a mapping may hold.
inline constexpr std::uint64_t kMostLanes = 1'000'000;

struct BracketRange {
    std::uint32_t first, second;  // the low 32 bits; equal when only one was written
};
// "[" expression "]" or "[" expression ":" expression "]".
BracketRange readBracketRange(TokenStream& in);

struct InstancePath {
    std::string text;         // without what makes it absolute
    bool isAbsolute = false;  // it began with "/" or "*/"; the latter needs the mode kRootMark
};
enum class PathUse {
    Lane,
    Prefix,  // may end with a separator
    Info,    // may also be empty, or begin with a keyword
};
// Up to the first blank.
InstancePath readInstancePath(TokenStream& in, PathUse use);

struct ParsedLocation {
    std::optional<Location> location;
    Message error = Message::Free;  // without a location: the message, and what it expected
    const char* expected = "";
};
// "X3Y7" or "R7C3", in either case. A number may be a chain of + - * /, taken from left to right.
ParsedLocation readLocation(std::string_view text);

}  // namespace memmerge
