/*
 * Wraps the POSIX calls for one file, which is either opened here or borrowed by number. The
 * number in use is kept apart from the owner that closes it, so reads, writes and seeks treat both
 * kinds alike.
 */
#include "foundation/streams/detail/Descriptor.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "platform/files/Uninterrupted.h"

namespace ksl::iostreams {
namespace {

int flagsOf(std::ios_base::openmode mode) {
    if (!(mode & std::ios_base::out)) return O_RDONLY;
    // Output without app empties an existing file, also when ate is given.
    return O_CREAT | O_WRONLY | (mode & std::ios_base::app ? O_APPEND : O_TRUNC);
}

}  // namespace

Descriptor::Descriptor(const char* path, std::ios_base::openmode mode)
    : owner_(platform::uninterrupted([&] { return ::open(path, flagsOf(mode) | O_CLOEXEC, 0666); })) {
    number_ = owner_.number();
    struct stat status;
    // open() accepts a folder for reading, so it is turned down here. errno is set after close(),
    // which could change it.
    if (isOpen() && ::fstat(number_, &status) == 0 && S_ISDIR(status.st_mode)) {
        close();
        errno = EISDIR;
    }
    if (isOpen() && mode & std::ios_base::ate) seek(0, std::ios_base::end);
}

Descriptor& Descriptor::operator=(Descriptor&& other) noexcept {
    std::swap(number_, other.number_);
    std::swap(owner_, other.owner_);
    return *this;
}

void Descriptor::close() {
    // A borrowed number has an empty owner, so it is only forgotten here and stays open.
    owner_ = platform::Descriptor();
    number_ = -1;
}

std::int64_t Descriptor::read(void* data, std::size_t size) {
    return platform::readSome(number_, data, size);
}

bool Descriptor::writeAll(const void* data, std::size_t size) {
    return platform::writeAll(number_, data, size) == size;
}

std::int64_t Descriptor::seek(std::int64_t offset, std::ios_base::seekdir way) {
    const int whence = way == std::ios_base::beg ? SEEK_SET : way == std::ios_base::cur ? SEEK_CUR : SEEK_END;
    return ::lseek(number_, offset, whence);
}

bool Descriptor::truncateHere() {
    struct stat status;
    if (::fstat(number_, &status) != 0) return false;
    return !S_ISREG(status.st_mode) || ::ftruncate(number_, seek(0, std::ios_base::cur)) == 0;
}

}  // namespace ksl::iostreams
