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

// The settings are: two words for the highest line rate, place in the device, routing of the reference clock,
// two words of dividers with a digit each, data widths. All lines run at 2500 Mb/s from a clock of 125 MHz.
constexpr BusSlave::Design kDesigns[SlaveBus::kSlaves] = {
    {.type = 0, .coreType = 12},
    {.type = 68, .coreType = 12, .clocks = 12, .settings = {0, 0, 0x00, 0, 0x1112, 0x1112, 0x1414}},
    // The first takes the reference clock from its own pins and hands it on to the second.
    {.type = 66,
     .coreType = 128,
     .stepToNext = 1,
     .clocks = 8,
     .settings = {0, 0, 0x12, 0x103, 0x1112, 0x1100, 0x1414}},
    {.type = 66, .coreType = 128, .clocks = 8, .settings = {0, 0, 0x13, 0x001, 0x1112, 0x1100, 0x1414}},
    {.type = 67, .coreType = 131, .clocks = 6, .settings = {0, 0, 0x24, 0, 0x5112, 0x0112, 0x0014}},
    {.type = 69, .coreType = 131, .clocks = 5, .settings = {0, 0, 0x35}},
};

Bits status() {
    Bits bits = bitsOfBytes({0x01, 0x01, 0x0E, 0xA1, 0x02});
    append(bits, 0, 20);
    append(bits, SlaveBus::kSlaves, 8);
    append(bits, 20, 10);  // the clock's period, whole and fraction
    append(bits, 0, 10);
    append(bits, 1, 1);  // it can be reset
    return bits;
}

}  // namespace

SlaveBus::SlaveBus(const Say& say) : say_(say), slaves_(std::begin(kDesigns), std::end(kDesigns)) {}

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
        if (chosen >> slave & 1) slaves_[slave].reset();
    }
    wasMissed_ = false;
    say_(text("slave bus: reset slaves 0x%X", chosen));
}

void SlaveBus::write(const Bits& data) {
    for (unsigned slave = 0; slave < kSlaves; ++slave) {
        if (!transfer_.goesToAll && slave != transfer_.slave) continue;
        for (std::uint32_t i = 0; i < transfer_.words; ++i) {
            const auto word = static_cast<std::uint16_t>(number(data, 16 * std::size_t{i}, 16));
            slaves_[slave].write(transfer_.addressOf(i), word);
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
        append(bits, slaves_[transfer_.slave].read(transfer_.addressOf(i)), 16);
    }
    return bits;
}

}  // namespace board
