/*
 * Holds what the targets have in common: opening and closing, the lock, moving the TAP, waiting,
 * messages and the description of the chain. A caller opens the target, takes the lock, sets the
 * device count and then each IR length; only then can shifts to single devices work. opened_ and
 * locked_ steer this: closeTarget needs the first, navigateTAP the second. Operations call steps
 * with names in Impl, and a base step either does something simple or logs that the target lacks
 * it and fails.
 */
#include "cable/plugins/base/PelPluginBase.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <string_view>
#include <thread>

#include "platform/bytes/Letters.h"

namespace PelPluginInterface {
namespace {

template <std::size_t Size>
void setText(char (&field)[Size], std::string_view text) {
    // Keeps one place for the zero at the end, so a text that is too long is cut: a field of 8
    // takes 7 characters.
    const std::size_t length = std::min(text.size(), Size - 1);
    std::memcpy(field, text.data(), length);
    field[length] = '\0';
}

// Keeps a null pointer from reaching the %s of a log line when a state has no name.
const char* shownState(std::uint32_t state) {
    const char* name = tapStateName(state);
    return name ? name : "0 (NULL)";
}

std::uint32_t lacking(const char* step) {
    printLog(2, "PelPlugin::%s() is not implemented for this Target\n", step);
    return PELJTAG_FAILURE;
}

// The first argument that no type of target has; null without one. Passed over, a misspelled one would open
// another board, or have a cable's logic replaced that was to stay. Those of a session mean nothing here, so
// that programs can give both the same list.
const char* unknownArgument(std::uint32_t argc, const char* const* argv) {
    static constexpr std::string_view kKnown[] = {
        "type=", "port=", "esn=", "frequency=", "file=", "mode=", "fname=", "host=", "tckperiod=",
        "maxpacketsize=", "disableversioncheck=", "avoid_firmware_update=", "fast_open=",
        "skip_rti_on_shift=",
        // of a session
        "datadir=", "suppress_port_msgman=", "unloadtargetsondestroy=", "server=", "password="};
    // An argument is known if it begins with one of the names, in either case. PORT=21 cut to 5
    // characters matches port=, while ports=21 and a bare port match nothing. Empty arguments
    // pass.
    const auto isUnknown = [](std::string_view argument) {
        return !argument.empty() && std::ranges::none_of(kKnown, [argument](std::string_view start) {
            return platform::equalWithoutCase(argument.substr(0, start.size()), start);
        });
    };
    for (std::uint32_t i = 0; i < argc; ++i) {
        // A session takes its server also as two arguments each: -server NAME -port NUMBER.
        const std::string_view next = i + 1 < argc ? argv[i + 1] : "";
        // Without a following argument next is empty and passes as a number; the loop then simply
        // ends.
        const bool isNumber = next.find_first_not_of("0123456789") == next.npos;
        if (platform::equalWithoutCase(argv[i], "-server") ||
            (platform::equalWithoutCase(argv[i], "-port") && isNumber)) {
            // Skips the value, which would otherwise be looked up as an argument and reported as
            // unknown.
            ++i;
        } else if (isUnknown(argv[i])) {
            return argv[i];
        }
    }
    return nullptr;
}

}  // namespace

// These texts hold for all targets; target_name follows in openTarget, from the argument type.
PelPluginBase::PelPluginBase() {
    const MethodTrace trace("PelPlugin::PelPlugin");
    setText(info_.full_name, "PEL Plug-in");
    setText(info_.rawinfo, "PelPlugin Version 1.0");
}

PelPluginBase::~PelPluginBase() { const MethodTrace trace("PelPlugin::~PelPlugin"); }

// An earlier connection is closed before the arguments are checked, so a call refused for a bad
// argument has ended it all the same. opened_ turns true only after openTargetImpl has succeeded,
// so isOpened still says false to code that runs inside that step.
std::uint32_t PelPluginBase::openTarget(std::uint32_t argc, const char* const* argv,
                                        const PelPluginProgress* progress) {
    MethodTrace trace("PelPlugin::openTarget");
    return guarded([&]() -> std::uint32_t {
        if (isOpened()) {
            printLog(2, "Closing previously opened connection\n");
            closeTarget();
        }
        if (const char* const unknown = unknownArgument(argc, argv)) {
            sendMessage(PEL_MSG_ERROR,
                        (std::string("No target takes the argument ") + unknown + ".\n").c_str());
            return trace.status(PELJTAG_INVALID_ARGUMENT);
        }
        if (const char* type = findKey(argc, argv, "type")) setText(info_.target_name, type);
        if (PELJTAG_FAILED(initializeTarget(argc, argv))) return PELJTAG_FAILURE;
        // The step gets the address of this local copy, which is valid only until it returns. A
        // target that needs the progress later has to copy it.
        const PelPluginProgress given = progress ? *progress : PelPluginProgress{};
        const std::uint32_t status = openTargetImpl(argc, argv, &given);
        opened_ = !PELJTAG_FAILED(status);
        return trace.status(status);
    });
}

std::uint32_t PelPluginBase::closeTarget() {
    return traced("PelPlugin::closeTarget", [&]() -> std::uint32_t {
        if (!opened_) {
            sendMessage(PEL_MSG_ERROR, "<PelPlugin> closeTarget() called but target was not opened!\n");
            return PELJTAG_FAILURE;
        }
        // The unlock sends what a cable still holds back.
        const std::uint32_t unlocked = locked_ ? unlockTarget() : PELJTAG_SUCCESS;
        // Runs even when the unlock failed, so that the target is closed in any case.
        const std::uint32_t status = guarded([this] { return closeTargetImpl(); });
        // Cleared whatever the status, so that the next openTarget doesn't try to close the same
        // connection again.
        opened_ = false;
        // The failed unlock is reported first, as it can mean that held-back bits were not sent.
        return PELJTAG_FAILED(unlocked) ? unlocked : status;
    });
}

bool PelPluginBase::isOpened() {
    MethodTrace trace("PelPlugin::isOpened");
    trace.text(opened_ ? "true" : "false");
    return opened_;
}

std::uint32_t PelPluginBase::initializeTargetImpl(std::uint32_t, const char* const*) {
    return PELJTAG_SUCCESS;
}

std::uint32_t PelPluginBase::isConnectedImpl(std::uint32_t* connected) {
    if (!connected) return PELJTAG_INVALID_ARGUMENT;
    *connected = isOpened() ? 1 : 0;
    return PELJTAG_SUCCESS;
}

std::uint32_t PelPluginBase::getTAPStateImpl() { return m_tap.state(); }

// The lock isn't counted: a second call fails and leaves the first lock as it was.
std::uint32_t PelPluginBase::lockTargetImpl(std::uint32_t) {
    if (locked_) {
        printLog(1, "<PelPlugin> Port already locked by same handle!\n");
        return PELJTAG_FAILURE;
    }
    locked_ = true;  // navigateTAP asks for it
    initializeTAP();
    const std::uint32_t status = navigateTAP(PELJTAG_RUN_TEST_IDLE, 0);
    // The lock is kept only if the TAP got to Run-Test/Idle. After a failure there is nothing to
    // unlock.
    locked_ = !PELJTAG_FAILED(status);
    return status;
}

std::uint32_t PelPluginBase::unlockTargetImpl() {
    if (!locked_) {
        printLog(1, "<PelPlugin> Port lock not owned by this process\n");
        return PELJTAG_FAILURE;
    }
    // Has to come before the flag is cleared, as navigateTAP refuses to move without the lock.
    if (getTAPStateImpl() != PELJTAG_RUN_TEST_IDLE) navigateTAP(PELJTAG_RUN_TEST_IDLE, 0);
    locked_ = false;
    return PELJTAG_SUCCESS;
}

// Moves by way of the form without a wait and sleeps only if that worked. The flush makes the
// pause start after the clocks have gone out, not while a cable still holds them back.
std::uint32_t PelPluginBase::navigateTAPImpl(std::uint32_t state, std::uint32_t clocks,
                                             std::uint32_t microseconds) {
    const std::uint32_t status = navigateTAP(state, clocks);
    if (microseconds != 0 && !PELJTAG_FAILED(status)) {
        flush();
        if (!sleepFor(microseconds)) return giveUp();
        printLog(4, "<PelPlugin> navigateTAPImpl:Slept for %u microSeconds...\n", microseconds);
    }
    return status;
}

std::uint32_t PelPluginBase::waitTimeImpl(std::uint32_t microseconds) {
    // The status isn't looked at, so a target without a flush step of its own can still wait.
    flush();
    if (!sleepFor(microseconds)) return giveUp();
    printLog(4, "<PelPlugin> waitTimeImpl:Slept for %u us...\n", microseconds);
    return PELJTAG_SUCCESS;
}

std::uint32_t PelPluginBase::getTargetInfoImpl(PelJtagTargetInfo* info) {
    if (!info) return PELJTAG_FAILURE;
    *info = info_;
    return PELJTAG_SUCCESS;
}

std::uint32_t PelPluginBase::setOptionImpl(const char* key, const char* value) {
    if (!key) return PELJTAG_INVALID_ARGUMENT;
    // The key mode with the value fast is sent as mode=fast, with length 9, and with a null value
    // as mode=, with length 5. The zero at the end isn't counted.
    const std::string option = std::string(key) + "=" + (value ? value : "");
    return sendCommand("set", option.c_str(), static_cast<std::uint32_t>(option.size()), nullptr, nullptr,
                       nullptr);
}

std::uint32_t PelPluginBase::getOptionImpl(const char* key, char* value, std::uint32_t* valueLength) {
    if (!key) return PELJTAG_INVALID_ARGUMENT;
    // The bare key is the input here, and the caller's value and valueLength serve as the
    // command's output.
    return sendCommand("get", key, static_cast<std::uint32_t>(std::strlen(key)), value, valueLength, nullptr);
}

std::uint32_t PelPluginBase::isFileOutputImpl(std::uint32_t* isFile) {
    if (!isFile) return PELJTAG_INVALID_ARGUMENT;
    *isFile = 0;
    return PELJTAG_SUCCESS;
}

std::uint32_t PelPluginBase::cleanLocksImpl() { return lacking("cleanLocksImpl"); }
std::uint32_t PelPluginBase::flushImpl() { return lacking("flushImpl"); }
std::uint32_t PelPluginBase::setPinImpl(std::uint32_t, std::uint32_t) { return lacking("setPinImpl"); }
std::uint32_t PelPluginBase::getPinImpl(std::uint32_t, std::uint32_t*) { return lacking("getPinImpl"); }
std::uint32_t PelPluginBase::pulsePinImpl(std::uint32_t, std::uint32_t) { return lacking("pulsePinImpl"); }
std::uint32_t PelPluginBase::setWaitTimeAndRetriesImpl(std::uint32_t, std::uint32_t) {
    return lacking("setWaitTimeAndRetriesImpl");
}
std::uint32_t PelPluginBase::sendCommandImpl(const char*, const void*, std::uint32_t, void*, std::uint32_t*,
                                             const PelPluginProgress*) {
    return lacking("sendCommandImpl");
}
std::uint32_t PelPluginBase::writeCommentImpl(const char*) { return lacking("writeCommentImpl"); }
std::uint32_t PelPluginBase::writeHeaderImpl(const char*) { return lacking("writeHeaderImpl"); }
std::uint32_t PelPluginBase::scanEndStateImpl(std::uint32_t, std::int32_t) {
    return lacking("scanEndStateImpl");
}
std::uint32_t PelPluginBase::startOperationImpl(std::uint32_t) { return lacking("startOperationImpl"); }

void PelPluginBase::sendMessage(std::uint32_t msgType, const char* text) {
    struct Row {
        std::uint32_t msgType;
        std::uint32_t level;
        const char* prefix;
    };
    static constexpr Row kKnown[] = {
        {PEL_MSG_ERROR, 1, "Error:"}, {PEL_MSG_WARNING, 1, "Warning:"}, {PEL_MSG_STATUS, 2, "Status:"},
        {PEL_MSG_INFO, 2, "Info:"},   {PEL_MSG_NOISE, 2, ""},
    };
    if (!text || !*text) return;
    // The session gets the plain text; the prefix is only for the log.
    reportMessage(sessionHandle_, msgType, text);
    const auto* row = std::ranges::find(kKnown, msgType, &Row::msgType);
    // A type that isn't in the table is logged as Debug: at level 3.
    const Row shown = row == std::end(kKnown) ? Row{msgType, 3, "Debug:"} : *row;
    printLog(shown.level, "<PelPlugin> %s%s", shown.prefix, text);
}

// The common end of a wait that mayGoOn cut short, so that the message explains the failed status.
std::uint32_t PelPluginBase::giveUp() {
    sendMessage(PEL_MSG_ERROR, "The operation was given up before its end.\n");
    return PELJTAG_FAILURE;
}

// Sleeps in slices of 100 ms and asks mayGoOn before each. 250 ms make two slices and a rest of
// about 50 ms, for which it isn't asked; a wait of 100 ms or less doesn't ask at all.
bool PelPluginBase::sleepFor(std::uint32_t microseconds) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds kSlice(100);
    // A fixed end on the steady clock keeps slices that oversleep from adding up, and changes of
    // the system time from mattering.
    const Clock::time_point end = Clock::now() + std::chrono::microseconds(microseconds);
    while (end - Clock::now() > kSlice) {
        if (!mayGoOn()) return false;
        std::this_thread::sleep_for(kSlice);
    }
    std::this_thread::sleep_until(end);
    return true;
}

