#pragma once

#include <initializer_list>
#include <string>

// The DSVF files with which a cable programs its own logic.
namespace DorCommNS {

// Starts the ProgressInterfaceClass for this file, with room for the steps of its waits. `opening` is what
// the user sees first: texts, and null for a step.
void beginUpdateProgress(const std::string& path, std::initializer_list<const char*> opening,
                         int stepsOfWaits);

// On the facade that is opening the cable, whose clocks must go to the cable's own chain by now.
bool playUpdateFile(const std::string& path, bool printsComments = false);

}  // namespace DorCommNS
