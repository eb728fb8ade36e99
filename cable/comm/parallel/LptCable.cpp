#include "cable/comm/parallel/LptCable.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

#include "cable/comm/DriverInstaller.h"
#include "cable/comm/MicroTimer.h"
#include "cable/comm/player/UpdateFile.h"
#include "cable/comm/protocol/CableLines.h"
#include "cable/support/CableData.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/ProgressInterfaceClass.h"
#include "cable/support/TapPath.h"
#include "cable/support/host/ParallelLines.h"
#include "cable/support/host/ParallelPortLookup.h"

namespace DorCommNS {
namespace {

using namespace Lpt;
using namespace TamborNS;
using enum platform::ParallelPort::Register;
using Turn = platform::ParallelPort::Turn;

// Its bit of the data register; 0 when it has none.
unsigned lineOf(int pin) {
    constexpr std::pair<int, DataBit> kLines[] = {{CABLE_PIN_TDI, kTdi}, {CABLE_PIN_DIN, kTdi},
                                                  {CABLE_PIN_TCK, kTck}, {CABLE_PIN_CCLK, kTck},
                                                  {CABLE_PIN_TMS, kTms}, {CABLE_PIN_PROG, kTms}};
    const auto* const line = std::ranges::find(kLines, pin, &std::pair<int, DataBit>::first);
    return line == std::end(kLines) ? 0 : line->second;
}

std::uint8_t with(unsigned byte, unsigned bits, bool level) {
    return static_cast<std::uint8_t>(level ? byte | bits : byte & ~bits);
}

LptCable::Purpose chosenPurpose(LptCable::Purpose asked) {
    using enum LptCable::Purpose;
    if (asked == ProgramCable || settingIs("DOR_TAMBOR_ENV_LPT_PROGRAM_CABLE", "true")) return ProgramCable;
    return settingIs("DOR_TAMBOR_ENV_LPT_COMPATIBILITY_MODE", "true") ? Compatibility : asked;
}

}  // namespace

LptCable::LptCable(CommIo* parent, Purpose purpose)
    : StreamCable("LptCable", parent), purpose_(chosenPurpose(purpose)) {}

bool LptCable::open(const char* portName, int portNumber, int, MODE_TYPE mode, bool exclusive, bool) {
    trace_.print("Enter LptCable::open, PortNumber=%d\n", portNumber);
    CABLE_MESSAGE.issueStatus("Connecting to cable (Parallel Port - %s%d).\n", portName,
                              std::int64_t{portNumber} + 1);
    takeLastError();  // that of an earlier operation
    if (port_.isOpen()) return reportConnection(false);
    portName_ = portName;
    portNumber_ = portNumber;
    const bool isOpen = connect(mode, exclusive);
    if (!isOpen) close(false);
    trace_.print("Exit LptCable::open. rc = %d\n", isOpen);
    return reportConnection(isOpen);
}

bool LptCable::connect(MODE_TYPE mode, bool exclusive) {
    if (!DriverInstaller::checkCableDriver(DriverInstaller::kPortDriver)) return false;
    const auto addresses = lookUpPort(portName_.c_str(), portNumber_);
    if (!addresses) return false;
    CABLE_MESSAGE.issueStatus(" ECP base address = %04Xh.\n", addresses->ecp);
    port_ = openPort(*addresses, exclusive);
    if (port_.error() == EBUSY)
        CABLE_MESSAGE.issueStatus("LPT port is already in use. rc = %Xh\n", port_.error());
    if (!port_.isOpen() || !detectCable()) return false;
    speed_ = kSpeed;
    cableName_ = kName;
    // The cable that takes over then has its own modes.
    return hasEcpHardware_ || (mode == MODE_BS || mode == MODE_SS ? setUpLines(mode) : refuseMode());
}

bool LptCable::setUpLines(MODE_TYPE mode) {
    if (mode == MODE_SS)
        return setPin(CABLE_PIN_PROG, 1) && setPin(CABLE_PIN_CCLK, 0) && setPin(CABLE_PIN_DIN, 0);
    return setPin(CABLE_PIN_TMS, 0) && setPin(CABLE_PIN_TDI, 0) && setPin(CABLE_PIN_TCK, 0);
}

bool LptCable::refuseMode() {
    CABLE_MESSAGE.issueStatus("Configuration mode not supported by the selected download cable.\n");
    return false;
}

// A cable whose logic is being replaced answers no probe, so it is taken on trust.
bool LptCable::detectCable() {
    const Turn turn(port_);
    const bool isTrusted = purpose_ == Purpose::ProgramCable;
    hasEcpHardware_ = false;
    leaveProtocol();
    if (!followsProbe(port_.read(Status), false) && !isTrusted) {
        trace_.print("LptCable::detectCable Error1: BUSY pin NOT 1 or PE pin NOT 0\n");
        return false;
    }
    drive(kTdoOn | kProbe, true);
    const std::uint8_t status = port_.read(Status);
    if (!followsProbe(status, true) && !isTrusted) {
        trace_.print("LptCable::detectCable Error2: BUSY pin NOT 0 or PE pin NOT 1\n");
        return false;
    }
    if ((status & kAcknowledge) != 0 || isTrusted) detectController();
    return finish();
}

void LptCable::detectController() {
    drive(kProbe, false);
    if (purpose_ == Purpose::ProgramCable) return select(false);
    if (purpose_ == Purpose::Compatibility || (port_.read(Status) & kAcknowledge) != 0) return;
    hasEcpHardware_ = port_.hasEcpRegisters() && probeEcp();
    if (port_.hasEcpRegisters()) port_.write(EcpControl, kByteMode);
    if (hasEcpHardware_) return CABLE_MESSAGE.issueStatus(" ECP hardware is detected.\n");
    CABLE_MESSAGE.issueStatus(
        "Unable to detect the ECP hardware. The hardware may be malfunctioning or the BIOS setting for the "
        "Parallel port is not set to ECP mode.\n");
    if (!port_.hasEcpRegisters()) {
        CABLE_MESSAGE.issueStatus(
            "ECP mode needs DOR_TAMBOR_ENV_LPT_ECP_ADDRESS, and the rights of the superuser.\n");
    }
}

bool LptCable::probeEcp() {
    port_.write(EcpControl, kByteMode);
    port_.write(EcpControl, kEcpMode);
    if ((port_.read(EcpControl) & (kFifoEmpty | kFifoFull)) != kFifoEmpty) {
        CABLE_MESSAGE.issueStatus("ECP fifo status bits not initialized properly.\n");
        return false;
    }
    const auto keeps = [this](std::uint8_t mode, const char* otherwise) {
        port_.write(EcpControl, mode);
        if (port_.read(EcpControl) == (mode | kFifoEmpty)) return true;
        CABLE_MESSAGE.issueStatus(otherwise);
        return false;
    };
    return keeps(kEcpMode, "Cannot write 0x75 to the ECR.\n") &&
           keeps(kByteMode, "Cannot write 0x35 to the ECR.\n");
}

// In which the cable may stand if it is a Merl or Sorrel.
void LptCable::leaveProtocol() {
    port_.write(Data, data_ = kTms);
    if (port_.hasEcpRegisters()) port_.write(EcpControl, kByteMode);
    select(false);
    select(true);
}

void LptCable::select(bool isSelected) {
    port_.write(Control, with(with(port_.read(Control), kReverse, false), kSelect, isSelected));
}

void LptCable::drive(unsigned lines, bool level) { port_.write(Data, data_ = with(data_, lines, level)); }

void LptCable::clock() {
    drive(kTck, true);
    drive(kTck, false);
}

bool LptCable::answersProbe() {
    if (purpose_ == Purpose::ProgramCable) return true;
    drive(kProbe, false);
    const bool followsDown = followsProbe(port_.read(Status), false);
    drive(kProbe, true);
    return followsDown && followsProbe(port_.read(Status), true);
}

// A port without a cable takes everything, too.
bool LptCable::finish() {
    const bool isThere = answersProbe();
    if (isThere && port_.error() == 0) return true;
    CABLE_MESSAGE.issueStatus("The parallel port %s has failed: %s.\n", port_.device(),
                              port_.error() != 0 ? std::strerror(port_.error()) : "no cable answers");
    return failWith(kTransferFailed);
}

bool LptCable::isConnected(bool) {
    const Turn turn(port_);
    return answersProbe() && turn.isGood();
}

bool LptCable::resume(bool) {
    const Turn turn(port_);
    const std::uint8_t lines = with(data_, kTck, false);
    leaveProtocol();
    if (purpose_ == Purpose::ProgramCable) select(false);
    port_.write(Data, data_ = lines);
    return finish();
}

bool LptCable::read(std::uint8_t scanMode, std::uint8_t* data, int bits) {
    if (scanMode != SM_READ) return StreamCable::read(scanMode, data, bits);
    return data && smapRead(data, byteCount(bits));
}

bool LptCable::write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
                     const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) {
    if (scanMode != SM_WRITE && scanMode != SM_WRITE_BYTES)
        return StreamCable::write(scanMode, tdi, bits, tdiMask, tdo, tdoBits, tdoMask);
    return tdi && bits >= 0 && smapWrite(scanMode, tdi, scanMode == SM_WRITE ? byteCount(bits) : bits);
}