// The first match wins, in either case. The result points into argv behind the equals sign, for
// type=x at argv[i] + 5, and lives only as long as the caller's arguments.
const char* PelPluginBase::findKey(std::uint32_t argc, const char* const* argv, const char* key) {
    MethodTrace trace("PelPlugin::findKey");
    for (std::uint32_t i = 0; i < argc; ++i) {
        const std::string_view argument = argv[i];
        const std::size_t end = argument.find('=');
        if (!platform::equalWithoutCase(argument.substr(0, end), key)) continue;
        // A key without an equals sign ends the search with null, so callers can't tell it from a
        // missing one.
        return trace.text(end == std::string_view::npos ? nullptr : argv[i] + end + 1);
    }
    trace.number(0);
    return nullptr;
}

// Works on whole bytes: 9 bits write 2 bytes, so out needs room for both. out may be the same
// buffer as in.
std::uint32_t PelPluginBase::maskBuffer(std::uint8_t* out, const std::uint8_t* in, const std::uint8_t* mask,
                                        std::uint32_t bitCount) {
    return traced("PelPlugin::maskBuffer", [&]() -> std::uint32_t {
        if (!out || !in || !mask) {
            printLog(1, "<PelPlugin> Atleast one NULL buffer passed into maskBuffer.\n");
            return PELJTAG_FAILURE;
        }
        // In 32 bits the sum would wrap for a count near the maximum, and almost nothing would be
        // masked.
        const std::uint64_t bytes = (std::uint64_t{bitCount} + 7) / 8;
        for (std::uint64_t i = 0; i < bytes; ++i) out[i] = in[i] & mask[i];
        return PELJTAG_SUCCESS;
    });
}

