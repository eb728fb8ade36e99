#include "platform/files/FileLock.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

namespace platform {

FileLock::FileLock(const std::string& path, Wait wait)
    : file_(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (!file_) return;
    // Locks of the open file, not of the process: those are lost as soon as another part of the
    // process closes the same file.
    struct flock whole {};
    whole.l_type = F_WRLCK;
    whole.l_whence = SEEK_SET;
    const int command = wait == Wait::No ? F_OFD_SETLK : F_OFD_SETLKW;
    int answer;
    do {
        answer = fcntl(file_.number(), command, &whole);
    } while (answer != 0 && errno == EINTR);
    if (answer != 0) file_ = Descriptor();
}

}  // namespace platform
