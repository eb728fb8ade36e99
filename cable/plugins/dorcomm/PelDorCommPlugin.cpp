#include "cable/plugins/dorcomm/PelDorCommPlugin.h"

#include <cstdio>
#include <cstring>
#include <new>
#include <stdexcept>

#include "cable/comm/list/MultipleCableManager.h"
#include "cable/plugins/dorcomm/CableChoice.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/ProgressInterfaceClass.h"
#include "cable/support/exception/TamborException.h"

namespace PelPluginInterface {
namespace {

using namespace DorCommNS;

constexpr int kCompatibilitySpeed = 200'000;
// For a call without the lock, in seconds.
constexpr int kLockWait = 1;

// The cable library's progress functions take no context, so the open that runs in this thread leaves its
// caller here.
thread_local PelPluginProgress openProgress;

class OpenProgress {
public:
    explicit OpenProgress(const PelPluginProgress& progress) { openProgress = progress; }
    ~OpenProgress() { openProgress = {}; }
};

bool cableProgressCallback(Callback& record) {
    const auto [handle, report] = openProgress;
    const auto total = static_cast<std::uint32_t>(record.getTotalCount());
    if (!report) return false;
    switch (record.getProgressStatus()) {
        case Callback::kStart:
            report(handle, total, 0, 0);
            break;
        case Callback::kStep:
            report(handle, total, static_cast<std::uint32_t>(record.getCurrentCount()), 1);
            break;
        case Callback::kEnd:
            report(handle, total, total, 2);
            openProgress = {};
            break;
    }
    return false;
}

// The library that keeps the function stays when this one is unloaded.
const struct Unloading {
    ~Unloading() { ProgressInterfaceClass::setCallbackFunction(nullptr); }
} unloading;

template <std::size_t Size>
void setText(char (&field)[Size], const char* text) {
    std::snprintf(field, Size, "%s", orEmpty(text));
}

std::optional<int> cablePin(std::uint32_t pin) {
    static constexpr int kPins[] = {TamborNS::CABLE_PIN_TDI, TamborNS::CABLE_PIN_RD_TDO,
                                    TamborNS::CABLE_PIN_TMS, TamborNS::CABLE_PIN_TCK};
    return pin < std::size(kPins) ? std::optional(kPins[pin]) : std::nullopt;
}

int lengthOf(const char* text) { return static_cast<int>(strnlen(text, INT32_MAX)); }

}  // namespace

PelDorCommPlugin::~PelDorCommPlugin() {
    if (isOpened()) closeTarget();
}

DorComm& PelDorCommPlugin::xcomm() {
    if (!xcomm_) throw std::logic_error("No cable is open");
    return *xcomm_;
}

bool PelDorCommPlugin::isOfType(std::string_view type) {
    return equalWithoutCase(targetInfo().target_name, type);
}

std::uint32_t PelDorCommPlugin::statusOf(const char* call, bool isDone) {
    printLog(6, "<PelDorCommPlugin> xcomm->%s returned %s\n", call, textOf(isDone));
    if (isDone) return PELJTAG_SUCCESS;
    const unsigned error = takeLastError();
    return mayGoOn() ? failure(error) : giveUp() | error;
}

std::uint32_t PelDorCommPlugin::failure(unsigned errorCode) {
    static constexpr std::pair<unsigned, const char*> kAdvice[] = {
        {kTransferFailed,
         "A transfer to the cable failed. Check that the cable is plugged in, then open the target again and "
         "repeat the operation.\n"},
        {kCableLocked, "Another program has locked the cable. Try again when it is done.\n"},
        {kNoLock,
         "The system has no lock for the cable. Check that /dev/shm can be written and isn't full.\n"},
        {kConnectionFailed,
         "No working cable was found. Check that it is plugged in, and that the port is right.\n"},
        {kSpeedRefused,
         "The cable doesn't have this frequency, and keeps the one before. The command get_speed_list tells "
         "those that "
         "it has.\n"},
    };
    for (const auto& [code, advice] : kAdvice) {
        // A writer has said what is wrong with its file.
        if (code == errorCode && !isOfType(kFileType)) sendMessage(PEL_MSG_ERROR, advice);
    }
    return PELJTAG_FAILURE | errorCode;
}

std::uint32_t PelDorCommPlugin::unlessTransferFails(const std::function<void()>& call) {
    takeLastError();
    call();
    const unsigned error = takeLastError();
    return error == kTransferFailed || error == kCableLocked ? failure(error) : PELJTAG_SUCCESS;
}

std::uint32_t PelDorCommPlugin::withoutExceptions(const Step& step) {
    try {
        return step();
    } catch (const TamborException& problem) {
        problem.generateReport();
        return failure(takeLastError());
    }
}

std::uint32_t PelDorCommPlugin::takeCable(int secondsToWait) {
    std::uint32_t status = statusOf("lock()", xcomm().lock(secondsToWait));
    if (PELJTAG_FAILED(status) || isTrue(xcomm().getCableOption("power"))) return status;
    xcomm().setCableOption("skip_cable_status_check", "true");
    status = statusOf("setCableOption(power)", xcomm().setCableOption("power", "true"));
    if (!PELJTAG_FAILED(status)) return status;
    printLog(1, "<PelDorCommPlugin> ERROR: xcomm power on failed\n");
    xcomm().unlock();
    return status;
}

std::uint32_t PelDorCommPlugin::underLock(const Step& step) {
    if (isLocked() || isOfType(kFileType)) return step();
    return withoutExceptions([&] {
        std::uint32_t status = takeCable(kLockWait);
        if (PELJTAG_FAILED(status)) return status;
        status = guarded(step);
        const std::uint32_t unlocked = statusOf("unlock()", xcomm().unlock());
        return PELJTAG_FAILED(status) ? status : unlocked;
    });
}

std::uint32_t PelDorCommPlugin::underTargetLock(const Step& step) {
    if (isLocked() || isOfType(kFileType)) return step();
    std::uint32_t status = lockTarget(1000 * kLockWait);
    if (PELJTAG_FAILED(status)) return status;
    status = guarded(step);
    const std::uint32_t unlocked = isLocked() ? unlockTarget() : PELJTAG_SUCCESS;
    return PELJTAG_FAILED(status) ? status : unlocked;
}

std::uint32_t PelDorCommPlugin::refuse(const char* log, const char* message) {
    if (log) printLog(1, "<PelDorCommPlugin> %s\n", log);
    sendMessage(PEL_MSG_ERROR, message);
    return PELJTAG_INVALID_ARGUMENT;
}

std::uint32_t PelDorCommPlugin::initializeTargetImpl(std::uint32_t argc, const char* const* argv) {
    const char* const type = findKey(argc, argv, "type");
    if (!type) return refuse("Invalid Target Type", nullptr);
    printLog(4, "<PelDorCommPlugin> Target Type: %s\n", type);
    setText(targetInfo().target_name, type);
    if (isOfType(kFileType)) return chooseFile(argc, argv);
    if (isOfType(kAutoType)) {
        const char* const port = findKey(argc, argv, "port");
        if (*orEmpty(port) && usbPort(port).value_or(CablePort{"", 1}).index != 0) {
            return refuse(
                nullptr,
                "A target of the type auto is the first cable that is found. For another port take the type "
                "dorvel_vantorusb or dorvel_parallel.\n");
        }
        portName_ = "AUTO";
        portIndex_ = 0;
        frequency_ = TamborNS::kDefaultSpeed;
        return PELJTAG_SUCCESS;
    }
    const std::uint32_t status = choosePort(argc, argv);
    return PELJTAG_FAILED(status) ? status : selectFrequency(findKey(argc, argv, "frequency"));
}

std::uint32_t PelDorCommPlugin::chooseFile(std::uint32_t argc, const char* const* argv) {
    portName_ = orEmpty(findKey(argc, argv, "file"));
    if (portName_.empty()) return refuse(nullptr, "File argument is required for type dorvel_file\n");
    if (equalWithoutCase(portName_, "AUTO")) portName_ = "./" + portName_;  // else a cable would be opened
    const char* const mode = orEmpty(findKey(argc, argv, "mode"));
    const bool appends = equalWithoutCase(mode, "append");
    if (!appends && *mode && !equalWithoutCase(mode, "new"))
        return refuse(nullptr, "The mode of a vector file is append or new. The file is as it was.\n");
    portIndex_ = equalWithoutCase(portName_, "null") ? 0
                 : appends                           ? TamborNS::kAppendedFile
                                                     : TamborNS::kNewFile;
    frequency_ = 0;
    return PELJTAG_SUCCESS;
}

std::uint32_t PelDorCommPlugin::choosePort(std::uint32_t argc, const char* const* argv) {
    constexpr char kNeedsPort[] =
        "The cable needs an argument such as port=USB21 or port=LPT1, or esn=SERIAL_NUMBER.\n";
    const char* const port = findKey(argc, argv, "port");
    const char* const serialNumber = findKey(argc, argv, "esn");
    if (serialNumber && !*serialNumber) return refuse("Invalid ESN Argument", kNeedsPort);
    if (!serialNumber && !*orEmpty(port)) return refuse("Invalid Port Argument", kNeedsPort);
    if (serialNumber) printLog(4, "<PelDorCommPlugin> Using esn instead of port argument\n");

    const std::optional<CablePort> chosen = !*orEmpty(port)      ? usbPort("USB2")
                                            : isOfType(kUsbType) ? usbPort(port)
                                                                 : parallelPort(port);
    if (!chosen && isOfType(kUsbType)) {
        return refuse(nullptr, "Invalid port argument.  Please select a value between USB21 and USB2256\n");
    }
    if (!chosen) return refuse("Invalid Port Argument", kNeedsPort);
    portName_ = chosen->kind;
    portIndex_ = chosen->index;
    printLog(4, "<PelDorCommPlugin> Port Index: %u\n", static_cast<unsigned>(portIndex_));
    return PELJTAG_SUCCESS;
}

std::uint32_t PelDorCommPlugin::selectFrequency(const char* text) {
    if (const char* const forced = setting("DOR_TAMBOR_ENV_LPT_SETCLOCK_VALUE")) {
        text = forced;
        printLog(4, "<PelDorCommPlugin> Frequency set from DOR_TAMBOR_ENV_LPT_SETCLOCK_VALUE to %s\n", text);
    }
    if (!text) printLog(4, "<PelDorCommPlugin> Frequency key not found, setting to default speed\n");
    const Frequency frequency = chooseFrequency(isOfType(kUsbType), orEmpty(text));
    sendMessage(PEL_MSG_WARNING, frequency.warning);
    frequency_ = frequency.hertz;
    printLog(4, "<PelDorCommPlugin> Frequency set to %d\n", frequency_);
    if (frequency_ != 24'000'000) return PELJTAG_SUCCESS;
    return refuse(nullptr, "24 MHz is not supported.  Please select another frequency.\n");
}

void PelDorCommPlugin::createXcomm() {
    xcomm_ = std::make_unique<DorComm>(false, nullptr, portIndex_);
    const auto outcome = [](bool isSet) { return isSet ? "set!" : "not set"; };
    printLog(6, "<PelDorCommPlugin::createXcomm> firmware callback %s\n",
             outcome(ProgressInterfaceClass::setCallbackFunction(cableProgressCallback)));
    printLog(6, "<PelDorCommPlugin::createXcomm> autodetect callback %s\n",
             outcome(xcomm_->setCallbackFunction(cableProgressCallback)));
}

std::uint32_t PelDorCommPlugin::openTargetImpl(std::uint32_t argc, const char* const* argv,
                                               const PelPluginProgress* progress) {
    const OpenProgress reporting(*progress);
    createXcomm();
    exitsAtWait_ = false;
    const std::uint32_t status = withoutExceptions([&] { return openCable(argc, argv); });
    if (PELJTAG_FAILED(status)) {
        xcomm_.reset();
        return status;
    }
    printLog(4, "<PelDorCommPlugin> open cable successful\n");
    setText(targetInfo().target_uid, "");
    describeCable();
    printLog(4, "<PelDorCommPlugin> %s\n", targetInfo().rawinfo);
    if (isTrue(findKey(argc, argv, "SKIP_RTI_ON_SHIFT"))) {
        skipsRtiOnShift_ = true;
        printLog(4, "skipRTIOnShift = true\n");
    }
    return PELJTAG_SUCCESS;
}

std::uint32_t PelDorCommPlugin::openCable(std::uint32_t argc, const char* const* argv) {
    if (isTrue(findKey(argc, argv, "AVOID_FIRMWARE_UPDATE")))
        xcomm().setCableOption("skip_cable_update", "true");
    const char* const serialNumber = findKey(argc, argv, "esn");
    if (serialNumber && !isOfType(kFileType)) {
        if (const std::uint32_t status = findBySerialNumber(serialNumber); PELJTAG_FAILED(status))
            return status;
    }
    if (const char* const fastOpen = findKey(argc, argv, "fast_open"))
        xcomm().setCableOption("fast_open", fastOpen);

    if (setCable()) return PELJTAG_SUCCESS;
    printLog(1, "<PelDorCommPlugin> open cable failed\n");
    if (portName_ == "LPT" && isOfType(kParallelType) && frequency_ > kCompatibilitySpeed) {
        printLog(4, "<PelDorCommPlugin> open cable (Merl mode) failed\n");
        printLog(4, "<PelDorCommPlugin> attempting to open cable in Tarn mode\n");
        frequency_ = kCompatibilitySpeed;
        if (setCable()) {
            printLog(4, "<PelDorCommPlugin> open cable in Tarn mode successful\n");
            return PELJTAG_SUCCESS;
        }
        printLog(1, "<PelDorCommPlugin> open cable (Tarn mode) failed\n");
    }
    return failure(takeLastError());
}

bool PelDorCommPlugin::setCable() {
    takeLastError();
    return xcomm().setCable(portName_.c_str(), portIndex_, frequency_, TamborNS::MODE_BS, false, nullptr,
                            false);
}

std::uint32_t PelDorCommPlugin::findBySerialNumber(const char* serialNumber) {
    takeLastError();
    MultipleCableManager cables;
    for (const Cable* const cable : *cables.enumerateCables("")) {
        if (!equalWithoutCase(cable->getESN(), serialNumber)) continue;
        portName_ = "USB2";
        portIndex_ = cable->getPortNumber() - 1;
        return PELJTAG_SUCCESS;
    }
    sendMessage(PEL_MSG_ERROR, ("Cable not found, ESN: " + std::string(serialNumber) + "\n").c_str());
    return failure(takeLastError());
}

std::string PelDorCommPlugin::cableList() {
    std::string list;
    MultipleCableManager cables;
    for (const Cable* const cable : *cables.enumerateCables("")) {
        list +=
            Port::formatted("%sUSB2%d=%s", list.empty() ? "" : ",", cable->getPortNumber(), cable->getESN());
    }
    return list;
}

std::uint32_t PelDorCommPlugin::closeTargetImpl() {
    if (!xcomm_) return PELJTAG_SUCCESS;
    describeCable();
    if (targetInfo().target_flags & 1) {
        printLog(6,
                 "<PelDorCommPlugin --- closeTargetImpl()> Firmware update flag set, will not set power to "
                 "false\n");
    } else {
        powerOff();
    }
    const std::unique_ptr<DorComm> cable = std::move(xcomm_);
    return withoutExceptions([&] {
        const bool isFile = cable->isFileOutput();
        takeLastError();
        cable->close(true);
        // The last of a file is written only now.
        const unsigned error = takeLastError();
        return isFile && error != kNoError ? PELJTAG_FAILURE | error : PELJTAG_SUCCESS;
    });
}

// Not of a cable that another program is busy with.
void PelDorCommPlugin::powerOff() {
    if (xcomm().hasFailed() || (!isLocked() && PELJTAG_FAILED(lockTarget(1000 * kLockWait)))) return;
    xcomm().setCableOption("skip_cable_status_check", "true");
    xcomm().setCableOption("power", "false");
    unlockTarget();
}

std::uint32_t PelDorCommPlugin::lockTargetImpl(std::uint32_t milliseconds) {
    const int shown = static_cast<int>(milliseconds);
    if (isLocked()) {
        printLog(1, "<PelDorCommPlugin> lockTargetImpl(%d) - ERROR: Target already locked by this process\n",
                 shown);
        return PELJTAG_FAILURE | kCableLocked;
    }
    const int seconds =
        milliseconds == kNone ? DorComm::kForever : static_cast<int>((milliseconds + 999ull) / 1000);
    std::uint32_t status = withoutExceptions([&] { return takeCable(seconds); });
    printLog(4, "<PelDorCommPlugin> xcomm->lock(timeoutSec=%d (%d ms)) returned %s\n", seconds, shown,
             textOf(!PELJTAG_FAILED(status)));
    if (PELJTAG_FAILED(status)) return status;

    status = PelPluginBase::lockTargetImpl(milliseconds);
    printLog(4, "<PelDorCommPlugin> PelPlugin::lockTargetImpl(%d) returned %s\n", shown,
             PELJTAG_FAILED(status) ? "PEL_FAILURE" : "PEL_SUCCESS");
    if (!PELJTAG_FAILED(status)) return status;
    printLog(1, "<PelDorCommPlugin> ERROR: DorComm lock succeeded but PelPlugin::lockTargetImpl failed\n");
    xcomm().unlock();
    return status;
}

// The lock is given back also when what the cable still held can't be sent.
std::uint32_t PelDorCommPlugin::unlockTargetImpl() {
    if (!isLocked()) return PelPluginBase::unlockTargetImpl();
    const std::uint32_t moved = navigateTAP(PELJTAG_RUN_TEST_IDLE, 0);
    setLockFlag(false);
    const std::uint32_t unlocked = statusOf("unlock()", xcomm().unlock());
    return PELJTAG_FAILED(moved) ? moved : unlocked;
}

// The lock of a program that has ended is free by itself, and a living one is still using its cable.
std::uint32_t PelDorCommPlugin::cleanLocksImpl() { return xcomm_ ? closeTarget() : PELJTAG_SUCCESS; }

std::uint32_t PelDorCommPlugin::getTargetInfoImpl(PelJtagTargetInfo* info) {
    describeCable();
    if (!info) return PELJTAG_INVALID_ARGUMENT;
    *info = targetInfo();
    return PELJTAG_SUCCESS;
}

void PelDorCommPlugin::describeCable() {
    PelJtagTargetInfo& info = targetInfo();
    if (!xcomm_) return setText(info.rawinfo, "Unable to determine cable information");
    CableInfo cable;
    if (!xcomm_->getInfo(cable)) return;
    const char* const name = orEmpty(cable.getDisplayCableName());
    setText(info.plugin_name, "libPelDorCommPlugin");
    setText(info.plugin_ver, "1.0");
    setText(info.vendor, "Dorvel");
    setText(info.frequency, cable.getDisplaySpeedString());
    setText(info.port, cable.getDisplayPortName());
    setText(info.full_name, equalWithoutCase(name, "Tarn") ? "Parallel Compatibility Mode" : name);
    Port::snprintf(info.rawinfo, sizeof info.rawinfo,
                   "Cable: %s,PortName: %s,PortNumber: %d,PortSpeed: %d,ServerName: %s,Alias: %s", name,
                   orEmpty(cable.getPortName()), cable.getPortNumber(), cable.getPortSpeed(),
                   orEmpty(cable.getServerName()), orEmpty(cable.getAlias()));
    const unsigned flags = cable.getFlags();
    info.target_flags = (flags & CableInfo::kNeedsUpdate ? 1 : 0) | (flags & CableInfo::kHighSpeed ? 2 : 0) |
                        (flags & (CableInfo::kEmbedded | CableInfo::kSecondGeneration));

    if (*info.target_uid) return;
    const std::string serialNumber = orEmpty(xcomm_->getCableOption("electronic_sn"));
    const bool isKnown = !serialNumber.empty() && isSerialNumber(serialNumber);
    setText(info.target_uid, isKnown ? serialNumber.c_str() : "00000000000000");
}

// While another program has the cable nobody can tell.
std::uint32_t PelDorCommPlugin::isConnectedImpl(std::uint32_t* connected) {
    if (!connected) return PELJTAG_INVALID_ARGUMENT;
    return withoutExceptions([&] {
        takeLastError();
        *connected = xcomm_ && xcomm_->isConnected(false);
        return takeLastError() == kCableLocked ? failure(kCableLocked) : PELJTAG_SUCCESS;
    });
}

std::uint32_t PelDorCommPlugin::flushImpl() { return statusOf("waitTime(0)", xcomm().waitTime(0, true)); }

std::uint32_t PelDorCommPlugin::setPinImpl(std::uint32_t pin, std::uint32_t value) {
    if (!cablePin(pin)) return PELJTAG_INVALID_ARGUMENT;
    return underLock(
        [&] { return statusOf("setPin()", xcomm().setPin(*cablePin(pin), static_cast<int>(value))); });
}

std::uint32_t PelDorCommPlugin::getPinImpl(std::uint32_t pin, std::uint32_t* value) {
    if (!cablePin(pin) || !value) return PELJTAG_INVALID_ARGUMENT;
    return underLock([&] { return unlessTransferFails([&] { *value = xcomm().readPin(*cablePin(pin)); }); });
}

std::uint32_t PelDorCommPlugin::pulsePinImpl(std::uint32_t pin, std::uint32_t count) {
    if (!cablePin(pin) || count > INT32_MAX) return PELJTAG_INVALID_ARGUMENT;
    constexpr std::uint32_t kPulsesInSlice = 500;  // of the other pins, whose every edge may be a transfer
    const auto pulse = [&](std::uint32_t now) {
        return statusOf("pulsePin()", xcomm().pulsePin(*cablePin(pin), static_cast<int>(now)));
    };
    return underLock(
        [&] { return inSlices(count, pin == PELJTAG_TCK ? kClocksInSlice : kPulsesInSlice, pulse); });
}

std::uint32_t PelDorCommPlugin::waitTimeImpl(std::uint32_t microseconds) {
    return underLock([&] { return waitIn(std::nullopt, microseconds); });
}

std::uint32_t PelDorCommPlugin::setWaitTimeAndRetriesImpl(std::uint32_t microseconds, std::uint32_t retries) {
    const auto count = static_cast<std::uint8_t>(std::min<std::uint32_t>(retries, UINT8_MAX));
    return unlessTransferFails([&] { xcomm().setWaitTimeAndRetries(microseconds, count); });
}

std::uint32_t PelDorCommPlugin::isFileOutputImpl(std::uint32_t* isFile) {
    if (!isFile) return PELJTAG_INVALID_ARGUMENT;
    *isFile = xcomm().isFileOutput();
    return PELJTAG_SUCCESS;
}

std::uint32_t PelDorCommPlugin::writeCommentImpl(const char* text) {
    if (!text) return PELJTAG_INVALID_ARGUMENT;
    return unlessTransferFails([&] { xcomm().writeComment(text, lengthOf(text)); });
}

std::uint32_t PelDorCommPlugin::writeHeaderImpl(const char* text) {
    if (!text) return PELJTAG_INVALID_ARGUMENT;
    return statusOf("writeHeader()", xcomm().writeHeader(text, lengthOf(text)));
}

std::uint32_t PelDorCommPlugin::scanEndStateImpl(std::uint32_t scanMode, std::int32_t state) {
    if (state < 0 || state >= TamborNS::kTapStateCount) return PELJTAG_INVALID_ARGUMENT;
    const TamborNS::SCAN_MODE mode = scanMode != 0 ? TamborNS::SCAN_DR : TamborNS::SCAN_IR;
    return statusOf("scanEndState()", xcomm().scanEndState(mode, static_cast<TamborNS::TAP_STATE>(state)));
}

std::uint32_t PelDorCommPlugin::startOperationImpl(std::uint32_t retry) {
    return statusOf("startOperation()", xcomm().startOperation(static_cast<int>(retry)));
}

}  // namespace PelPluginInterface

PelPluginInterface::PelPlugin* PelPlugin_create() {
    return new (std::nothrow) PelPluginInterface::PelDorCommPlugin;
}
