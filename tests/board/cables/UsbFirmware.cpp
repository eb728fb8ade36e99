#include "tests/board/cables/UsbFirmware.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace board {
namespace {

enum Code : std::uint8_t {
    kEcho = 0x20,
    kReadLines = 0x38,
    kVersion = 0x40,
    kSerialNumber = 0x42,
    kRegister = 0x50,
    kSelectChain = 0x52,
    kPinStates = 0x56,
    kPinStatesWithTdo = 0x58,
    kReadWord = 0x60,
    kWriteWord = 0x62,
    kEmbeddedControl = 0x64,
    kEmbeddedStatus = 0x66,
    kNavigate = 0x68,
    kLeaveBus = 0xA0,
    kStream = 0xA6,
};

constexpr std::uint64_t kFirstSerialNumber = 0x12345601;
constexpr unsigned kLeadsToProm = 3;  // of the word that also has the LED
constexpr unsigned kVersionAddress = 0x19B9;

bool isSecondGeneration(unsigned type) { return type == 5 || type == 7; }

Bytes lowFirst(unsigned word) {
    return {static_cast<std::uint8_t>(word), static_cast<std::uint8_t>(word >> 8)};
}

// In words of this size, or of 16 bits for a rest that fits, with the rest at the top of the last one.
Bytes withRestAtTop(Bytes bits, std::uint32_t count, unsigned wordBits) {
    const unsigned rest = count % wordBits;
    const unsigned lastBits = rest <= 16 ? 16 : 32;
    if (rest == 0) return bits;
    bits.resize((count - rest + lastBits) / 8);
    std::uint32_t word = 0;
    std::memcpy(&word, &bits[(count - rest) / 8], lastBits / 8);
    word <<= lastBits - rest;
    std::memcpy(&bits[(count - rest) / 8], &word, lastBits / 8);
    return bits;
}

}  // namespace

UsbFirmware::UsbFirmware(Board& target, const CableOptions& given, unsigned place, Say complain)
    : options(given), controller(target, options, complain), complain_(std::move(complain)) {
    if (!options.serialNumber) options.serialNumber = kFirstSerialNumber + place;
}

std::size_t UsbFirmware::answerLength(std::uint8_t code) {
    if (code == kEcho || code == kReadLines) return 1;
    if (code == kVersion || code == kRegister || code == kReadWord || code == kEmbeddedStatus) return 2;
    return code == kSerialNumber ? 8 : 0;
}

Bytes UsbFirmware::request(const CableCommand& command) {
    if (awaited_ != 0 || !output.empty()) {
        complain_(text("command %02X comes before the data of the last one have moved", command.code));
        forget();
    }
    counts.loopbacks += command.code == kEcho;
    if (controller.wires.selectsOwnChain) ownChainCommands.insert(command.code);
    if (const std::optional<CableShift> shift = Controller::shiftOf(command)) {
        beginShift(*shift);
        return {};
    }
    switch (command.code) {
        case kStream:
            await((command.count() + 3) / 4 * 2,
                  [this, command](auto data) { playStream(data, command.count()); });
            return {};
        case kPinStates:
        case kPinStatesWithTdo:
            await(command.count(),
                  [this, command](auto data) { playPinStates(data, command.code != kPinStates); });
            return {};
        case kNavigate:
            if (!options.takesSlowNavigation) break;
            await(1, [this, command](auto tms) { controller.execute({kNavigate, command.first, tms[0]}); });
            return {};
        case kSelectChain:
            leaveOwnChain();
            break;
        case kRegister:
            return readRegister(command);
        case kSerialNumber:
            return options.type != 0x0605 ? serialNumber() : refuse(command);
        case kReadWord:
        case kEmbeddedStatus:
            return readWord(command);
        case kWriteWord:
        case kEmbeddedControl:
            writeWord(command);
            return {};
        case kLeaveBus:
            options.unplugsAfter = 0;
            return {};
    }
    return controller.execute(command);
}

void UsbFirmware::await(std::size_t bytes, Sink sink) {
    awaited_ = bytes;
    sink_ = std::move(sink);
}

void UsbFirmware::receive(std::span<const std::uint8_t> data) {
    const std::size_t awaited = std::exchange(awaited_, 0);
    counts.bytesWritten += data.size();
    if (data.size() != awaited || awaited == 0)
        return complain_(text("%zu bytes of data in place of %zu", data.size(), awaited));
    sink_(data);
}

void UsbFirmware::forget() {
    awaited_ = 0;
    output.clear();
}

void UsbFirmware::restart() {
    forget();
    controller.wires.areOutputsOn = controller.wires.selectsOwnChain = false;
}

void UsbFirmware::beginShift(const CableShift& shift) {
    if (!shift.takesTdi) {
        output = withRestAtTop(controller.shift(shift, {}), shift.bits, 16);
        return;
    }
    await((shift.bits + 7) / 8, [this, shift](auto tdi) {
        output = controller.shift(shift, tdi);
        output.resize(shift.givesTdo ? (shift.bits + 15) / 16 * 2 : 0);
    });
}

