#include "platform/process/SharedObject.h"

#include <sys/mman.h>
#include <sys/stat.h>

namespace platform {

Descriptor openSharedObject(const std::string& name) {
    const std::string owned = '/' + name + '.' + std::to_string(::geteuid());
    Descriptor file(aboveStandardStreams(::shm_open(owned.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)));
    // Somebody else could have made an object of this name to look on.
    struct stat facts;
    const bool isOurs =
        ::fstat(file.number(), &facts) == 0 && facts.st_uid == ::geteuid() && (facts.st_mode & 077) == 0;
    return isOurs ? std::move(file) : Descriptor();
}

}  // namespace platform
