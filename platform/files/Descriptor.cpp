#include "platform/files/Descriptor.h"

#include <cerrno>

#include "platform/files/Uninterrupted.h"

namespace platform {

Descriptor::~Descriptor() {
    const int before = errno;
    if (close()) errno = before;
}

bool Descriptor::close() {
    const int number = std::exchange(number_, -1);
    // A close that a signal interrupts has closed nevertheless.
    return number < 0 || ::close(number) == 0 || errno == EINTR;
}

bool Descriptor::hasLostNothing() const {
    // The system tells it at the close of any descriptor of the file.
    Descriptor other = duplicate();
    return other && other.close();
}

int Descriptor::moveUp(int number) {
    const int moved = ::fcntl(number, F_DUPFD_CLOEXEC, 3);
    const int error = errno;
    ::close(number);
    errno = error;
    return moved;
}

std::int64_t readSome(int descriptor, void* data, std::size_t size) {
    return uninterrupted([&] { return ::read(descriptor, data, size); });
}

std::size_t writeAll(int descriptor, const void* data, std::size_t size) {
    std::size_t written = 0;
    while (written < size) {
        const ssize_t count = uninterrupted(
            [&] { return ::write(descriptor, static_cast<const char*>(data) + written, size - written); });
        if (count == 0) errno = EIO;
        if (count <= 0) break;
        written += static_cast<std::size_t>(count);
    }
    return written;
}

}  // namespace platform