// Sets the flag alone and leaves the TAP where it is, unlike lockTarget. navigateTAP and
// closeTarget go by the flag from then on.
std::uint32_t PelPluginBase::setLockFlag(std::uint8_t locked) {
    locked_ = locked != 0;
    return PELJTAG_SUCCESS;
}

bool PelPluginBase::mayDrive() const {
    if (!locked_) printLog(1, "<PelPlugin> Operation not permitted without obtaining an exclusive lock!\n");
    return locked_;
}

std::uint32_t PelPluginBase::getTAPState() {
    MethodTrace trace("PelPlugin::getTAPState");
    const std::uint32_t state = getTAPStateImpl();
    trace.text(tapStateName(state));
    return state;
}

std::uint32_t PelPluginBase::navigateTAP(std::uint32_t state, std::uint32_t clocks) {
    return traced("PelPlugin::navigateTAP", [&]() -> std::uint32_t {
        if (!mayDrive()) return PELJTAG_FAILURE;
        // Taken before the move, since the old state can't be asked for afterwards.
        const char* from = shownState(getTAPStateImpl());
        const std::uint32_t status = navigateTAPImpl(state, clocks);
        printLog(4, "PelPlugin::navigateTAP FROM %s TO(%s,%u) returning %d\n", from, shownState(state),
                 clocks, status);
        return status;
    });
}

