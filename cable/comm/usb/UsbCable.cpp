/*
 * Drives a USB cable: it finds the driver and port, identifies the cable, sets its clock, and then
 * carries out pins, waits, TAP moves and shifts. The object behind lines_ exists from connecting
 * until close(), and peripheral() reaches through it, so operations test it first. Normal work
 * goes out as commands or, when buffered, as a collected stream; unbuffered() brackets what a
 * stream can't carry. While isPinLevel_ is set, moves and shifts are made edge by edge instead.
 * The speed in use also decides how many stream slots fill a wait.
 */
#include "cable/comm/usb/UsbCable.h"

#include <algorithm>
#include <utility>

#include "cable/comm/DriverInstaller.h"
#include "cable/comm/MicroTimer.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/TapPath.h"
#include "foundation/thread/WorkLimit.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

constexpr int kUsualSpeed = 6'000'000;
constexpr std::uint32_t kSecond = 1'000'000;

// Lowers exactly 24 MHz and passes other values on unchanged.
int withinLimit(int speed) {
    if (speed != 24'000'000) return speed;
    CABLE_MESSAGE.issueStatus(" Converting cable speed to 12 MHz.\n");
    return 12'000'000;
}

// How long four slots of a stream take, in microseconds: as measured, else by the clock alone.
double groupTime(int speed) {
    static constexpr std::pair<int, double> kMeasured[] = {{750'000, 8.06},     {1'500'000, 4.06},
                                                           {3'000'000, 2.063},  {6'000'000, 1.065},
                                                           {12'000'000, 0.645}, {24'000'000, 0.355}};
    for (const auto& [measured, time] : kMeasured) {
        if (measured == speed) return time;
    }
    // Scaled from 1 microsecond at 6 MHz, so an unlisted 2 MHz gives 3. The double keeps the
    // fraction that an integer division would drop.
    return double{kUsualSpeed} / speed;
}

// Of a wait that is a command of its own, in microseconds, and of one during an update in a microsecond.
constexpr double kWaitUnit = 4.0 / 3;
// A factor, while kWaitUnit is a divisor: 1000 microseconds are 4017 units here and 750 there.
constexpr double kUpdateWaitUnits = 3.7758 * 1.064;

}  // namespace

// The ground is used unless its setting says "false". The other two flags depend on whether
// setting() returns a value, not on what it says.
UsbCable::UsbCable(CommIo* parent)
    : StreamCable("UsbCable", parent),
      usesProgrammableGround_(!settingIs("DOR_TAMBOR_USE_PGND", "false")),
      forcesLogicUpdate_(setting("DOR_TAMBOR_ENV_USB2_FORCE_CPLD_UPDATE")),
      usesClassDriver_(setting("DOR_TAMBOR_USE_CLASS_DRIVER")) {
    if (usesClassDriver_) CABLE_MESSAGE.issueStatus(" Using class driver.\n");
}

UsbCable::~UsbCable() = default;

bool UsbCable::open(const char* portName, int portNumber, int speed, MODE_TYPE mode, bool exclusive, bool) {
    // Opening again replaces the connection, so the old port is closed before its name and number
    // are overwritten.
    close(false);
    portName_ = portName;
    portNumber_ = portNumber;
    mode_ = mode;
    isExclusive_ = exclusive;
    // Options can change these three during a connection; each open starts from the same state.
    navigatesBeforeShift_ = true;
    exitsAtWait_ = false;
    translator_.setForcedReads(ScanTranslator::ForcedReads::None);
    CABLE_MESSAGE.issueStatus("Connecting to cable (Usb Port - %s%d).\n", portName_,
                              std::int64_t{portNumber} + 1);

    if (!isFastOpen_) takeLastError();  // that of an earlier operation
    const bool isOpen = connect(speed);
    if (!isOpen) close(false);
    if (!isOpen && isFastOpen_) return false;
    // renumerate() uses lines_ without a test, and a failed connect has reset it. So a false
    // isOpen has to end here, by a false from reportConnection().
    if (!reportConnection(isOpen)) return false;
    return !setting("DOR_TAMBOR_ENV_USB2_FORCE_RENUMERATE") || renumerate();
}

