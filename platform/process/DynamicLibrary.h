#pragma once

#include <string>

namespace platform {

// A shared library loaded at run time; unloaded when the last copy of the handle inside the process
// is gone, never before. Its names stay its own and don't serve other libraries.
class DynamicLibrary {
public:
    DynamicLibrary() = default;
    DynamicLibrary(DynamicLibrary&& other) noexcept;
    DynamicLibrary& operator=(DynamicLibrary&& other) noexcept;
    ~DynamicLibrary();

    // Loads by path; a name without a '/' goes to the system's own search. On failure the answer is
    // not loaded and `reason` says why in the loader's words.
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
