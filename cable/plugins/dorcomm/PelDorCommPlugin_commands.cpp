#include <charconv>
#include <cstring>

#include "cable/plugins/dorcomm/CableChoice.h"
#include "cable/plugins/dorcomm/PelDorCommPlugin.h"
#include "foundation/portability/text/UT_STR.h"
#include "platform/ByteReader.h"
#include "platform/bytes/BitCopy.h"

namespace PelPluginInterface {
namespace {

using namespace DorCommNS;
using namespace DorCommNS::TamborNS;

constexpr std::int32_t kLeastBlockBytes = 1025;
constexpr std::uint32_t kSerialNumberRoom = 32;

// Nothing when the text isn't a decimal number from its first to its last character.
std::optional<int> wholeNumber(std::string_view text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    return error == std::errc() && end == text.end() ? std::optional(number) : std::nullopt;
}

std::uint32_t copyOption(const std::string& text, char* value, std::uint32_t room) {
    if (text.size() >= room) {
        printLog(1, "<PelDorCommPlugin> ERROR: Value buffer is too small.  valueLen=%u, requires=%u\n", room,
                 static_cast<unsigned>(text.size() + 1));
        return PELJTAG_INVALID_ARGUMENT;
    }
    std::memcpy(value, text.c_str(), text.size() + 1);
    return PELJTAG_SUCCESS;
}

}  // namespace

std::uint32_t PelDorCommPlugin::setSpeed(int hertz, int* before) {
    takeLastError();
    const int found = xcomm().setCableSpeed(hertz);
    if (before) *before = found;
    const unsigned error = takeLastError();
    return error == kNoError ? PELJTAG_SUCCESS : failure(error);
}

std::uint32_t PelDorCommPlugin::setOptionImpl(const char* key, const char* value) {
    if (!*orEmpty(key) || !value) return PELJTAG_INVALID_ARGUMENT;
    if (equalWithoutCase(key, "frequency")) {
        const std::optional<int> hertz = wholeNumber(value);
        return hertz ? withoutExceptions([&] { return setSpeed(*hertz); }) : PELJTAG_INVALID_ARGUMENT;
    }
    if (equalWithoutCase(key, "skip_rti_on_shift")) {
        skipsRtiOnShift_ = isTrue(value);
        return PELJTAG_SUCCESS;
    }
    if (equalWithoutCase(key, "exit_rti")) exitsAtWait_ = isTrue(value);
    if (!equalWithoutCase(key, "shift_blocksize")) {
        return withoutExceptions(
            [&] { return statusOf("setCableOption()", xcomm().setCableOption(key, value)); });
    }
    const std::int32_t bytes = UT_STR::AToI(value);
    if (bytes < kLeastBlockBytes) {
        printLog(1, "<PelDorCommPlugin --- setOptionImpl()> shift_blocksize is too small: %u\n",
                 static_cast<unsigned>(bytes));
        return PELJTAG_FAILURE;
    }
    blockBytes_ = static_cast<std::uint32_t>(bytes);
    return PELJTAG_SUCCESS;
}

std::uint32_t PelDorCommPlugin::getOptionImpl(const char* key, char* value, std::uint32_t* valueLength) {
    if (!*orEmpty(key) || !value || !valueLength || *valueLength == 0) return PELJTAG_INVALID_ARGUMENT;
    if (equalWithoutCase(key, "port_esn_list")) {
        return withoutExceptions([&] {
            const std::string list = cableList().substr(0, *valueLength - 1);
            *valueLength = static_cast<std::uint32_t>(list.size() + 1);
            return copyOption(list, value, *valueLength);
        });
    }
    const bool asksSerialNumber = equalWithoutCase(key, "electronic_sn");
    if (asksSerialNumber && *valueLength < kSerialNumberRoom) {
        printLog(1, "<PelDorCommPlugin> ERROR: value is too small to hold 32 char electronic_sn.\n");
        return PELJTAG_INVALID_ARGUMENT;
    }
    std::string text;
    const std::uint32_t status = withoutExceptions(
        [&] { return unlessTransferFails([&] { text = orEmpty(xcomm().getCableOption(key)); }); });
    if (PELJTAG_FAILED(status)) return status;
    return asksSerialNumber && !isSerialNumber(text) ? PELJTAG_FAILURE
                                                     : copyOption(text, value, *valueLength);
}

// One call of sendCommand. Numbers in it have 32 bits, the low byte first.
struct PelDorCommPlugin::Command {
    PelDorCommPlugin& plugin;
    platform::ByteReader in;
    const char* text;  // what goes in, when it came without its length
    void* out;
    std::uint32_t* outLength;

