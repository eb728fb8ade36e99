#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "tests/board/DeviceType.h"
#include "tests/board/VirtualCable.h"
#include "tests/board/cables/CableOptions.h"
#include "tests/board/design/DesignRegisters.h"

namespace board {

// What the program is asked for.
struct CommandLine {
    bool wantsHelp = false;
    std::uint16_t port = 2540;
    std::vector<DeviceType> devices;
    unsigned hubChain = 1;
    bool areConfigured = false;
    RegisterOptions registers;
    VirtualCable::Options cable;
    std::vector<CableOptions> downloadCables;
    std::vector<std::string> program;  // to be run with those, and its arguments
    bool tellsSteps = false;
    bool tellsMoves = false;
    std::string recordFile;
    std::string designFile;   // to be written instead of serving
    std::string hostBitfile;  // likewise
    std::uint32_t seed = 0;   // of the design in these
    std::uint32_t designFrames = 4000;
};

// Throws std::runtime_error that says which word is wrong and what would do.
CommandLine parse(const std::vector<std::string>& words);

std::string help();

// "2 devices (4tlx25, 6tlx240t)"
std::string describe(const std::vector<DeviceType>& devices);

}  // namespace board
