#pragma once

#include <cstdint>
#include <span>

#include "platform/Export.h"

// The kinds of transceiver as tables: all in which their test slaves differ. Texts are names of parameters,
// or in upper case of registers. Frequencies are in MHz, line rates in Mb/s.
namespace PelRT {

// A clock and its counter, which counts it for as many cycles of the system clock as its tune value says.
struct Param2Reg {
    const char* parameter;
    const char* counter;
    const char* tune;
};

// What the tune values follow from when a line rate is set.
struct LineSetting {
    double rate;  // above 0
    std::uint64_t dataWidth;
    double systemClock;
};

struct TuneRule {
    const char* tune;
    double (*value)(const LineSetting&);  // not yet cut to the register
};

// The parameters of the file that set a PLL. The names of their choices are decimal numbers.
struct Dividers {
    const char* feedback;
    const char* reference;
    const char* output;
};

// The oscillator of a PLL runs at multiplier × reference clock × feedback divider ÷ reference divider, and
// the line at twice that ÷ output divider.
struct Pll {
    double lowestFrequency;  // of the oscillator
    double highestFrequency;
    // Answer the multiplier for a value of Channel::multiplierSource: the first one for the rates that are
    // offered, the second for the one that is set.
    std::uint64_t (*offeredMultiplier)(std::uint64_t);
    std::uint64_t (*presentMultiplier)(std::uint64_t);
    const char* oversampleMode = nullptr;  // null when the transceiver has none
};

// A transmitter with its receiver, whose line rate can be set.
struct Channel {
    const char* lineRate;
    const char* referenceClock;
    const char* dataWidth;
    const char* multiplierSource;
    Dividers transmitter;
    Dividers receiver;
    const Pll& pll;
    std::span<const TuneRule> tuneRules;
};

struct Transceiver {
    std::span<const Param2Reg> clocks;
    std::span<const Channel> channels = {};
    bool tellsClockSource = false;
};

extern DORVEL_API const Transceiver kB6Qel, kT5Qom, kT6Qir, kT6Qom;

}  // namespace PelRT
