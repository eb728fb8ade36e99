#include "platform/ports/ParallelPort.h"

#include <linux/ppdev.h>
#include <sys/ioctl.h>

#include <cerrno>

namespace platform {
namespace {

constexpr std::uint8_t kFloatingBus = 0xFF;

struct RegisterAccess {
    bool isOfEcp;
    std::uint16_t offset;
    unsigned reading, writing;  // requests to the driver
};
constexpr RegisterAccess kRegisters[] = {
    {false, 0, PPRDATA, PPWDATA},
    {false, 1, PPRSTATUS, 0},
    {false, 2, PPRCONTROL, PPWCONTROL},
    {true, 0, 0, 0},
    {true, 2, 0, 0},
};

const RegisterAccess& accessTo(ParallelPort::Register which) { return kRegisters[static_cast<int>(which)]; }

}  // namespace

ParallelPort ParallelPort::throughDriver(int number, bool alone) {
    ParallelPort port;
    port.open("/dev/parport" + std::to_string(number), 0, alone);
    return port;
}

ParallelPort ParallelPort::atAddresses(std::uint16_t base, std::optional<std::uint16_t> ecp, bool alone,
                                       const std::string& allPorts) {
    ParallelPort port;
    port.base_ = base;
    port.ecp_ = ecp;
    port.open(allPorts, base, alone);
    return port;
}

// Those who have the port open hold a lock on the byte of its first register.
void ParallelPort::open(const std::string& device, std::uint16_t first, bool alone) {
    device_ = device;
    UnsharedDescriptor file([&] { return ::open(device.c_str(), O_RDWR | O_CLOEXEC); });
    struct flock lock {};
    lock.l_type = alone ? F_WRLCK : F_RDLCK;
    lock.l_start = first;
    lock.l_len = 1;
    if (!file) {
        error_ = errno;
    } else if (::fcntl(file.number(), F_OFD_SETLK, &lock) != 0 && (errno == EAGAIN || errno == EACCES)) {
        error_ = EBUSY;
    } else {
        file_ = std::move(file);
    }
}

ParallelPort::Turn::Turn(ParallelPort& port) : port_(port) {
    if (port_.turns_++ > 0) return;
    port_.error_ = port_.isOpen() ? 0 : EBADF;
    if (port_.error_ || port_.base_) return;
    do {
        port_.isClaimed_ = ::ioctl(port_.file_.number(), PPCLAIM) == 0;
    } while (!port_.isClaimed_ && errno == EINTR);
    port_.check(port_.isClaimed_);
}

ParallelPort::Turn::~Turn() {
    if (--port_.turns_ > 0 || !std::exchange(port_.isClaimed_, false)) return;
    port_.check(::ioctl(port_.file_.number(), PPRELEASE) == 0);
}

std::uint8_t ParallelPort::read(Register which) {
    std::uint8_t value = kFloatingBus;
    if (!reaches(which)) return value;
    check(base_ ? ::pread(file_.number(), &value, 1, addressOf(which)) == 1
                : ::ioctl(file_.number(), accessTo(which).reading, &value) == 0);
    return value;
}

void ParallelPort::write(Register which, std::uint8_t value) {
    if (!reaches(which)) return;
    check(base_ ? ::pwrite(file_.number(), &value, 1, addressOf(which)) == 1
                : ::ioctl(file_.number(), accessTo(which).writing, &value) == 0);
}

bool ParallelPort::reaches(Register which) {
    if (error_ == 0 && accessTo(which).isOfEcp && !ecp_) error_ = ENXIO;
    errno = 0;
    return error_ == 0;
}

std::uint32_t ParallelPort::addressOf(Register which) const {
    return (accessTo(which).isOfEcp ? *ecp_ : *base_) + accessTo(which).offset;
}

void ParallelPort::check(bool succeeded) {
    if (!succeeded && error_ == 0) error_ = errno != 0 ? errno : EIO;
}

}  // namespace platform
