#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "tests/board/DataRegister.h"
#include "tests/board/Journal.h"
#include "tests/board/cores/DebugCore.h"

namespace board {

// The hub that a design puts on a user chain, and the debug cores behind it. After its instruction was
// loaded the first scan names a core and a command; the second one carries a frame: a start byte, then
// data, while the answer comes back a few clocks behind.
class DebugHub : public DataRegister {
public:
    // `isUnreadable`: its status word makes no sense.
    DebugHub(std::vector<std::unique_ptr<DebugCore>> cores, bool isUnreadable, const Say& say);

    // The instruction of the chain was loaded.
    void select() { phase_ = Phase::Command; }

    // How many the cores have been given.
    std::uint64_t coreCommands() const { return coreCommands_; }

    void capture() override;
    std::uint64_t shift(std::uint64_t in, unsigned clocks) override;
    void update() override;
    bool nextBit() const override;

private:
    enum class Phase : std::uint8_t { Command, Frame, Done };

    bool clock(bool in);
    Bits answer();

    std::vector<std::unique_ptr<DebugCore>> cores_;
    bool isUnreadable_;
    const Say& say_;
    Phase phase_ = Phase::Done;
    std::uint32_t commandWord_ = 0;
    unsigned core_ = 0;
    unsigned command_ = 0;
    Bits received_;  // from the first bit of the start byte on
    Bits answer_;
    std::uint64_t coreCommands_ = 0;
};

}  // namespace board
