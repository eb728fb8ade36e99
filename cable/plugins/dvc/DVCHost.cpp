#include "cable/plugins/dvc/DVCHost.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace PelPluginInterface {

std::uint32_t leadingNumber(std::string_view text) {
    std::uint32_t number = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), number);
    return result.ec == std::errc::result_out_of_range ? std::numeric_limits<std::uint32_t>::max() : number;
}

std::optional<DVCHost> DVCHost::parse(std::string_view text) {
    DVCHost host;
    const std::size_t colon = text.find(':');
    if (colon != std::string_view::npos) {
        if (const std::string_view port = text.substr(colon + 1); !port.empty()) {
            const std::uint32_t number = leadingNumber(port);
            if (number == 0 || number > 0xFFFF) return std::nullopt;
            host.port = static_cast<std::uint16_t>(number);
        }
        text = text.substr(0, colon);
    }
    if (!text.empty()) host.name = text;
    return host;
}

std::optional<DVCServerInfo> DVCServerInfo::parse(std::string_view line) {
    // Each search begins at the mark before, and one that isn't there leaves none to find behind it.
    const std::size_t version = line.find('_');
    const std::size_t point = line.find('.', version);
    const std::size_t colon = line.find(':', point);
    if (colon == std::string_view::npos) return std::nullopt;
    constexpr std::size_t kMarkAndLetter = 2;  // "_v"
    const std::string_view major = line.substr(version, point - version);
    return DVCServerInfo{leadingNumber(major.substr(std::min(kMarkAndLetter, major.size()))),
                         leadingNumber(line.substr(point + 1)), leadingNumber(line.substr(colon + 1))};
}

}  // namespace PelPluginInterface
