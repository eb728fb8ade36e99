/*
 * Turns cable operations into command bytes for a port, with their counts, data, answers and
 * completion bytes, or collects them as slots that the cable plays later in one stream. While
 * buffering is on, moves, clocks, waits, line levels and writing shifts go through collect() into
 * the buffer. Commands, raw transfers and the other shifts call flush() first, so that they can't
 * overtake what was collected. The time-out decides whether a completion byte follows a command.
 * The caller has to set a port first, and has to name the TAP state before each move.
 */
#include "cable/ports/JtpPeripheral.h"

#include <algorithm>
#include <new>
#include <utility>

#include "cable/ports/JtpAPI.h"
#include "cable/ports/JtpArbiter.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/TamborNS.h"
#include "cable/support/TapPath.h"
#include "foundation/portability/text/UT_STR.h"

namespace DorCommNS {
namespace {

using namespace Jtp;

// Counts travel as count - 1, so one byte reaches from 1 to 256 and two bytes reach 65536.
constexpr int kLongestShortCount = 256;
constexpr int kLongestCount = 0x10000;
// collect() doesn't ask for room again after a flush, so the longest run that repeat() or shift()
// makes has to fit into an empty buffer.
static_assert(kLongestCount <= JtpBitBuffer::kLongestRun);

constexpr std::uint8_t kTdiLine = 1, kTmsLine = 2;
constexpr int kOneByteRegister = 9;

// Of the commands of the wide port.
constexpr std::uint8_t kDataLines = 2, kLongWideportRead = 2;

enum Phase : std::uint16_t { kStart, kEnd, kStep };

// Whole bytes, so that every piece of a shift begins with a byte of its own.
int chosenShiftBitCount() {
    const int bits = numberSetting("DOR_TAMBOR_ENV_JTP_PERIPHERAL_SHIFT_BITCOUNT").value_or(0);
    // 0 or no setting leaves the choice to the port. Otherwise the value is clamped and then
    // rounded down to whole bytes: 12 gives 8, -3 gives 8, and 70000 gives 65536.
    return bits == 0 ? 0 : std::clamp(bits, 8, kLongestCount) / 8 * 8;
}

int commandResult(bool isDone) { return isDone ? 0 : JtpPeripheral::kCommandFailed; }
int dataResult(bool isDone) { return isDone ? 0 : JtpPeripheral::kDataFailed; }

}  // namespace

// As much of a shift as one command carries.
struct JtpPeripheral::Piece {
    int bits;
    const std::uint8_t* tdi;
    std::uint8_t* tdo;
    int type, mode;
    bool last;
};

// Both settings are read once, here, so a later change of them has no effect on a peripheral that
// exists. Without the process arbiter arbiter_ stays null, which lock() takes as a failure.
JtpPeripheral::JtpPeripheral(int arbiterType)
    : arbiter_(arbiterType == JtpAPI::PROCESS_ARBITER ? JtpArbiter::Instance() : nullptr),
      tapState_(TamborNS::STATE_PAUSE_IR),
      shiftBitCount_(chosenShiftBitCount()),
      navigatesSlowly_(settingIs("DOR_TAMBOR_ENV_JTP_PERIPHERAL_USE_SLOW_NAVIGATE", "true")) {}

// Frees the lock if it is still held. Slots that are still collected are not sent, so the owner
// has to flush before it deletes the peripheral.
JtpPeripheral::~JtpPeripheral() { unlock(); }

bool JtpPeripheral::open(const char* portName, int portNumber, bool exclusive) {
    return port_ && port_->open(portName, portNumber, exclusive) && testLoopback();
}

bool JtpPeripheral::testLoopback() {
    const auto echoes = [this](std::uint8_t sent) {
        std::uint8_t echo = 0;
        // The cable returns the byte mirrored: 0x01 has to come back as 0x80, which reverseByte()
        // turns into 0x01 again.
        if (loopback(sent, &echo) == 0 && reverseByte(echo) == sent) return true;
        CABLE_MESSAGE.issueStatus("Loopback test failed. Sent character = %02X, Received character = %02X.\n",
                                  sent, reverseByte(echo));
        if (equalWithoutCase(portType_, "JtpPortLpt")) {
            CABLE_MESSAGE.issueStatus(
                "The hardware may be malfunctioning or the BIOS setting for the Parallel port is not set to "
                "ECP mode.\n");
        }
        return false;
    };
    if (port_->getFastOpenFlag()) return echoes(0x00) && echoes(0xA5);
    for (unsigned value = 0; value <= UINT8_MAX; ++value) {
        if (!echoes(static_cast<std::uint8_t>(value))) return false;
    }
    return true;
}

bool JtpPeripheral::close(bool restore) { return port_ && port_->close(restore); }

// flush() fails without a port, so port_ is only used when there is one. The other operations that
// begin with flush() rely on this too.
bool JtpPeripheral::resume() { return flush() && port_->resume(); }

bool JtpPeripheral::lock() {
    if (!arbiter_ || !arbiter_->lock()) return false;
    return holdsLock_ = true;
}

// The flag is cleared before the arbiter is called, so a second call fails without freeing a lock
// that another peripheral may have taken meanwhile. It is only ever set with an arbiter, so
// arbiter_ isn't null here.
bool JtpPeripheral::unlock() { return std::exchange(holdsLock_, false) && arbiter_->unlock(); }

// Whatever isn't collected comes behind all that is, so it begins with this.
bool JtpPeripheral::flush() {
    if (!port_) return false;
    if (!buffer_ || buffer_->count() == 0) return true;
    const int captures = buffer_->captureCount();
    // Only the update stream has a second command for capturing. In the usual stream each slot
    // says for itself whether TDO is captured.
    const std::uint8_t updateCommand = captures != 0 ? kUpdateStreamWithCapture : kUpdateStream;
    const bool isSent = port_->runCableCommand(buffer_->isForUpdate() ? updateCommand : std::uint8_t{kStream},
                                               buffer_->count(), buffer_->stream(), captures,
                                               buffer_->captured(), 0, 0, nullptr);
    if (isSent) buffer_->takeInCapture();
    // The buffer is emptied after a failure too: the slots are lost, not sent again, and the next
    // flush() has nothing to do and succeeds. shiftCollected() reads the captured bits after this,
    // so reset() must leave them alone.
    buffer_->reset();
    return isSent || failWith(kTransferFailed);
}

bool JtpPeripheral::flushBitBuffer2() { return buffer_ && buffer_->count() != 0 && flush(); }

// For a cable that is known to be gone nothing is collected: the caller would take that for a success.
bool JtpPeripheral::collect(const Slots& slots) {
    if (!isConnected()) return failWith(kTransferFailed);
    // The slots that don't fit stay out of the stream that is sent and become the first of the
    // next one. If that flush fails they are not added at all, and the operation fails.
    if (!buffer_->hasRoomFor(slots) && !flush()) return false;
    buffer_->interleaveBits(slots);
    return true;
}

std::uint8_t JtpPeripheral::confirmed(unsigned command) const {
    return static_cast<std::uint8_t>(timeout_ != 0 ? command | kCompletion : command);
}

// Sends the command with its arguments, then reads the reply and last the completion byte, the
// order in which the cable answers. With a time-out a completion byte is expected for whatever
// code is given, so commands that have no confirmed form, such as kSelectJtagPort, are checked as
// well.
int JtpPeripheral::command(std::uint8_t command, Arguments arguments, std::span<std::uint8_t> reply) {
    if (!flush()) return kCommandFailed;
    const int count = static_cast<int>(arguments.size());
    const bool isSent =
        count == 0 ? port_->write(&command, 1, false) : port_->write(command, count, arguments.begin());
    const bool isAnswered =
        isSent && (reply.empty() || port_->read(reply.data(), static_cast<int>(reply.size()), true));
    return commandResult(isAnswered && getCompletionCode(command));
}

bool JtpPeripheral::sendCounted(std::uint8_t command, int count) {
    // The low byte goes first: 300 becomes 299, or 0x012B, and is sent as 2B 01, while 256 is sent
    // as the single byte FF. The count must be at least 1, because 0 would go out as FF too and
    // mean 256. The command needs its flag for a long count from the caller.
    const std::uint8_t field[] = {static_cast<std::uint8_t>(count - 1),
                                  static_cast<std::uint8_t>((count - 1) >> 8)};
    return flush() && port_->write(command, count > kLongestShortCount ? 2 : 1, field);
}

bool JtpPeripheral::getCompletionCode(std::uint8_t command) {
    if (timeout_ == 0) return true;
    std::uint8_t answer = 0;
    // The cable confirms with the very byte it was sent, so the caller has to pass the code with
    // all its flags, not the bare command.
    return (port_ && port_->read(&answer, 1, true) && answer == command) || failWith(kTransferFailed);
}

int JtpPeripheral::navigate(std::uint8_t target) {
    // Both states are checked before tapPath() sees them, since setTapState() takes any byte.
    if (tapState_ >= TamborNS::kTapStateCount || target >= TamborNS::kTapStateCount) return kCommandFailed;
    const TapMove move = tapPath(tapState_, target);
    if (isBuffered_) return commandResult(collect({.count = move.clocks, .tms = {.bits = &move.tms}}));
    const std::uint8_t code = confirmed(kNavigate);
    // The clocks and the TMS levels, first clock in bit 0, go as two arguments: three clocks with
    // TMS high, high, low are 02 03. The slow way sends the same bytes, but the levels as data in
    // a write of their own.
    if (!navigatesSlowly_) return command(code, {static_cast<std::uint8_t>(move.clocks - 1), move.tms});
    return commandResult(sendCounted(code, move.clocks) && port_->write(&move.tms, 1, true) &&
                         getCompletionCode(code));
}

int JtpPeripheral::timeWait(int count, bool last) {
    return count == 0 ? commandResult(flush()) : repeat(kTimeWait, count, last);
}

int JtpPeripheral::clockRepeat(int count, bool last) { return repeat(kClockRepeat, count, last); }

int JtpPeripheral::repeat(std::uint8_t command, int count, bool last) {
    if (!port_ || count < 0) return kCommandFailed;
    while (count > 0) {
        const int now = std::min(count, kLongestCount);
        // Taking the piece off before the slots are made lets count == 0 mark the final piece.
        // 65537 clocks become 65536 and 1, and only the second may raise TMS.
        count -= now;
        // The pin levels are fixed when the slots are collected, so a later change of "pin_states"
        // doesn't alter them. They matter only here: repeatNow() sends no levels but the one for
        // the last cycle.
        const Slots slots = {.count = now,
                             .tdi = {(pinStates_ & kTdiLine) != 0},
                             .tms = {(pinStates_ & kTmsLine) != 0},
                             .endsWithTms = last && count == 0,
                             .isClocked = command == kClockRepeat};
        if (!(isBuffered_ ? collect(slots) : repeatNow(command, now, slots.endsWithTms)))
            return kCommandFailed;
    }
    return 0;
}

bool JtpPeripheral::repeatNow(std::uint8_t command, int count, bool last) {
    // The flags are added before the command is sent because the completion byte is compared with
    // the complete code. For 256 clocks with `last` and no time-out the code is 7A and the count
    // FF; from 257 on the flag for a long count is set as well.
    command = confirmed(command | (last ? kLast : 0) | (count > kLongestShortCount ? kLongCount : 0));
    timer_.startTimer(timeout_);
    const bool isDone = sendCounted(command, count) && getCompletionCode(command);
    timer_.stopTimer();
    return isDone;
}

int JtpPeripheral::shift(int bitCount, const std::uint8_t* tdi, std::uint8_t* tdo, int type, int mode,
                         bool last) {
    if (!port_ || bitCount < 0) return kDataFailed;
    // The setting wins over the port. A piece has to be whole bytes unless it is the final one,
    // because done / 8 finds the next byte of the data, so the port's own number must be a
    // multiple of 8 too.
    const int most =
        shiftBitCount_ != 0 ? shiftBitCount_ : std::min(port_->getShiftBitCount(type), kLongestCount);
    if (most <= 0) return kDataFailed;
    for (int done = 0; done < bitCount;) {
        const int bits = std::min(bitCount - done, most);
        // In serial mode TMS is high at the end of each piece, whatever `last` says. In the other
        // modes only the piece that completes the shift can have it.
        const Piece piece = {bits,
                             tdi ? tdi + done / 8 : nullptr,
                             tdo ? tdo + done / 8 : nullptr,
                             type,
                             mode,
                             mode == kSerial || (last && done + bits == bitCount)};
        // A shift that only reads is never collected. It goes out at once, after sendCounted() has
        // flushed what came before it.
        const bool isCollected = isBuffered_ && (type == kWrite || type == kReadWrite);
        if (!(isCollected ? shiftCollected(piece) : shiftNow(piece))) return kDataFailed;
        done += bits;
    }
    return 0;
}

bool JtpPeripheral::shiftCollected(const Piece& piece) {
    const Slots slots = {.count = piece.bits,
                         .tdi = {.bits = piece.tdi},
                         .endsWithTms = piece.last,
                         .isCaptured = piece.type == kReadWrite};
    if (!slots.isCaptured) return collect(slots);
    // In an update stream the cable captures every slot.
    if (buffer_->isForUpdate() && !flush()) return false;
    // The answer exists only once the stream has been played, so each collected shift that reads
    // ends with a flush. Nothing captured is therefore left in the buffer from earlier shifts, and
    // the bits of this piece begin at bit 0.
    if (!collect(slots) || !flush()) return false;
    if (piece.tdo) copyBits(piece.tdo, buffer_->captured(), piece.bits);
    return true;
}

bool JtpPeripheral::shiftNow(const Piece& piece) {
    constexpr int kWordBits = 16;
    const std::uint8_t code = getShiftCmd(piece.bits, piece.type, piece.mode, piece.last);
    if (code == kNop || !sendCounted(code, piece.bits)) return false;
    const int bytes = byteCount(piece.bits);
    // Nothing writes to zeros_, and resize() adds zeros, so its bytes stay 0 however often it
    // shrinks and grows.
    if (!piece.tdi) zeros_.resize(static_cast<std::size_t>(bytes));
    const std::uint8_t* const tdi = piece.tdi ? piece.tdi : zeros_.data();
    if (piece.type == kWrite) return port_->write(tdi, bytes, true) && getCompletionCode(code);

    // The spare byte completes the last word for alignLastWord(): 20 bits take 3 bytes, but their
    // last word covers bytes 2 and 3.
    answer_.resize(static_cast<std::size_t>(bytes) + 1);
    if (!port_->write(piece.type == kRead ? nullptr : tdi, answer_.data(), piece.bits)) return false;
    // Of 300 bits the last 12 lie in the word at byte 36, and are moved to its bottom before they
    // are copied. Shifts that also write aren't aligned here.
    if (const int rest = piece.bits % kWordBits; rest != 0 && piece.type == kRead && answersInWords()) {
        alignLastWord(answer_.data() + (piece.bits - rest) / 8, 2, rest);
    }
    if (piece.tdo) copyBits(piece.tdo, answer_.data(), piece.bits);
    return getCompletionCode(code);
}

bool JtpPeripheral::answersInWords() const {
    return equalWithoutCase(portType_, "JtpPortUsb") || equalWithoutCase(portType_, "JtpPortLibUsb") ||
           equalWithoutCase(portType_, "JtpPortVcommUsb");
}

// kNop for what the cables can't do.
std::uint8_t JtpPeripheral::getShiftCmd(int count, int type, int mode, bool last) const {
    const bool isLong = count > kLongestShortCount;
    if (mode == kWideport) {
        if (type == kWrite) return confirmed(kWideportWrite | (isLong ? kLongCount : 0));
        if (type == kRead) return confirmed(kWideportRead | (isLong ? kLongWideportRead : 0));
    } else if (mode == kJtag || mode == kSerial) {
        const unsigned modifiers = (last ? kLast : 0) | (isLong ? kLongCount : 0);
        if (type == kWrite) return confirmed(kShiftWrite | modifiers);
        if (type == kReadWrite) return confirmed(kShiftReadWrite | modifiers);
        if (type == kRead) return static_cast<std::uint8_t>(kShiftRead | (last ? kLast : 0));
    }
    return kNop;
}

int JtpPeripheral::shiftWideport(int byteCount, std::uint8_t* data, int type) {
    // The start and the end are reported even when the arguments are refused or a transfer fails,
    // and the end names the full count. Only the returned value tells whether the bytes went over.
    const auto report = [&](int done, Phase phase) {
        if (progress_)
            progress_(static_cast<std::uint32_t>(byteCount), static_cast<std::uint32_t>(done), phase);
    };
    bool isFine = port_ && byteCount >= 0 && (type == kWrite || type == kRead);
    report(0, kStart);
    for (int done = 0; isFine && done < byteCount;) {
        const int now = std::min(byteCount - done, kLongestCount);
        const std::uint8_t code = getShiftCmd(now, type, kWideport, false);
        isFine =
            sendCounted(code, now) &&
            (type == kWrite ? port_->write(data + done, now, true) : port_->read(data + done, now, true)) &&
            getCompletionCode(code);
        done += now;
        report(done, kStep);
    }
    report(byteCount, kEnd);
    return dataResult(isFine);
}

int JtpPeripheral::readLine(int, std::uint8_t* lines, std::uint8_t*) {
    // The confirmed form is a different code, not the plain one with the completion flag: 38
    // becomes 41. For writeLine() 30 becomes 49, and powerOn() has such pairs too, so confirmed()
    // can't be used for them.
    return command(timeout_ != 0 ? kReadLineConfirmed : std::uint8_t{kReadLine}, {}, {lines, 1});
}

int JtpPeripheral::writeLine(int, std::uint8_t lines, std::uint8_t, std::uint8_t, std::uint8_t) {
    if (!isBuffered_) return command(timeout_ != 0 ? kWriteLineConfirmed : std::uint8_t{kWriteLine}, {lines});
    // One slot without a clock changes the levels of TDI and TMS but gives no pulse at TCK.
    return commandResult(collect({.count = 1,
                                  .tdi = {(lines & kTdiLine) != 0},
                                  .tms = {(lines & kTmsLine) != 0},
                                  .isClocked = false}));
}

int JtpPeripheral::loopback(std::uint8_t value, std::uint8_t* echo) {
    return command(confirmed(kLoopback), {value}, {echo, 1});
}

int JtpPeripheral::setClock(int code) {
    return command(confirmed(kSetClock), {static_cast<std::uint8_t>(code)});
}

int JtpPeripheral::write(int count, const std::uint8_t* command, const std::uint8_t* data) {
    // The raw transfers below read no completion byte. With a time-out the caller has to fetch it
    // with getCompletionCode().
    return dataResult(flush() && port_->write(count, command, data));
}

int JtpPeripheral::write(std::uint8_t command, int argumentCount, const std::uint8_t* arguments) {
    return dataResult(flush() && port_->write(command, argumentCount, arguments));
}

int JtpPeripheral::write(int length, const std::uint8_t* buffer, bool isData) {
    return dataResult(flush() && port_->write(buffer, length, isData));
}

int JtpPeripheral::read(int count, const std::uint8_t* command, std::uint8_t* data) {
    return dataResult(flush() && port_->read(count, command, data));
}

int JtpPeripheral::read(int length, std::uint8_t* buffer, bool isData) {
    return dataResult(flush() && port_->read(buffer, length, isData));
}

int JtpPeripheral::getVersion(JtpVersion& version) {
    std::uint8_t reply[2] = {};
    const int result = command(kGetVersion, {}, reply);
    version = {reply[0], reply[1]};
    return result;
}

int JtpPeripheral::getStatus(std::uint8_t* status) { return command(confirmed(kGetStatus), {}, {status, 1}); }

int JtpPeripheral::nop() { return command(confirmed(kNop)); }

int JtpPeripheral::powerOn(bool on) {
    if (timeout_ != 0) return command(on ? kPowerOnConfirmed : kPowerOffConfirmed);
    return command(on ? kPowerOn : kPowerOff);
}

void JtpPeripheral::setTimeout(int seconds) {
    timeout_ = seconds;
    if (seconds == 0) timer_.stopTimer();
}

bool JtpPeripheral::isConnected() { return port_ && port_->isConnected(kLoopback); }

int JtpPeripheral::readRegister(int number, std::uint8_t* first, std::uint8_t* second) {
    std::uint8_t reply[2] = {};
    const std::size_t length = number == kOneByteRegister ? 1 : 2;
    const int result = command(kReadRegister, {static_cast<std::uint8_t>(number)}, {reply, length});
    *first = reply[0];
    // For register 9 `second` isn't touched, which is why it may be null there. For the others it
    // must point to a byte.
    if (length == 2) *second = reply[1];
    return result;
}

// The code is that of nop(); the argument is what sets the two apart on the wire.
int JtpPeripheral::writeRegister(std::uint8_t value) { return command(kNop, {value}); }

int JtpPeripheral::powerOnWideport(bool on) { return command(on ? kWideportOn : kWideportOff); }

int JtpPeripheral::readLineWideport(bool isData, std::uint8_t* lines) {
    return command(confirmed(kReadWideportLine | (isData ? kDataLines : 0)), {}, {lines, 1});
}

int JtpPeripheral::writeLineWideport(bool isData, std::uint8_t lines, std::uint8_t control) {
    return command(confirmed(kWriteWideportLine | (isData ? kDataLines : 0)), {lines, control});
}

int JtpPeripheral::selectJTAGPort(bool isOwnChain) { return command(kSelectJtagPort, {isOwnChain}); }

int JtpPeripheral::downloadFirmware(const char* path) {
    return commandResult(flush() && port_->downloadFirmware(path));
}

bool JtpPeripheral::isHSPort() { return port_ && port_->isHSPort(); }

bool JtpPeripheral::setOption(const char* name, const char* value) {
    if (!port_ || !name || !value) return false;
    if (equalWithoutCase(name, "pin_states")) {
        // Takes a single byte and not a text, so the value needs no terminating null.
        pinStates_ = static_cast<std::uint8_t>(*value);
        return false;
    }
    if (equalWithoutCase(name, "buffered_mode")) {
        isBuffered_ = isTrue(value);
        // Buffering is off from here on even if the flush fails.
        if (!isBuffered_) return flush();
        if (!buffer_)
            buffer_ = std::make_unique<JtpBitBuffer>(UT_STR::AToI(port_->getOption("bulk_header_size")));
        return true;
    }
    bool isFlushed = true;
    // The two kinds of stream are packed differently and setForUpdate() empties the buffer, so
    // what is collected has to go out first. The buffer is made by "buffered_mode", so that option
    // has to be set before this one can reach it.
    if (equalWithoutCase(name, "update_cpld") && buffer_) {
        isFlushed = flush();
        buffer_->setForUpdate(isTrue(value));
    }
    // The port stands first in the condition, so it gets the option even after a failed flush.
    return port_->setOption(name, value) && isFlushed;
}

const char* JtpPeripheral::getOption(const char* name) {
    if (equalWithoutCase(orEmpty(name), "buffered_mode")) return textOf(isBuffered_);
    return port_ ? port_->getOption(orEmpty(name)) : "";
}

int JtpPeripheral::sendCmd(std::uint8_t code) { return command(code); }

bool JtpPeripheral::runCableCommand(std::uint8_t command, int count, std::uint8_t* stream, int captureCount,
                                    std::uint8_t* captured, int checkCompletion, int extraLength,
                                    const std::uint8_t* extra) {
    return flush() && port_->runCableCommand(command, count, stream, captureCount, captured, checkCompletion,
                                             extraLength, extra);
}

}  // namespace DorCommNS

DorCommNS::JtpPeripheral* create_JtpPeripheral(int arbiterType) {
    // Only the low byte of the type counts, and the result is null when there is no memory for the
    // object.
    return new (std::nothrow) DorCommNS::JtpPeripheral(arbiterType & UINT8_MAX);
}