// Each step needs the ones before it, and the first failure ends the chain. What has been created
// by then is left for open() to close.
bool UsbCable::connect(int speed) {
    if (!DriverInstaller::checkCableDriver(DriverInstaller::kPortDriver)) return false;
    lines_ = CableLines::create(usesClassDriver_ ? "JtpPortVcommUsb" : "JtpPortUsb", mode_);
    if (!lines_) return false;
    // Set ahead of the port's open(), so that it is already in force there.
    peripheral().setOption("fast_open", textOf(isFastOpen_));
    return peripheral().open(portName_.c_str(), portNumber_, isExclusive_) && identify(speed) &&
           setUpLines() && (isFastOpen_ || statusCheck());
}

bool UsbCable::identify(int speed) {
    constexpr unsigned kGroundHigh = 0x80;
    // The option holds raw bytes, not text, low byte first: 0x05, 0x06 make 0x0605. Reading them
    // as unsigned keeps a byte above 0x7F from turning negative.
    const auto* const type = reinterpret_cast<const std::uint8_t*>(peripheral().getOption("usb_cable_type"));
    type_ = type[0] | type[1] << 8;
    // Folded here once, so later code compares with kSecondGeneration alone.
    if (type_ == kSecondGenerationEmbedded) type_ = kSecondGeneration;
    cableName_ = type_ == kSecondGeneration ? "Vantor USB II" : "Vantor USB";
    alias_.clear();
    serialNumber_ = peripheral().getOption("electronic_sn");
    if (!changeControlWord(~0u, kGroundHigh) || !restoreBuffering()) return false;

    const std::optional<CableVersion> version = lines_->readVersion();
    if (!version) return false;
    if (version->type != 3 && version->type != 4) {
        CABLE_MESSAGE.issueStatus("Invalid cable type.\n");
        return false;
    }
    const auto tellOfNewerCable = [] {
        CABLE_MESSAGE.issueStatus(
            "A newer cable hardware revision has been detected. Default cable\n settings will be used.\n");
    };
    const char* const family = peripheral().isHSPort() ? "USB20_SPEED_REV" : "USB20_LOW_SPEED_REV";
    if (!clock_.load(family, version->revision, 0, tellOfNewerCable)) return false;
    // The default request means 6 MHz; a request for 24 MHz becomes 12 MHz.
    speed = speed == kDefaultSpeed ? kUsualSpeed : withinLimit(speed);
    // Keeps the speed that the clock reports, which need not be the one asked for. A 0 stands for
    // failure and makes connect() fail.
    speed_ = clock_.start(peripheral(), speed, cableName_).value_or(0);
    return speed_ != 0;
}

// The environment setting wins in both directions. Without it, only boundary scan is buffered.
bool UsbCable::restoreBuffering() {
    const char* const wanted = setting("DOR_TAMBOR_ENV_JTP_USB2_BUFFERED_MODE");
    if (wanted) trace_.print("Buffered Mode set from env variable, mode = %d.\n", isTrue(wanted));
    return setBuffered(wanted ? isTrue(wanted) : mode_ == MODE_BS);
}

bool UsbCable::setUpLines() {
    switch (mode_) {
        case MODE_BS:
            lines_->noteAllLow();
            // INIT goes through unbuffered(), so with buffering on, this first call turns it off
            // and on again. The other pins can stay in the stream.
            return setPin(CABLE_PIN_INIT, 1) && setPin(CABLE_PIN_TMS, 0) && setPin(CABLE_PIN_TDI, 0) &&
                   setPin(CABLE_PIN_TCK, 0);
        case MODE_SS:
            return setPin(CABLE_PIN_PROG, 1) && setPin(CABLE_PIN_CCLK, 0) && setPin(CABLE_PIN_DIN, 0);
        case MODE_SM:
            CABLE_MESSAGE.issueStatus("Configuration mode not supported for this cable.\n");
            return false;
        default:
            return true;
    }
}

// The cable leaves the bus and comes back as a new device, so this open can't succeed.
bool UsbCable::renumerate() {
    CABLE_MESSAGE.issueStatus("Renumerating cable.\n");
    peripheral().sendCmd(Jtp::kRenumerate);
    // Gives the device two seconds to leave and return before the old handle is closed.
    MicroTimer::wait(2 * kSecond);
    close(false);
    return false;
}

bool UsbCable::statusCheck() {
    if (settingIs("DOR_TAMBOR_ENV_CHECK_CABLE_STATUS", "false")) return true;
    // The flag skips one check only: reading it clears it. It stays set when the environment has
    // already switched the check off above.
    return std::exchange(skipsStatusCheck_, false) || lines_->hasTargetVoltage("Vantor USB");
}

