#pragma once

#include "platform/Export.h"

namespace PelRT {

// Which engine this is, e.g. "12.1", "12.1 local" and "12.1 local - Compiled Jan  2 2026 03:04:05".
// The texts stay valid for the life of the process.
DORVEL_API const char* getVersionNumber();
DORVEL_API const char* getVersion();
DORVEL_API const char* getBuildNumber();
DORVEL_API const char* getVersionWithBuildNumber();

}  // namespace PelRT
