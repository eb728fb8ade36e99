#pragma once

#include <cstdint>
#include <string_view>

#include "tools/memmerge/check/RunningCheck.h"

namespace board {

using memmerge::RunningCheck;

// How the configuration logic of one generation of devices is built: what the configuration algorithms
// differ in.
struct Generation {
    static constexpr std::uint32_t kNone = ~std::uint32_t{0};

    // Addresses of the registers that do something.
    struct Registers {
        std::uint32_t frameAddress;
        std::uint32_t frameAddressLow;  // 16-bit words: the low half of the address
        std::uint32_t frameIn, frameOut;
        std::uint32_t command;
        std::uint32_t status;
        std::uint32_t daisyOut;
        std::uint32_t options;
        std::uint32_t frameLength;
        std::uint32_t identification;
        std::uint32_t bootHistory;
    };
    // Masks of the status register.
    struct Status {
        std::uint32_t mode;          // always set
        std::uint32_t ready;         // the configuration memory is clear
        std::uint32_t configured;    // DONE and all that comes with it
        std::uint32_t unconfigured;  // set until then
        std::uint32_t checkError;
        std::uint32_t identificationError;
    };
    // Masks of what the instruction register captures.
    struct Capture {
        std::uint32_t always;
        std::uint32_t ready;
        std::uint32_t configured;
    };

    unsigned algorithm;
    std::string_view name;
    unsigned wordBits;
    std::uint32_t syncWord;
    unsigned syncBits;
    RunningCheck check;
    std::uint32_t bypassMask;   // of the options register: no check is kept
    std::uint32_t bypassValue;  // what the stream then has to hold in its place
    bool checkTakesItself;      // a write of the check is fed into it
    bool looseCheckResets;      // the one that stands behind frame data without a header
    const Registers& registers;
    const Status& status;
    const Capture& capture;
};

// Null for algorithm 0.
const Generation* findGeneration(unsigned algorithm);

}  // namespace board