// Does nothing on a closed cable. The port has to be closed before the reset, because it is
// reached through lines_.
void UsbCable::close(bool appExit) {
    if (lines_) peripheral().close(appExit);
    lines_.reset();
}

// Also answers while closed: the type is that of the last cable identified, but the high-speed
// flag needs an open port.
bool UsbCable::getInfo(CableInfo& info) {
    unsigned flags = lines_ && peripheral().isHSPort() ? unsigned{CableInfo::kHighSpeed} : 0;
    if (type_ == kEmbedded) flags |= CableInfo::kEmbedded;
    if (type_ == kSecondGeneration) flags |= CableInfo::kSecondGeneration;
    info.setFlags(flags);
    return describe(info);
}

// Runs the operation with buffering off and restores it afterwards. If buffering is already off it
// stays off, so nested calls do no harm to the outer one.
template <class Operation>
bool UsbCable::unbuffered(Operation operation) {
    if (!isBuffered()) return operation();
    const bool isDone = setBuffered(false) && operation();
    // Restoring comes first in the condition, so it happens even after a failed operation; the
    // result still reports that failure.
    return setBuffered(true) && isDone;
}

bool UsbCable::setPin(int pin, int value) {
    if (!lines_) return false;
    const auto set = [&] { return lines_->setPin(pin, value); };
    return pin == CABLE_PIN_INIT ? unbuffered(set) : set();  // a stream has no such line
}

// A closed cable reads as 0, which a caller can't tell from a low pin.
std::uint8_t UsbCable::readPin(int pin) { return lines_ ? lines_->readPin(pin) : 0; }

bool UsbCable::pulsePin(int pin, int count) {
    if (!lines_) return false;
    // Only the two clock pins have a command that repeats them, and not at pin level. Everything
    // else is toggled.
    if (isPinLevel_ || (pin != CABLE_PIN_TCK && pin != CABLE_PIN_CCLK)) {
        const auto toggle = [&] { return lines_->togglePin(pin, count); };
        return pin == CABLE_PIN_INIT ? unbuffered(toggle) : toggle();
    }
    // The clock command is given only TMS, so the levels of the other lines are handed over
    // beforehand.
    keepLevels();
    return peripheral().clockRepeat(count, lines_->tms()) == 0;
}

void UsbCable::keepLevels() {
    // One raw byte without a terminator, passed by address; it lives only until this method
    // returns.
    const char levels = static_cast<char>(lines_->levels());
    peripheral().setOption("pin_states", &levels);
}

bool UsbCable::updatePins(MODE_TYPE mode, bool flag) { return lines_ && lines_->updatePins(mode, flag); }

bool UsbCable::waitTime(std::uint32_t microseconds, bool) {
    constexpr std::uint32_t kLongestStep = 50'000;
    if (!lines_) return false;
    if (microseconds == 0) return flush();
    // 120000 microseconds become steps of 50000, 50000 and 20000, while exactly 50000 is a single
    // step. Between steps the work limit can end a long wait. Only the final step is marked as
    // last, since with exitsAtWait_ that one raises TMS.
    for (; microseconds > kLongestStep; microseconds -= kLongestStep) {
        if (!waitStep(kLongestStep, false) || !Port::WorkLimit::mayGoOn()) return false;
    }
    return waitStep(microseconds, true);
}

bool UsbCable::waitStep(std::uint32_t microseconds, bool last) {
    if (isPinLevel_) return MicroTimer::wait(microseconds);
    // A short wait would be cut to 0, and timeWait(0) is what flush() uses to send everything. So
    // 1 microsecond, or 0.75 units, becomes 1.
    const auto atLeastOne = [](double count) { return std::max(static_cast<int>(count), 1); };
    const auto wait = [&](double count) {
        return peripheral().timeWait(atLeastOne(count), lines_->tms()) == 0;
    };
    if (isUpdatingCpld_) return unbuffered([&] { return wait(microseconds * kUpdateWaitUnits); });

    keepLevels();
    // Buffered, the wait is filled with slots: 1000 microseconds at 6 MHz are 4000 / 1.065, cut to
    // 3755. Unbuffered it is one command of 750 units.
    if (!exitsAtWait_)
        return wait(isBuffered() ? microseconds * 4 / groupTime(speed_) : microseconds / kWaitUnit);
    // Records the TMS level that the clocks below leave behind: high after the last step, low
    // after the others.
    lines_->noteTms(last);
    return unbuffered(
        [&] { return peripheral().clockRepeat(atLeastOne(microseconds / kWaitUnit), last) == 0; });
}

