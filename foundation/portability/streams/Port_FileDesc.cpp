/*
 * Sends each call either to a system descriptor or to the shared member of a zip archive,
 * depending on whether member_ is set.
 */
#include "foundation/portability/streams/Port_FileDesc.h"

#include <unistd.h>

#include "foundation/portability/streams/Port_ZipFile.h"
#include "platform/files/Descriptor.h"
#include "platform/files/Uninterrupted.h"

namespace Port {

constexpr int kArchiveNumber = 0x345678;

std::int64_t FileDesc::read(void* buffer, std::uint64_t size) {
    return member_ ? member_->Read(buffer, static_cast<std::int64_t>(size))
                   : platform::readSome(descriptor_, buffer, size);
}

// With a member, descriptor_ is still -1, so the system refuses the write with EBADF.
std::int64_t FileDesc::write(const void* data, std::uint64_t size) {
    return platform::uninterrupted([&] { return ::write(descriptor_, data, size); });
}

std::int64_t FileDesc::lseek(std::int64_t offset, const SeekType& from) {
    return member_ ? member_->Seek(offset, from) : ::lseek(descriptor_, offset, from.SeekToInt());
}

// No descriptor counts as closed already, which also covers members.
int FileDesc::close() { return descriptor_ == -1 ? 0 : ::close(descriptor_); }

FileDesc::operator int() const { return member_ ? kArchiveNumber : descriptor_; }

}  // namespace Port
