#include "platform/files/OutputFile.h"

#include <cerrno>

namespace platform {
namespace {

constexpr std::size_t kBlockSize = 1 << 16;
constexpr mode_t kForEverybody = 0666;

}  // namespace

OutputFile::OutputFile(const std::string& path, Start start, Links links) {
    const int flags = O_WRONLY | O_CREAT | O_CLOEXEC | (start == Start::Empty ? O_TRUNC : O_APPEND) |
                      (links == Links::Refuse ? O_NOFOLLOW : 0);
    file_ = Descriptor(::open(path.c_str(), flags, kForEverybody));
    if (!file_) error_ = errno;
}

void OutputFile::write(std::string_view bytes) {
    if (gathered_.size() + bytes.size() > kBlockSize) flush();
    if (bytes.size() >= kBlockSize / 2 && gathered_.empty()) {
        writeThrough(bytes);
    } else {
        gathered_ += bytes;
    }
}

bool OutputFile::flush() {
    writeThrough(gathered_);
    gathered_.clear();
    return isOpen() && error_ == 0;
}

bool OutputFile::settle() {
    if (isOpen() && flush() && !file_.hasLostNothing()) error_ = errno;
    return error_ == 0;
}

bool OutputFile::close() {
    flush();
    if (!file_.close() && error_ == 0) error_ = errno;
    return error_ == 0;
}

void OutputFile::writeThrough(std::string_view bytes) {
    if (error_ == 0 && writeAll(file_.number(), bytes.data(), bytes.size()) < bytes.size()) error_ = errno;
}

}  // namespace platform
