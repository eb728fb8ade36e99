#pragma once

#include <string>

#include "platform/Export.h"
#include "platform/process/DynamicLibrary.h"

// A library that the system can't do without, loaded by its file name and unloaded with the object. When it
// is missing or can't be loaded, the process ends with a message and exit code 92 or 91.
// An entry is a function that the library exports, called without arguments. Where the library has none of
// that name, or the name is null, nothing is called.
class DORVEL_API PortDynamicLib {
public:
    PortDynamicLib() = default;
    // Loads the library and runs `initEntry`; `exitEntry` runs before the library is unloaded. A null path
    // loads nothing.
    explicit PortDynamicLib(const char* path, const char* initEntry = nullptr,
                            const char* exitEntry = nullptr);
    PortDynamicLib(const PortDynamicLib&) = delete;
    PortDynamicLib& operator=(const PortDynamicLib&) = delete;
    virtual ~PortDynamicLib();

    // Does nothing when the object has a library already.
    void load(const char* path, const char* initEntry = nullptr);
    bool isLoaded() const { return library_.isLoaded(); }
    // Runs an entry, unless one was run for this library before.
    void initialize(const char* entry);
    // The exported function, null when the library has none of that name.
    void* getEntryPoint(const char* name) const { return library_.find(name); }
    // Runs `exitEntry` in place of the constructor's, then unloads the library.
    void unload(const char* exitEntry = nullptr);

    // Copies the system's own spelling of an exported name, which here is the name itself, into `buffer` and
    // answers that.
    static char* GetOSEntryPointName(const char* name, char* buffer);
    // The ending of library files.
    static const char* GetFileType() { return ".so"; }

private:
    bool run(const char* entry) const;

    platform::DynamicLibrary library_;
    std::string exitEntry_;
    bool initialized_ = false;
};
