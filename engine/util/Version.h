#pragma once

#include "platform/Export.h"

namespace PelRT {

// Which engine this is, such as "12.1", "12.1 local", the time at which it was compiled, and the last two in
// one text. The texts stay valid for the life of the process.
DORVEL_API const char* getVersionNumber();
DORVEL_API const char* getVersion();
DORVEL_API const char* getBuildNumber();
DORVEL_API const char* getVersionWithBuildNumber();

}  // namespace PelRT
