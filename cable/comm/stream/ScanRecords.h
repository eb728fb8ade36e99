#pragma once

#include <cstdint>
#include <vector>

// The command stream, into which a cable turns every scan. A record begins with a byte whose low half is its
// command; numbers have their low byte first.
namespace DorCommNS::Stream {

enum Command : std::uint8_t {
    kApplySignal = 1,  // one clock, as the high half tells
    kWait = 2,         // microseconds follow, in four bytes
    kScan = 3,         // the high half is a Kind; a Jtp::ShiftType, a count of bits and data follow
    kRepeatWait = 4,   // as long as the last one
    kSetWait = 6,      // as kWait, for kRepeatWait only
};
inline constexpr std::uint8_t kCommandBits = 0x0F;

enum Signal : std::uint8_t { kReadsTdo = 0x20, kTdiHigh = 0x40, kTmsHigh = 0x80 };

enum Kind : std::uint8_t {
    kStartDr = 0x00,
    kStartIr = 0x10,
    kContinue = 0x20,
    kExit = 0x30,
    kAtomicDr = 0x40,
    kAtomicIr = 0x50,
    kProgram = 0x60,  // with TDI, expected TDO and mask
    kProgramAndVerify = 0x70,
    kPaddedShift = 0x80,
    kPaddedCompare = 0x90,  // with TDI, expected TDO and mask
    kPrePad = 0xA0,         // sets the bits in front of those of kPaddedShift and kPaddedCompare
    kPostPad = 0xB0,        // sets the bits behind them
};

// The count of these kinds has two bytes, that of all others four.
constexpr bool hasShortCount(unsigned kind) { return kind >= kProgram && kind <= kPostPad; }
constexpr int fieldCount(unsigned kind) { return kind == kProgram || kind == kPaddedCompare ? 3 : 1; }

using Bytes = std::vector<std::uint8_t>;

}  // namespace DorCommNS::Stream
