// The files through which a program finds and reaches parallel ports. While the environment names a board,
// the machine's own are out of sight.
#include <dlfcn.h>
#include <fcntl.h>
#include <linux/ppdev.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <vector>

#include "platform/Export.h"
#include "tests/standin/Connection.h"

namespace board::standin {
namespace {

// The -1 serves the functions that answer int as well as those with ssize_t.
int refuse(int error) {
    errno = error;
    return -1;
}

// An open /dev/parportN or /dev/port.
class PortFile {
public:
    // Nothing for /dev/port.
    explicit PortFile(std::optional<std::uint16_t> base) : base_(base) {}

    // As ppdev, which gathers writes here until somebody could notice.
    int control(unsigned request, std::uint8_t* value) {
        // Refuses a second claim, and everything else while the port isn't claimed: claimed and
        // PPCLAIM gives true == true, unclaimed and PPWDATA gives false == false.
        if (!base_ || isClaimed_ == (request == PPCLAIM)) return refuse(EINVAL);
        if (request == PPCLAIM || request == PPRELEASE) {
            // A release sends the writes that are still waiting, as no later read would take them
            // along.
            isClaimed_ = request == PPCLAIM;
            return isClaimed_ ? 0 : send(nullptr);
        }
        // A write only joins the list and succeeds at once. A read joins behind the earlier writes
        // and sends them all in one message, so the board sees them in the program's order. With a
        // base of 0x378, PPRSTATUS reads 0x379.
        for (const auto& [known, offset, isRead] : kRequests) {
            if (known != request) continue;
            gathered_.push_back(
                {static_cast<std::uint16_t>(*base_ + offset), isRead ? std::uint8_t{0} : *value, isRead});
            return isRead ? send(value) : 0;
        }
        return refuse(EINVAL);
    }

    // As /dev/port, where nothing tells when a program's turn is over.
    ssize_t access(off_t address, std::size_t count, std::uint8_t written, std::uint8_t* read) {
        // Only /dev/port is read and written by address, one byte at a time. The file offset is
        // the port's address, so no base is added.
        if (base_ || count != 1) return refuse(EINVAL);
        gathered_.push_back({static_cast<std::uint16_t>(address), written, read != nullptr});
        return send(read) == 0 ? 1 : -1;
    }

private:
    // The registers of a parallel port, counted from its base: data, status, control.
    static constexpr struct {
        unsigned request;
        int offset;
        bool isRead;
    } kRequests[] = {{PPWDATA, 0, false},
                     {PPRDATA, 0, true},
                     {PPRSTATUS, 1, true},
                     {PPWCONTROL, 2, false},
                     {PPRCONTROL, 2, true}};

    // Without a place for the answer no byte is expected. The list is emptied even after a
    // failure, so that the next message doesn't repeat old accesses.
    int send(std::uint8_t* read) {
        const std::span bytes(reinterpret_cast<const std::uint8_t*>(gathered_.data()),
                              gathered_.size() * sizeof(PortAccess));
        const Reply reply = board_.call(Call::AccessPorts, 0, bytes, {}, {read, read ? 1u : 0u});
        gathered_.clear();
        return reply.outcome == Outcome::Done ? 0 : refuse(EIO);
    }

