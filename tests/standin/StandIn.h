#pragma once

#include "platform/Export.h"

// A program that is linked with the stand-in needn't preload it. This is its path, for the programs that it
// starts.
extern "C" DORVEL_API const char* cableStandInPath();