    std::uint32_t room() const { return out && outLength ? *outLength : 0; }

    std::uint32_t answer(const void* bytes, std::size_t size) {
        if (size > room()) return PELJTAG_INVALID_ARGUMENT;
        std::memcpy(out, bytes, size);
        *outLength = static_cast<std::uint32_t>(size);
        return PELJTAG_SUCCESS;
    }
    std::uint32_t answer(const std::string& text) { return answer(text.c_str(), text.size() + 1); }

    std::optional<int> decimal() {
        const std::string digits(text ? text : in.text(in.remaining()));
        return wholeNumber(digits.c_str());
    }

    std::uint32_t proxyPointer() {
        const DorComm* const facade = &plugin.xcomm();
        return answer(&facade, sizeof facade);
    }

    std::uint32_t skipRunTestIdle() {
        const bool skips = in.u8() != 0;
        if (in.failed()) return PELJTAG_INVALID_ARGUMENT;
        plugin.skipsRtiOnShift_ = skips;
        return PELJTAG_SUCCESS;
    }

    std::uint32_t setTapState() {
        const std::uint8_t state = in.u8();
        if (in.failed() || state >= PELJTAG_STATE_SIZE) return PELJTAG_INVALID_ARGUMENT;
        plugin.m_tap.setState(state);
        return PELJTAG_SUCCESS;
    }

    std::uint32_t scanEndState() {
        const std::uint32_t mode = in.u32();
        const std::int32_t state = in.i32();
        return in.failed() ? PELJTAG_INVALID_ARGUMENT : plugin.scanEndStateImpl(mode, state);
    }

    std::uint32_t goToStateAndWait() {
        const std::uint32_t state = in.u32(), clocks = in.u32(), microseconds = in.u32();
        DorComm& cable = plugin.xcomm();
        if (in.failed()) return PELJTAG_INVALID_ARGUMENT;
        if (state == kNone && microseconds == kNone)
            return plugin.giveClocks(clocks, [&](std::uint32_t now) { cable.waitTck(now); });
        if (state >= PELJTAG_STATE_SIZE) return PELJTAG_INVALID_ARGUMENT;
        const auto tapState = static_cast<TAP_STATE>(state);
        if (clocks != 0 && microseconds != 0) return PELJTAG_FAILURE;
        if (clocks != 0)
            return plugin.giveClocks(clocks, [&](std::uint32_t now) { cable.waitTck(tapState, now); });
        if (microseconds != 0) return plugin.waitIn(tapState, microseconds);
        return plugin.statusOf("gotoState()", cable.gotoState(tapState));
    }

    // They leave the TAP controller anywhere.
    std::uint32_t runDiagnostics() {
        const std::uint32_t status = plugin.statusOf("runDiagnostics()", plugin.xcomm().runDiagnostics());
        if (!plugin.isLocked()) return status;
        plugin.initializeTAP();
        const std::uint32_t moved = plugin.navigateTAP(PELJTAG_RUN_TEST_IDLE, 0);
        return PELJTAG_FAILED(status) ? status : moved;
    }

    std::uint32_t speedList() {
        const std::optional<int> highest = decimal();
        if (!highest) return PELJTAG_INVALID_ARGUMENT;
        std::list<int> speeds;
        if (!plugin.xcomm().getSpeedTable(speeds, *highest)) return plugin.statusOf("getSpeedTable()", false);
        std::string text;
        for (const int speed : speeds) text.append(text.empty() ? "" : ",").append(std::to_string(speed));
        if (text.size() >= room()) {
            printLog(
                1,
                "<PelDorCommPlugin> ERROR: SpeedList is larger than outbuf.  Required: %u, outbuflen: %u\n",
                static_cast<unsigned>(text.size() + 1), room());
        }
        return answer(text);
    }

    // Answers the speed before.
    std::uint32_t setFrequency() {
        const std::optional<int> hertz = decimal();
        if (!hertz || room() == 0) return PELJTAG_INVALID_ARGUMENT;
        int before = 0;
        const std::uint32_t status = plugin.setSpeed(*hertz, &before);
        return PELJTAG_FAILED(status) ? status : answer(std::to_string(static_cast<unsigned>(before)));
    }

