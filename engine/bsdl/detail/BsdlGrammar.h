#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/bsdl/detail/BsdlStorage.h"

// Where and why a text is no BSDL.
struct BsdlSyntaxError {
    int line = 0;        // counted from 1
    std::string string;  // the quoted string that holds the place; empty for a place outside of strings
    std::string found;
    std::string expected;
    std::optional<unsigned char> illegal;  // what was found, if it is a character without a meaning in BSDL
};

// Fills an empty model with what a text in upper case says: an entity of IEEE 1149.1 with its extensions for
// in-system configuration (IEEE 1532) and embedded TAPs. Throws BsdlSyntaxError.
void parseBsdl(std::string_view text, BsdlStorage& model);
