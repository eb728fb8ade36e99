#include "cable/comm/parallel/MerlCable.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "cable/comm/DriverInstaller.h"
#include "cable/comm/MicroTimer.h"
#include "cable/support/CableData.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/thread/WorkLimit.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

constexpr int kMerlType = 1, kSorrelType = 2;
// The first revisions of a Sorrel that can do so.
constexpr int kReadsWideportInBlocks = 5, kHasStatusRegister = 5, kReadsWithoutTdi = 6;

constexpr int kStatusRegister = 0, kAdapterRegister = 9;
constexpr std::uint8_t kOvercurrent = 0x01;

// Where a Sorrel looks for its reference voltage in each mode.
struct Voltage {
    MODE_TYPE mode;
    std::uint8_t statusBit;
    const char* whenMissing;
};
constexpr char kNoJtagVoltage[] =
    "A reference voltage has not been detected on the ribbon cable interface to the target system "
    "( pin 2 ).  Check that power is applied to the target system and that the ribbon cable is properly "
    "seated at both ends.  The JTAG status LED on Sorrel will be GREEN if target voltage is in the proper "
    "range and applied to the correct pin.\n";
constexpr Voltage kVoltages[] = {
    {MODE_BS, 0x08, kNoJtagVoltage},
    {MODE_SS, 0x08, kNoJtagVoltage},
    {MODE_SM, 0x10,
     "A reference voltage has not been detected on the ribbon cable interface to the target system "
     "( pin 33 ).  Check that power is applied to the target system and that the ribbon cable is properly "
     "seated at both ends.  The SMAP status LED on Sorrel will be GREEN if target voltage is in the proper "
     "range and applied to the correct pin.\n"},
    {MODE_ADAPTER, 0x04,
     "A reference voltage has not been detected on the interface to the adapter.  Check that the adapter is "
     "properly seated. The ACTIVE status LED on the adapter will be RED if the voltage is in the proper "
     "range.\n"},
};
// Without a bit when it looks nowhere.
Voltage voltageIn(MODE_TYPE mode) {
    const Voltage* const voltage = std::ranges::find(kVoltages, mode, &Voltage::mode);
    return voltage != std::end(kVoltages) ? *voltage : Voltage{};
}

constexpr char kOvercurrentText[] =
    "Overcurrent condition is detected.\n"
    "\tCheck for improper orientation of the device in the programming socket,\n"
    "\t bent or shorted pins on the device package or physical damage to the\n"
    "\t socket contacts.";

// The peripheral's progress function has no argument for its cable.
thread_local CommIo* reportingCable = nullptr;

std::uint16_t reportProgress(std::uint32_t total, std::uint32_t done, std::uint16_t status) {
    Callback record(status, static_cast<int>(done), static_cast<int>(total));
    return reportingCable->callCallbackFunction(record);
}

}  // namespace

MerlCable::MerlCable(CommIo* parent)
    : LptCable(parent),
      forcesUpdate_(setting("DOR_TAMBOR_ENV_FORCE_SORREL_UPDATE")),
      allowsShiftRead_(!settingIs("DOR_TAMBOR_ENV_LPT_DISABLE_SHIFT_READ", "true")) {}

bool MerlCable::open(const char* portName, int portNumber, int speed, MODE_TYPE mode, bool exclusive, bool) {
    close(false);
    portName_ = portName;
    portNumber_ = portNumber;
    mode_ = mode;
    isSorrel_ = exitsAtWait_ = false;
    useShiftRead(false);
    CABLE_MESSAGE.issueStatus("Connecting to cable (Parallel Port - %s%d) in ECP mode.\n", portName_,
                              std::int64_t{portNumber} + 1);
    takeLastError();  // that of an earlier operation
    const bool isOpen = connect(speed, exclusive) && setUpMode() && (getFastOpenFlag() || statusCheck());
    if (!isOpen) close(false);
    return reportConnection(isOpen);
}

bool MerlCable::connect(int speed, bool exclusive) {
    if (!DriverInstaller::checkCableDriver("DorvelMerlDriver")) return false;
    lines_ = CableLines::create("JtpPortLpt", mode_);
    if (!lines_ || !peripheral().open(portName_.c_str(), portNumber_, exclusive)) return false;
    const std::optional<CableVersion> version = lines_->readVersion();
    if (!version) return false;
    revision_ = version->revision;
    if (!loadSpeedTable(version->type)) return false;
    isSorrel_ = version->type == kSorrelType || settingIs("DOR_TAMBOR_ENV_LPT_FORCE_HQ318", "true");
    cableName_ = isSorrel_ ? kSorrel : kMerl;
    speed_ =
        clock_.start(peripheral(), speed == kDefaultSpeed ? clock_.nearest(INT32_MAX) : speed, cableName_)
            .value_or(0);
    return speed_ != 0;
}

