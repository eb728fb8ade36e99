#include "platform/process/DynamicLibrary.h"

#include <dlfcn.h>
#include <link.h>

#include <climits>
#include <filesystem>
#include <utility>

namespace platform {

DynamicLibrary::DynamicLibrary(DynamicLibrary&& other) noexcept
    : handle_(std::exchange(other.handle_, nullptr)) {}

DynamicLibrary& DynamicLibrary::operator=(DynamicLibrary&& other) noexcept {
    std::swap(handle_, other.handle_);
    return *this;
}

DynamicLibrary::~DynamicLibrary() {
    if (handle_) dlclose(handle_);
}

DynamicLibrary DynamicLibrary::load(const std::string& path, std::string* reason) {
    DynamicLibrary library;
    library.handle_ = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!library.handle_ && reason) *reason = dlerror();
    return library;
}

void* DynamicLibrary::find(const char* name) const {
    if (!handle_) return nullptr;
    void* address = dlsym(handle_, name);
    // dlsym also looks through the libraries that this one is linked with.
    Dl_info info{};
    void* extra = nullptr;
    if (!address || !dladdr1(address, &info, &extra, RTLD_DL_LINKMAP)) return nullptr;
    return extra == handle_ ? address : nullptr;
}

std::string libraryPathOf(const void* address) {
    Dl_info info{};
    void* library = nullptr;
    if (!dladdr1(address, &info, &library, RTLD_DL_LINKMAP)) return {};
    // A relative name counts from the working directory at the time of loading, which the loader has noted.
    std::filesystem::path path = static_cast<link_map*>(library)->l_name;
    char folder[PATH_MAX];
    if (path.empty()) {
        path = "/proc/self/exe";
    } else if (path.is_relative() && dlinfo(library, RTLD_DI_ORIGIN, folder) == 0) {
        path = folder / path.filename();
    }
    std::error_code error;
    return std::filesystem::canonical(path, error);
}

}  // namespace platform
