#include "platform/files/Descriptor.h"

#include <cerrno>

#include "platform/files/Uninterrupted.h"

namespace platform {

Descriptor::~Descriptor() {
    if (number_ < 0) return;
    const int before = errno;
    if (::close(number_) == 0) errno = before;
}

std::int64_t readSome(int descriptor, void* data, std::size_t size) {
    return uninterrupted([&] { return ::read(descriptor, data, size); });
}

std::size_t writeAll(int descriptor, const void* data, std::size_t size) {
    std::size_t written = 0;
    while (written < size) {
        const ssize_t count = uninterrupted(
            [&] { return ::write(descriptor, static_cast<const char*>(data) + written, size - written); });
        if (count <= 0) break;
        written += static_cast<std::size_t>(count);
    }
    return written;
}

}  // namespace platform
