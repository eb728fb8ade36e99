#include "platform/files/FileLock.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <thread>

#include "platform/files/Uninterrupted.h"

namespace platform {
namespace {

using namespace std::chrono_literals;

// Some file servers let nobody else write to what is locked, not even the program itself.
constexpr off_t kBeyondAllData = off_t{1} << 62;

// Locks of the open file, not of the process: those are lost as soon as another part of the process closes
// the same file.
bool setLock(const UnsharedDescriptor& file, int command, short type) {
    struct flock beyond {};
    beyond.l_type = type;
    beyond.l_whence = SEEK_SET;
    beyond.l_start = kBeyondAllData;
    return uninterrupted([&] { return ::fcntl(file.number(), command, &beyond); }) == 0;
}

}  // namespace

FileLock::FileLock(const std::string& path, Wait wait)
    : file_([&] { return ::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600); }) {
    if (!file_) return;
    const auto patienceEnds = std::chrono::steady_clock::now() + 3s;
    bool isHeld = setLock(file_, wait == Wait::UntilFree ? F_OFD_SETLKW : F_OFD_SETLK, F_WRLCK);
    while (!isHeld && wait == Wait::Briefly && errno == EAGAIN &&
           std::chrono::steady_clock::now() < patienceEnds) {
        std::this_thread::sleep_for(1ms);
        isHeld = setLock(file_, F_OFD_SETLK, F_WRLCK);
    }
    if (!isHeld) file_ = {};
}

// Closing isn't enough: a program that another thread is starting has the file open until it begins.
FileLock::~FileLock() {
    const int error = errno;
    if (file_) setLock(file_, F_OFD_SETLK, F_UNLCK);
    errno = error;
}

}  // namespace platform
