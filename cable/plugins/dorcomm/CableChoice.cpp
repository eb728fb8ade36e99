#include "cable/plugins/dorcomm/CableChoice.h"

#include <charconv>
#include <span>
#include <string>

#include "cable/support/Settings.h"

namespace PelPluginInterface {
namespace {

using DorCommNS::beginsWith;

// The port whose number stands behind this word, where the first one has the number `first`.
std::optional<CablePort> numberedPort(const char* kind, std::string_view text, std::string_view word,
                                      int first) {
    constexpr int kMostPorts = 256;
    text.remove_prefix(word.size());
    int number = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    const bool isPort =
        error == std::errc() && end == text.end() && number >= first && number - first < kMostPorts;
    return isPort ? std::optional(CablePort{kind, number - first}) : std::nullopt;
}

}  // namespace

std::optional<CablePort> usbPort(std::string_view text) {
    static constexpr char kName[] = "USB2";
    if (DorCommNS::equalWithoutCase(text, "AUTO")) return CablePort{"AUTO", 0};
    if (DorCommNS::equalWithoutCase(text, kName)) return CablePort{kName, 0};
    return beginsWith(text, kName) ? numberedPort(kName, text, kName, 1) : std::nullopt;
}

std::optional<CablePort> parallelPort(std::string_view text) {
    constexpr std::string_view kDevice = "PARPORT", kName = "LPT";
    text.remove_prefix(text.rfind('/') + 1);
    if (beginsWith(text, kDevice)) return numberedPort("LPT", text, kDevice, 0);
    return beginsWith(text, kName) ? numberedPort("LPT", text, kName, 1) : std::nullopt;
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
