#include "tests/board/cores/BusSlave.h"

#include <algorithm>

namespace board {
namespace {

constexpr std::uint32_t kFirstCounter = 8;
constexpr std::uint32_t kFirstInformation = 0x1FFF0;

constexpr std::uint16_t kDriverVersion = 1, kToolVersion = 0x0C01;

constexpr int kSystemClock = 50, kFirstClock = 200, kClockStep = 25;  // MHz
constexpr std::uint16_t kTuneAfterReset = 8000;

}  // namespace

// Between the versions of the two tools stands a letter, and behind them nothing.
BusSlave::BusSlave(const Design& design)
    : design_(design),
      information_{design.type, kDriverVersion,   design.coreType, kToolVersion, 0, kToolVersion,
                   0,           design.stepToNext} {
    reset();
}

void BusSlave::reset() {
    memory_.assign(design_.settings.begin(), design_.settings.end());
    for (unsigned clock = 0; clock < design_.clocks; ++clock)
        memory_.insert(memory_.end(), {0, kTuneAfterReset});
}

std::uint16_t BusSlave::read(std::uint32_t address) const {
    if (const std::uint32_t place = address - kFirstInformation; place < information_.size()) {
        return information_[place];
    }
    if (const std::uint32_t place = address - kFirstCounter; place < 2 * design_.clocks && place % 2 == 0) {
        return count(place / 2);
    }
    return address < memory_.size() ? memory_[address] : 0;
}

void BusSlave::write(std::uint32_t address, std::uint16_t word) {
    if (address >= memory_.size()) memory_.resize(kAddresses);
    memory_[address] = word;
}

// The counter steps with every fourth cycle, misses two steps, and stops when it is full.
std::uint16_t BusSlave::count(unsigned clock) const {
    const int frequency = kFirstClock + kClockStep * static_cast<int>(clock);
    const int cycles = frequency * memory_[kFirstCounter + 2 * clock + 1] / kSystemClock;
    return static_cast<std::uint16_t>(std::clamp(cycles / 4 - 2, 0, 0xFFFF));
}

}  // namespace board