bool LptCable::setPin(int pin, int value) {
    if (lineOf(pin) == 0) return false;
    const Turn turn(port_);
    drive(lineOf(pin), value == 1);
    return finish();
}

std::uint8_t LptCable::readPin(int pin) {
    const Turn turn(port_);
    const bool isHigh = (port_.read(Status) & kTdo) != 0;
    return finish() && isHigh && (pin == CABLE_PIN_RD_TDO || pin == CABLE_PIN_DONE);
}

bool LptCable::pulsePin(int pin, int count) {
    trace_.print("Enter LptCable::pulsePin, pin = %d, count = %d\n", pin, count);
    const Turn turn(port_);
    for (int i = 0; i < count && lineOf(pin) != 0 && turn.isGood(); ++i) {
        drive(lineOf(pin), true);
        drive(lineOf(pin), false);
    }
    const bool isDone = finish();
    trace_.print("Exit LptCable::pulsePin, status = %d\n", isDone);
    return isDone;
}

bool LptCable::waitTime(std::uint32_t microseconds, bool) { return MicroTimer::wait(microseconds); }

// Its outputs are always on, and it has but one speed and one way to shift.
bool LptCable::setCableOption(const char* key, const char* value) {
    static constexpr std::string_view kWithoutEffect[] = {
        "power", "skip_cable_status_check", "exit_rti", "use_shift_read", "adjust_speed", "fast_open"};
    return StreamCable::setCableOption(key, value) ||
           std::ranges::any_of(kWithoutEffect,
                               [key](std::string_view option) { return equalWithoutCase(key, option); });
}

