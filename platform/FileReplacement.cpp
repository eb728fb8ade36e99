#include "platform/FileReplacement.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <utility>
#include <vector>

#include "platform/RandomName.h"

namespace platform {
namespace {

void copyOwner(const std::string& from, int to) {
    struct stat old;
    if (lstat(from.c_str(), &old) != 0 || !S_ISREG(old.st_mode)) return;
    [[maybe_unused]] const int ignored = fchown(to, old.st_uid, old.st_gid);
}

}  // namespace

FileReplacement::FileReplacement(const std::string& target, unsigned permissions)
    : target_(target),
      beside_(target.substr(0, target.rfind('/') + 1) + randomName(".dor_")),
      descriptor_(open(beside_.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, permissions)) {
    if (isOpen()) {
        copyOwner(target_, descriptor_);
    } else {
        beside_.clear();
    }
}

FileReplacement::~FileReplacement() {
    const int error = errno;
    if (isOpen()) close(descriptor_);
    if (!beside_.empty()) unlink(beside_.c_str());
    errno = error;
}

bool FileReplacement::write(const void* bytes, std::size_t count) {
    auto next = static_cast<const char*>(bytes);
    while (count > 0) {
        const ssize_t taken = ::write(descriptor_, next, count);
        if (taken < 0 && errno == EINTR) continue;
        if (taken < 0) return false;
        written_ = true;
        next += taken;
        count -= static_cast<std::size_t>(taken);
    }
    return true;
}

bool FileReplacement::writeRestOf(int source) {
    std::vector<char> block(1 << 17);
    for (;;) {
        const ssize_t count = read(source, block.data(), block.size());
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return count == 0;
        if (!write(block.data(), static_cast<std::size_t>(count))) return false;
    }
}

bool FileReplacement::commit() {
    if (written_ && fdatasync(descriptor_) != 0) return false;
    if (rename(beside_.c_str(), target_.c_str()) != 0) return false;
    beside_.clear();
    return true;
}

int FileReplacement::takeDescriptor() {
    return std::exchange(descriptor_, -1);
}

}  // namespace platform
