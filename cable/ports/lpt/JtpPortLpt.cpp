/*
 * Drives a cable through the ECP registers of a parallel port. Detection probes the cable,
 * measures the FIFO and leaves the port in ECP mode facing forward, the state from which transfers
 * start. Reading an answer turns the port round in byte mode and then restores that state. A wait
 * that runs out detects the cable anew, and finish() turns a failed transfer into a message and
 * the error code.
 */
#include "cable/ports/lpt/JtpPortLpt.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <new>

#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/host/ParallelLines.h"
#include "cable/support/host/ParallelPortLookup.h"

namespace DorCommNS {
namespace {

using namespace Lpt;
using enum platform::ParallelPort::Register;
using Turn = platform::ParallelPort::Turn;

constexpr int kBitsOfCommand = 8192;
constexpr int kSecondsOfPatience = 3;
constexpr int kLargestFifo = 64;
constexpr std::uint8_t kProbeByte = 0x69;

// Values of the control register.
constexpr std::uint8_t kForward = 0x0C;
constexpr std::uint8_t kNegotiating = 0x0E, kNegotiatingWithStrobe = 0x0F;
constexpr std::uint8_t kReadyForByte = 0x2A, kTakingByte = 0x28, kTurningForward = 0x2C;

}  // namespace

bool JtpPortLpt::open(const char* portName, int portNumber, bool exclusive) {
    if (port_.isOpen()) return false;
    const auto addresses = lookUpPort(portName, portNumber);
    if (!addresses) return false;
    port_ = openPort(*addresses, exclusive);
    if (port_.error() == EBUSY) CABLE_MESSAGE.issueStatus("LPT port is already in use.\n");
    if (port_.isOpen() && detectCable()) return true;
    // A port that opened but shows no cable is given up again, so that a later open() isn't
    // refused.
    close(false);
    return false;
}

bool JtpPortLpt::close(bool restore) {
    if (restore && port_.isOpen()) {
        const Turn turn(port_);
        port_.write(EcpControl, kByteMode);
        port_.write(Data, kOutputsOff);
        leaveProtocol();
    }
    port_ = {};
    return true;
}

bool JtpPortLpt::resume() { return detectCable() || finish(false); }

bool JtpPortLpt::detectCable() {
    if (!port_.hasEcpRegisters()) return false;
    const Turn turn(port_);
    port_.write(Data, kTms);
    port_.write(EcpControl, kByteMode);
    leaveProtocol();
    if ((port_.read(Control) & kSelect) == 0 || !answersProbe()) return false;
    fifoSize_ = measureFifo();
    port_.write(EcpControl, kByteMode);
    // Bit 0 rises from 0x0E to 0x0F and falls again, which makes a strobe pulse before ECP mode is
    // switched on.
    writeControl({kNegotiating, kNegotiatingWithStrobe, kNegotiating, kForward});
    port_.write(EcpControl, kEcpMode);
    writeControl({kForward});
    return turn.isGood();
}

// The select bit is cleared in one write and set in the next, so the cable sees it change even if
// it was set before.
void JtpPortLpt::leaveProtocol() {
    const auto deselected = static_cast<std::uint8_t>(port_.read(Control) & ~(kReverse | kSelect));
    writeControl({deselected, static_cast<std::uint8_t>(deselected | kSelect)});
}

// The status has to follow the probe line both low and high, and with kTdoOn the acknowledge line
// has to rise and fall with it. A line that is stuck at one level therefore doesn't pass for a
// cable.
bool JtpPortLpt::answersProbe() {
    if (!followsProbe(port_.read(Status), false)) return false;
    port_.write(Data, kTms | kTdoOn | kProbe);
    const std::uint8_t status = port_.read(Status);
    if (!followsProbe(status, true) || (status & kAcknowledge) == 0) return false;
    port_.write(Data, kTms | kTdoOn);
    return (port_.read(Status) & kAcknowledge) == 0;
}

// In test mode the bytes stay in the FIFO, so the count at which it reports full is its size. If
// 64 bytes don't fill it the size is taken as 1, and write() then waits before each data byte.
int JtpPortLpt::measureFifo() {
    port_.write(EcpControl, kTestMode);
    for (int size = 1; size <= kLargestFifo; ++size) {
        port_.write(EcpFifo, kTms);
        if (port_.read(EcpControl) & kFifoFull) return size;
    }
    return 1;
}

bool JtpPortLpt::isConnected(std::uint8_t probe) {
    const Turn turn(port_);
    port_.write(Data, probe);
    port_.write(EcpFifo, kProbeByte);
    port_.write(EcpControl, kByteMode);
    writeControl({kReadyForByte, kTakingByte});
    const std::uint8_t echo = port_.read(Data);
    writeControl({kReadyForByte, kTurningForward, kForward});
    port_.write(EcpControl, kEcpMode);
    // The echo comes back with its bits reversed: 0x69 is 01101001, so the cable must return
    // 10010110, which is 0x96.
    return turn.isGood() && rotateBits(echo) == kProbeByte;
}

int JtpPortLpt::getShiftBitCount(int) { return kBitsOfCommand; }

bool JtpPortLpt::write(std::uint8_t command, int argumentCount, const std::uint8_t* arguments) {
    const Turn turn(port_);
    return write(&command, 1, false) && write(arguments, argumentCount, true);
}

bool JtpPortLpt::write(const std::uint8_t* buffer, int length, bool isData) {
    const Turn turn(port_);
    for (int done = 0; done < length; ++done) {
        // An empty FIFO has room for fifoSize_ bytes, so one wait serves for that many: with a
        // size of 16, before bytes 0, 16 and 32.
        if (isData && done % fifoSize_ == 0 && !waitFor(EcpControl, kFifoEmpty, kFifoEmpty))
            return finish(false);
        // In ECP mode the data register is the FIFO of the command cycles.
        port_.write(isData ? EcpFifo : Data, buffer[done]);
    }
    return finish(true);
}

bool JtpPortLpt::read(std::uint8_t* buffer, int length, bool) {
    const Turn turn(port_);
    // Bytes written earlier must have left the FIFO before the port leaves ECP mode and turns
    // round.
    if (!waitFor(EcpControl, kFifoEmpty, kFifoEmpty)) return finish(false);
    port_.write(EcpControl, kByteMode);
    writeControl({kReadyForByte});
    for (int done = 0; done < length; ++done) {
        if (!waitFor(Status, kAcknowledge, 0)) return finish(false);
        writeControl({kTakingByte});
        buffer[done] = port_.read(Data);
        writeControl({kReadyForByte});
    }
    writeControl({kForward});
    port_.write(EcpControl, kEcpMode);
    return finish(true);
}

bool JtpPortLpt::write(const std::uint8_t* tdi, std::uint8_t* tdo, int bitCount) {
    const Turn turn(port_);
    const int bytes = byteCount(bitCount);
    for (int i = 0; i < bytes; ++i) {
        if ((tdi && !write(tdi + i, 1, true)) || (tdo && !read(tdo + i, 1, true))) return false;
    }
    // The last bits stand at the top of their byte: of 12 bits 4 are left over, and 0xA0 becomes
    // 0x0A. A full last byte is left out, since a shift by 8 would clear it.
    if (tdo && bitCount % 8 > 0)
        tdo[bytes - 1] = adjustShiftData(tdo[bytes - 1], static_cast<std::uint8_t>(bitCount % 8));
    return true;
}

void JtpPortLpt::writeControl(std::initializer_list<std::uint8_t> values) {
    for (const std::uint8_t value : values) port_.write(Control, value);
}

// When the time is over the cable is detected anew, so that the next command finds it in step.
bool JtpPortLpt::waitFor(Register which, std::uint8_t mask, std::uint8_t wanted) {
    timer_.startTimer(kSecondsOfPatience);
    bool hasCome = false;
    // The flag is read before the clock, so an answer that comes late but before the check still
    // counts.
    while (!(hasCome = (port_.read(which) & mask) == wanted) && port_.error() == 0 && !isTimeout()) {
    }
    timer_.stopTimer();
    return hasCome;
}

// Without an error from the port itself, the message gives a timeout as the cause.
bool JtpPortLpt::finish(bool succeeded) {
    if (succeeded && port_.error() == 0) return true;
    CABLE_MESSAGE.issueStatus(
        "The parallel cable doesn't answer: %s. Check that it is plugged in and has power.\n",
        std::strerror(port_.error() != 0 ? port_.error() : ETIMEDOUT));
    return failWith(kTransferFailed);
}

}  // namespace DorCommNS

DorCommNS::JtpPort* create_JtpPortLpt() { return new (std::nothrow) DorCommNS::JtpPortLpt; }
