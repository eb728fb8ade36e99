#include "cable/comm/protocol/CableLines.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "cable/ports/JtpAPI.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/TapPath.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

enum Line : std::uint8_t { kTdi = 0x01, kTms = 0x02, kTck = 0x04, kInit = 0x08 };
constexpr std::uint8_t kTdo = 0x01, kTargetVoltage = 0x40;
constexpr int kJtagGroup = 1;

// The bit of a pin in the byte that is written or read, 0 where it has none.
struct Pin {
    int number;
    std::uint8_t written, read;
    std::uint8_t writtenWide, readWide;
};
constexpr Pin kPins[] = {
    {CABLE_PIN_TDI, kTdi, 0, 0, 0},
    {CABLE_PIN_DIN, kTdi, 0, 0, 0},
    {CABLE_PIN_TMS, kTms, 0, 0, 0},
    {CABLE_PIN_PROG, kTms, 0, kTms, 0},
    {CABLE_PIN_TCK, kTck, 0, 0, 0},
    {CABLE_PIN_CCLK, kTck, 0, kTck, 0},
    {CABLE_PIN_INIT, kInit, 0x02, kInit, 0x02},
    {CABLE_PIN_RD_TDO, 0, kTdo, 0, 0},
    {CABLE_PIN_DONE, 0, kTdo, 0, kTdo},
    {24, 0, 0, 0x20, 0},
    {25, 0, 0, 0x40, 0},
    {26, 0, 0, 0x80, 0},
    {30, 0, 0, 0x10, 0},
    {31, 0, 0, 0, 0x04},
};

Pin pinOf(int number) {
    const Pin* const pin = std::ranges::find(kPins, number, &Pin::number);
    return pin != std::end(kPins) ? *pin : Pin{};
}

}  // namespace

std::unique_ptr<CableLines> CableLines::create(const char* portType, MODE_TYPE mode) {
    std::unique_ptr<JtpPeripheral> peripheral(JtpAPI::CreatePeripheral("JtpPeripheral", portType));
    return peripheral ? std::make_unique<CableLines>(std::move(peripheral), mode) : nullptr;
}

std::optional<CableVersion> CableLines::readVersion() {
    constexpr int kTypeBits = 5, kExtended = 7, kExtendedRevisionRegister = 10;
    JtpVersion bytes;
    if (peripheral_->getVersion(bytes) != 0) return std::nullopt;
    CableVersion version = {bytes.second & ((1 << kTypeBits) - 1), bytes.second >> kTypeBits};
    if (version.revision == kExtended) {
        std::uint8_t low = 0, high = 0;
        if (peripheral_->readRegister(kExtendedRevisionRegister, &low, &high) != 0) return std::nullopt;
        version.revision = static_cast<std::uint16_t>((high << 8 | low) + kExtended);
        DebugTrace().print(" Extended cable revision = %d.\n", version.revision);
    }
    CABLE_MESSAGE.issueStatus(" Cable Type = %d, Revision = %d.\n", version.type, version.revision);
    return version;
}

bool CableLines::setPin(int pin, int value) {
    const std::uint8_t line = mode_ == MODE_SM ? pinOf(pin).writtenWide : pinOf(pin).written;
    if (line == 0) return false;
    lines_ = static_cast<std::uint8_t>(value == 1 ? lines_ | line : lines_ & ~line);
    if (mode_ == MODE_SM) return peripheral_->writeLineWideport(false, lines_, control_) == 0;
    return peripheral_->writeLine(mode_, lines_) == 0;
}

std::uint8_t CableLines::readPin(int pin) {
    std::uint8_t lines = 0;
    if (mode_ == MODE_SM)
        return peripheral_->readLineWideport(false, &lines) == 0 && lines & pinOf(pin).readWide;
    return peripheral_->readLine(mode_, &lines) == 0 && lines & pinOf(pin).read;
}

bool CableLines::togglePin(int pin, int count) {
    for (int i = 0; i < count; ++i) {
        if (!setPin(pin, 1) || !setPin(pin, 0)) return false;
    }
    return true;
}

bool CableLines::restore() {
    lines_ = static_cast<std::uint8_t>(lines_ & ~kTck);
    return peripheral_->writeLine(mode_, lines_) == 0;
}

bool CableLines::updatePins(MODE_TYPE mode, bool flag) {
    return mode == MODE_SM && peripheral_->writeLineWideport(true, 0, flag) == 0;
}

bool CableLines::navigate(std::uint8_t from, std::uint8_t to) {
    peripheral_->setTapState(from);
    if (peripheral_->navigate(to) != 0) return false;
    noteTms(tapPath(from, to).lastTms());
    return true;
}

