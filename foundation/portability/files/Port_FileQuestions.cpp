// What File answers about files and folders without changing them.
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <climits>
#include <cstdlib>
#include <cstring>
#include <memory>

#include "foundation/portability/detail/FileError.h"
#include "foundation/portability/detail/PathText.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/process/UT_TIME.h"
#include "foundation/portability/text/UT_STR.h"

namespace Port {
namespace {

constexpr int kLongestPath = PATH_MAX;

// Without the separators at its end; the root consists of nothing else and stays.
std::string trimmed(const FilePath& path) {
    const std::string& text = path.text();
    // Finds nothing in "" and in "//": substr(0, 1) then gives "" and "/". "dir//" becomes "dir".
    const std::size_t end = text.find_last_not_of('/');
    return end == text.npos ? text.substr(0, 1) : text.substr(0, end + 1);
}

// The common first step of most questions. An empty or overlong path is refused before the system
// sees it. stat follows symbolic links, so the answer is about their target.
bool getStatus(const FilePath& path, struct stat& status) {
    if (path.text().empty()) return fail(File::kNoSuchFile);
    if (path.text().size() > kLongestPath) {
        PORT_MESSAGE("Portability")
            .issueWarning("The file path length of <%s> exceeds the allowed maximum file path length [%d]\n",
                          path.c_str(), kLongestPath);
        return fail(File::kNameTooLong);
    }
    return succeeded(stat(path.c_str(), &status));
}

// Asks with the rights that opening would have.
bool isAllowed(const std::string& path, int rights) {
    // AT_EACCESS checks with the effective user and group; without it the real ones would count,
    // which differ in a set-user-ID program.
    return succeeded(faccessat(AT_FDCWD, path.c_str(), rights, AT_EACCESS));
}

bool canReadContent(const FilePath& path, std::int64_t size) {
    const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return failedCall();
    char byte;
    // An empty file has no byte to fetch, so there a successful open is enough.
    const bool readable = size == 0 || pread(descriptor, &byte, 1, 0) == 1 || failedCall();
    close(descriptor);
    return readable;
}

// "/a/b/" gives "/a/", "/f" gives "/" and "f" gives ".". Without trimming first, "/a/b/" would be
// taken for its own folder.
std::string folderOf(const FilePath& path) {
    const std::string text = trimmed(path);
    const std::size_t slash = text.rfind('/');
    return slash == text.npos ? "." : text.substr(0, slash + 1);
}

}  // namespace

bool File::exist(const FilePath& path) {
    struct stat status;
    // Trimmed, because stat refuses "file/" when "file" is not a folder. isfile and isdir pass the
    // path on as it is, so for "file/" this answers true and isfile false.
    return getStatus(trimmed(path), status);
}

bool File::isfile(const FilePath& path) {
    struct stat status;
    // kWrongKind tells a caller that something is there but is no regular file; an absent path
    // leaves the error of stat.
    return getStatus(path, status) && (S_ISREG(status.st_mode) || fail(kWrongKind));
}

bool File::isdir(const FilePath& path) {
    struct stat status;
    return getStatus(path, status) && (S_ISDIR(status.st_mode) || fail(kWrongKind));
}

bool File::canread(const FilePath& path) {
    struct stat status;
    if (!getStatus(path, status)) return false;
    // Only regular files are opened: opening a pipe could wait for a writer. Other kinds are
    // judged by their permissions.
    return S_ISREG(status.st_mode) ? canReadContent(path, status.st_size) : isAllowed(path.text(), R_OK);
}

// A file that doesn't exist counts as writable when its folder would let it be created. Nothing is
// created to find out.
bool File::canwrite(const FilePath& path) {
    struct stat status;
    const int before = lastFileError;
    if (!getStatus(path, status)) {
        // The test for an empty path is needed because folderOf("") answers ".", which may well be
        // writable.
        if (lastFileError != ENOENT || path.text().empty() || !isAllowed(folderOf(path), W_OK | X_OK))
            return false;
        // The failed stat has left ENOENT behind, which must not remain after a positive answer.
        lastFileError = before;
        return true;
    }
    // Making an entry in a folder takes the right to search it as well as to write it.
    if (S_ISDIR(status.st_mode)) return isAllowed(path.text(), W_OK | X_OK);
    // The superuser passes the access check even for mode 0444, so a file without any write bit is
    // refused first.
    return (status.st_mode & 0222) ? isAllowed(path.text(), W_OK) : fail(kWrongKind);
}

bool File::canread_dir(const FilePath& path) { return isdir(path) && isAllowed(path.text(), R_OK); }

// canwrite alone would also accept a writable file or an absent name.
bool File::canwrite_dir(const FilePath& path) { return isdir(path) && canwrite(path); }

// On failure `time` keeps its old value.
bool File::getdatetime(const FilePath& path, std::int64_t& time) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return failedCall();
    time = status.st_mtime;
    return true;
}

