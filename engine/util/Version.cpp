#include "engine/util/Version.h"

#include "foundation/portability/Release.h"

// DORVEL_BUILD_ID is a setting of the build.
#define VERSION DORVEL_RELEASE " " DORVEL_BUILD_ID
#define BUILD_TIME __DATE__ " " __TIME__

namespace PelRT {

const char* getVersionNumber() { return DORVEL_RELEASE; }
const char* getVersion() { return VERSION; }
const char* getBuildNumber() { return BUILD_TIME; }
const char* getVersionWithBuildNumber() { return VERSION " - Compiled " BUILD_TIME; }

}  // namespace PelRT
