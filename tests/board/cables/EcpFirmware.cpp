#include "tests/board/cables/EcpFirmware.h"

#include <algorithm>
#include <utility>

namespace board {
namespace {

enum Code : std::uint8_t {
    kWideOff = 0x14,
    kWideOn = 0x1C,
    kWriteWideLines = 0x34,
    kWriteWideData = 0x36,
    kReadWideLines = 0x3C,
    kReadWideData = 0x3E,
    kRegister = 0x50,
    kWideWrite = 0xC8,
    kLongWideWrite = 0xCC,
    kWideRead = 0xD4,
    kLongWideRead = 0xD6,
};

constexpr std::size_t kOpenLength = 3;
constexpr unsigned kExtended = 7;  // in place of a revision: register 10 has the rest

std::size_t argumentsOf(std::uint8_t code) {
    constexpr std::uint8_t kWithOne[] = {0x20, 0x28, 0x30, kRegister, 0x52, kWideWrite, kWideRead};
    constexpr std::uint8_t kWithTwo[] = {0x68, kWriteWideLines, kWriteWideData, kLongWideWrite,
                                         kLongWideRead};
    constexpr std::uint8_t kCounting[] = {0x70, 0x78, 0x88, 0x98};
    if (code == 0x00 || code == 0x84 || code == 0x86) return kOpenLength;
    if (std::ranges::count(kCounting, code & ~7)) return code & 4 ? 2 : 1;
    return std::ranges::count(kWithOne, code) ? 1 : std::ranges::count(kWithTwo, code) ? 2 : 0;
}

bool asksForCompletion(std::uint8_t code) { return (code & 0xF1) == 0x71; }

}  // namespace

void EcpFirmware::command(std::uint8_t code) {
    turn();
    if (code_ || shift_.bits != 0 || wideBytesLeft_ != 0 || !output.empty()) {
        complain_(text("command %02X comes before the last one is over", code));
    }
    codes.push_back(code);
    code_ = code;
    arguments_.clear();
    if (argumentsOf(code) == 0) execute();
}

void EcpFirmware::data(std::uint8_t byte) {
    if (code_) {
        arguments_.push_back(byte);
        if (arguments_.size() == argumentsOf(*code_)) execute();
    } else if (shift_.bits != 0) {
        shiftByte(byte);
    } else if (wideBytesLeft_ != 0) {
        --wideBytesLeft_;
        wideport.push_back(byte);
    } else {
        complain_(text("data %02X that no command waits for", byte));
    }
}

void EcpFirmware::turn() {
    if (code_ && argumentsOf(*code_) == kOpenLength) execute();
}

void EcpFirmware::restart() {
    code_.reset();
    shift_.bits = wideBytesLeft_ = 0;
    output.clear();
    controller.wires.areOutputsOn = false;
}

void EcpFirmware::becomeRevision(unsigned revision) {
    options_.version = static_cast<std::uint8_t>(options_.version % 32 + 32 * std::min(revision, kExtended));
    extendedRevision_ = revision - kExtended;
}

void EcpFirmware::execute() {
    arguments_.resize(kOpenLength);
    const CableCommand command{*std::exchange(code_, std::nullopt), arguments_[0], arguments_[1],
                               arguments_[2]};
    if (const auto shift = Controller::shiftOf(command)) {
        shift_ = *shift;
        while (!shift_.takesTdi && shift_.bits != 0) shiftByte(0);
        return;
    }
    if (options_.kind == CableKind::Sorrel && executeForSorrel(command)) return;
    for (const std::uint8_t byte : controller.execute(command)) output.push_back(byte);
    if (asksForCompletion(command.code))
        output.push_back(command.code ^ (options_.completesWrongly ? 0x80 : 0));
}

bool EcpFirmware::executeForSorrel(const CableCommand& command) {
    constexpr unsigned kClock = 0x04;
    switch (command.code) {
        case kRegister:
            readRegister(command.first);
            return true;
        case kWideWrite:
        case kLongWideWrite:
            wideBytesLeft_ = command.count();
            return true;
        case kWideRead:
        case kLongWideRead:
            for (std::uint32_t i = 0; i < command.count(); ++i) output.push_back(takeFromWideport());
            return true;
        case kWriteWideData:
            wideData_ = command.first;
            return true;
        case kWriteWideLines:
            if (command.first & ~std::exchange(wideLines_, command.first) & kClock)
                wideport.push_back(wideData_);
            return true;
        case kReadWideData:
            output.push_back(takeFromWideport());
            return true;
        case kReadWideLines:
            output.push_back(0);
            return true;
        default:
            return command.code == kWideOn || command.code == kWideOff;
    }
}

void EcpFirmware::readRegister(unsigned number) {
    constexpr std::uint8_t kAllVoltages = 0x1C, kAdapter = 0x2A;
    const unsigned revision = options_.version >> 5;
    if (number == 0 && revision >= 5) {
        output.insert(output.end(), {options_.hasNoVoltage ? std::uint8_t{0} : kAllVoltages, 0});
    } else if (number == 9) {
        output.push_back(kAdapter);
    } else if (number == 10 && revision == kExtended) {
        output.insert(output.end(), {static_cast<std::uint8_t>(extendedRevision_),
                                     static_cast<std::uint8_t>(extendedRevision_ >> 8)});
    } else {
        complain_(text("a Sorrel of revision %u has no register %u", revision, number));
    }
}

// The bits of a last byte that isn't full stand at its top.
void EcpFirmware::shiftByte(std::uint8_t tdi) {
    CableShift piece = shift_;
    piece.bits = std::min(shift_.bits, 8u);
    shift_.bits -= piece.bits;
    piece.isLast = shift_.isLast && shift_.bits == 0;
    const std::uint8_t tdo = controller.shift(piece, {&tdi, 1}).front();
    if (piece.givesTdo) output.push_back(static_cast<std::uint8_t>(tdo << (8 - piece.bits)));
}

std::uint8_t EcpFirmware::takeFromWideport() {
    if (wideport.empty()) return 0xFF;
    const std::uint8_t byte = wideport.front();
    wideport.pop_front();
    return byte;
}

}  // namespace board