void File::asciidatetime(const FilePath& path, char* text) {
    std::int64_t time;
    if (getdatetime(path, time)) {
        asciidatetime(time, text);
    } else {
        UT_STR::Copy(text, "?");
    }
}

void File::asciidatetime(const std::int64_t& time, char* text) {
    UT_TIME::CTime_r(&time, text);
    // Cuts the line feed that ctime puts at the end. If there is none, the terminating null is
    // merely written again.
    text[std::strcspn(text, "\n")] = 0;
}

bool File::isabsolute(const FilePath& path) {
    const std::string& text = path.text();
    // "C:a" is not absolute, since it depends on the current folder of the drive.
    return text.starts_with('/') ||
           (text.size() >= 3 && UT_STR::IsAlpha(text[0]) && text[1] == ':' && text[2] == '/');
}

bool File::namematch(const FilePath& a, const FilePath& b) {
    // Compares texts only: links, "." and ".." are not resolved, and the files need not exist.
    return UT_STR::ICompare(withoutRepeatedSlashes(a.text()).c_str(),
                            withoutRepeatedSlashes(b.text()).c_str()) == 0;
}

// Ends at `count` or at the first null folder, whichever comes first. The result is the caller's
// own pointer from `folders`; `out`, if given, receives the whole path and must be large enough
// for it.
const char* File::find(const char* name, const char* const* folders, int count, char* out) {
    for (int i = 0; name && i < count && folders[i]; ++i) {
        std::string path = folders[i];
        // An empty folder leaves the name as it is, without turning it into one below the root.
        if (!path.empty() && !path.ends_with('/') && *name != '/') path += '/';
        path += name;
        if (!exist(path)) continue;
        if (out) UT_STR::Copy(out, path.c_str());
        return folders[i];
    }
    return nullptr;
}

// Tries two spellings, the given one and one all in lower case, and answers "" if neither exists.
// The folder's own spelling is never changed.
std::string findWhateverCase(const FilePath& folder, std::string name) {
    name = FilePath(name).text();
    const std::string written = folder.text() + '/' + name;
    if (File::exist(written)) return written;
    // Lower works on the buffer of `name`, so `written` has to be built before.
    const std::string lower = folder.text() + '/' + UT_STR::Lower(name.data());
    return File::exist(lower) ? lower : std::string();
}

StringBase<char> File::getcwd() {
    // Given no buffer, the C library allocates one of the needed size, which must be released with
    // free.
    const std::unique_ptr<char, decltype(&std::free)> folder(::getcwd(nullptr, 0), &std::free);
    return folder.get();
}

void File::getcwd(char* buffer, short size) {
    if (!buffer || size <= 1) return;
    const StringBase<char> folder = getcwd();
    // `size` includes the terminating null: with 4, "/ab" fits and "/abc" does not.
    if (folder.size() >= static_cast<unsigned>(size)) {
        PORT_MESSAGE("Portability")
            .issueFatal(69, "current working directory '%s' exceeds length limit of %d\n", folder.c_str(),
                        size);
    }
    UT_STR::Copy(buffer, folder.c_str());
}

}  // namespace Port