bool UsbCable::navigateTAP(std::uint8_t from, std::uint8_t to) {
    if (!lines_ || from >= kTapStateCount || to >= kTapStateCount) return false;
    // The translator hears of the move on both roads, and before it is made, so a move that fails
    // is noted as well.
    translator_.noteMove(from, to);
    if (!isPinLevel_) return lines_->navigate(from, to);
    const TapMove move = tapPath(from, to);
    for (int clock = 0; clock < move.clocks; ++clock) {
        // TMS has to be in place before the clock edge that samples it.
        if (!setPin(CABLE_PIN_TMS, move.tmsOf(clock)) || !pulsePin(CABLE_PIN_TCK, 1)) return false;
    }
    return true;
}

bool UsbCable::shiftBits(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType, bool exits) {
    if (!lines_) return false;
    return isPinLevel_ ? shiftThroughPins(tdi, tdo, bits, exits)
                       : lines_->shift(tdi, tdo, bits, shiftType, exits);
}

bool UsbCable::shiftThroughPins(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, bool exits) {
    // The loop only sets bits, so old content has to be cleared first.
    if (tdo) std::fill_n(tdo, byteCount(bits), 0);
    for (int bit = 0; bit < bits; ++bit) {
        // TDO is read before the clock that moves the register on. Bits fill from the lowest: bit
        // 10 goes to byte 1, shifted by 2. This needs readPin() to answer 0 or 1.
        if (tdo) tdo[bit / 8] |= static_cast<std::uint8_t>(readPin(CABLE_PIN_RD_TDO) << bit % 8);
        if (!setPin(CABLE_PIN_TDI, tdi && bitAt(tdi, static_cast<std::uint64_t>(bit)))) return false;
        // TMS rises with the last bit, because the clock that leaves the Shift state still carries
        // one. It stays high afterwards.
        if (exits && bit == bits - 1 && !setPin(CABLE_PIN_TMS, 1)) return false;
        if (!pulsePin(CABLE_PIN_TCK, 1)) return false;
    }
    return true;
}

bool UsbCable::serialDownload(const std::uint8_t* data, int bits) {
    return lines_ && lines_->serialDownload(data, bits, *this);
}

// A serial port takes everything before the cable does, so only an answer tells.
bool UsbCable::isConnected(bool) {
    constexpr std::uint8_t kSent = 0xA5;
    if (!lines_ || !peripheral().isConnected()) return false;
    if (!usesClassDriver_ || isPinLevel_ || isUpdatingCpld_) return true;
    std::uint8_t echo = 0;
    // The echo is expected with its bits reversed; 0xA5 reads the same both ways, so it comes back
    // as 0xA5.
    return peripheral().loopback(kSent, &echo) == 0 && echo == reverseByte(kSent);
}

bool UsbCable::resume(bool isPowered) {
    if (!lines_ || !peripheral().resume()) return false;
    // Without power only the port resumes. With it, the target supply comes before the clock,
    // which is set again to the remembered speed.
    return !isPowered || (changeControlWord(0, 0) && peripheral().powerOn(true) == 0 && changeSpeed(speed_));
}

bool UsbCable::runDiagnostics() {
    return lines_ &&
           unbuffered([this] { return lines_->runDiagnostics(); });  // a stream has only two of the lines
}

// Returns the earlier speed even when the change fails, so the result doesn't tell of success.
int UsbCable::setCableSpeed(int speed) {
    const int before = speed_;
    changeSpeed(speed);
    return before;
}

bool UsbCable::changeSpeed(int speed) {
    if (!lines_) return false;
    const std::optional<int> changed = clock_.change(peripheral(), withinLimit(speed), speed_, cableName_);
    // A failed change leaves the old speed in place, which waitStep() goes on using for its slot
    // counts.
    speed_ = changed.value_or(speed_);
    return changed.has_value();
}

bool UsbCable::runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                               std::uint8_t* readData, int acknowledge, int extraCount,
                               const std::uint8_t* extra) {
    return lines_ && peripheral().runCableCommand(command, bits, data, readBits, readData, acknowledge,
                                                  extraCount, extra);
}

}  // namespace DorCommNS
