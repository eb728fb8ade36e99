#include "platform/network/HostLookup.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <charconv>
#include <fstream>
#include <memory>

namespace platform {

std::optional<HostAddresses> lookUpHost(const std::string& name) {
    addrinfo wanted{};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = AI_CANONNAME;
    addrinfo* first = nullptr;
    if (getaddrinfo(name.c_str(), nullptr, &wanted, &first) != 0) return std::nullopt;
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> answer(first, &freeaddrinfo);

    HostAddresses host;
    if (first->ai_canonname) host.canonicalName = first->ai_canonname;
    for (const addrinfo* entry = first; entry; entry = entry->ai_next) {
        char dotted[INET_ADDRSTRLEN];
        const auto* address = reinterpret_cast<const sockaddr_in*>(entry->ai_addr);
        if (inet_ntop(AF_INET, &address->sin_addr, dotted, sizeof dotted))
            host.addresses.emplace_back(dotted);
    }
    return host;
}

std::optional<std::uint32_t> parseAddress(const std::string& dotted) {
    in_addr address;
    return inet_aton(dotted.c_str(), &address) ? std::optional(address.s_addr) : std::nullopt;
}

std::optional<std::uint32_t> machineNumber() {
    std::string id;
    std::ifstream("/etc/machine-id") >> id;
    std::uint32_t number = 0;
    constexpr std::size_t digits = 8;
    if (id.size() < digits) return std::nullopt;
    const auto [end, error] = std::from_chars(id.data(), id.data() + digits, number, 16);
    return error == std::errc() && end == id.data() + digits ? std::optional(number) : std::nullopt;
}

}  // namespace platform
