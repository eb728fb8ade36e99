#include "tests/board/cables/CableOptions.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "tests/board/Journal.h"

namespace board {
namespace {

struct Kind {
    std::string_view name;
    std::string_view meaning;
    void (*choose)(CableOptions& options);
};
template <CableKind kind, std::uint8_t version = 0>
void parallel(CableOptions& cable) {
    cable.kind = kind;
    cable.version = version;
    cable.firstSpeedCode = 0;
    cable.lastSpeedCode = 4;
    cable.shortestPeriod = std::chrono::nanoseconds(200);
}

constexpr Kind kKinds[] = {
    {"usb", "a USB cable, reached through libusb", [](CableOptions& cable) { cable.kind = CableKind::Usb; }},
    {"serial", "a USB cable that shows as a serial port",
     [](CableOptions& cable) { cable.kind = CableKind::Serial; }},
    {"tarn", "the legacy parallel cable", parallel<CableKind::Tarn>},
    {"merl", "a parallel cable for ECP mode (version 61)", parallel<CableKind::Merl, 0x61>},
    {"sorrel", "the same with a wide port (version 82)", parallel<CableKind::Sorrel, 0x82>},
    {"server", "a cable server with a cable at USB21",
     [](CableOptions& cable) { cable.kind = CableKind::Server; }},
};

struct Option {
    std::string_view name;
    std::string_view value;  // "N" is decimal and "HEX" hexadecimal; empty: takes none
    std::string_view meaning;
    void (*apply)(CableOptions& options, std::uint64_t value);
};

template <auto member>
void set(CableOptions& options, std::uint64_t value) {
    options.*member = static_cast<std::remove_reference_t<decltype(options.*member)>>(value);
}
template <bool CableOptions::*flag, bool value = true>
void turn(CableOptions& options, std::uint64_t) {
    options.*flag = value;
}

constexpr Option kOptions[] = {
    {"type", "HEX", "0004, 0005 (default), 0006, 0007 or 0605", set<&CableOptions::type>},
    {"version", "HEX", "the hardware type plus 32 times the revision (default: 04)",
     set<&CableOptions::version>},
    {"firmware", "HEX", "the version of its firmware (default: 1)", set<&CableOptions::firmwareVersion>},
    {"logic", "HEX", "that of its logic, FFFF when erased (default: 1)", set<&CableOptions::logicVersion>},
    {"esn", "HEX", "its serial number (default: 12345601, 12345602, ...)", set<&CableOptions::serialNumber>},
    {"packets", "N", "bytes in a USB packet: 512 (default) or 64", set<&CableOptions::packetSize>},
    {"slow-navigation", "", "takes the TMS of a move as data", turn<&CableOptions::takesSlowNavigation>},
    {"loopback-board", "", "has the board for its diagnostics", turn<&CableOptions::hasLoopbackBoard>},
    {"done-low", "", "its own FPGA doesn't run", turn<&CableOptions::isDone, false>},
    {"no-voltage", "", "finds the target without power", turn<&CableOptions::hasNoVoltage>},
    {"wrong-loopback", "", "echoes one byte wrongly", turn<&CableOptions::echoesWrongly>},
    {"no-permission", "", "may not be opened", turn<&CableOptions::forbidsAccess>},
    {"bad-esn", "", "has a wrong check byte in its serial number", turn<&CableOptions::hasBadCheckByte>},
    {"single-bytes", "", "sends every serial reply byte by byte", turn<&CableOptions::repliesInSingleBytes>},
    {"stays-old", "", "its logic takes no update", turn<&CableOptions::staysOld>},
    {"absent", "", "isn't plugged into its parallel port", turn<&CableOptions::isAbsent>},
    {"no-ecp", "", "its parallel port has no ECP registers", turn<&CableOptions::hasEcpRange, false>},
    {"fifo-stuck", "", "the FIFO of its port never empties", turn<&CableOptions::fifoNeverEmpties>},
    {"wrong-completion", "", "confirms waits and clocks wrongly", turn<&CableOptions::completesWrongly>},
    {"local-socket", "", "the server takes data through a local socket", turn<&CableOptions::hasLocalSocket>},
    {"lock-refused", "", "the server never grants its lock", turn<&CableOptions::refusesLock>},
    {"silent", "", "the server answers nothing", turn<&CableOptions::isSilent>},
    {"absurd-length", "", "the server's description claims a text of 2 GB",
     turn<&CableOptions::claimsAbsurdLength>},
    {"unplug-after", "N",
     "is pulled after N transfers, and plugged in again, but not into a parallel port; a server hangs up in "
     "mid-reply",
     set<&CableOptions::unplugsAfter>},
    {"refuse-after", "N", "the server doesn't do what it is asked after N requests",
     set<&CableOptions::refusesAfter>},
    {"timeout-after", "N", "doesn't answer the transfer after N", set<&CableOptions::timesOutAfter>},
    {"stall-after", "N", "refuses the USB request after N", set<&CableOptions::stallsAfter>},
    {"short-after", "N", "gives a byte too few in the read after N", set<&CableOptions::readsShortAfter>},
};

std::string row(std::string name, std::string_view meaning) {
    return text("  %-16s %s\n", name.c_str(), std::string(meaning).c_str());
}

[[noreturn]] void refuse(const char* what, std::string_view word) {
    throw std::runtime_error(
        text("there is no %s \"%s\"; --help lists them", what, std::string(word).c_str()));
}

// Takes the text up to the separator.
std::string_view take(std::string_view& text, char separator) {
    const std::string_view word = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(word.size() + 1, text.size()));
    return word;
}

}  // namespace

void CableOptions::apply(std::string_view word) {
    std::string_view digits = word;
    const std::string_view name = take(digits, '=');
    for (const Option& option : kOptions) {
        if (option.name != name) continue;
        std::uint64_t value = 0;
        const auto [end, error] =
            std::from_chars(digits.begin(), digits.end(), value, option.value == "N" ? 10 : 16);
        if (option.value.empty() ? digits.empty() : error == std::errc() && end == digits.end()) {
            return option.apply(*this, value);
        }
    }
    refuse("cable option", word);
}

CableOptions parseCable(std::string_view text) {
    const std::string_view name = take(text, ',');
    for (const Kind& kind : kKinds) {
        if (kind.name != name) continue;
        CableOptions options;
        kind.choose(options);
        while (!text.empty()) options.apply(take(text, ','));
        return options;
    }
    refuse("cable", name);
}

std::string cableHelp() {
    std::string help = "Cables:\n";
    for (const Kind& kind : kKinds) help += row(std::string(kind.name), kind.meaning);
    help += "\nOptions of a cable, with commas behind its kind:\n";
    for (const Option& option : kOptions) {
        help += row(std::string(option.name) + (option.value.empty() ? "" : "=") + std::string(option.value),
                    option.meaning);
    }
    return help;
}

bool isDue(std::optional<std::uint64_t>& fault) {
    if (!fault || (*fault)-- > 0) return false;
    fault.reset();
    return true;
}

}  // namespace board
