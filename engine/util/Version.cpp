#include "engine/util/Version.h"

// DORVEL_VERSION and DORVEL_BUILD_ID are settings of the build.
#define VERSION DORVEL_VERSION " " DORVEL_BUILD_ID
#define BUILD_TIME __DATE__ " " __TIME__

namespace PelRT {

const char* getVersionNumber() {
    return DORVEL_VERSION;
}
const char* getVersion() {
    return VERSION;
}
const char* getBuildNumber() {
    return BUILD_TIME;
}
const char* getVersionWithBuildNumber() {
    return VERSION " - Compiled " BUILD_TIME;
}

}  // namespace PelRT