bool MerlCable::loadSpeedTable(int type) {
    constexpr int kUsualMerl = 3, kUsualSorrel = 4;
    const auto tellOfNewerCable = [] {
        CABLE_MESSAGE.issueWarning(
            "A newer cable firmware revision has been detected. Default cable\n settings will be used.\n");
    };
    if (type == kMerlType) return clock_.load("MERL_SPEED_REV", revision_, kUsualMerl, tellOfNewerCable);
    if (type == kSorrelType)
        return clock_.load("SORREL_SPEED_REV", revision_, kUsualSorrel, tellOfNewerCable);
    CABLE_MESSAGE.issueStatus("Invalid cable type.\n");
    return false;
}

bool MerlCable::setUpMode() {
    switch (mode_) {
        case MODE_BS:
        case MODE_ADAPTER:
            lines_->noteAllLow();
            if (!setPin(CABLE_PIN_INIT, 1) || !setUpLines(mode_)) return false;
            if (isSorrel_) return peripheral().selectJTAGPort(mode_ == MODE_ADAPTER) == 0;
            return mode_ == MODE_BS || refuseMode();
        case MODE_SS:
            return setUpLines(mode_);
        case MODE_SM:
            if (isSorrel_) return setUpWideport();
            CABLE_MESSAGE.issueStatus("Configuration mode not supported for this cable.\n");
            return false;
        default:
            return true;
    }
}

bool MerlCable::setUpWideport() {
    constexpr std::uint8_t kControl = 8;
    constexpr std::pair<int, int> kLevels[] = {
        {CABLE_PIN_PROG, 1}, {CABLE_PIN_CCLK, 0}, {30, 1}, {24, 1}, {25, 1}, {26, 1}};
    lines_->noteAllLow();
    lines_->noteControl(kControl);
    return peripheral().powerOnWideport(false) == 0 &&
           std::ranges::all_of(kLevels,
                               [this](const auto& level) { return setPin(level.first, level.second); }) &&
           updatePins(MODE_SM, false);
}

void MerlCable::close(bool appExit) {
    if (lines_) peripheral().close(appExit);
    lines_.reset();
}

// The cable says when it is through, so that the next command doesn't time out behind a long run.
bool MerlCable::confirmed(int (JtpPeripheral::*run)(int, bool), int count, bool last) {
    peripheral().setTimeout(1);
    const bool isDone = (peripheral().*run)(count, last) == 0;
    peripheral().setTimeout(0);
    return isDone;
}

// An answer counts only if the cable is still there behind it: an empty port has one for everything.
std::uint8_t MerlCable::readPin(int pin) {
    if (!lines_) return 0;
    const std::uint8_t level = lines_->readPin(pin);
    return isConnected(false) ? level : failWith(kTransferFailed);
}

bool MerlCable::shiftBits(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType, bool exits) {
    if (!lines_ || !lines_->shift(tdi, tdo, bits, shiftType, exits)) return false;
    return !tdo || isConnected(false) || failWith(kTransferFailed);
}

bool MerlCable::pulsePin(int pin, int count) {
    constexpr int kLongestUnconfirmed = 8192;
    if (!lines_) return false;
    if (mode_ == MODE_SM || (pin != CABLE_PIN_TCK && pin != CABLE_PIN_CCLK))
        return lines_->togglePin(pin, count);
    if (count > kLongestUnconfirmed) return confirmed(&JtpPeripheral::clockRepeat, count, lines_->tms());
    return peripheral().clockRepeat(count, lines_->tms()) == 0;
}

bool MerlCable::waitTime(std::uint32_t microseconds, bool) {
    constexpr std::uint32_t kLongestStep = 15'000;
    if (!lines_) return false;
    for (; microseconds > kLongestStep; microseconds -= kLongestStep) {
        if (!waitStep(kLongestStep, false) || !Port::WorkLimit::mayGoOn()) return false;
    }
    return microseconds == 0 || waitStep(microseconds, true);
}

