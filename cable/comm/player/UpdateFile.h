#pragma once

#include <initializer_list>
#include <string>

// The DSVF files with which a cable programs its own logic.
namespace DorCommNS {

class Communications;

// Starts the ProgressInterfaceClass for this file, with room for the steps of its waits. `opening` is what
// the user sees first: texts, and null for a step.
void beginUpdateProgress(const std::string& path, std::initializer_list<const char*> opening,
                         int stepsOfWaits);

// The cable's clocks must go to its own chain by now.
bool playUpdateFile(Communications& cable, const std::string& path, bool printsComments);

}  // namespace DorCommNS
