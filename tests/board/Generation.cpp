/*
 * Describes the configuration logic of eight device generations in one constant table, which
 * findGeneration() searches by algorithm number. The rows hold references to register maps, status
 * masks and capture masks, so these must live as long as the table. Several rows share the same
 * ones, and an edit there changes each generation that refers to it.
 */
#include "tests/board/Generation.h"

namespace board {
namespace {

constexpr auto kNone = Generation::kNone;
using enum RunningCheck::Kind;

constexpr Generation::Registers wideRegisters(std::uint32_t frameLength, std::uint32_t identification,
                                              std::uint32_t bootHistory) {
    return {.frameAddress = 1,
            .frameAddressLow = kNone,
            .frameIn = 2,
            .frameOut = 3,
            .command = 4,
            .status = 7,
            .daisyOut = 8,
            .options = 9,
            .frameLength = frameLength,
            .identification = identification,
            .bootHistory = bootHistory};
}
// With 16-bit words the frame address takes two registers, 1 and 2, which moves everything from
// frameIn to options one address up from the wide map.
constexpr Generation::Registers narrowRegisters(std::uint32_t bootHistory) {
    return {.frameAddress = 1,
            .frameAddressLow = 2,
            .frameIn = 3,
            .frameOut = 4,
            .command = 5,
            .status = 8,
            .daisyOut = 9,
            .options = 10,
            .frameLength = 13,
            .identification = 14,
            .bootHistory = bootHistory};
}

// The first two maps have a frame length register, at 11. The first has no identification
// register, and its status masks accordingly have 0 for the identification error.
constexpr Generation::Registers kFirst = wideRegisters(11, kNone, kNone);
constexpr Generation::Registers kSecond = wideRegisters(11, 14, kNone);
constexpr Generation::Registers kFourth = wideRegisters(kNone, 12, kNone);
constexpr Generation::Registers kFifth = wideRegisters(kNone, 12, 22);
constexpr Generation::Registers kNarrow = narrowRegisters(kNone);
constexpr Generation::Registers kLaterNarrow = narrowRegisters(32);

// The masks stand in the order of Status: mode, ready, configured, unconfigured, checkError,
// identificationError. A mask of 0 touches no bit.
constexpr Generation::Status kFirstStatus = {0x1400, 0x2000, 0x431E, 0x00C0, 0x0001, 0};
constexpr Generation::Status kSecondStatus = {0x0500, 0x0800, 0x10EC, 0, 0x0001, 0x2000};
constexpr Generation::Status kFourthStatus = {0x0500, 0x1800, 0x60FC, 0, 0x0001, 0x8000};
constexpr Generation::Status kNarrowStatus = {0x0A00, 0x1000, 0x203C, 0, 0x0001, 0x0002};
constexpr Generation::Status kLaterNarrowStatus = {0x0200, 0x1000, 0x203C, 0, 0x0001, 0x0002};

// Bit 4 is captured at all times in the first generation, while in the others the same bit, 0x10,
// is the one for ready.
constexpr Generation::Capture kFirstCapture = {0x11, 0x08, 0x04};
constexpr Generation::Capture kCapture = {0x01, 0x10, 0x20};

// A bypassMask of 0, as in the first and last rows, means that no option bit switches the check
// off. Word size and sync size are separate because algorithm 7 takes 16-bit words but
// synchronizes on 32 bits.
constexpr Generation kGenerations[] = {
    {1, "Tornel", 32, 0xAA995566, 32, RunningCheck(Crc16With4Bits), 0, 0, true, true, kFirst, kFirstStatus,
     kFirstCapture},
    {2, "Tornel-II", 32, 0xAA995566, 32, RunningCheck(Crc16With5Bits), 1u << 29, 0x0000DEFC, true, true,
     kSecond, kSecondStatus, kCapture},
    {3, "Brisca-III", 32, 0xAA995566, 32, RunningCheck(Crc16With5Bits), 1u << 29, 0x0000DEFC, true, true,
     kSecond, kSecondStatus, kCapture},
    {4, "Brisca-IIIa", 16, 0xAA99, 16, RunningCheck(Sum22), 1u << 4, 0x9876DEFC, false, true, kNarrow,
     kNarrowStatus, kCapture},
    {5, "Tornel-4", 32, 0xAA995566, 32, RunningCheck(Crc32cWith5Bits), 1u << 28, 0x0000DEFC, true, true,
     kFourth, kFourthStatus, kCapture},
    {6, "Tornel-5", 32, 0xAA995566, 32, RunningCheck(Crc32cWith5Bits), 1u << 28, 0x0000DEFC, true, true,
     kFifth, kFourthStatus, kCapture},
    {7, "Brisca6", 16, 0xAA995566, 32, RunningCheck(Sum22), 1u << 4, 0x9876DEFC, false, false, kLaterNarrow,
     kLaterNarrowStatus, kCapture},
    {8, "Tornel-6", 32, 0xAA995566, 32, RunningCheck(Crc32cWith5Bits), 0, 0, true, true, kFifth,
     kFourthStatus, kCapture},
};

}  // namespace

const Generation* findGeneration(unsigned algorithm) {
    // The number is compared and not used as an index, so 0 and unknown numbers end in the null
    // below.
    for (const Generation& generation : kGenerations) {
        if (generation.algorithm == algorithm) return &generation;
    }
    return nullptr;
}

}  // namespace board