// The cable counts cycles of its clock, in 16 bits: at the highest speeds a step wouldn't fit.
bool MerlCable::waitStep(std::uint32_t microseconds, bool last) {
    constexpr int kTooFast = 5'000'000, kSlower = 2'500'000;
    const auto setClock = [this](int speed) {
        const std::optional<int> code = clock_.codeOf(speed, cableName_);
        return code && peripheral().setClock(*code) == 0;
    };
    const bool slowsDown = speed_ >= kTooFast;
    if (slowsDown && !setClock(kSlower)) return false;
    const int cycles = std::max(
        static_cast<int>(std::int64_t{microseconds} * (slowsDown ? kSlower : speed_) / 1'000'000), 1);
    if (exitsAtWait_) lines_->noteTms(last);
    const bool isOver = confirmed(exitsAtWait_ ? &JtpPeripheral::clockRepeat : &JtpPeripheral::timeWait,
                                  cycles, lines_->tms());
    return (!slowsDown || setClock(speed_)) && isOver;
}

int MerlCable::setCableSpeed(int speed) {
    const int before = speed_;
    changeSpeed(speed);
    return before;
}

bool MerlCable::changeSpeed(int speed) {
    const std::optional<int> changed =
        lines_ ? clock_.change(peripheral(), speed, speed_, cableName_) : std::nullopt;
    speed_ = changed.value_or(speed_);
    return changed.has_value();
}

bool MerlCable::setCableOption(const char* key, const char* value) {
    if (equalWithoutCase(key, "power")) return lines_ && (isTrue(value) ? powerOn() : powerOff());
    if (equalWithoutCase(key, "skip_cable_status_check")) {
        skipsStatusCheck_ = isTrue(value);
    } else if (equalWithoutCase(key, "exit_rti")) {
        exitsAtWait_ = isTrue(value);
    } else if (equalWithoutCase(key, "use_shift_read")) {
        useShiftRead(isTrue(value));
    } else if (equalWithoutCase(key, "adjust_speed")) {
        const int speed = clock_.nearest(UT_STR::AToI(value));
        trace_.print(" New speed = %d.\n", speed);
        return changeSpeed(speed);
    } else {
        return StreamCable::setCableOption(key, value);
    }
    return true;
}

void MerlCable::useShiftRead(bool isWanted) {
    using enum ScanTranslator::ForcedReads;
    const bool isUsed = isWanted && isSorrel_ && revision_ >= kReadsWithoutTdi && allowsShiftRead_;
    translator_.setForcedReads(isUsed ? ButExits : None);
}

const char* MerlCable::getCableOption(const char* key) {
    if (equalWithoutCase(key, "adapter_id") && isSorrel_ && lines_) return adapterId();
    const std::pair<const char*, std::string> options[] = {
        {"cable_type", isSorrel_ ? "hq-318" : "merl"}, {"hw_timer", "true"},
        {"cable_revision", std::to_string(revision_)}, {"variable_speed", "true"},
        {"current_speed", std::to_string(speed_)},     {"identify_speed", "2500000"},
    };
    for (const auto& [name, value] : options) {
        if (equalWithoutCase(key, name)) return reply(value);
    }
    return kNotSupported;
}

// As the first byte of a text.
const char* MerlCable::adapterId() {
    std::uint8_t id = 0;
    if (peripheral().readRegister(kAdapterRegister, &id, nullptr) != 0) id = UINT8_MAX;
    trace_.print(" AdapterID = %02Xh.\n", id);
    return reply(std::string(1, static_cast<char>(id)));
}

bool MerlCable::powerOn() {
    useShiftRead(false);
    if (mode_ == MODE_SM) return peripheral().powerOnWideport(true) == 0 && statusCheck();
    return turnOutputsOn() && statusCheck();
}

bool MerlCable::turnOutputsOn() {
    constexpr std::uint32_t kAdapterRising = 1'500'000;
    if (isSorrel_ && peripheral().selectJTAGPort(mode_ == MODE_ADAPTER) != 0) return false;
    if (peripheral().powerOn(true) != 0) return false;
    if (mode_ == MODE_ADAPTER) MicroTimer::sleep(kAdapterRising);
    return changeSpeed(speed_);
}

// The wide port is never shared.
bool MerlCable::resume(bool isPowered) {
    if (!lines_ || mode_ == MODE_SM) return lines_ != nullptr;
    return peripheral().resume() && lines_->restore() && (!isPowered || turnOutputsOn());
}

