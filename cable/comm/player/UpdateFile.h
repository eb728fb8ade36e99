#pragma once

#include <initializer_list>
#include <string>

// The DSVF files with which a cable programs its own logic.
namespace DorCommNS {

class Communications;

// Starts the ProgressInterfaceClass with as many steps as playing this file takes, and `stepsOfWaits` more
// for its waits. `opening` is what the user sees first: each text is shown, and null counts as a step.
void beginUpdateProgress(const std::string& path, std::initializer_list<const char*> opening,
                         int stepsOfWaits);

// Plays the file on a cable whose clocks go to its own chain already, not to the target.
bool playUpdateFile(Communications& cable, const std::string& path, bool printsComments);

}  // namespace DorCommNS
