/*
 * Plays a parallel port register by register, with the cable that hangs on it. Each read or write
 * is counted first, which may pull the cable out, and then goes to its register. Data writes drive
 * the wires directly until four control writes match the handshake; after that the data register
 * carries commands and the FIFO their data, both for the firmware. Clearing the select bit leaves
 * this state and restarts the firmware.
 */
#include "tests/board/cables/ParallelCable.h"

namespace board {
namespace {

constexpr unsigned kSelect = 0x08;
constexpr std::uint8_t kReadyForByte = 0x2A, kTakingByte = 0x28;
constexpr std::uint32_t kHandshake = 0x0E0F0E0C;
constexpr std::uint8_t kByteMode = 0x34, kEcpMode = 0x74, kTestMode = 0xD4;
constexpr unsigned kFifoSize = 16;
// Every probe begins by writing it, whatever mode the port is in.
constexpr std::uint8_t kFirstOfProbe = 0x04;

}  // namespace

// `options` is the member here, not the argument: the firmware keeps a reference to it and so sees
// isAbsent change. It must stay declared before the firmware.
ParallelCable::ParallelCable(Board& target, const CableOptions& given, Say complain)
    : options(given), firmware(target, options, complain), complain_(std::move(complain)), wires_(target) {}

void ParallelCable::count() {
    ++operations;
    if (!isDue(options.unplugsAfter)) return;
    options.isAbsent = true;
    leaveCommands();
    wires_.areOutputsOn = false;
}

std::uint8_t ParallelCable::read(Register which) {
    count();
    switch (which) {
        case Register::Data:
            // Shows the firmware's oldest byte without taking it. The control write from 0x28 to
            // 0x2A removes it.
            return isReversed() && control_ == kTakingByte && !firmware.output.empty()
                       ? firmware.output.front()
                       : data_;
        case Register::Status:
            return status();
        case Register::Control:
            return control_;
        case Register::Extended:
            return extendedControl();
        default:
            complain_("the FIFO is read");
            return 0xFF;
    }
}

void ParallelCable::write(Register which, std::uint8_t value) {
    count();
    switch (which) {
        case Register::Data:
            return writeData(value);
        case Register::Control:
            return writeControl(value);
        case Register::Fifo:
            return writeFifo(value);
        case Register::Extended:
            // The low two bits are the FIFO's full and empty flags, which extendedControl() works
            // out anew.
            mode_ = value & ~3;
            testedBytes_ = 0;
            return;
        default:
            complain_("the status register is written");
    }
}

// Data bit 6 comes back on bit 5, inverted on bit 7, and from a cable with a controller on bit 6.
std::uint8_t ParallelCable::status() {
    constexpr std::uint8_t kOfEmptyPort = 0x7F;
    if (options.isAbsent) return kOfEmptyPort;
    const bool probe = data_ & 0x40;
    const bool bit6 = isReversed() ? firmware.output.empty() : probe && options.kind != CableKind::Tarn;
    // Unless reversed, a Merl gives 0x60 for data of 0x40 and a Tarn 0x20, plus 0x10 while TDO is
    // high.
    return static_cast<std::uint8_t>(!probe << 7 | bit6 << 6 | probe << 5 | wires_.tdo() << 4);
}

std::uint8_t ParallelCable::extendedControl() const {
    const bool isEmpty = testedBytes_ == 0 && !(takesCommands_ && options.fifoNeverEmpties);
    // In test mode 0xD4 reads as 0xD5 before the first byte, 0xD4 after it and 0xD6 from the
    // sixteenth on.
    return static_cast<std::uint8_t>(mode_ | (testedBytes_ >= kFifoSize) << 1 | isEmpty);
}

void ParallelCable::writeData(std::uint8_t value) {
    data_ = value;
    if (options.isAbsent) return;
    if (takesCommands_) {
        if (mode_ == kEcpMode && value != kFirstOfProbe) firmware.command(value);
        return;
    }
    wires_.areOutputsOn = (value & 0x08) == 0;
    wires_.drive(value & 0x01, value & 0x04, value & 0x02);
}

void ParallelCable::writeControl(std::uint8_t value) {
    // Has to be worked out before control_ takes the new value, as it compares the two.
    const bool hasTakenByte = isReversed() && control_ == kTakingByte && value == kReadyForByte;
    if (hasTakenByte && !firmware.output.empty()) firmware.output.pop_front();
    control_ = value;
    lastControls_ = lastControls_ << 8 | value;
    // The bytes 0x0E, 0x0F, 0x0E, 0x0C in a row make the handshake. The last has the select bit
    // set, so the next line does not end commands at once.
    if (lastControls_ == kHandshake) takesCommands_ = options.kind != CableKind::Tarn && !options.isAbsent;
    if ((value & kSelect) == 0) leaveCommands();
    if (isReversed()) firmware.turn();

    wires_.selectsOwnChain = options.kind == CableKind::Sorrel && (value & kSelect) == 0;
    if (const auto version = wires_.takeLoadedVersion(); version && !options.staysOld)
        firmware.becomeRevision(*version);
}

void ParallelCable::writeFifo(std::uint8_t value) {
    if (mode_ == kTestMode) {
        ++testedBytes_;
    } else if (mode_ != kEcpMode) {
        complain_("the FIFO is written outside of ECP mode");
    } else if (takesCommands_ && !options.isAbsent) {
        firmware.data(value);
    }
}

void ParallelCable::leaveCommands() {
    takesCommands_ = false;
    firmware.restart();
}

bool ParallelCable::isReversed() const {
    return takesCommands_ && mode_ == kByteMode && (control_ & 0x20) != 0;
}

}  // namespace board
