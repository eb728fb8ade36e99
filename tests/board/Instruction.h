#pragma once

#include <cstdint>
#include <string_view>

#include "tests/board/DeviceType.h"

namespace board {

enum class Instruction : std::uint8_t {
    Bypass,
    Idcode,
    Usercode,
    ConfigurationIn,
    ConfigurationOut,
    Program,
    Start,
    Shutdown,
    Disable,
    Idle,
    Monitor,
    User1,
    User2,
    User3,
    User4,
};

// What the bits of the instruction register mean to a device of this type: BYPASS when nothing else.
Instruction decode(std::uint32_t bits, const DeviceType& type);

std::string_view name(Instruction instruction);

}  // namespace board
