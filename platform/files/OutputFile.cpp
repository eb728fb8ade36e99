/*
 * Writes to a file through a buffer of 64 KiB and keeps the first error, after which nothing more
 * goes out. The constructor opens the file and, for a single writer, tries to lock it before
 * emptying it; write() gathers small pieces, and flush(), settle() and close() send them on. A
 * forked child drops what its parent had gathered, as both would write it otherwise.
 */
#include "platform/files/OutputFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

namespace platform {
namespace {

constexpr std::size_t kBlockSize = 1 << 16;
constexpr mode_t kForEverybody = 0666;

}  // namespace

OutputFile::OutputFile(const std::string& path, Start start, Links links, Writers writers) {
    const bool isClaimed = writers == Writers::One;
    const int flags = O_WRONLY | O_CREAT | O_CLOEXEC |
                      (start == Start::AtItsEnd ? O_APPEND
                       : isClaimed              ? 0
                                                : O_TRUNC) |
                      (links == Links::Refuse ? O_NOFOLLOW : 0);
    file_ = Descriptor(::open(path.c_str(), flags, kForEverybody));
    const bool isMine = file_ && (!isClaimed || claim(path));
    // Only now is it sure that nobody else's work goes.
    if (isMine && isClaimed && start == Start::Empty) static_cast<void>(!::ftruncate(file_.number(), 0));
    if (isMine) return;
    error_ = errno;
    file_ = Descriptor();
}

// Devices and pipes have nothing that a second writer could spoil. A file system without locks lets all in.
bool OutputFile::claim(const std::string& path) {
    struct stat state;
    if (::fstat(file_.number(), &state) != 0 || !S_ISREG(state.st_mode)) return true;
    claim_ = std::make_unique<FileLock>(path, FileLock::Wait::No);
    if (claim_->isHeld()) return true;
    if (errno == EAGAIN) errno = EBUSY;
    // Without descriptors left, nobody can tell whether the file is taken, so that is a refusal,
    // too.
    return errno != EBUSY && errno != EMFILE && errno != ENFILE;
}

void OutputFile::leaveToParent() {
    if (gatherer_.isThisOne()) return;
    gathered_.clear();
    gatherer_ = OwnerProcess();
}

void OutputFile::write(std::string_view bytes) {
    leaveToParent();
    // With 60000 bytes gathered, 10000 more would go past 65536: the old ones are written and the
    // new ones gathered. 40000 bytes go straight to the file when nothing is gathered.
    if (gathered_.size() + bytes.size() > kBlockSize) flush();
    if (bytes.size() >= kBlockSize / 2 && gathered_.empty()) {
        writeThrough(bytes);
    } else {
        gathered_ += bytes;
    }
}

bool OutputFile::flush() {
    leaveToParent();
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
    // Goes last, so that the next writer gets in only after this one's file is closed.
    claim_.reset();
    return error_ == 0;
}

void OutputFile::writeThrough(std::string_view bytes) {
    if (error_ == 0 && writeAll(file_.number(), bytes.data(), bytes.size()) < bytes.size()) error_ = errno;
}

}  // namespace platform