bool MerlCable::powerOff() {
    constexpr std::uint32_t kSorrelFalling = 250'000;
    if (mode_ == MODE_SM) return peripheral().powerOnWideport(false) == 0;
    const bool isOff = peripheral().powerOn(false) == 0;
    if (isSorrel_) MicroTimer::sleep(kSorrelFalling);
    return isOff;
}

bool MerlCable::statusCheck() {
    if (settingIs("DOR_TAMBOR_ENV_CHECK_CABLE_STATUS", "false") || std::exchange(skipsStatusCheck_, false))
        return true;
    if (!isSorrel_) return lines_->hasTargetVoltage(kMerl);
    return revision_ < kHasStatusRegister || checkSorrelStatus();
}

bool MerlCable::hasPoweredTarget() {
    if (!lines_) return false;
    if (!isSorrel_) return lines_->readTargetVoltage().value_or(false);
    return revision_ < kHasStatusRegister ||
           (readSorrelStatus().value_or(0) & voltageIn(mode_).statusBit) != 0;
}

std::optional<std::uint8_t> MerlCable::readSorrelStatus() {
    std::uint8_t status = 0, high = 0;
    if (peripheral().readRegister(kStatusRegister, &status, &high) != 0) {
        CABLE_MESSAGE.issueStatus("Error reading the cable status register.\n");
        return std::nullopt;
    }
    if (settingIs("DOR_TAMBOR_ENV_CABLE_DEBUG", "true"))
        CABLE_MESSAGE.issueStatus(" Status Register = %04Xh.\n", high << 8 | status);
    return status;
}

bool MerlCable::checkSorrelStatus() {
    const std::optional<std::uint8_t> status = readSorrelStatus();
    const Voltage voltage = voltageIn(mode_);
    if (!status || voltage.statusBit == 0) return false;
    const bool isOverloaded = mode_ == MODE_ADAPTER && (*status & kOvercurrent) != 0;
    if (!isOverloaded && (*status & voltage.statusBit) != 0) return true;
    peripheral().powerOn(false);
    CABLE_MESSAGE.issueError(isOverloaded ? kOvercurrentText : voltage.whenMissing);
    return false;
}

bool MerlCable::shiftWideport(std::uint8_t* data, int bytes, int shiftType) {
    CommIo* const outer = std::exchange(reportingCable, this);
    peripheral().setCallbackFunction(reportProgress);
    const bool isDone = peripheral().shiftWideport(bytes, data, shiftType) == 0;
    peripheral().setCallbackFunction(nullptr);
    reportingCable = outer;
    return isDone;
}

bool MerlCable::smapWrite(std::uint8_t scanMode, const std::uint8_t* data, int bytes) {
    if (!lines_) return false;
    if (scanMode == SM_WRITE)
        return shiftWideport(std::vector(data, data + bytes).data(), bytes, Jtp::kWrite);
    return std::all_of(data, data + bytes, [this](std::uint8_t byte) {
        return peripheral().writeLineWideport(true, byte, 0) == 0 && pulsePin(CABLE_PIN_CCLK, 1);
    });
}

bool MerlCable::smapRead(std::uint8_t* data, int bytes) {
    constexpr int kReports = 100;
    if (!lines_) return false;
    if (revision_ >= kReadsWideportInBlocks) return shiftWideport(data, bytes, Jtp::kRead);
    const auto report = [&](Callback::Status status, int done) {
        Callback record(status, done, bytes);
        callCallbackFunction(record);
    };
    report(Callback::kStart, 0);
    bool isFine = true;
    for (int done = 0; isFine && done < bytes; ++done) {
        isFine = pulsePin(CABLE_PIN_CCLK, 1) && peripheral().readLineWideport(true, data + done) == 0;
        if (done % std::max(bytes / kReports, 1) == 0) report(Callback::kStep, done);
    }
    report(Callback::kEnd, bytes);
    return isFine;
}

bool MerlCable::needsUpdate(int) {
    if (!isSorrel_) return false;
    const std::optional<std::string> file = findUpdateFile(kSorrelFile);
    if (!file) {
        CABLE_MESSAGE.issueInfo(
            "Sorrel firmware update file sorrel.fmwr could not be found. Firmware update Check will be "
            "skipped.\n");
        return false;
    }
    if (revision_ >= dsvfFileVersion(*file).value_or(0) && !forcesUpdate_) return false;
    CABLE_MESSAGE.issueStatus("Sorrel firmware needs update.\n");
    CABLE_MESSAGE.issueStatus("Updating Sorrel firmware.\n");
    return true;
}

}  // namespace DorCommNS
