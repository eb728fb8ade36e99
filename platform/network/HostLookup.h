#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct HostAddresses {
    std::string canonicalName;           // the host's own name, empty when the name service has none
    std::vector<std::string> addresses;  // IPv4, as dotted decimal, in the order of the name service
};

// Nothing when the name service doesn't know the host.
std::optional<HostAddresses> lookUpHost(const std::string& name);

// A dotted decimal IPv4 address as a number whose first byte in memory is the address's first part.
std::optional<std::uint32_t> parseAddress(const std::string& dotted);

// A number that stays with this installation of the operating system; nothing when it has none.
std::optional<std::uint32_t> machineNumber();

}  // namespace platform
