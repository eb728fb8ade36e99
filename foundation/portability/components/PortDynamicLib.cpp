/*
 * Loads one library that the process needs and runs its entries. load, initialize and unload call
 * entries through run, which skips one that is null or not exported and tells whether it called
 * one.
 */
#include "foundation/portability/components/PortDynamicLib.h"

#include <cstring>
#include <filesystem>

#include "foundation/portability/messages/Port_MsgManData.h"

PortDynamicLib::PortDynamicLib(const char* path, const char* initEntry, const char* exitEntry)
    : exitEntry_(exitEntry ? exitEntry : "") {
    if (path) load(path, initEntry);
}

PortDynamicLib::~PortDynamicLib() { unload(exitEntry_.c_str()); }

void PortDynamicLib::load(const char* path, const char* initEntry) {
    if (isLoaded()) return;
    // With an error code, exists doesn't throw; a path that can't be examined counts as missing
    // and ends with 92.
    std::error_code ignored;
    if (!std::filesystem::exists(path, ignored)) {
        PORT_MESSAGE("Portability").issueFatal(92, "dll library <%s> does not exist.\n", path);
    }
    // Without a '/' the system would search its own folders instead of taking this very file.
    const std::string file = std::strchr(path, '/') ? path : std::string("./") + path;
    std::string reason;
    library_ = platform::DynamicLibrary::load(file, &reason);
    if (!isLoaded()) {
        PORT_MESSAGE("Portability")
            .issueFatal(91, "dll open of library <%s> failed due to %s%s.\n", path, reason, "");
    }
    initialize(initEntry);
}

void PortDynamicLib::initialize(const char* entry) {
    // An entry that isn't found leaves the flag unset, so a later call may still run another.
    if (!initialized_) initialized_ = run(entry);
}

void PortDynamicLib::unload(const char* exitEntry) {
    // The entry's code lies in the library, so it has to run before the library is let go.
    run(exitEntry);
    library_ = platform::DynamicLibrary();
    initialized_ = false;
}

bool PortDynamicLib::run(const char* entry) const {
    void (*function)() = entry && isLoaded() ? library_.function<void()>(entry) : nullptr;
    if (function) function();
    return function != nullptr;
}

char* PortDynamicLib::GetOSEntryPointName(const char* name, char* buffer) {
    return std::strcpy(buffer, name);
}
