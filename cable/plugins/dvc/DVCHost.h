#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace PelPluginInterface {

// Where a virtual-cable server listens.
struct DVCHost {
    std::string name = "localhost";
    std::uint16_t port = 2540;

    // "host", "host:port" or ":port"; what isn't named keeps its default. Nothing when the port is no port.
    static std::optional<DVCHost> parse(std::string_view text);
};

// What a server says of itself: "name_v1.0:2048".
struct DVCServerInfo {
    std::uint32_t major = 1;
    std::uint32_t minor = 0;
    std::uint32_t vectorBytes = 1024;  // most that one vector of a shift may have

    static std::optional<DVCServerInfo> parse(std::string_view line);
};

// The number that the text begins with, 0 when there is none; the largest one in place of a larger one.
std::uint32_t leadingNumber(std::string_view text);

}  // namespace PelPluginInterface
