#pragma once

#include <ostream>

// Where developers trace to: the file that PM_DEBUG_FILE names, which is new each time the library is loaded,
// or standard output. With `prefix` the line begins with a '#'.
std::ostream& getDebugStream(bool prefix);
