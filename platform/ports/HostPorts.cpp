#include "platform/ports/HostPorts.h"

#include <cstdlib>
#include <filesystem>

#include "platform/files/Descriptor.h"
#include "platform/process/ChildProcess.h"

namespace platform {
namespace {

constexpr int kMostParallelPorts = 16;
constexpr int kMostSerialPorts = 32;

// The first line of one of the kernel's files, whose sizes say nothing about what they hold.
std::optional<std::string> firstLine(const std::string& path) {
    const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    char text[256];
    const std::int64_t size = file ? readSome(file.number(), text, sizeof text) : -1;
    if (size < 0) return std::nullopt;
    const std::string_view lines(text, static_cast<std::size_t>(size));
    return std::string(lines.substr(0, lines.find('\n')));
}

// Takes a number off the text. The kernel writes 0 where there is no address.
std::optional<std::uint16_t> takeAddress(const char*& text) {
    char* end = nullptr;
    const auto number = std::strtoull(text, &end, 0);
    text = end;
    if (number == 0 || number > UINT16_MAX) return std::nullopt;
    return static_cast<std::uint16_t>(number);
}

}  // namespace

std::vector<HostPort> parallelPortsOfHost(const std::string& root) {
    std::vector<HostPort> ports;
    for (int number = 0; number < kMostParallelPorts; ++number) {
        const std::string device = "parport" + std::to_string(number);
        const auto addresses = firstLine(root + "/proc/sys/dev/parport/" + device + "/base-addr");
        if (!addresses) continue;
        const char* rest = addresses->c_str();
        ports.push_back({number, device, takeAddress(rest), takeAddress(rest)});
    }
    return ports;
}

std::vector<HostPort> serialPortsOfHost(const std::string& root) {
    std::vector<HostPort> ports;
    for (int number = 0; number < kMostSerialPorts; ++number) {
        const std::string device = "ttyS" + std::to_string(number);
        const std::string folder = root + "/sys/class/tty/" + device;
        // The kernel keeps names ready for ports that aren't there; they have the type 0.
        if (firstLine(folder + "/type").value_or("0") == "0") continue;
        const std::string address = firstLine(folder + "/port").value_or("");
        const char* rest = address.c_str();
        ports.push_back({number, device, takeAddress(rest), std::nullopt});
    }
    return ports;
}

std::vector<HostUsbDevice> usbDevicesOfHost(const std::string& root) {
    std::vector<HostUsbDevice> devices;
    std::error_code error;
    std::filesystem::directory_iterator device(root + "/sys/bus/usb/devices", error);
    for (; !error && device != std::filesystem::directory_iterator(); device.increment(error)) {
        const auto vendor = firstLine(device->path() / "idVendor");
        if (vendor) devices.push_back({*vendor, firstLine(device->path() / "product").value_or("")});
    }
    return devices;
}

bool restartMachine() {
    const auto shutdown = ChildProcess::start({"/sbin/shutdown", "-r", "now"}, {});
    if (!shutdown || shutdown->wait(ChildProcess::kForever) != ChildProcess::Event::Ended) return false;
    const ChildProcess::Result result = shutdown->result();
    return result.exitCode == 0 && result.signal == 0 && result.error == 0;
}

}  // namespace platform
