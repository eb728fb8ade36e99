#include "tests/board/cables/SlotStream.h"

#include <cstring>

namespace board {
namespace {

constexpr std::uint64_t kTdiOfFourGroups = 0x000F000F000F000F;
constexpr std::uint64_t kClocksOfFourGroups = kTdiOfFourGroups << 8;
constexpr std::uint32_t kRun = 64;
constexpr std::uint32_t kShortPause = 64;
constexpr std::uint64_t kClocksOfTenSlots = 16;  // a stream is slower than its clock

// The TDI of 64 slots that are all clocked, with TMS low and without a capture; nothing for any others.
std::optional<std::uint64_t> plainRun(const std::uint8_t* groups) {
    std::uint64_t words[4], tdi = 0, others = 0;
    std::memcpy(words, groups, sizeof words);
    for (unsigned i = 0; i < 4; ++i) {
        others |= (words[i] & ~kTdiOfFourGroups) ^ kClocksOfFourGroups;
        // The product has the four nibbles side by side at its top.
        tdi |= (words[i] & kTdiOfFourGroups) * 0x0001001001001000 >> 48 << 16 * i;
    }
    return others == 0 ? std::optional(tdi) : std::nullopt;
}

}  // namespace

void SlotStream::Vector::put(std::uint32_t index, std::uint64_t bits) {
    words[index / 64] |= bits << index % 64;
    words[index / 64 + 1] |= bits >> 1 >> (63 - index % 64);
}

SlotStream::Outcome SlotStream::play(Wires& wires, std::span<const std::uint8_t> stream, std::uint32_t slots,
                                     const Say& complain) {
    for (Vector* const vector : {&tms_, &tdi_, &tdo_}) vector->clear(slots);
    Outcome outcome;
    std::vector<std::uint32_t> captures;  // which clocks
    std::uint32_t clocks = 0, lastCapture = 0, pause = 0;
    const auto mark = [&](std::uint32_t slot, unsigned byte, unsigned half) -> bool {
        return stream[slot / 4 * 2 + byte] >> (4 * half + slot % 4) & 1;
    };
    const auto clockAll = [&] {
        wires.shift(tms_.bytes(), tdi_.bytes(), tdo_.bytes(), clocks);
        for (const std::uint32_t clock : captures) {
            if (outcome.capturedBits % 8 == 0) outcome.captured.push_back(0);
            if (bitOf(tdo_.bytes(), clock)) setBit(outcome.captured.data(), outcome.capturedBits);
            ++outcome.capturedBits;
        }
        captures.clear();
        clocks = 0;
    };
    // What was clocked before a long pause has to be on the board before that passes.
    const auto endPause = [&] {
        if (pause > kShortPause) {
            clockAll();
            for (Vector* const vector : {&tms_, &tdi_, &tdo_}) vector->clear(slots);
            wires.wait(pause * kClocksOfTenSlots / 10);
        }
        pause = 0;
    };
    for (std::uint32_t slot = 0; slot < slots; ++slot) {
        while (slot % kRun == 0 && slots - slot > kRun) {
            const std::optional<std::uint64_t> tdi = plainRun(&stream[slot / 2]);
            if (!tdi) break;
            endPause();
            tdi_.put(clocks, *tdi);
            clocks += kRun;
            slot += kRun;
        }
        const bool isClocked = mark(slot, 1, 0);
        if (isClocked) endPause();
        if (mark(slot, 1, 1)) {
            captures.push_back(clocks);
            lastCapture = slot;
            if (!isClocked) complain("a capture without a clock");
            if ((outcome.capturedBits + captures.size()) % 32 == 0 && slot % 4 != 3)
                complain("a captured word ends within a group");
        }
        if (!isClocked) {
            ++outcome.waited;
            ++pause;
            continue;
        }
        tdi_.put(clocks, mark(slot, 0, 0));
        tms_.put(clocks++, mark(slot, 0, 1));
    }
    endPause();
    clockAll();
    if (outcome.capturedBits > 0 && lastCapture % 4 != 3) complain("the last capture stands within a group");
    wires.drive(mark(slots - 1, 0, 0), mark(slots - 1, 0, 1), false);
    return outcome;
}

}  // namespace board
