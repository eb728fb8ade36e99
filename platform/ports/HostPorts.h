#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// What the machine has for plugging a cable in, as its kernel tells. `root` is where "proc" and "sys" are.
namespace platform {

struct HostPort {
    int number = 0;      // the kernel's, from 0
    std::string device;  // "parport0", "ttyS1"
    // Of the first register, and of the first of the extended capabilities (ECP) of a parallel port.
    std::optional<std::uint16_t> address, extendedAddress;
};
std::vector<HostPort> parallelPortsOfHost(const std::string& root = "");
std::vector<HostPort> serialPortsOfHost(const std::string& root = "");

struct HostUsbDevice {
    std::string vendor;   // its id, four hexadecimal digits
    std::string product;  // what it calls itself; may be empty
};
std::vector<HostUsbDevice> usbDevicesOfHost(const std::string& root = "");

// Has the system end all programs and start anew; false when it doesn't, as for a user who may not.
bool restartMachine();

}  // namespace platform
