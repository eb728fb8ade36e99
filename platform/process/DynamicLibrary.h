#pragma once

#include <string>

namespace platform {

// A shared library that is loaded at run time. The system unloads it when the last object that has loaded it
// in this process is gone, never before. Its names stay its own and don't serve other libraries.
class DynamicLibrary {
public:
    DynamicLibrary() = default;
    DynamicLibrary(DynamicLibrary&& other) noexcept;
    DynamicLibrary& operator=(DynamicLibrary&& other) noexcept;
    ~DynamicLibrary();

    // Loads the library of this path; a name without a '/' goes to the system's own search. On failure the
    // answer isn't loaded, and `reason`, if not null, says why in the loader's words.
    static DynamicLibrary load(const std::string& path, std::string* reason = nullptr);

    bool isLoaded() const { return handle_ != nullptr; }

    // The exported function or object, null when this very library doesn't export the name.
    void* find(const char* name) const;

    template <class Function>
    Function* function(const char* name) const {
        return reinterpret_cast<Function*>(find(name));
    }

    // Leaves the library in memory for the rest of the process.
    void keepLoaded() { handle_ = nullptr; }

private:
    void* handle_ = nullptr;
};

// Absolute path of the library or program that holds `address`; empty when none does.
std::string libraryPathOf(const void* address);

}  // namespace platform
