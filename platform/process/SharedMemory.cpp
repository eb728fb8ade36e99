#include "platform/process/SharedMemory.h"

#include <sys/mman.h>
#include <unistd.h>

#include "platform/process/SharedObject.h"

namespace platform {

SharedMemory::SharedMemory(const std::string& name, std::size_t size)
    : file_(openSharedObject(name, size)), size_(size) {
    if (!file_) return;
    void* const data = ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file_.number(), 0);
    if (data != MAP_FAILED) data_ = data;
}

SharedMemory::~SharedMemory() {
    if (data_) ::munmap(data_, size_);
}

FileLock SharedMemory::lock() const {
    return FileLock("/proc/self/fd/" + std::to_string(file_.number()), FileLock::Wait::Briefly);
}

}  // namespace platform
