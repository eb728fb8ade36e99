#include "foundation/portability/detail/ComponentLibrary.h"

#include <cerrno>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <set>

#include "foundation/portability/components/PortDynamicLib.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portstd/Port_Printf.h"
#include "platform/process/DynamicLibrary.h"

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

std::string ifExists(const std::string& path) {
    std::error_code ignored;
    return std::filesystem::exists(path, ignored) ? path : std::string();
}

std::string findInOwnFolder(const std::string& file) {
    const std::string own = platform::libraryPathOf(reinterpret_cast<const void*>(&loadComponentLibrary));
    return ifExists(std::filesystem::path(own).replace_filename(file));
}

std::string findInInstallation(const std::string& file) {
    const char* const installation = Port_Env::GetEnv("DORVEL");
    if (!installation || !*installation) return {};  // no reason yet to end the process
    for (const auto& folder : Port::DorvelPath::GetInstance()) {
        const std::string path =
            ifExists(Port::formatted("%s/lib/%s/%s", folder, Port_Env::GetPlatformPath(), file));
        if (!path.empty()) return path;
    }
    return {};
}

std::string find(const std::string& file, LibrarySearch search) {
    if (file.find('/') != std::string::npos) return ifExists(file);
    const bool ownFirst = search == LibrarySearch::OwnFolderFirst;
    const std::string path = ownFirst ? findInOwnFolder(file) : findInInstallation(file);
    if (!path.empty()) return path;
    return ownFirst ? findInInstallation(file) : findInOwnFolder(file);
}

}  // namespace

LibraryLoad loadComponentLibrary(const std::string& name, LibrarySearch search) {
    const char* const type = PortDynamicLib::GetFileType();
    const std::string file = name.ends_with(type) ? name : name + type;
    const std::string found = find(file, search);
    const std::string path = found.empty() ? file : found;

    LibraryLoad result;
    auto library = platform::DynamicLibrary::load(path, &result.failure);
    const bool absent =
        result.failure.starts_with(path + ":") && result.failure.ends_with(std::strerror(ENOENT));
    if (!absent) result.path = path;
    if (!library.isLoaded()) return result;

    Entry* const entry = library.function<Entry>("InstFactoryEntry");
    if (!entry) {
        result.failure = "it is no component library: it has no InstFactoryEntry";
        return result;
    }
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
