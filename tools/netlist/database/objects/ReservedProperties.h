#pragma once

#include <array>
#include <string>

#include "foundation/portability/text/UT_STR.h"

namespace netlist {

// A string property whose name and value the database holds scrambled. That keeps them from a casual look
// into a file and protects nothing.
struct ReservedProperty {
    const char* name;
    std::array<const char*, 2> values;  // those that it may have; null for none
};

constexpr ReservedProperty kReservedProperties[] = {
    {"RESERVED_1", {"VALUE_1", "VALUE_2"}},
    {"RESERVED_2", {"VALUE_2"}},
    {"RESERVED_3", {"VALUE_3"}},
};

// The value that stands for "as if it weren't there". It is never scrambled.
constexpr char kReservedOff[] = "OFF";

// The reserved property of this plain name, in any case; null when there is none.
inline const ReservedProperty* findReserved(const char* name) {
    for (const ReservedProperty& reserved : kReservedProperties) {
        if (UT_STR::ICompare(reserved.name, name) == 0) return &reserved;
    }
    return nullptr;
}

inline std::string scrambled(std::string text) {
    UT_STR::Encode(text.data());
    return text;
}

}  // namespace netlist
