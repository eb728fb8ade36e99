#include "foundation/portability/detail/ComponentLibrary.h"

#include <cstdint>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <set>
#include <vector>

#include "foundation/portability/PortDynamicLib.h"
#include "platform/DynamicLibrary.h"

namespace CitP {
namespace {

using Entry = std::uint64_t();

// Held while a library registers its factories, so that nobody takes it for ready before. Never while
// one is loaded: the system runs the start-up code of libraries under a lock of its own.
std::recursive_mutex& registration() {
    static auto& mutex = *new std::recursive_mutex;
    return mutex;
}
std::set<Entry*>& registered() {
    static auto& entries = *new std::set<Entry*>;
    return entries;
}

std::string fileNameOf(const std::string& name) {
    const char* type = PortDynamicLib::GetFileType();
    return name.ends_with(type) ? name : name + type;
}

// The folders that are searched for a library given by its name.
std::vector<std::string> libraryFolders() {
    const std::string own = platform::libraryPathOf(reinterpret_cast<const void*>(&loadComponentLibrary));
    return {std::filesystem::path(own).parent_path()};
}

std::string existingFile(const std::string& file) {
    std::error_code ignored;
    if (file.find('/') != std::string::npos)
        return std::filesystem::exists(file, ignored) ? file : std::string();
    for (const std::string& folder : libraryFolders()) {
        std::string path = folder + "/" + file;
        if (std::filesystem::exists(path, ignored)) return path;
    }
    return {};
}

}  // namespace

LibraryLoad loadComponentLibrary(const std::string& name) {
    const std::string file = fileNameOf(name);
    LibraryLoad result;
    result.path = existingFile(file);
    if (result.path.empty() && file.find('/') != std::string::npos) {
        result.failure = "there is no such file";
        return result;
    }
    auto library = platform::DynamicLibrary::load(result.path.empty() ? file : result.path, &result.failure);
    if (!library.isLoaded()) {
        const bool absent =
            result.failure.starts_with(file + ":") && result.failure.ends_with(std::strerror(ENOENT));
        if (result.path.empty() && !absent) result.path = file;
        return result;
    }
    Entry* const entry = library.function<Entry>("InstFactoryEntry");
    if (!entry) {
        if (result.path.empty()) result.path = file;
        result.failure = "it is no component library: it has no InstFactoryEntry";
        return result;
    }
    result.path = platform::libraryPathOf(reinterpret_cast<const void*>(entry));
    library.keepLoaded();
    const std::lock_guard guard(registration());
    if (registered().insert(entry).second) entry();
    result.loaded = true;
    return result;
}

void forgetComponentLibraries() {
    const std::lock_guard guard(registration());
    registered().clear();
}

}  // namespace CitP