void UsbFirmware::playStream(std::span<const std::uint8_t> stream, std::uint32_t slots) {
    SlotStream::Outcome outcome = stream_.play(controller.wires, stream, slots, complain_);
    controller.waited += outcome.waited;
    output = withRestAtTop(std::move(outcome.captured), outcome.capturedBits, 32);
}

// TDO is looked at in the first state of each pair, where TCK is low.
void UsbFirmware::playPinStates(std::span<const std::uint8_t> states, bool captures) {
    for (std::size_t i = 0; i < states.size(); ++i) {
        controller.wires.drive(states[i] & 0x01, states[i] & 0x10, states[i] & 0x80);
        if (captures && i % 2 == 0) output.push_back(controller.wires.tdo());
    }
}

Bytes UsbFirmware::readRegister(const CableCommand& command) {
    const unsigned logicRegister = isSecondGeneration(options.type) || options.type == 6 ? 3 : 1;
    if (command.first == 2 && command.second == 1) return lowFirst(options.type);
    if (command.first == 0) return lowFirst(options.firmwareVersion);
    if (command.first == logicRegister) return lowFirst(options.logicVersion);
    const bool hasExtendedRevision = options.version >> 5 == 7;
    return command.first == 10 && hasExtendedRevision ? lowFirst(1) : refuse(command);
}

Bytes UsbFirmware::readWord(const CableCommand& command) {
    if (command.code == kEmbeddedStatus && options.type == 6) {
        return {static_cast<std::uint8_t>(systemStatus >> 8), static_cast<std::uint8_t>(systemStatus)};
    }
    const bool isKnown = command.code == kReadWord && isSecondGeneration(options.type);
    if (isKnown && command.third == 0x80) return lowFirst(options.isDone);
    return isKnown && command.third == 0xA0 ? lowFirst(systemStatus) : refuse(command);
}

void UsbFirmware::writeWord(const CableCommand& command) {
    const auto word = static_cast<std::uint16_t>(command.second << 8 | command.first);
    const bool isControl = command.code == kEmbeddedControl
                               ? options.type == 6 && command.third == 0
                               : isSecondGeneration(options.type) && command.third == 0x20;
    if (isControl) {
        controlWord = word;
    } else if (command.code == kWriteWord && command.third == 0x21) {
        ledWord = word;
        if (word == kLeadsToProm) controller.wires.selectsOwnChain = true;
    } else if (command.code == kWriteWord && command.third == 0x10 && ledWord == kLeadsToProm) {
        leaveProm();
    } else {
        refuse(command);
    }
}

// That of a second-generation cable is its FPGA, whose version is the PROM's.
void UsbFirmware::leaveOwnChain() {
    const auto version = controller.wires.takeLoadedVersion();
    if (!version || options.staysOld) return;
    if (isSecondGeneration(options.type)) {
        options.isDone = true;
    } else {
        options.logicVersion = *version;
    }
}

void UsbFirmware::leaveProm() {
    if (!options.isDone || !controller.wires.areOutputsOn) complain_("the PROM is out of reach");
    const auto version = controller.wires.takeLoadedVersion();
    if (version && !options.staysOld) options.logicVersion = *version;
    controller.wires.selectsOwnChain = false;
    ledWord = 0;
    ++promPasses;
}

// The low byte first, and last the check byte of a one-wire chip.
Bytes UsbFirmware::serialNumber() {
    Bytes bytes;
    unsigned check = 0;
    for (unsigned i = 0; i < 7; ++i) {
        bytes.push_back(static_cast<std::uint8_t>(*options.serialNumber >> 8 * i));
        check ^= bytes.back();
        for (int bit = 0; bit < 8; ++bit) check = check >> 1 ^ (check & 1 ? 0x8C : 0);
    }
    bytes.push_back(static_cast<std::uint8_t>(check ^ options.hasBadCheckByte));
    return bytes;
}

Bytes UsbFirmware::refuse(const CableCommand& command) {
    complain_(text("a cable of type %04X has no command %02X %02X %02X %02X", options.type, command.code,
                   command.third, command.first, command.second));
    return Bytes(answerLength(command.code));
}

void UsbFirmware::writeMemory(unsigned address, std::span<const std::uint8_t> bytes) {
    if (!isProcessorHeld_) return complain_("firmware is written while the processor runs");
    if (address + bytes.size() > memory.size()) return complain_("firmware is written beyond the memory");
    std::ranges::copy(bytes, memory.begin() + address);
}

void UsbFirmware::holdProcessor(bool isHeld) {
    if (std::exchange(isProcessorHeld_, isHeld) && !isHeld) {
        options.firmwareVersion =
            static_cast<std::uint16_t>(memory[kVersionAddress] << 8 | memory[kVersionAddress + 1]);
    }
}

}  // namespace board
