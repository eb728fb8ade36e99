// What File changes in the file system.
#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "foundation/portability/detail/FileError.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/text/UT_STR.h"
#include "platform/files/Descriptor.h"
#include "platform/files/FileReplacement.h"

namespace Port {
namespace {

using platform::Descriptor;

// Lets an early return in append() close its streams. What close() answers is lost here, so code
// that needs the answer releases the stream and closes it itself.
struct CloseStream {
    void operator()(Stream* stream) const { File::close(stream); }
};
using OpenStream = std::unique_ptr<Stream, CloseStream>;

// A file without any write permission is protected from everybody, also from the superuser.
bool isProtected(const struct stat& status) { return !S_ISLNK(status.st_mode) && !(status.st_mode & 0222); }

// Fresh takes the content and leaves the owner able to write; Preserving takes permissions and
// times, too. Forced is Preserving that also replaces a protected target.
enum class Copying { Fresh, Preserving, Forced };

// All checks come before the replacement is opened, so a refused copy leaves the target as it was.
// Permissions and times are set before commit() gives the new file its name.
bool copyFile(const FilePath& from, const FilePath& to, Copying copying) {
    // Without O_NONBLOCK, opening a pipe that nobody writes to would wait. This way the open
    // returns and S_ISREG below refuses the pipe.
    const Descriptor source(open(from.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    struct stat status, target;
    if (!source || fstat(source.number(), &status) != 0) return failedCall();
    if (!S_ISREG(status.st_mode)) return fail(File::kWrongKind);
    if (stat(to.c_str(), &target) == 0) {
        // The same device and inode mean one file under two names, as when the target is a link to
        // the source.
        if (target.st_dev == status.st_dev && target.st_ino == status.st_ino) return fail(File::kExists);
        if (!S_ISREG(target.st_mode)) return fail(File::kWrongKind);
        if (copying != Copying::Forced && isProtected(target)) return fail(File::kWrongKind);
    }
    // Set-user-ID, set-group-ID and sticky bits are not carried over: 04755 becomes 0755.
    const mode_t permissions = status.st_mode & 0777;
    using platform::FileReplacement;
    // A source with 0444 asks for 0644 here. A fresh copy keeps the added write bit; the other
    // kinds lose it again in fchmod() below.
    FileReplacement replacement(to.text(), permissions | S_IWUSR, FileReplacement::Replaces::Name);
    if (!replacement.isOpen() || !replacement.writeRestOf(source.number())) return failedCall();
    if (copying != Copying::Fresh) {
        // Set after the content, since writing would move the date again.
        const timespec times[] = {status.st_atim, status.st_mtim};
        if (futimens(replacement.descriptor(), times) != 0 ||
            fchmod(replacement.descriptor(), permissions) != 0) {
            return failedCall();
        }
    }
    return replacement.commit() || failedCall();
}

// Whether a copy that preserves all would change nothing.
bool isSame(const FilePath& a, const FilePath& b) {
    // A file that can't be opened or isn't regular counts as different; copy_p_v() then calls
    // copy_p(), which reports the reason.
    const Descriptor files[] = {Descriptor(open(a.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)),
                                Descriptor(open(b.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC))};
    struct stat status[2];
    for (int i : {0, 1}) {
        if (!files[i] || fstat(files[i].number(), &status[i]) != 0 || !S_ISREG(status[i].st_mode))
            return false;
    }
    if (status[0].st_size != status[1].st_size || status[0].st_mode != status[1].st_mode ||
        status[0].st_mtim.tv_sec != status[1].st_mtim.tv_sec ||
        status[0].st_mtim.tv_nsec != status[1].st_mtim.tv_nsec) {
        return false;
    }
    std::vector<char> blocks[] = {std::vector<char>(1 << 16), std::vector<char>(1 << 16)};
    for (;;) {
        ssize_t counts[2];
        for (int i : {0, 1}) counts[i] = read(files[i].number(), blocks[i].data(), blocks[i].size());
        // Unequal counts can also come from a short read. That costs a needless copy but hides no
        // difference.
        if (counts[0] != counts[1] || counts[0] < 0) return false;
        if (counts[0] == 0) return true;
        if (!std::equal(blocks[0].begin(), blocks[0].begin() + counts[0], blocks[1].begin())) return false;
    }
}

// Collects the names before the caller removes anything, because readdir() promises no complete
// list of a folder that changes meanwhile. A folder that can't be listed gives no names, and
// removing it then fails unless it is empty.
std::vector<std::string> namesIn(int folder) {
    std::vector<std::string> names;
    // closedir() also closes the descriptor behind it, so it gets a duplicate and the caller's
    // stays open.
    DIR* entries = fdopendir(fcntl(folder, F_DUPFD_CLOEXEC, 0));
    if (!entries) return names;
    while (const dirent* entry = readdir(entries)) {
        const std::string name = entry->d_name;
        if (name != "." && name != "..") names.push_back(name);
    }
    closedir(entries);
    return names;
}

enum class Removal { Careful, Forced };

// `name` in the folder that `parent` is open on. Works on open folders from there on, so that nothing
// that is renamed or linked meanwhile leads it elsewhere.
bool removeTree(int parent, const char* name, Removal removal) {
    struct stat status;
    if (fstatat(parent, name, &status, AT_SYMLINK_NOFOLLOW) != 0) return failedCall();
    // This covers folders, too: one without write permission stops a careful removal before
    // anything in it is touched.
    if (removal == Removal::Careful && isProtected(status)) return fail(File::kWrongKind);
    if (!S_ISDIR(status.st_mode)) return succeeded(unlinkat(parent, name, 0));

    const Descriptor folder(openat(parent, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    if (!folder) return failedCall();
    // Unlinking entries takes write and search permission on their folder: 0555 becomes 0755. If
    // fchmod() fails, that shows when the entries can't be removed.
    if (removal == Removal::Forced && (status.st_mode & S_IRWXU) != S_IRWXU) {
        fchmod(folder.number(), status.st_mode | S_IRWXU);
    }
    bool emptied = true;
    for (const std::string& entry : namesIn(folder.number())) {
        // The call stands before `&& emptied` so that the other entries are still removed after
        // one has failed.
        emptied = removeTree(folder.number(), entry.c_str(), removal) && emptied;
    }
    return emptied && succeeded(unlinkat(parent, name, AT_REMOVEDIR));
}

bool removeTree(const FilePath& path, Removal removal) {
    // With a separator behind it a link would mean the folder that it leads to.
    const std::string name = path.text().substr(0, path.text().find_last_not_of('/') + 1);
    // For "outside/.." this is "..". An empty path passes the check below and fails in fstatat()
    // as a missing file, while "/" has lost its only character and is refused.
    const std::string last = name.substr(name.rfind('/') + 1);
    // The system never removes these three, so neither is what they hold.
    if (last == "." || last == ".." || (name.empty() && !path.text().empty())) return fail(File::kWrongKind);
    return removeTree(AT_FDCWD, name.c_str(), removal);
}

}  // namespace

bool File::touchfile(const FilePath& path) {
    if (utimensat(AT_FDCWD, path.c_str(), nullptr, 0) == 0) return true;
    if (errno != ENOENT) return failedCall();
    // Without O_TRUNC, a file that has appeared since utimensat() keeps its content. If ENOENT
    // meant a missing folder, this open fails and reports it.
    const Descriptor created(::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666));
    return created || failedCall();
}

bool File::copy(const FilePath& from, const FilePath& to) { return copyFile(from, to, Copying::Fresh); }
bool File::copy_p(const FilePath& from, const FilePath& to) {
    return copyFile(from, to, Copying::Preserving);
}
bool File::copy_p_f(const FilePath& from, const FilePath& to) { return copyFile(from, to, Copying::Forced); }
bool File::copy_p_v(const FilePath& from, const FilePath& to) { return isSame(from, to) || copy_p(from, to); }

bool File::append(const FilePath& from, const FilePath& to) {
    if (!exist(from)) return false;
    OpenStream source(open(from, Stream::Read, false));
    if (!source) return false;
    // Only what is there now: a file may be appended to itself.
    std::int64_t remaining = source->getsize();
    if (remaining >= 0) {
        source->seekend();  // where it shows that a container was cut
        if (const int error = source->geterror()) return fail(error);
        if (!source->seekstart()) return failedCall();
    }
    // Opened only after the source has been checked, so that a missing or cut source doesn't
    // create the target.
    OpenStream target(open(to, Stream::Append, false));
    if (!target) return false;

    if (remaining < 0) remaining = std::numeric_limits<std::int64_t>::max();
    std::vector<unsigned char> block(1 << 16);
    while (remaining > 0) {
        const auto wanted = std::min<std::int64_t>(remaining, static_cast<std::int64_t>(block.size()));
        const std::int64_t count = source->read(block.data(), static_cast<std::size_t>(wanted));
        if (count == 0) break;
        // Results of single writes aren't looked at; close() tells whether everything arrived.
        target->write(block.data(), static_cast<std::size_t>(count));
        remaining -= count;
    }
    // If closing the source fails, the right side isn't evaluated. The target then still belongs
    // to its pointer, which closes it on return.
    return close(source.release()) && close(target.release());
}

bool File::appendline(const char* text, const FilePath& path) {
    Stream* target = text ? open(path, Stream::Append, false) : nullptr;
    if (target) target->writeline(text);
    return close(target);
}

bool File::remove(const FilePath& path) {
    struct stat status;
    // Judges a link by itself, so a link to a protected file or to a folder can be removed.
    if (lstat(path.c_str(), &status) != 0) return failedCall();
    if (isProtected(status) || S_ISDIR(status.st_mode)) return fail(kWrongKind);
    return succeeded(unlink(path.c_str()));
}

bool File::remove_f(const FilePath& path) { return succeeded(unlink(path.c_str())); }
bool File::remove_r(const FilePath& path) { return removeTree(path, Removal::Careful); }
bool File::remove_r_f(const FilePath& path) { return removeTree(path, Removal::Forced); }

bool File::rename(const FilePath& from, const FilePath& to) {
    struct stat target;
    const bool replaces = lstat(to.c_str(), &target) == 0;
    if (replaces && isProtected(target)) return fail(kWrongKind);
    if (::rename(from.c_str(), to.c_str()) != 0) return failedCall();
    if (!replaces) lastFileError = kNoSuchFile;
    return true;
}

bool File::mkdir(const FilePath& path, bool parents) {
    if (!parents) return succeeded(::mkdir(path.c_str(), 0777));
    const std::string& text = path.text();
    const std::size_t size = text.find_last_not_of('/') + 1;
    for (std::size_t end = 0; end < size;) {
        // "x//y/z/" gives "x", "x//y" and "x//y/z" in turn. Where no separator follows, find()
        // answers npos, which min() turns into the size.
        end = std::min(text.find('/', text.find_first_not_of('/', end)), size);
        const std::string folder = text.substr(0, end);
        if (::mkdir(folder.c_str(), 0777) == 0) continue;
        const int error = errno;
        struct stat status;
        // A folder above may exist already, whatever reason mkdir() gave; for the last one that is
        // a failure. The error was kept because stat() may change errno.
        if (end == size || stat(folder.c_str(), &status) != 0 || !S_ISDIR(status.st_mode)) return fail(error);
    }
    return true;
}

bool File::rmdir(const FilePath& path) { return succeeded(::rmdir(path.c_str())); }

bool File::chdir(const FilePath& path) {
    // After a success geterror() shows no older failure here.
    clearerror();
    return succeeded(::chdir(path.c_str()));
}

bool File::chmod(const FilePath& path, int mode) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return failedCall();
    const mode_t others = status.st_mode & 07777;
    // 0x80 is S_IWUSR: with it 0444 becomes 0644, while 0x100 alone turns 0664 into 0444.
    return succeeded(::chmod(path.c_str(), (mode & S_IWUSR) ? others | S_IWUSR : others & ~mode_t{0222}));
}

bool File::make_writable(const FilePath& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return failedCall();
    // One write bit for anyone is enough to leave the mode alone, so 0464 stays as it is.
    return !isProtected(status) || chmod(path, S_IWUSR);
}

void File::makedospath(char* path) { UT_STR::ReplaceChar(path, '/', '\\'); }
void File::makedospath(StringBase<char>& path) { path.ReplaceChars('/', '\\'); }
void File::makeunixpath(char* path) { UT_STR::ReplaceChar(path, '\\', '/'); }
void File::makeunixpath(StringBase<char>& path) { path.ReplaceChars('\\', '/'); }

}  // namespace Port
