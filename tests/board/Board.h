#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "tests/board/Device.h"
#include "tests/board/Faults.h"
#include "tests/board/Journal.h"
#include "tests/board/Tap.h"
#include "tests/board/TapNarrator.h"

namespace board {

// What went over the four wires, one character a clock, whatever the exchanges were.
struct Recording {
    struct Pause {
        std::size_t clock;  // the next one
        std::chrono::nanoseconds time;
    };

    std::string tms, tdi, tdo;
    std::vector<Pause> pauses = {};
};

struct BoardOptions {
    std::vector<DeviceType> devices;  // nearest to TDI first
    unsigned hubChain = 1;            // the user chain of each device that has the debug cores
    bool areConfigured = false;       // the devices come up running their designs, as from a PROM
    RegisterOptions registers = {};
    Faults faults = {};
    Say steps = {};  // what the devices do
    Say moves = {};  // how the test access port moves; null: nobody wants to know
    bool records = false;
};

// One to many FPGAs in a chain behind a test access port.
class Board {
public:
    explicit Board(BoardOptions options);

    // Bit i of a vector is bit i % 8 of its byte i / 8 and belongs to clock i.
    void shift(const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t clocks);
    // The same for up to 64 clocks, bit 0 first.
    std::uint64_t shift(std::uint64_t tms, std::uint64_t tdi, unsigned clocks);

    // Time passes for the devices by the clock on the wall, and beside that with each clock of TCK and here.
    std::chrono::nanoseconds clockPeriod{0};
    void wait(std::chrono::nanoseconds time);

    // As it stands before the next clock.
    bool tdo() const;

    // No clock reaches the devices any more, and TDO stays at this level.
    void switchOff(bool tdo) {
        devices_.clear();
        faults_.stuckTdo = tdo;
    }

    TapState state() const { return state_; }
    std::size_t deviceCount() const { return devices_.size(); }
    Device& device(std::size_t index) { return *devices_.at(index); }
    const Recording& recording() const { return recording_; }
    // The same, and begins a new one.
    Recording takeRecording() { return std::exchange(recording_, {}); }

private:
    std::uint64_t shiftQuietly(const std::uint8_t* tms, const std::uint8_t* tdi, std::uint8_t* tdo,
                               std::uint64_t clocks);
    std::uint64_t spend(unsigned clocks, std::uint64_t tdi);
    void enter(TapState state);
    void pass(std::chrono::nanoseconds time);

    Faults faults_;
    bool records_;
    Recording recording_;
    std::optional<TapNarrator> narrator_;
    std::vector<std::unique_ptr<Device>> devices_;
    TapState state_ = TapState::TestLogicReset;
};

}  // namespace board
