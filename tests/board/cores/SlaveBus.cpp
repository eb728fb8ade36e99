#include "tests/board/cores/SlaveBus.h"

namespace board {
namespace {

enum Command : unsigned {
    kReset = 1,
    kResetStatus = 2,
    kErrors = 3,
    kTransfer = 4,
    kAddress = 5,
    kData = 6,
    kClock = 7,
};

constexpr std::uint32_t kLastAddress = 0x1FFFF;
constexpr std::uint32_t kFirstInformation = 0x1FFF0;

// Type, driver version, type of core, two versions of tools with a letter between them, nothing, and how
// far it is to the next slave of a chain.
constexpr std::array<std::uint16_t, 8> kInformation[SlaveBus::kSlaves] = {
    {0, 1, 12, 0x0C01, 0, 0x0C01, 0, 0},    // plain
    {68, 1, 12, 0x0C01, 0, 0x0C01, 0, 0},   // transceiver tests, one for each kind of transceiver
    {66, 1, 128, 0x0C01, 0, 0x0C01, 0, 1},  // the first of two in a chain
    {66, 1, 128, 0x0C01, 0, 0x0C01, 0, 0}, {67, 1, 131, 0x0C01, 0, 0x0C01, 0, 0},
    {69, 1, 131, 0x0C01, 0, 0x0C01, 0, 0},
};

Bits status() {
    Bits bits = bitsOfBytes({0x01, 0x01, 0x0E, 0xA1, 0x02});
    append(bits, 0, 20);
    append(bits, SlaveBus::kSlaves, 8);
    append(bits, 10, 10);  // the clock's period, whole and fraction
    append(bits, 0, 10);
    append(bits, 1, 1);  // it can be reset
    return bits;
}

}  // namespace

Bits SlaveBus::answer(unsigned command) {
    Bits bits;
    switch (command) {
        case kStatusCommand:
            return status();
        case kResetStatus:
            append(bits, hasFinishedReset_ ? 0b10 : 0, 4);
            return bits;
        case kErrors:
            append(bits, wasMissed_ ? 1 : 0, 2 + kSlaves);
            return bits;
        case kData:
            return read();
        case kClock:
            append(bits, isClockStopped_ ? 0b100 : 0b010, 3);
            return bits;
        default:
            return bits;
    }
}

void SlaveBus::take(unsigned command, const Bits& data) {
    switch (command) {
        case kReset:
            return reset(data);
        case kTransfer:
            return control(data);
        case kAddress:
            transfer_.address = number(data, 0, 17);
            transfer_.isWrite = number(data, 17, 1) != 0;
            return;
        case kData:
            if (transfer_.isWrite) write(data);
            return;
        case kClock:
            isClockStopped_ = number(data, 0, 1) != 0;
            return;
        default:
            return;
    }
}

void SlaveBus::control(const Bits& data) {
    const bool isBurst = number(data, 17, 1) != 0;
    transfer_.words = isBurst ? number(data, 0, 17) : 1;
    transfer_.countsUp = number(data, 18, 1) != 0;
    transfer_.goesToAll = number(data, 19, 1) != 0;
    transfer_.slave = number(data, 20, 8);
}

// The slaves are chosen by a bit each and reset when the strobe in front of them falls.
void SlaveBus::reset(const Bits& data) {
    const bool strobe = number(data, 0, 1) != 0;
    const std::uint32_t chosen = number(data, 1, kSlaves);
    hasFinishedReset_ = !strobe && chosen != 0;
    if (!hasFinishedReset_) return;
    for (unsigned slave = 0; slave < kSlaves; ++slave) {
        if (chosen >> slave & 1) memories_[slave].clear();
    }
    wasMissed_ = false;
    say_(text("slave bus: reset slaves 0x%X", chosen));
}

void SlaveBus::write(const Bits& data) {
    for (unsigned slave = 0; slave < kSlaves; ++slave) {
        if (!transfer_.goesToAll && slave != transfer_.slave) continue;
        for (std::uint32_t i = 0; i < transfer_.words; ++i) {
            const std::uint32_t address = (transfer_.address + (transfer_.countsUp ? i : 0)) & kLastAddress;
            memories_[slave][address] = static_cast<std::uint16_t>(number(data, 16 * std::size_t{i}, 16));
        }
    }
    wasMissed_ |= !transfer_.goesToAll && transfer_.slave >= kSlaves;
    const std::string whom = transfer_.goesToAll ? "all slaves" : text("slave %u", transfer_.slave);
    say_(text("slave bus: %u words for %s from address 0x%X on", transfer_.words, whom.c_str(),
              transfer_.address));
}

Bits SlaveBus::read() const {
    Bits bits;
    if (transfer_.isWrite || transfer_.slave >= kSlaves) return bits;
    for (std::uint32_t i = 0; i < transfer_.words; ++i) {
        append(bits, word(transfer_.slave, (transfer_.address + (transfer_.countsUp ? i : 0)) & kLastAddress),
               16);
    }
    return bits;
}

std::uint16_t SlaveBus::word(unsigned slave, std::uint32_t address) const {
    const std::uint32_t information = address - kFirstInformation;
    if (information < kInformation[slave].size()) return kInformation[slave][information];
    const auto found = memories_[slave].find(address);
    return found == memories_[slave].end() ? 0 : found->second;
}

}  // namespace board