    // Each open file has its own connection, which ends when close() deletes the file.
    Connection board_;
    std::optional<std::uint16_t> base_;
    bool isClaimed_ = false;
    std::vector<PortAccess> gathered_;
};

// By their descriptors. Every close of the program looks here, so there is no lock.
constinit std::array<std::atomic<PortFile*>, 4096> files{};

// The cast makes a negative descriptor a huge number, so it fails the same comparison as one
// beyond the table.
PortFile* fileOf(int descriptor) {
    return static_cast<unsigned>(descriptor) < files.size() ? files[descriptor].load() : nullptr;
}

// Looks behind this library in the search order. A plain call would come back to the functions
// below.
template <class Function>
Function* original(const char* name) {
    return reinterpret_cast<Function*>(::dlsym(RTLD_NEXT, name));
}

// An empty file in memory supplies a real descriptor, whose number the system gives to nothing
// else until it is closed.
int openPortFile(std::optional<std::uint16_t> base) {
    const int descriptor = ::memfd_create("port", MFD_CLOEXEC);
    if (static_cast<unsigned>(descriptor) < files.size()) files[descriptor] = new PortFile(base);
    return descriptor;
}

// Ports 0x378 and 0x778 give "888", a tab and "1912". The way back to the start is needed because
// the program reads from the current position.
int openAddresses(const ParallelDescription& port) {
    const int descriptor = ::memfd_create("base-addr", MFD_CLOEXEC);
    ::dprintf(descriptor, "%u\t%u\n", port.base, port.extended);
    ::lseek(descriptor, 0, SEEK_SET);
    return descriptor;
}

// Nothing for the paths of all other files.
std::optional<int> openOwn(const char* path) {
    unsigned number = 0;
    // Every open of the program comes through here, so most paths drop out at a simple search.
    if (!path || !std::strstr(path, "port") || !std::getenv(kPortSetting)) return std::nullopt;
    const bool isOfAllPorts = std::strcmp(path, "/dev/port") == 0;
    const bool isOfAddresses = std::sscanf(path, "/proc/sys/dev/parport/parport%u/", &number) == 1;
    // "/dev/parport1" sets the number to 1, while "/dev/port" leaves it at 0.
    if (!isOfAllPorts && !isOfAddresses && std::sscanf(path, "/dev/parport%u", &number) != 1)
        return std::nullopt;

    ParallelDescription port{};
    const std::span answer(reinterpret_cast<std::uint8_t*>(&port), sizeof port);
    // This connection lasts for the one question; a PortFile makes its own.
    const Outcome outcome = Connection().call(Call::DescribeParallel, number, {}, {}, answer).outcome;
    if (outcome == Outcome::Gone) return refuse(ENOENT);
    // Comes before the test for permission, so the addresses can be read even where the port
    // itself may not be opened.
    if (isOfAddresses) return openAddresses(port);
    if (outcome == Outcome::NoPermission) return refuse(EACCES);
    return openPortFile(isOfAllPorts ? std::nullopt : std::optional(port.base));
}

}  // namespace
}  // namespace board::standin

using namespace board::standin;

extern "C" DORVEL_API int open(const char* path, int flags, ...) {
    static auto* const next = original<int(const char*, int, ...)>("open");
    if (const std::optional<int> own = openOwn(path)) return *own;
    std::va_list rest;
    va_start(rest, flags);
    // The caller passes a mode only with flags that create a file. Reading one that isn't there
    // would be undefined.
    const mode_t mode = __OPEN_NEEDS_MODE(flags) ? va_arg(rest, mode_t) : 0;
    va_end(rest);
    return next(path, flags, mode);
}

extern "C" DORVEL_API int close(int descriptor) {
    static auto* const next = original<int(int)>("close");
    // The entry goes before the descriptor does; otherwise another thread could be given the same
    // number while the old file still stands there. Deleting closes the connection's socket, which
    // enters this function again but finds no file under that number.
    if (fileOf(descriptor)) delete files[descriptor].exchange(nullptr);
    return next(descriptor);
}

extern "C" DORVEL_API int ioctl(int descriptor, unsigned long request, ...) {
    static auto* const next = original<int(int, unsigned long, ...)>("ioctl");
    std::va_list rest;
    va_start(rest, request);
    // Handed on unchanged for other files. PPCLAIM and PPRELEASE come without an argument, and
    // control() doesn't look at it then.
    auto* const argument = va_arg(rest, std::uint8_t*);
    va_end(rest);
    PortFile* const file = fileOf(descriptor);
    return file ? file->control(static_cast<unsigned>(request), argument)
                : next(descriptor, request, argument);
}

extern "C" DORVEL_API ssize_t pread(int descriptor, void* data, size_t count, off_t offset) {
    static auto* const next = original<ssize_t(int, void*, size_t, off_t)>("pread");
    PortFile* const file = fileOf(descriptor);
    return file ? file->access(offset, count, 0, static_cast<std::uint8_t*>(data))
                : next(descriptor, data, count, offset);
}

extern "C" DORVEL_API ssize_t pwrite(int descriptor, const void* data, size_t count, off_t offset) {
    static auto* const next = original<ssize_t(int, const void*, size_t, off_t)>("pwrite");
    PortFile* const file = fileOf(descriptor);
    // The null pointer marks the access as a write.
    return file ? file->access(offset, count, *static_cast<const std::uint8_t*>(data), nullptr)
                : next(descriptor, data, count, offset);
}
