#include "platform/ports/SerialPort.h"

#include <sys/ioctl.h>
#include <termios.h>

#include <cerrno>

#include "platform/files/DescriptorWait.h"

namespace platform {
namespace {

bool makeRaw(int descriptor) {
    termios settings;
    if (::tcgetattr(descriptor, &settings) != 0) return false;
    ::cfmakeraw(&settings);
    settings.c_iflag &= ~tcflag_t{IXOFF | IXANY};
    settings.c_cflag = (settings.c_cflag & ~tcflag_t{CSTOPB | CRTSCTS}) | CLOCAL | CREAD;
    return ::tcsetattr(descriptor, TCSANOW, &settings) == 0 && ::tcflush(descriptor, TCIFLUSH) == 0;
}

// Calls `move(done)`, a read or write of the rest, until `size` bytes have moved.
bool moveAll(WaitingDescriptor port, std::size_t size, Timeout timeout, auto move) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + timeout;
    for (std::size_t done = 0; done < size;) {
        const ssize_t moved = move(done);
        if (moved > 0) {
            done += static_cast<std::size_t>(moved);
            continue;
        }
        if (moved == 0) errno = EIO;  // the device is gone
        if (errno != EAGAIN && errno != EINTR) return false;
        const auto left = std::chrono::ceil<Timeout>(end - Clock::now());
        if (left <= Timeout::zero()) {
            errno = ETIMEDOUT;
            return false;
        }
        WaitingDescriptor waiting = port;
        waitForDescriptors({&waiting, 1}, left);
    }
    return true;
}

}  // namespace

SerialPort::SerialPort(const std::string& path)
    : file_([&] { return ::open(path.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC); }) {
    if (file_ && (!makeRaw(file_.number()) || ::ioctl(file_.number(), TIOCEXCL) != 0)) file_ = {};
}

// The mark can outlive the descriptor.
SerialPort::~SerialPort() {
    if (file_) ::ioctl(file_.number(), TIOCNXCL);
}

bool SerialPort::write(std::span<const std::uint8_t> bytes, std::chrono::milliseconds timeout) {
    const auto writeRest = [&](std::size_t done) {
        return ::write(file_.number(), &bytes[done], bytes.size() - done);
    };
    if (moveAll({file_.number(), false, true}, bytes.size(), timeout, writeRest)) return true;
    // Else closing would wait for a device that takes nothing.
    if (errno == ETIMEDOUT) ::tcflush(file_.number(), TCOFLUSH);
    return false;
}

bool SerialPort::read(std::span<std::uint8_t> bytes, std::chrono::milliseconds timeout) {
    const auto readRest = [&](std::size_t done) {
        return ::read(file_.number(), &bytes[done], bytes.size() - done);
    };
    return moveAll({file_.number(), true, false}, bytes.size(), timeout, readRest);
}

}  // namespace platform
