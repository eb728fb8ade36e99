/*
 * Plays the monitor's register file: the word that a scan leaves behind is split into command,
 * address and data, and then reads or writes one register. Other commands do nothing.
 */
#include "tests/board/SystemMonitor.h"

namespace board {
namespace {

constexpr std::uint32_t kRead = 1;
constexpr std::uint32_t kWrite = 2;
constexpr std::uint32_t kFirstWritable = 0x40;

// Measured values, ten bits in the upper end of the register.
constexpr std::uint16_t kTemperature = 0x27C << 6;
constexpr std::uint16_t kCoreVoltage = 0x155 << 6;
constexpr std::uint16_t kAuxiliaryVoltage = 0x355 << 6;

}  // namespace

SystemMonitor::SystemMonitor(const Say& say) : say_(say) {
    // The values, then their highest and lowest so far.
    for (const std::size_t first : {0x00, 0x20, 0x24}) {
        registers_[first] = kTemperature;
        registers_[first + 1] = kCoreVoltage;
        registers_[first + 2] = kAuxiliaryVoltage;
    }
}

void SystemMonitor::update() {
    const std::uint32_t word = word_.value();
    // For example, 0x08401234 is command 2, address 0x40 and data 0x1234, a write. Ten address
    // bits cannot exceed the 1024 registers.
    const std::uint32_t address = word >> 16 & 0x3FF, command = word >> 26 & 0xF, data = word & 0xFFFF;
    if (command == kRead) {
        word_.present(registers_[address]);
        say_(text("system monitor: register 0x%02X reads 0x%04X", address, registers_[address]));
    } else if (command == kWrite && address >= kFirstWritable) {
        registers_[address] = static_cast<std::uint16_t>(data);
        say_(text("system monitor: register 0x%02X becomes 0x%04X", address, data));
    }
}

}  // namespace board