bool LptCable::navigateTAP(std::uint8_t from, std::uint8_t to) {
    if (from >= kTapStateCount || to >= kTapStateCount) return false;
    translator_.noteMove(from, to);
    const Turn turn(port_);
    const TapMove move = tapPath(from, to);
    data_ = with(data_, kTck, false);
    for (int i = 0; i < move.clocks; ++i) {
        drive(kTms, move.tmsOf(i));
        clock();
    }
    return finish();
}

bool LptCable::shiftBits(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int, bool exits) {
    const Turn turn(port_);
    if (tdo) std::fill_n(tdo, byteCount(bits), 0);
    data_ = with(data_, kTck, false);
    for (int bit = 0; bit < bits && turn.isGood(); ++bit) {
        if (tdo && (port_.read(Status) & kTdo) != 0) tdo[bit / 8] |= static_cast<std::uint8_t>(1 << bit % 8);
        if (exits && bit == bits - 1) data_ |= kTms;
        drive(kTdi, tdi && bitAt(tdi, static_cast<std::uint64_t>(bit)));
        clock();
    }
    return finish();
}

bool LptCable::serialDownload(const std::uint8_t* data, int bits) {
    constexpr int kReports = 10;
    const int bytes = byteCount(bits), bytesPerReport = std::max(bytes / kReports, 1);
    const auto isStopped = [&](Callback::Status status, int done) {
        Callback record(status, done, bytes);
        return callCallbackFunction(record);
    };
    bool isFine = !isStopped(Callback::kStart, 0);
    for (int done = 0; isFine && done < bytes; ++done) {
        isFine =
            (done % bytesPerReport != 0 || !isStopped(Callback::kStep, done)) && downloadByte(data[done]);
    }
    isStopped(Callback::kEnd, bytes);
    return isFine;
}

bool LptCable::downloadByte(std::uint8_t byte) {
    const Turn turn(port_);
    for (unsigned bit = 0; bit < 8; ++bit) {
        drive(kTdi, bitAt(&byte, bit));
        drive(kTck, false);
        drive(kTck, true);
    }
    return finish();
}

bool LptCable::updateCable(int) {
    constexpr int kStepsOfWaits = 200;
    if (purpose_ != Purpose::ProgramCable) return false;
    const std::optional<std::string> file = findUpdateFile(kSorrelFile);
    CABLE_MESSAGE.issueWarning(
        "Sorrel firmware needs update.\n"
        " This operation will take a few minutes, please do not stop the process, or disconnect the cable or "
        "the power supply during the update process.\n");
    CABLE_MESSAGE.issueStatus("Updating Sorrel firmware.\n");
    if (!file) {
        CABLE_MESSAGE.issueError(
            "Sorrel firmware update file sorrel.fmwr could not be found. Please check your installation.\n");
        return false;
    }
    beginUpdateProgress(*file, {nullptr, "Updating Sorrel cable Firmware.\n"}, kStepsOfWaits);
    const bool isPlayed = playUpdate(*file, setting("DOR_TAMBOR_ENV_CABLE_UPDATE_DEBUG"));
    if (!isPlayed) CABLE_MESSAGE.issueError("Sorrel cable update Failed.\n");
    ProgressInterfaceClass::endProgressUpdate();
    return isPlayed;
}

}  // namespace DorCommNS
