#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "tests/board/DataRegister.h"
#include "tests/board/DeviceType.h"
#include "tests/board/Faults.h"
#include "tests/board/Journal.h"
#include "tests/board/SystemMonitor.h"
#include "tests/board/configuration/Configuration.h"
#include "tests/board/cores/DebugHub.h"
#include "tests/board/design/DesignRegisters.h"

namespace board {

// One device of the chain, from its TDI to its TDO. The board tells it what the test access port does.
// Its design, once it runs, has debug cores on one user chain: core 0 is the master of a slave bus, core 1
// virtual I/O. It can have registers on another.
class Device {
public:
    // `hubChain`: the user chain with the debug cores, from 1. `steps` tells what the device does, `details`
    // also which instructions it gets.
    Device(const DeviceType& type, const Faults& faults, unsigned hubChain, RegisterOptions registers,
           Say steps, Say details);
    Device(const Device&) = delete;
    Device& operator=(const Device&) = delete;

    const DeviceType& type() const { return type_; }
    // Null when the device can't be configured.
    const Configuration* configuration() const { return configuration_ ? &*configuration_ : nullptr; }
    const DebugHub& hub() const { return hub_; }

    // Has a design from the start.
    void configureFromProm() {
        if (configuration_) configuration_->loadFromProm();
    }

    // Test-Logic-Reset: selects the identification register, or BYPASS in a device without one.
    void reset();

    void captureInstruction();
    std::uint64_t shiftInstruction(std::uint64_t in, unsigned clocks) {
        return instruction_.shift(in, clocks);
    }
    void updateInstruction();

    void captureData() { selected_->capture(); }
    std::uint64_t shiftData(std::uint64_t in, unsigned clocks);
    void shiftDataWords(std::span<std::uint64_t> words);
    void updateData() { selected_->update(); }

    // What the next clock in Shift-IR or in Shift-DR puts out.
    bool nextInstructionBit() const { return instruction_.nextBit(); }
    bool nextDataBit() const { return selected_->nextBit(); }

    // Clocks spent in Run-Test/Idle.
    void idle(unsigned clocks);
    void pass(std::chrono::nanoseconds time) {
        if (configuration_) configuration_->pass(time);
    }

private:
    DataRegister* registerFor(Instruction instruction);
    DataRegister* userChain(unsigned number);
    DataRegister* designRegisters();

    DeviceType type_;
    Faults faults_;
    Say say_;
    Say details_;
    ShortRegister instruction_;
    ShortRegister bypass_{1};
    ShortRegister idcode_;
    ShortRegister usercode_;
    std::optional<Configuration> configuration_;
    SystemMonitor monitor_;
    unsigned hubChain_;
    DebugHub hub_;
    unsigned registerChain_;
    DesignRegisters registers_;
    std::optional<unsigned> registersStart_;  // the start of the device that they were loaded with
    EmptyChain emptyChain_;
    DataRegister* selected_ = &bypass_;
};

}  // namespace board
