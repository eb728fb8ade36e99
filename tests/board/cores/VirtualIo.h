#pragma once

#include <array>
#include <cstdint>

#include "tests/board/Journal.h"
#include "tests/board/cores/DebugCore.h"

namespace board {

// A virtual I/O core in a design that wires output i back to input i.
class VirtualIo : public DebugCore {
public:
    static constexpr unsigned kAsyncInputs = 5;
    static constexpr unsigned kSyncInputs = 3;
    static constexpr unsigned kAsyncOutputs = 6;
    static constexpr unsigned kSyncOutputs = 2;
    static constexpr unsigned kTrainSteps = 16;  // that a synchronous output plays when it is written

    explicit VirtualIo(const Say& say) : say_(say) {}

    Bits answer(unsigned command) override;
    void take(unsigned command, const Bits& data) override;

private:
    // A level, and how it changed since the activity was cleared.
    struct Input {
        bool level = false;
        bool rose = false;
        bool fell = false;

        void drive(bool to);
    };
    // What a write brought for one output.
    template <class Value>
    struct Write {
        bool isEnabled = false;
        Value value{};
    };

    Bits inputs() const;
    void prepare(const Bits& data);
    void apply();
    void clearActivity();

    const Say& say_;
    std::array<Write<bool>, kAsyncOutputs> asyncWrites_;
    std::array<Write<std::array<bool, kTrainSteps>>, kSyncOutputs> syncWrites_;
    std::array<Input, kAsyncOutputs> async_;  // the last ones have no input
    std::array<Input, kSyncInputs> sync_;
};

}  // namespace board