std::uint32_t PelPluginBase::navigateTAP(std::uint32_t state, std::uint32_t clocks,
                                         std::uint32_t microseconds) {
    return traced("PelPlugin::navigateTAP", [&]() -> std::uint32_t {
        if (!mayDrive()) return PELJTAG_FAILURE;
        const char* from = shownState(getTAPStateImpl());
        // The base step calls the other form of navigateTAP, so the lock is checked twice and the
        // log shows both calls.
        const std::uint32_t status = navigateTAPImpl(state, clocks, microseconds);
        printLog(4, "PelPlugin::navigateTAP FROM %s TO(%s,%u,%u) returning %d\n", from, shownState(state),
                 clocks, microseconds, status);
        return status;
    });
}

std::uint32_t PelPluginBase::getDeviceCount() {
    return MethodTrace("PelPlugin::getDeviceCount").number(chain_.count());
}

std::uint32_t PelPluginBase::setDeviceCount(std::uint32_t count) {
    return traced("PelPlugin::setDeviceCount", [&]() -> std::uint32_t {
        if (count > JtagChain::kMostDevices) {
            printLog(1, "<PelPlugin> device count too large\n");
            return PELJTAG_FAILURE;
        }
        // Setting the same count again keeps the IR lengths and codes. Another count drops them
        // all, so it has to be set before them.
        if (count == chain_.count()) {
            printLog(4, "PelPlugin::setDeviceCount(%d) UNCHANGED\n", count);
            return PELJTAG_SUCCESS;
        }
        chain_.reset(count);
        printLog(4, "PelPlugin::setDeviceCount(%d)\n", count);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelPluginBase::getIRLength(std::uint32_t device) {
    // 0 means a length not yet set or a device that isn't there.
    return MethodTrace("PelPlugin::getIRLength").number(chain_.device(device).irLength);
}

std::uint32_t PelPluginBase::setIRLength(std::uint32_t device, std::uint32_t length) {
    return traced("PelPlugin::setIRLength", [&]() -> std::uint32_t {
        printLog(4, "PelPlugin::setIRLength(device=%d, len=%d)\n", device, length);
        if (device >= chain_.count()) {
            printLog(1, "<PelPlugin> ERROR:Attempted to set IRLength for device out of bounds\n");
            return PELJTAG_FAILURE;
        }
        if (length > JtagChain::kLongestIr) {
            printLog(1, "<PelPlugin> ERROR:IR length too large\n");
            return PELJTAG_FAILURE;
        }
        // Length 0 is accepted and makes the chain count as not fully known, so shifts to all its
        // devices are refused until a real length is set.
        chain_.setIrLength(device, length);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelPluginBase::getDeviceID(std::uint32_t device) {
    MethodTrace trace("PelPlugin::getDeviceID");
    // This is only logged; the result is then 0, as for a device without a code.
    if (device >= chain_.count()) printLog(1, "<PelPlugin> device count too large\n");
    return trace.number(chain_.device(device).idcode);
}

std::uint32_t PelPluginBase::setDeviceID(std::uint32_t device, std::uint32_t idcode) {
    return traced("PelPlugin::setDeviceID", [&]() -> std::uint32_t {
        printLog(4, "PelPlugin::setDeviceID(%d, %x)\n", device, idcode);
        if (device >= chain_.count()) {
            printLog(1, "<PelPlugin> device index out of bounds in setDeviceID\n");
            return PELJTAG_FAILURE;
        }
        chain_.setIdcode(device, idcode);
        return PELJTAG_SUCCESS;
    });
}

// Heading means towards TDI and trailing towards TDO. Both IR sums are valid only when all lengths
// are set.
std::uint32_t PelPluginBase::getIRHeadingPadBits(std::uint32_t device) const {
    return MethodTrace("PelPlugin::getIRHeadingPadBits").number(chain_.device(device).irBitsBefore);
}

std::uint32_t PelPluginBase::getIRTrailingPadBits(std::uint32_t device) const {
    return MethodTrace("PelPlugin::getIRTrailingPadBits").number(chain_.device(device).irBitsAfter);
}

std::uint32_t PelPluginBase::getDRHeadingPadBits(std::uint32_t device) const {
    // One BYPASS bit for each device nearer TDI, which makes 2 for device 2.
    return MethodTrace("PelPlugin::getDRHeadingPadBits").number(chain_.drBitsBefore(device));
}

std::uint32_t PelPluginBase::getDRTrailingPadBits(std::uint32_t device) const {
    // With 5 devices, device 1 has 5 - 1 - 1 = 3 bits after it.
    return MethodTrace("PelPlugin::getDRTrailingPadBits").number(chain_.drBitsAfter(device));
}

}  // namespace PelPluginInterface
