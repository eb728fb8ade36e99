#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/api/PelCore.h"

namespace PelRT {

// One command of a text such as "0 1 2 4 1 C 5".
struct CommandText {
    PEL_CORE_REF core;
    std::uint32_t command;
    bool isRead;
    std::uint32_t bitCount;
    std::string_view data;  // as it stands in the text

    // Takes the first command off the text, with the white space behind it. Nothing when it is incomplete or
    // has something else where a number belongs.
    static std::optional<CommandText> take(std::string_view& text);
};

}  // namespace PelRT
