#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "foundation/portability/streams/Port_Stream.h"
#include "tools/netlist/database/RN_ENVIRONMENT.h"

// What the dumps of all classes share.
namespace netlist {

constexpr char kUnnamed[] = "***UNNAMED***";

// The blanks before a line of this level.
struct Indent {
    std::uint8_t level;
};
Port::Stream& operator<<(Port::Stream& out, Indent indent);

// A line of stars, and the blanks before the next.
struct Heading {
    std::uint8_t level;
};
Port::Stream& operator<<(Port::Stream& out, Heading heading);

struct Quoted {
    const char* text;  // null is the empty one
};
Port::Stream& operator<<(Port::Stream& out, Quoted quoted);

// A name in quotes or, for none, the address; then the tag behind a letter. Diffable dumps have neither
// addresses nor tags.
std::string identification(const char* name, const void* address, char letter, int tag);

// Orders texts by their bytes, with the missing one first.
inline std::optional<std::string_view> sortKey(const char* text) {
    if (!text) return std::nullopt;
    return text;
}

// The objects as a dump shows them: by their keys if dumps are sorted, and else as they stand.
template <class Object, class KeyOf>
std::vector<Object*> inDumpOrder(std::vector<Object*> objects, KeyOf keyOf) {
    if (!rn_env->get_dump_sort()) return objects;
    std::vector<std::pair<std::invoke_result_t<KeyOf, Object*>, std::size_t>> keys;
    for (Object* const object : objects) keys.emplace_back(keyOf(object), keys.size());
    std::sort(keys.begin(), keys.end());
    std::vector<Object*> sorted;
    for (const auto& [key, index] : keys) sorted.push_back(objects[index]);
    return sorted;
}

template <class Object>
std::vector<Object*> inDumpOrder(std::vector<Object*> objects) {
    return inDumpOrder(std::move(objects), [](Object* object) { return sortKey(object->get_name()); });
}

}  // namespace netlist
