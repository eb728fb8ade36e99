#include "platform/process/SharedObject.h"

#include <sys/mman.h>
#include <sys/stat.h>

#include <cerrno>

#include "platform/files/Uninterrupted.h"

namespace platform {

Descriptor openSharedObject(const std::string& name, std::size_t size) {
    const std::string owned = '/' + name + '.' + std::to_string(::geteuid());
    Descriptor file(
        uninterrupted([&] { return ::shm_open(owned.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600); }));
    struct stat facts;
    if (!file || ::fstat(file.number(), &facts) != 0) return Descriptor();
    // Somebody else could have made an object of this name to look on.
    int error = facts.st_uid == ::geteuid() && (facts.st_mode & 077) == 0 ? EINTR : EACCES;
    // Who touches memory that the system has no room for is ended by it.
    while (error == EINTR) error = ::posix_fallocate(file.number(), 0, static_cast<off_t>(size));
    errno = error;
    return error == 0 ? std::move(file) : Descriptor();
}

}  // namespace platform
