#include "platform/process/SharedMemory.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {
namespace {

// Somebody else could have made an object of this name to look on.
bool isOurs(const Descriptor& file) {
    struct stat facts;
    return ::fstat(file.number(), &facts) == 0 && facts.st_uid == ::geteuid() && (facts.st_mode & 077) == 0;
}

}  // namespace

SharedMemory::SharedMemory(const std::string& name, std::size_t size) : size_(size) {
    const std::string owned = '/' + name + '.' + std::to_string(::geteuid());
    file_ = Descriptor(aboveStandardStreams(::shm_open(owned.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)));
    if (!file_ || !isOurs(file_) || ::ftruncate(file_.number(), static_cast<off_t>(size)) != 0) return;
    void* const data = ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file_.number(), 0);
    if (data != MAP_FAILED) data_ = data;
}

SharedMemory::~SharedMemory() {
    if (data_) ::munmap(data_, size_);
}

FileLock SharedMemory::lock() const { return FileLock("/proc/self/fd/" + std::to_string(file_.number())); }

}  // namespace platform
