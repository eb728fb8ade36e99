#include "foundation/streams/file_source.h"

#include "foundation/streams/detail/Descriptor.h"

namespace ksl::iostreams::device {

struct file_source::Content {
    Descriptor file;
};

file_source::file_source(const location& file, int mode)
    : content_(std::make_unique<Content>()), mode_(mode) {
    content_->file = file.path ? Descriptor(file.path, std::ios_base::in) : Descriptor(file.descriptor);
}

file_source::file_source(file_source&&) noexcept = default;
file_source& file_source::operator=(file_source&&) noexcept = default;
file_source::~file_source() = default;

std::streamsize file_source::read(char* data, std::streamsize size) {
    const auto count = content_->file.read(data, static_cast<std::size_t>(size));
    return count > 0 ? count : -1;
}

std::streamoff file_source::seek(std::streamoff offset, std::ios_base::seekdir way) {
    return content_->file.seek(offset, way);
}

void file_source::close() {
    content_->file.close();
}

bool file_source::is_open() const {
    return content_->file.isOpen();
}

bool file_source::is_in_zip(const char*) {
    return false;
}

}  // namespace ksl::iostreams::device
