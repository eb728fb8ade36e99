#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "tests/board/Journal.h"
#include "tests/board/cores/DebugCore.h"

namespace board {

// The master of a debug slave bus, and its slaves: memories of 16-bit words that tell at their upper end
// what they are.
class SlaveBus : public DebugCore {
public:
    static constexpr unsigned kSlaves = 6;

    explicit SlaveBus(const Say& say) : say_(say) {}

    Bits answer(unsigned command) override;
    void take(unsigned command, const Bits& data) override;

private:
    // What the next data words are for.
    struct Transfer {
        unsigned words = 1;
        bool countsUp = false;
        bool goesToAll = false;
        unsigned slave = 0;
        std::uint32_t address = 0;
        bool isWrite = false;
    };

    void control(const Bits& data);
    void reset(const Bits& data);
    void write(const Bits& data);
    Bits read() const;
    std::uint16_t word(unsigned slave, std::uint32_t address) const;

    const Say& say_;
    Transfer transfer_;
    std::array<std::map<std::uint32_t, std::uint16_t>, kSlaves> memories_;
    bool wasMissed_ = false;  // a transfer went to a slave that isn't there
    bool hasFinishedReset_ = false;
    bool isClockStopped_ = false;
};

}  // namespace board
