#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace board {

// A slave of the debug slave bus: a memory of 16-bit words that tells at its upper end what it is.
//
// A transceiver test slave has its settings in the first eight words, and behind them two words for each of
// its clocks: the count, and the tune value that says for how many cycles of the 50 MHz system clock is
// counted. The clocks run at 200 MHz, 225 MHz, 250 MHz and so on, whatever the settings are.
class BusSlave {
public:
    static constexpr std::uint32_t kAddresses = 0x20000;

    struct Design {
        std::uint16_t type;
        std::uint16_t coreType;
        std::uint16_t stepToNext = 0;  // in a chain of slaves
        unsigned clocks = 0;
        std::array<std::uint16_t, 8> settings = {};  // after a reset
    };

    explicit BusSlave(const Design& design);

    void reset();
    std::uint16_t read(std::uint32_t address) const;
    void write(std::uint32_t address, std::uint16_t word);

private:
    std::uint16_t count(unsigned clock) const;

    Design design_;
    std::array<std::uint16_t, 8> information_;
    std::vector<std::uint16_t> memory_;  // zeros follow
};

}  // namespace board