    // The count of bits of a scan, if at least so many fields of them follow.
    std::optional<int> scanBits(unsigned fields) {
        const std::uint32_t bits = in.u32();
        const std::uint64_t needed = fields * platform::bytesOfBits(bits);
        if (in.failed()) {
            printLog(1, "<PelDorCommPlugin> ERROR: inbuflen requires atleast 4 bytes for bitlen.\n");
        } else if (in.remaining() < needed || bits > INT32_MAX) {
            printLog(1,
                     "<PelDorCommPlugin> ERROR: inbuflen requires atleast %u bytes for bitlen+buffersize.\n",
                     static_cast<unsigned>(sizeof bits + needed));
        } else {
            return static_cast<int>(bits);
        }
        return std::nullopt;
    }

    // The bits, and in the second half of the rest their mask, if it has room for one.
    template <std::uint8_t scanMode>
    std::uint32_t setPad() {
        const std::optional<int> bits = scanBits(1);
        if (!bits) return PELJTAG_INVALID_ARGUMENT;
        const auto rest = in.bytes(in.remaining());
        const bool hasMask = *bits > 0 && rest.size() / 2 >= platform::bytesOfBits(*bits);
        const std::uint8_t* const mask = hasMask ? &rest[rest.size() / 2] : nullptr;
        return plugin.statusOf("write()",
                               plugin.xcomm().write(scanMode, rest.data(), *bits, mask, nullptr, 0, nullptr));
    }

    // TDI and its mask, and perhaps the expected TDO and its mask.
    template <std::uint8_t scanMode>
    std::uint32_t programOrVerify() {
        const std::optional<int> bits = scanBits(2);
        if (!bits) return PELJTAG_INVALID_ARGUMENT;
        const std::uint64_t size = platform::bytesOfBits(*bits);
        const auto field = [&] { return in.remaining() > 0 ? in.bytes(size).data() : nullptr; };
        const std::uint8_t *const tdi = field(), *const tdiMask = field(), *const tdo = field(),
                                  *const tdoMask = field();
        if (in.failed()) return PELJTAG_INVALID_ARGUMENT;
        return plugin.statusOf(
            "write()", plugin.xcomm().write(scanMode, tdi, *bits, tdiMask, tdo, tdo ? *bits : 0, tdoMask));
    }

    template <std::uint32_t (Command::*run)()>
    std::uint32_t locked() {
        return plugin.underTargetLock([this] { return (this->*run)(); });
    }
};

std::uint32_t PelDorCommPlugin::sendCommandImpl(const char* command, const void* in, std::uint32_t inLength,
                                                void* out, std::uint32_t* outLength,
                                                const PelPluginProgress*) {
    static constexpr std::pair<std::string_view, std::uint32_t (Command::*)()> kCommands[] = {
        {"get_comm_proxy_ptr", &Command::proxyPointer},
        {"skip_rti_on_shift", &Command::skipRunTestIdle},
        {"set_tap_state", &Command::setTapState},
        {"scan_end_state", &Command::scanEndState},
        {"file_gotostate_and_wait", &Command::locked<&Command::goToStateAndWait>},
        {"run_diagnostics", &Command::runDiagnostics},
        {"get_speed_list", &Command::speedList},
        {"frequency", &Command::setFrequency},
        {"BS_HDR_SCAN", &Command::setPad<BS_HDR_SCAN>},
        {"BS_HIR_SCAN", &Command::setPad<BS_HIR_SCAN>},
        {"BS_TDR_SCAN", &Command::setPad<BS_TDR_SCAN>},
        {"BS_TIR_SCAN", &Command::setPad<BS_TIR_SCAN>},
        {"BS_ATOMIC_Fenwick_PROGRAM", &Command::locked<&Command::programOrVerify<BS_ATOMIC_Fenwick_PROGRAM>>},
        {"BS_ATOMIC_Fenwick_VERIFY", &Command::locked<&Command::programOrVerify<BS_ATOMIC_Fenwick_VERIFY>>},
        {"BS_START_Fenwick_PROGRAM", &Command::locked<&Command::programOrVerify<BS_START_Fenwick_PROGRAM>>},
        {"BS_START_Fenwick_VERIFY", &Command::locked<&Command::programOrVerify<BS_START_Fenwick_VERIFY>>},
    };
    if (!*orEmpty(command)) return PELJTAG_INVALID_ARGUMENT;
    Command call = {*this, platform::ByteReader(in, in ? inLength : 0),
                    inLength == 0 ? static_cast<const char*>(in) : nullptr, out, outLength};
    for (const auto& [name, run] : kCommands) {
        if (equalWithoutCase(command, name)) return withoutExceptions([&] { return (call.*run)(); });
    }
    printLog(1, "<PelDorCommPlugin> ERROR: Invalid cmd: %s\n", command);
    return PELJTAG_FAILURE;
}

}  // namespace PelPluginInterface
