#include "platform/files/FileLock.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

namespace platform {

FileLock::FileLock(const std::string& path, Wait wait)
    : descriptor_(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (descriptor_ < 0) return;
    // Locks of the open file, not of the process: those are lost as soon as another part of the
    // process closes the same file.
    struct flock whole {};
    whole.l_type = F_WRLCK;
    whole.l_whence = SEEK_SET;
    const int command = wait == Wait::No ? F_OFD_SETLK : F_OFD_SETLKW;
    int answer;
    do {
        answer = fcntl(descriptor_, command, &whole);
    } while (answer != 0 && errno == EINTR);
    if (answer != 0) {
        const int error = errno;
        close(std::exchange(descriptor_, -1));
        errno = error;
    }
}

FileLock::~FileLock() {
    if (descriptor_ >= 0) close(descriptor_);
}

}  // namespace platform
