#pragma once

#include <span>

#include "platform/Export.h"

// Plays a DSVF file (cable/support/vectors/DsvfRecord.h) on the open cable of the DorComm that getCommProxy()
// returns. The arguments are those of a command line, whose first word is skipped:
//     playdsvf [-v level] [-silent] design.dsvf
// A level above 0 prints the file's comments. After -silent the process gets no more messages from it. Every
// 32 bytes and 5000 clocks are a step of the ProgressInterfaceClass.
//
// Returns 1 when the file has been played to its DCOMPLETE, or when none is named; 0 when the file is damaged
// or cut, when the devices answer something else than it expects and when the cable fails.
DORVEL_API int playDsvfInterface(int argc, const char* const* argv);

namespace DorCommNS {

class Communications;

// Does the same on a cable of the caller's choice, and answers true where that returns 1. Null fails.
bool playDsvf(Communications* cable, std::span<const char* const> words);

}  // namespace DorCommNS
