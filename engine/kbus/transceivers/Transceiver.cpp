/*
 * Describes each kind of transceiver in constant tables and holds the few formulas in which they
 * differ. A Transceiver points to its clocks and channels, and a channel to its PLL and tune
 * rules, down to plain functions that turn a line setting into a tune value or a register value
 * into a multiplier. Nothing here talks to hardware or keeps state. The tables refer to each other
 * by address, so they are constants with static lifetime, defined before their users.
 */
#include "engine/kbus/transceivers/Transceiver.h"

namespace PelRT {
namespace {

// Tune value × clock ÷ system clock, for counters that end at about 56000.
constexpr double kTuneProduct = 224000;

// For a PLL whose multiplier can be read from a parameter directly instead of following from the
// data width.
std::uint64_t asGiven(std::uint64_t multiplier) { return multiplier; }
// Widths of 16, 32 and 40 give 4; 20 gives 5. A width of 0 counts as whole bytes.
std::uint64_t fourForWholeBytes(std::uint64_t dataWidth) { return dataWidth % 8 == 0 ? 4 : 5; }
// Asks for 5 first, so 40 gives 5 here but 4 above. For 16, 20 and 32 the two agree.
std::uint64_t fiveForMultiplesOfFive(std::uint64_t dataWidth) { return dataWidth % 5 == 0 ? 5 : 4; }

// The clock of words of so many bits, in whole MHz.
std::uint64_t wholeClock(const LineSetting& line, std::uint64_t bits) {
    constexpr double kBeyond64Bits = 0x1p64;
    // Converting a double of 2^64 or more to 64 bits is undefined, so such a rate is capped first.
    // Below that the fraction is dropped: 1562.5 becomes 1562.
    const std::uint64_t rate = line.rate < kBeyond64Bits ? static_cast<std::uint64_t>(line.rate) : UINT64_MAX;
    // The division drops the rest too: 2500 ÷ 16 gives 156, not 156.25. No bits give a clock of 0,
    // which tuneFor() handles.
    return bits == 0 ? 0 : rate / bits;
}

// With a system clock of 25 and a clock of 125 the tune is 25 × 224000 ÷ 125 = 44800. A clock of
// 0, also from a rate smaller than the word, answers 0 instead of infinity.
double tuneFor(const LineSetting& line, std::uint64_t clock) {
    return clock == 0 ? 0 : line.systemClock * kTuneProduct / static_cast<double>(clock);
}

// Without rounding the clock first.
double exactTuneFor(const LineSetting& line, std::uint64_t bits) {
    // Relies on a rate above 0. For 16 bits at 2500 Mb/s and 25 MHz this gives 35840, where the
    // rounded clock of 156 gives 35897.
    return line.systemClock * kTuneProduct * static_cast<double>(bits) / line.rate;
}

double byteClock(const LineSetting& line) {
    // Encoded bytes have 10 bits: a width of 20 divides by 10 and 16 by 8. A width of 40 fits both
    // and counts as 10.
    return tuneFor(line, wholeClock(line, line.dataWidth % 10 == 0 ? 10 : 8));
}
double wordClock(const LineSetting& line) { return tuneFor(line, wholeClock(line, line.dataWidth)); }
// Wide words are moved in halves.
double halfWordClock(const LineSetting& line) {
    constexpr std::uint64_t kWide = 32;
    // Doubles after rounding: 2500 ÷ 40 is 62, so the clock is 124 and not 125.
    return tuneFor(line, wholeClock(line, line.dataWidth) * (line.dataWidth >= kWide ? 2 : 1));
}
double exactTwoByteClock(const LineSetting& line) {
    // Tests for 8 first, unlike byteClock(): a width of 40 is taken as 16 bits here. A width of 0
    // also gives 16, so this tune stays above 0 while that of exactWordClock() becomes 0.
    return exactTuneFor(line, line.dataWidth % 8 == 0 ? 16 : 20);
}
double exactWordClock(const LineSetting& line) { return exactTuneFor(line, line.dataWidth); }

// B6Qel: two channels, each with a PLL of its own.

constexpr Param2Reg kB6QelClocks[] = {
    {"txoutclk0_freq", "TXOUTCLK_FREQ_CNT0", "TXOUTCLK_FREQ_TUNE0"},
    {"txoutclk1_freq", "TXOUTCLK_FREQ_CNT1", "TXOUTCLK_FREQ_TUNE1"},
    {"rxrecclk0_freq", "RXRECCLK_FREQ_CNT0", "RXRECCLK_FREQ_TUNE0"},
    {"rxrecclk1_freq", "RXRECCLK_FREQ_CNT1", "RXRECCLK_FREQ_TUNE1"},
    {"txusrclk0_freq", "TXUSRCLK_FREQ_CNT0", "TXUSRCLK_FREQ_TUNE0"},
    {"txusrclk1_freq", "TXUSRCLK_FREQ_CNT1", "TXUSRCLK_FREQ_TUNE1"},
    {"txusrclk20_freq", "TXUSRCLK2_FREQ_CNT0", "TXUSRCLK2_FREQ_TUNE0"},
    {"txusrclk21_freq", "TXUSRCLK2_FREQ_CNT1", "TXUSRCLK2_FREQ_TUNE1"},
    {"rxusrclk0_freq", "RXUSRCLK_FREQ_CNT0", "RXUSRCLK_FREQ_TUNE0"},
    {"rxusrclk1_freq", "RXUSRCLK_FREQ_CNT1", "RXUSRCLK_FREQ_TUNE1"},
    {"rxusrclk20_freq", "RXUSRCLK2_FREQ_CNT0", "RXUSRCLK2_FREQ_TUNE0"},
    {"rxusrclk21_freq", "RXUSRCLK2_FREQ_CNT1", "RXUSRCLK2_FREQ_TUNE1"},
};

// Both multipliers are the same function, so an offered rate reads back unchanged. The range is
// narrow: at 125 MHz and a width of 20 only feedback 2 fits, with 1250.
constexpr Pll kB6QelPll{1228.8, 1562.5, fourForWholeBytes, fourForWholeBytes};

// Covers the six clocks of channel 0 and none of channel 1, whose counters must keep their tune
// values when only this rate is set. The registers are those in the last column of kB6QelClocks.
constexpr TuneRule kB6QelTunes0[] = {
    {"TXUSRCLK_FREQ_TUNE0", byteClock},  {"RXUSRCLK_FREQ_TUNE0", byteClock},
    {"TXUSRCLK2_FREQ_TUNE0", wordClock}, {"RXUSRCLK2_FREQ_TUNE0", wordClock},
    {"TXOUTCLK_FREQ_TUNE0", byteClock},  {"RXRECCLK_FREQ_TUNE0", byteClock},
};
constexpr TuneRule kB6QelTunes1[] = {
    {"TXUSRCLK_FREQ_TUNE1", byteClock},  {"RXUSRCLK_FREQ_TUNE1", byteClock},
    {"TXUSRCLK2_FREQ_TUNE1", wordClock}, {"RXUSRCLK2_FREQ_TUNE1", wordClock},
    {"TXOUTCLK_FREQ_TUNE1", byteClock},  {"RXRECCLK_FREQ_TUNE1", byteClock},
};

// Transmitter and receiver name the same feedback and reference dividers, as they share the
// channel's PLL, and differ in the output divider alone.
constexpr Channel kB6QelChannels[] = {
    {.lineRate = "line_rate0",
     .referenceClock = "refclk_freq0",
     .dataWidth = "tx_data_width0",
     .multiplierSource = "tx_data_width0",
     .transmitter = {"pll_divsel_fb_0", "pll_divsel_ref_0", "pll_txdivsel_out_0"},
     .receiver = {"pll_divsel_fb_0", "pll_divsel_ref_0", "pll_rxdivsel_out_0"},
     .pll = kB6QelPll,
     .tuneRules = kB6QelTunes0},
    {.lineRate = "line_rate1",
     .referenceClock = "refclk_freq1",
     .dataWidth = "tx_data_width1",
     .multiplierSource = "tx_data_width1",
     .transmitter = {"pll_divsel_fb_1", "pll_divsel_ref_1", "pll_txdivsel_out_1"},
     .receiver = {"pll_divsel_fb_1", "pll_divsel_ref_1", "pll_rxdivsel_out_1"},
     .pll = kB6QelPll,
     .tuneRules = kB6QelTunes1},
};

// T5Qom: two channels that share a PLL, whose reference clock may come from a neighbour.

constexpr Param2Reg kT5QomClocks[] = {
    {"txusrclk0_freq", "TXUSRCLK_FREQ_CNT0", "TXUSRCLK_FREQ_TUNE0"},
    {"txusrclk1_freq", "TXUSRCLK_FREQ_CNT1", "TXUSRCLK_FREQ_TUNE1"},
    {"txusrclk20_freq", "TXUSRCLK2_FREQ_CNT0", "TXUSRCLK2_FREQ_TUNE0"},
    {"txusrclk21_freq", "TXUSRCLK2_FREQ_CNT1", "TXUSRCLK2_FREQ_TUNE1"},
    {"rxusrclk0_freq", "RXUSRCLK_FREQ_CNT0", "RXUSRCLK_FREQ_TUNE0"},
    {"rxusrclk1_freq", "RXUSRCLK_FREQ_CNT1", "RXUSRCLK_FREQ_TUNE1"},
    {"rxusrclk20_freq", "RXUSRCLK2_FREQ_CNT0", "RXUSRCLK2_FREQ_TUNE0"},
    {"rxusrclk21_freq", "RXUSRCLK2_FREQ_CNT1", "RXUSRCLK2_FREQ_TUNE1"},
};

// The two multipliers disagree at a data width of 40: a rate that is offered as 4000 reads back as 5000.
constexpr Pll kT5QomPll{1200, 3250, fourForWholeBytes, fiveForMultiplesOfFive};

// These clocks are not rounded to whole MHz, unlike those of the other two kinds with channels.
constexpr TuneRule kT5QomTunes0[] = {
    {"TXUSRCLK_FREQ_TUNE0", exactTwoByteClock},
    {"RXUSRCLK_FREQ_TUNE0", exactTwoByteClock},
    {"TXUSRCLK2_FREQ_TUNE0", exactWordClock},
    {"RXUSRCLK2_FREQ_TUNE0", exactWordClock},
};
constexpr TuneRule kT5QomTunes1[] = {
    {"TXUSRCLK_FREQ_TUNE1", exactTwoByteClock},
    {"RXUSRCLK_FREQ_TUNE1", exactTwoByteClock},
    {"TXUSRCLK2_FREQ_TUNE1", exactWordClock},
    {"RXUSRCLK2_FREQ_TUNE1", exactWordClock},
};

// Both channels name the same feedback and reference dividers, so setting one line rate also moves
// the other. Their multipliers come from their own data widths and can differ.
constexpr Channel kT5QomChannels[] = {
    {.lineRate = "line_rate0",
     .referenceClock = "refclk_freq",
     .dataWidth = "tx_data_width0",
     .multiplierSource = "tx_data_width0",
     .transmitter = {"pll_divsel_fb", "pll_divsel_ref", "pll_txdivsel_out_0"},
     .receiver = {"pll_divsel_fb", "pll_divsel_ref", "pll_rxdivsel_out_0"},
     .pll = kT5QomPll,
     .tuneRules = kT5QomTunes0},
    {.lineRate = "line_rate1",
     .referenceClock = "refclk_freq",
     .dataWidth = "tx_data_width1",
     .multiplierSource = "tx_data_width1",
     .transmitter = {"pll_divsel_fb", "pll_divsel_ref", "pll_txdivsel_out_1"},
     .receiver = {"pll_divsel_fb", "pll_divsel_ref", "pll_rxdivsel_out_1"},
     .pll = kT5QomPll,
     .tuneRules = kT5QomTunes1},
};

// T6Qir: four transceivers, whose line rates are fixed.

constexpr Param2Reg kT6QirClocks[] = {
    {"txuserclkout_freq", "TXUSERCLKOUT_FREQ_CNT", "TXUSERCLKOUT_FREQ_TUNE"},
    {"rxuserclkout_freq0", "RXUSERCLKOUT_FREQ_CNT0", "RXUSERCLKOUT_FREQ_TUNE0"},
    {"rxuserclkout_freq1", "RXUSERCLKOUT_FREQ_CNT1", "RXUSERCLKOUT_FREQ_TUNE1"},
    {"rxuserclkout_freq2", "RXUSERCLKOUT_FREQ_CNT2", "RXUSERCLKOUT_FREQ_TUNE2"},
    {"rxuserclkout_freq3", "RXUSERCLKOUT_FREQ_CNT3", "RXUSERCLKOUT_FREQ_TUNE3"},
};

// T6Qom: one channel, with a PLL each for transmitter and receiver.

constexpr Param2Reg kT6QomClocks[] = {
    {"txusrclk_freq", "TXUSRCLK_FREQ_CNT", "TXUSRCLK_FREQ_TUNE"},
    {"txusrclk2_freq", "TXUSRCLK2_FREQ_CNT", "TXUSRCLK2_FREQ_TUNE"},
    {"rxusrclk_freq", "RXUSRCLK_FREQ_CNT", "RXUSRCLK_FREQ_TUNE"},
    {"rxusrclk2_freq", "RXUSRCLK2_FREQ_CNT", "RXUSRCLK2_FREQ_TUNE"},
    {"txoutclk_freq", "TXOUTCLK_FREQ_CNT", "TXOUTCLK_FREQ_TUNE"},
    {"rxrecclk_freq", "RXRECCLK_FREQ_CNT", "RXRECCLK_FREQ_TUNE"},
};

// The multiplier is read as it is, for offered and present rates alike. This is the one PLL here
// with an oversampling mode.
constexpr Pll kT6QomPll{1200, 3250, asGiven, asGiven, "TX_OVERSAMPLE_MODE"};

// Only the first pair is doubled for wide words: at 2500 Mb/s and 40 bits these clocks count as
// 124 MHz, the rest as 62.
constexpr TuneRule kT6QomTunes[] = {
    {"TXUSRCLK_FREQ_TUNE", halfWordClock}, {"RXUSRCLK_FREQ_TUNE", halfWordClock},
    {"TXUSRCLK2_FREQ_TUNE", wordClock},    {"RXUSRCLK2_FREQ_TUNE", wordClock},
    {"TXOUTCLK_FREQ_TUNE", wordClock},     {"RXRECCLK_FREQ_TUNE", wordClock},
};

// One line rate stands for two sets of dividers, while data width and multiplier are taken from
// the transmitter for both.
constexpr Channel kT6QomChannels[] = {
    {.lineRate = "line_rate",
     .referenceClock = "refclk_freq",
     .dataWidth = "tx_data_width",
     .multiplierSource = "txpll_divsel45_fb",
     .transmitter = {"txpll_divsel_fb", "txpll_divsel_ref", "txpll_divsel_out"},
     .receiver = {"rxpll_divsel_fb", "rxpll_divsel_ref", "rxpll_divsel_out"},
     .pll = kT6QomPll,
     .tuneRules = kT6QomTunes},
};

}  // namespace

// A constexpr variable would be local to this source, but the extern declaration in the header
// gives these four external linkage. The header must therefore stay included.
constexpr Transceiver kB6Qel{kB6QelClocks, kB6QelChannels};
constexpr Transceiver kT5Qom{.clocks = kT5QomClocks, .channels = kT5QomChannels, .tellsClockSource = true};
// Without channels it offers no line rate and needs no divider parameters.
constexpr Transceiver kT6Qir{kT6QirClocks};
constexpr Transceiver kT6Qom{kT6QomClocks, kT6QomChannels};

}  // namespace PelRT
