#include "platform/files/StandardNumbers.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

namespace platform {

StandardNumbers::StandardNumbers() {
    for (int& number : taken_) {
        const int next = ::open("/dev/null", O_RDWR | O_CLOEXEC);
        if (next <= STDERR_FILENO) {
            number = next;
            continue;
        }
        ::close(next);
        break;
    }
}

StandardNumbers::~StandardNumbers() {
    const int error = errno;
    for (const int number : taken_) {
        if (number >= 0) ::close(number);
    }
    errno = error;
}

}  // namespace platform
