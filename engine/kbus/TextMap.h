#pragma once

#include <map>
#include <string>

namespace PelRT {

// Registers, parameters or facts about a slave: their values by their names. In order, so that a request is
// worked through in the same way wherever it comes from.
using TextMap = std::map<std::string, std::string>;

// The text under this name; empty when the name isn't there.
inline std::string valueOf(const TextMap& map, const std::string& name) {
    const auto entry = map.find(name);
    return entry == map.end() ? std::string() : entry->second;
}

}  // namespace PelRT
