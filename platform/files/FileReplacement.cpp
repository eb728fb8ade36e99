#include "platform/files/FileReplacement.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <cstdio>
#include <filesystem>
#include <vector>

#include "platform/files/RandomName.h"
#include "platform/files/Uninterrupted.h"

namespace platform {
namespace {

constexpr char kOpenFiles[] = "/proc/self/fd/";
constexpr unsigned kAllMayWrite = 0222, kOwnerOnly = 0600;
constexpr int kMostLinks = 40;  // as many as the system follows

bool failWith(int error) {
    errno = error;
    return false;
}

// An empty folder is the current one.
std::string folderOf(const std::string& path) {
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    return folder.empty() ? "." : folder;
}

// The links in there lead to open files, which needn't have a name.
bool holdsOpenFiles(const Descriptor& folder) {
    struct statfs system;
    return ::fstatfs(folder.number(), &system) == 0 && system.f_type == PROC_SUPER_MAGIC;
}

// A file that has no name yet vanishes with the process, however that ends. Not every file system has them.
int openNameless(int folder, unsigned permissions) {
    if (::access(kOpenFiles, X_OK) != 0) return -1;
    return ::openat(folder, ".", O_TMPFILE | O_WRONLY | O_CLOEXEC, permissions);
}

// Whether the system would let nobody put another file in this one's place: something is mounted on it, or
// the folder is one such as /tmp, where everybody has his own files.
bool isFixed(const struct statx& old, const Descriptor& folder) {
    if (!S_ISREG(old.stx_mode) || old.stx_attributes & STATX_ATTR_MOUNT_ROOT) return true;
    struct stat around;
    const uid_t user = ::geteuid();
    return user != 0 && old.stx_uid != user && ::fstat(folder.number(), &around) == 0 &&
           (around.st_mode & S_ISVTX) && around.st_uid != user;
}

bool isForbidden(int error) { return error == EACCES || error == EPERM || error == EROFS; }

}  // namespace

FileReplacement::FileReplacement(const std::string& path, unsigned permissions, Replaces replaces) {
    if (!keep(begin(path, permissions, replaces))) file_ = Descriptor();
}

FileReplacement::~FileReplacement() {
    const int error = errno;
    if (!beside_.empty()) ::unlinkat(folder_.number(), beside_.c_str(), 0);
    if (isInPlace_) {
        [[maybe_unused]] const int ignored = ::ftruncate(file_.number(), 0);  // there is none for a device
    }
    file_ = Descriptor();
    folder_ = Descriptor();
    errno = error;
}

bool FileReplacement::begin(const std::string& path, unsigned permissions, Replaces replaces) {
    if (path.find('\0') != path.npos) return failWith(EINVAL);
    // In a folder that everybody writes to, the system follows no links of others: it has to be asked.
    struct stat anything;
    if (replaces == Replaces::Content && ::stat(path.c_str(), &anything) != 0 && errno != ENOENT)
        return false;
    if (!enterFolderOf(path) || (replaces == Replaces::Content && !followLinks())) return false;

    struct statx old;
    const int folder = folder_.number();
    if (::statx(folder, name_.c_str(), AT_SYMLINK_NOFOLLOW, STATX_BASIC_STATS, &old) != 0)
        return errno == ENOENT && beginNewFile(permissions);
    if (S_ISDIR(old.stx_mode)) return failWith(EISDIR);
    if (replaces == Replaces::Name)
        return S_ISREG(old.stx_mode) || S_ISLNK(old.stx_mode) ? beginNewFile(permissions) : failWith(EEXIST);

    if (!(old.stx_mode & kAllMayWrite)) return failWith(EACCES);  // is meant for the superuser, too
    if (::faccessat(folder, name_.c_str(), W_OK, AT_EACCESS) != 0) return false;
    if (isFixed(old, folder_)) return beginInPlace();
    if (!beginNewFile(kOwnerOnly)) return isForbidden(errno) && beginInPlace();
    // Not every file system has owners and permissions, and not everybody may give files away.
    if (::fchown(file_.number(), old.stx_uid, old.stx_gid) != 0) {
        [[maybe_unused]] const int ignored = ::fchown(file_.number(), -1, old.stx_gid);
    }
    ::fchmod(file_.number(), old.stx_mode & ACCESSPERMS);
    return true;
}

// A path that isn't absolute goes on from the folder that was entered last.
bool FileReplacement::enterFolderOf(const std::string& path) {
    const int from = folder_ ? folder_.number() : AT_FDCWD;
    folder_ = Descriptor(::openat(from, folderOf(path).c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    name_ = path.substr(path.rfind('/') + 1);
    return folder_ && (!name_.empty() || failWith(ENOENT));
}

bool FileReplacement::followLinks() {
    for (int left = kMostLinks; left > 0 && !holdsOpenFiles(folder_); --left) {
        char target[PATH_MAX];
        const ssize_t size = ::readlinkat(folder_.number(), name_.c_str(), target, sizeof target);
        if (size < 0) return errno == EINVAL || errno == ENOENT;  // no link, or nothing yet
        if (!enterFolderOf({target, static_cast<std::size_t>(size)})) return false;
    }
    return true;
}

bool FileReplacement::beginNewFile(unsigned permissions) {
    file_ = Descriptor(openNameless(folder_.number(), permissions));
    if (file_) return true;
    const std::string beside = randomName(".dor_");
    const int flags = O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC;
    file_ = Descriptor(::openat(folder_.number(), beside.c_str(), flags, permissions));
    if (file_) beside_ = beside;
    return static_cast<bool>(file_);
}

bool FileReplacement::beginInPlace() {
    const int flags = O_WRONLY | O_TRUNC | O_NOCTTY | O_CLOEXEC;
    file_ = Descriptor(uninterrupted([&] { return ::openat(folder_.number(), name_.c_str(), flags); }));
    return isInPlace_ = static_cast<bool>(file_);
}

// Keeps the first error.
bool FileReplacement::keep(bool success) {
    if (!success && error_ == 0) error_ = errno;
    return error_ == 0 || failWith(error_);
}

bool FileReplacement::write(const void* bytes, std::size_t count) {
    return keep(error_ == 0 && writeAll(file_.number(), bytes, count) == count);
}

bool FileReplacement::writeRestOf(int source) {
    std::vector<char> block(1 << 17);
    for (;;) {
        const std::int64_t count = readSome(source, block.data(), block.size());
        if (count <= 0) return keep(count == 0);
        if (!write(block.data(), static_cast<std::size_t>(count))) return false;
    }
}

bool FileReplacement::commit() {
    if (!keep(error_ == 0 && hasReachedDisk() && (isInPlace_ || takeName()))) return false;
    isInPlace_ = false;
    return true;
}

bool FileReplacement::hasReachedDisk() const {
    struct stat now;
    if (::fstat(file_.number(), &now) != 0) return false;
    if (S_ISREG(now.st_mode) && now.st_size > 0 && ::fdatasync(file_.number()) != 0) return false;
    return file_.hasLostNothing();
}

bool FileReplacement::takeName() {
    if (beside_.empty()) {
        // The system renames over another file, but gives a first name only where there is none.
        const std::string file = kOpenFiles + std::to_string(file_.number());
        const std::string beside = randomName(".dor_");
        if (::linkat(AT_FDCWD, file.c_str(), folder_.number(), beside.c_str(), AT_SYMLINK_FOLLOW) != 0)
            return false;
        beside_ = beside;
    }
    if (::renameat(folder_.number(), beside_.c_str(), folder_.number(), name_.c_str()) != 0) return false;
    beside_.clear();
    return true;
}

std::string replacedFile(const std::string& path) {
    namespace fs = std::filesystem;
    std::error_code failed;
    fs::path file = fs::absolute(path, failed);
    if (const fs::file_status status = fs::status(file, failed);
        fs::exists(status) && !fs::is_regular_file(status))
        return file.lexically_normal();
    for (int left = kMostLinks; left > 0 && fs::is_symlink(fs::symlink_status(file, failed)); --left)
        file = file.parent_path() / fs::read_symlink(file, failed);
    const fs::path real = fs::weakly_canonical(file, failed);
    return failed ? file.lexically_normal() : real;
}

bool replaceFile(const std::string& path, std::string_view content, unsigned permissions) {
    FileReplacement file(path, permissions);
    file.write(content.data(), content.size());
    return file.commit();
}

}  // namespace platform
