#include "platform/files/FileReplacement.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <vector>

#include "platform/files/RandomName.h"

namespace platform {
namespace {

constexpr char kOpenFiles[] = "/proc/self/fd/";

// An empty folder is the current one.
std::string folderOf(const std::string& path) {
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    return folder.empty() ? "." : folder;
}

// A file that has no name yet vanishes with the process, however that ends. Not every file system has them.
int openNameless(int folder, unsigned permissions) {
    if (::access(kOpenFiles, X_OK) != 0) return -1;
    return aboveStandardStreams(::openat(folder, ".", O_TMPFILE | O_WRONLY | O_CLOEXEC, permissions));
}

// Why the system would let nobody put another file in this one's place, 0 when it would: something is
// mounted on it, or the folder is one such as /tmp, where everybody has his own files.
int obstacleTo(const struct statx& old, int folder) {
    if (old.stx_attributes & STATX_ATTR_MOUNT_ROOT) return EBUSY;
    struct stat around;
    const uid_t user = ::geteuid();
    const bool shared = ::fstat(folder, &around) == 0 && (around.st_mode & S_ISVTX) && around.st_uid != user;
    return shared && old.stx_uid != user && user != 0 ? EPERM : 0;
}

}  // namespace

FileReplacement::FileReplacement(const std::string& target, unsigned permissions)
    : folder_(aboveStandardStreams(::open(folderOf(target).c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC))),
      name_(target.substr(target.rfind('/') + 1)) {
    if (!folder_) return;
    struct statx old;
    const bool replaces =
        ::statx(folder_.number(), name_.c_str(), AT_SYMLINK_NOFOLLOW, STATX_BASIC_STATS, &old) == 0;
    if (replaces && (errno = obstacleTo(old, folder_.number())) != 0) return;
    file_ = Descriptor(openNameless(folder_.number(), permissions));
    if (!file_) {
        const std::string beside = randomName(".dor_");
        file_ = Descriptor(aboveStandardStreams(::openat(
            folder_.number(), beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, permissions)));
        if (!file_) return;
        beside_ = beside;
    }
    if (replaces && S_ISREG(old.stx_mode)) {
        [[maybe_unused]] const int ignored = ::fchown(file_.number(), old.stx_uid, old.stx_gid);
    }
}

FileReplacement::~FileReplacement() {
    const int error = errno;
    if (!beside_.empty()) ::unlinkat(folder_.number(), beside_.c_str(), 0);
    file_ = Descriptor();
    folder_ = Descriptor();
    errno = error;
}

bool FileReplacement::write(const void* bytes, std::size_t count) {
    const std::size_t taken = writeAll(file_.number(), bytes, count);
    written_ |= taken > 0;
    return taken == count;
}

bool FileReplacement::writeRestOf(int source) {
    std::vector<char> block(1 << 17);
    for (;;) {
        const ssize_t count = ::read(source, block.data(), block.size());
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return count == 0;
        if (!write(block.data(), static_cast<std::size_t>(count))) return false;
    }
}

bool FileReplacement::commit() {
    if (written_ && ::fdatasync(file_.number()) != 0) return false;
    if (beside_.empty() && !giveName()) return false;
    if (::renameat(folder_.number(), beside_.c_str(), folder_.number(), name_.c_str()) != 0) return false;
    beside_.clear();
    return true;
}

// The system renames over another file, but gives a first name only where there is none.
bool FileReplacement::giveName() {
    const std::string file = kOpenFiles + std::to_string(file_.number());
    const std::string beside = randomName(".dor_");
    if (::linkat(AT_FDCWD, file.c_str(), folder_.number(), beside.c_str(), AT_SYMLINK_FOLLOW) != 0)
        return false;
    beside_ = beside;
    return true;
}

}  // namespace platform
