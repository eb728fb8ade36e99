#pragma once

#include <cstdint>
#include <vector>

#include "tests/board/Journal.h"
#include "tests/board/cores/BusSlave.h"
#include "tests/board/cores/DebugCore.h"

namespace board {

// The master of a debug slave bus with its slaves: a plain one, and test slaves for the transceivers B6Qel,
// T5Qom (two in a chain), T6Qom and T6Qir.
class SlaveBus : public DebugCore {
public:
    static constexpr unsigned kSlaves = 6;

    explicit SlaveBus(const Say& say);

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

        std::uint32_t addressOf(std::uint32_t word) const {
            return (address + (countsUp ? word : 0)) % BusSlave::kAddresses;
        }
    };

    void control(const Bits& data);
    void reset(const Bits& data);
    void write(const Bits& data);
    Bits read() const;

    const Say& say_;
    Transfer transfer_;
    std::vector<BusSlave> slaves_;
    bool wasMissed_ = false;  // a transfer went to a slave that isn't there
    bool hasFinishedReset_ = false;
    bool isClockStopped_ = false;
};

}  // namespace board
