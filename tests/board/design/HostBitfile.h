#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "tests/board/configuration/SampleDesign.h"

namespace board {

// The smallest bitfile of the graphical host round a .bit file, with the addresses of DesignRegisters.
std::string hostBitfile(std::span<const std::uint8_t> bitFile, const Signature& signature, bool autoRuns);

// One of a few bytes that has every element which a bitfile can have.
std::string fullHostBitfile();

}  // namespace board
