#include "cable/plugins/dorcomm/CableChoice.h"

#include <algorithm>
#include <span>
#include <string>

#include "cable/support/Settings.h"
#include "foundation/portability/text/UT_STR.h"
#include "platform/bytes/Letters.h"

namespace PelPluginInterface {
namespace {

constexpr int kMostPorts = 256;

std::string inCapitals(std::string_view text) {
    std::string capitals(text);
    std::ranges::transform(capitals, capitals.begin(), platform::upper<char>);
    return capitals;
}

// Of the number that begins at `place`, where the first port has the number `first`.
std::optional<int> indexAt(std::string_view port, std::size_t place, int first) {
    const int number = UT_STR::AToI(std::string(port.substr(std::min(place, port.size()))).c_str());
    return number >= first && number - first < kMostPorts ? std::optional(number - first) : std::nullopt;
}

}  // namespace

std::optional<int> usbPortIndex(std::string_view port) {
    constexpr std::string_view kName = "USB2";
    return port.size() <= kName.size() ? 0 : indexAt(port, kName.size(), 1);
}

std::optional<int> parallelPortIndex(std::string_view port) {
    constexpr std::string_view kDevice = "PARPORT", kName = "LPT";
    const std::size_t place = inCapitals(port).find(kDevice);
    return place != port.npos ? indexAt(port, place + kDevice.size(), 0) : indexAt(port, kName.size(), 1);
}

const char* portKind(std::string_view port) {
    static constexpr std::pair<const char*, const char*> kKinds[] = {
        {"LPT", "LPT"}, {"PARPORT", "LPT"}, {"USB2", "USB2"}, {"USB", "USB"}};
    const std::string capitals = inCapitals(port);
    for (const auto& [mark, kind] : kKinds) {
        if (capitals.find(mark) != capitals.npos) return kind;
    }
    return "AUTO";
}

bool isSerialNumber(std::string_view answer) {
    return answer != "false" && !DorCommNS::equalWithoutCase(answer, DorCommNS::kNotSupported);
}

Frequency chooseFrequency(bool isUsb, std::string_view text) {
    static constexpr int kUsb[] = {24'000'000, 12'000'000, 6'000'000, 3'000'000, 1'500'000, 750'000};
    static constexpr int kParallel[] = {5'000'000, 2'500'000, 1'250'000, 625'000, 200'000};
    for (const int hertz : isUsb ? std::span<const int>(kUsb) : kParallel) {
        if (text == std::to_string(hertz)) return {hertz, nullptr};
    }
    if (isUsb) return {6'000'000, "Unsupported frequency.  Using default frequency: 6 MHz.\n"};
    return {2'500'000, "Unsupported frequency.  Using default frequency: 2.5 MHz.\n"};
}

}  // namespace PelPluginInterface