bool CableLines::shift(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType, bool exits) {
    if (exits) lines_ = static_cast<std::uint8_t>((lines_ | kTms) & ~kTck);
    return peripheral_->shift(bits, tdi, tdo, shiftType, Jtp::kJtag, exits) == 0;
}

bool CableLines::serialDownload(const std::uint8_t* data, int bits, CommIo& cable) {
    constexpr int kPieceBits = 8 * 16384;
    const auto isStopped = [&](Callback::Status status, int doneBits) {
        Callback record(status, byteCount(doneBits), byteCount(bits));
        return cable.callCallbackFunction(record);
    };
    bool isFine = !isStopped(Callback::kStart, 0);
    for (int done = 0; isFine && done < bits;) {
        const int now = std::min(bits - done, kPieceBits);
        isFine = peripheral_->shift(now, data + done / 8, nullptr, Jtp::kWrite, Jtp::kSerial, true) == 0;
        done += now;
        isFine = isFine && !isStopped(Callback::kStep, done);
    }
    isStopped(Callback::kEnd, bits);
    return isFine;
}

bool CableLines::tms() const { return lines_ & kTms; }

void CableLines::noteTms(bool level) {
    lines_ = static_cast<std::uint8_t>(level ? lines_ | kTms : lines_ & ~kTms);
}

std::optional<bool> CableLines::readTargetVoltage() {
    std::uint8_t lines = 0;
    if (peripheral_->readLine(kJtagGroup, &lines) != 0) return std::nullopt;
    return (lines & kTargetVoltage) != 0;
}

bool CableLines::hasTargetVoltage(const char* cableName) {
    const std::optional<bool> isThere = readTargetVoltage();
    if (!isThere) {
        CABLE_MESSAGE.issueStatus("Error reading reference voltage level.\n");
        return false;
    }
    if (*isThere) return true;
    CABLE_MESSAGE.issueError(
        "A reference voltage has not been detected on the ribbon cable interface to the target system "
        "( pin 2 ).  Check that power is applied to the target system and that the ribbon cable is properly "
        "seated at both ends.  The status LED on %s will be GREEN if target voltage is in the proper range "
        "and applied to the correct pin.\n",
        cableName);
    return failWith(kNoTargetPower);
}

bool CableLines::runDiagnostics() {
    CABLE_MESSAGE.issueStatus("Diagnostics loopback board is required for this download cable.\n");
    const bool isFine = peripheral_->powerOn(true) == 0 && loopsLinesBack() && loopsDataBack();
    return peripheral_->powerOn(false) == 0 && isFine;
}

// The board leads the line back whose bit is clear in the high half of the byte.
bool CableLines::loopsLinesBack() {
    constexpr unsigned kAllLines = kTdi | kTms | kTck | kInit;
    const auto arrives = [this](unsigned line, bool level) {
        const unsigned before = level ? 0 : kAllLines;
        const unsigned pattern = (kAllLines ^ line) << 4 | (before ^ line);
        std::uint8_t lines = 0;
        return peripheral_->writeLine(kJtagGroup, static_cast<std::uint8_t>(before)) == 0 &&
               peripheral_->writeLine(kJtagGroup, static_cast<std::uint8_t>(pattern)) == 0 &&
               peripheral_->readLine(kJtagGroup, &lines) == 0 && (lines & kTdo) == level;
    };
    return std::ranges::all_of(std::array{kTdi, kTms, kTck, kInit},
                               [&](Line line) { return arrives(line, true) && arrives(line, false); });
}

bool CableLines::loopsDataBack() {
    constexpr std::uint8_t kLeadsTdiBack = 0xE0;
    std::array<std::uint8_t, 1024> sent, received;
    std::iota(sent.begin(), sent.end(), std::uint8_t{0});
    received.fill(0xFF);
    return peripheral_->writeLine(kJtagGroup, 0) == 0 &&
           peripheral_->writeLine(kJtagGroup, kLeadsTdiBack) == 0 &&
           shift(sent.data(), received.data(), 8 * sent.size(), Jtp::kReadWrite, false) && sent == received;
}

bool reportConnection(bool isOpen) {
    const unsigned error = takeLastError();
    if (isOpen) {
        CABLE_MESSAGE.issueStatus("Cable connection established.\n");
        return true;
    }
    CABLE_MESSAGE.issueStatus("Cable connection failed.\n");
    return failWith(error != kNoError ? error : kConnectionFailed);
}

}  // namespace DorCommNS
