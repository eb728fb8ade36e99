#include "platform/process/ThisProgram.h"

#include <dlfcn.h>

#include <filesystem>

namespace platform {

std::string programPath() {
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/exe", error);
}

void* findInProgram(const char* name) { return dlsym(RTLD_DEFAULT, name); }

}  // namespace platform
