#include <cstdlib>

#include "platform/Export.h"

// Entries of a library that is loaded for their sake; it holds no components.
extern "C" {
DORVEL_API void switchOn() { setenv("TEST_SWITCH", "on", 1); }
DORVEL_API void switchOff() { setenv("TEST_SWITCH", "off", 1); }
}
