#include "platform/files/Descriptor.h"

#include <cerrno>

namespace platform {

Descriptor::~Descriptor() {
    if (number_ < 0) return;
    const int before = errno;
    if (::close(number_) == 0) errno = before;
}

std::int64_t readSome(int descriptor, void* data, std::size_t size) {
    ssize_t count;
    do {
        count = ::read(descriptor, data, size);
    } while (count < 0 && errno == EINTR);
    return count;
}

std::size_t writeAll(int descriptor, const void* data, std::size_t size) {
    std::size_t written = 0;
    while (written < size) {
        const ssize_t count = ::write(descriptor, static_cast<const char*>(data) + written, size - written);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) break;
        written += static_cast<std::size_t>(count);
    }
    return written;
}

}  // namespace platform
