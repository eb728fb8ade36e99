#include "engine/fpga/detail/SystemMonitor.h"

#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <utility>

namespace PelRT {
namespace {

constexpr std::uint32_t kClocks = 10;  // that an access takes

struct SimulatedValue {
    std::uint32_t current;
    std::uint32_t step;  // per reading; may wrap
    std::uint32_t most = current;
    std::uint32_t least = current;
};

// Addresses 0 to 2 give the values, 0x20 to 0x22 their highest and 0x24 to 0x26 their lowest readings so far.
std::uint32_t simulate(std::uint32_t address) {
    static std::mutex mutex;
    static SimulatedValue values[] = {{0x200, 1}, {0x100, 1}, {0x300, ~std::uint32_t{0}}};
    constexpr std::uint32_t kHighest = 0x20, kLowest = 0x24;
    const std::lock_guard lock(mutex);
    for (std::uint32_t i = 0; i < std::size(values); ++i) {
        SimulatedValue& value = values[i];
        if (address == kHighest + i) return value.most;
        if (address == kLowest + i) return value.least;
        if (address != i) continue;
        value.most = std::max(value.most, value.current);
        value.least = std::min(value.least, value.current);
        return std::exchange(value.current, value.current + value.step);
    }
    return 0;
}

bool isSimulated() {
    const char* const test = std::getenv("PL_SYSTEM_MONITOR_TEST");
    return test && *test == '1';
}

}  // namespace

void SystemMonitor::send(Command command, std::uint32_t address, std::uint32_t data) {
    if (!isSelected_) device_.load(Pel_IRCommand::MONITOR_DRP);
    isSelected_ = true;
    Pel_ByteBuffer word(4, 0, 0);
    word.setBits(0, 16, data);
    word.setBits(16, 10, address);
    word.setBits(26, 4, command);
    device_.write(word);
    device_.idle(kClocks);
}

std::uint32_t SystemMonitor::read(std::uint32_t address) {
    // A reading has 10 bits and stands in the upper ones of a register.
    if (isSimulated()) return (simulate(address) & 0x3FF) << 6;
    const AnsweringDevice device(device_);
    send(kRead, address, 0);
    Pel_ByteBuffer answer(4, 0, 0);
    device.read(Pel_IRCommand::MONITOR_DRP, answer);
    device_.idle(kClocks);
    return answer.getBits(0, 16);
}

void SystemMonitor::write(std::uint32_t address, std::uint32_t data) { send(kWrite, address, data); }

}  // namespace PelRT
