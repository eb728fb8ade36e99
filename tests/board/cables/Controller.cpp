#include "tests/board/cables/Controller.h"

#include "platform/bytes/BitOrder.h"

namespace board {
namespace {

enum Code : std::uint8_t {
    kNothing = 0x00,
    kOutputsOff = 0x10,
    kOutputsOn = 0x18,
    kEcho = 0x20,
    kSpeed = 0x28,
    kWriteLines = 0x30,
    kReadLines = 0x38,
    kVersion = 0x40,
    kSelectChain = 0x52,
    kNavigate = 0x68,
    kWait = 0x70,
    kClocks = 0x78,
    kRead = 0x84,
    kWrite = 0x88,
    kWriteAndRead = 0x98,
};
constexpr unsigned kLast = 2, kLong = 4, kVariants = 7;
constexpr std::uint8_t kWronglyEchoed = 0xA5;

// Its bit for a count of two bytes must fit the count.
bool isCounted(const CableCommand& command, Code family) {
    return (command.code & ~kVariants) == family && (command.second != 0) == ((command.code & kLong) != 0);
}

}  // namespace

std::optional<CableShift> Controller::shiftOf(const CableCommand& command) {
    const bool reads = (command.code & ~kLast) == kRead;
    const bool writes = isCounted(command, kWrite), doesBoth = isCounted(command, kWriteAndRead);
    if (!reads && !writes && !doesBoth) return std::nullopt;
    return CableShift{command.count(), !reads, !writes, (command.code & kLast) != 0};
}

Bytes Controller::execute(const CableCommand& command) {
    const bool isLast = command.code & kLast;
    if (isCounted(command, kClocks)) {
        clock(command.count(), isLast);
        return {};
    }
    if (isCounted(command, kWait)) {
        waited += command.count();
        wires.wait(command.count());
        wires.drive(wires.tdi(), wires.tms() || isLast, false);
        return {};
    }
    switch (command.code) {
        case kEcho: {
            const bool errs = options_.echoesWrongly && command.first == kWronglyEchoed;
            return {static_cast<std::uint8_t>(platform::reversedByte(command.first) ^ errs)};
        }
        case kVersion:
            return {0, options_.version};
        case kReadLines:
            return {readLines()};
        case kWriteLines:
            lines_ = command.first;
            if (!options_.hasLoopbackBoard) wires.drive(lines_ & 1, lines_ & 2, lines_ & 4);
            break;
        case kOutputsOff:
        case kOutputsOn:
            wires.areOutputsOn = command.code == kOutputsOn;
            break;
        case kSpeed:
            setSpeed(command.first);
            break;
        case kSelectChain:
            wires.selectsOwnChain = command.first == 1;
            break;
        case kNavigate:
            navigate(command);
            break;
        case kNothing:
            break;
        default:
            complain_(text("unknown command %02X %02X %02X", command.code, command.first, command.second));
    }
    return {};
}

// The loopback board leads the line to TDO whose bit is clear in the high half of the lines.
std::uint8_t Controller::readLines() {
    constexpr unsigned kVoltage = 0x40;
    const bool tdo = options_.hasLoopbackBoard ? (lines_ & ~lines_ >> 4 & 0x0F) != 0 : wires.tdo();
    return static_cast<std::uint8_t>((options_.hasNoVoltage ? 0 : kVoltage) | tdo);
}

void Controller::setSpeed(std::uint8_t code) {
    if (code < options_.firstSpeedCode || code > options_.lastSpeedCode)
        return complain_(text("unknown speed %u", code));
    speedCode = code;
    wires.setClockPeriod(options_.shortestPeriod * (1 << (code - options_.firstSpeedCode)));
}

void Controller::navigate(const CableCommand& command) {
    if (command.first >= 8) return complain_(text("a move of %u clocks", command.first + 1));
    const std::uint8_t tdi = 0;
    std::uint8_t tdo;
    wires.shift(&command.second, &tdi, &tdo, command.first + 1u);
}

void Controller::clock(std::uint32_t count, bool isLast) {
    const std::size_t size = (count + 7) / 8;
    Bytes tms(size, wires.tms() ? 0xFF : 0), tdi(size, wires.tdi() ? 0xFF : 0), tdo(size);
    if (isLast) setBit(tms.data(), count - 1);
    wires.shift(tms.data(), tdi.data(), tdo.data(), count);
}

Bytes Controller::shift(const CableShift& shift, std::span<const std::uint8_t> given) {
    const std::size_t size = (shift.bits + 7) / 8;
    Bytes tms(size), tdi(given.begin(), given.end()), tdo(size);
    tdi.resize(size);
    if (shift.isLast) setBit(tms.data(), shift.bits - 1);
    if (options_.hasLoopbackBoard) {
        tdo = tdi;
    } else {
        wires.shift(tms.data(), tdi.data(), tdo.data(), shift.bits);
    }
    if (shift.bits % 8 != 0) tdo.back() &= static_cast<std::uint8_t>(lowBits(shift.bits % 8));
    return tdo;
}

}  // namespace board
