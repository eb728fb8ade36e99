#pragma once

#include <string>

#include "platform/Export.h"
#include "platform/process/DynamicLibrary.h"

// A library that the system can't do without, loaded by its file name. One that is missing or can't be
// loaded ends the process with a message: exit code 92 or 91. Unloaded with the object.
// Entries are named as the library exports them, take no arguments and may be absent.
class DORVEL_API PortDynamicLib {
public:
    PortDynamicLib() = default;
    // Loads the library and runs `initEntry`; `exitEntry` runs before it is unloaded.
    // Without a path the same as PortDynamicLib().
    explicit PortDynamicLib(const char* path, const char* initEntry = nullptr,
                            const char* exitEntry = nullptr);
    PortDynamicLib(const PortDynamicLib&) = delete;
    PortDynamicLib& operator=(const PortDynamicLib&) = delete;
    virtual ~PortDynamicLib();

    // Loads a library into an object that has none yet.
    void load(const char* path, const char* initEntry = nullptr);
    bool isLoaded() const { return library_.isLoaded(); }
    // Runs an entry, unless one was run for this library before.
    void initialize(const char* entry);
    // The exported function, null when the library has none of that name.
    void* getEntryPoint(const char* name) const { return library_.find(name); }
    // Runs `exitEntry` in place of the constructor's, then unloads the library.
    void unload(const char* exitEntry = nullptr);

    // The system's own spelling of an exported name, here the name itself, copied into `buffer`.
    static char* GetOSEntryPointName(const char* name, char* buffer);
    // The ending of library files.
    static const char* GetFileType() { return ".so"; }

private:
    bool run(const char* entry) const;

    platform::DynamicLibrary library_;
    std::string exitEntry_;
    bool initialized_ = false;
};
