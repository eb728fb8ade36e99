#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

#include "engine/api/PelKnob.h"

namespace PelRT {

// The ports of a virtual I/O core as the host knows them: what it drives, and what it last read. In all texts
// a character '0' or '1' stands for a bit, port bit 0 first. Indexes lie within the port.
class PelKnob_Command {
public:
    // Every write gives a synchronous output a pulse train: its level for this many clocks of the design.
    static constexpr std::uint32_t TRAIN_STEPS = 16;

    // What is known of inputs, one text each. Asynchronous ones have the first three.
    enum InputText { VALUE, ACTIVITY_UP, ACTIVITY_DOWN, SYNC_ACTIVITY_UP, SYNC_ACTIVITY_DOWN, INPUT_TEXTS };
    static constexpr std::size_t ASYNC_INPUT_TEXTS = SYNC_ACTIVITY_UP;

    // Begins with all bits 0, for ports as wide as `info` says.
    void init(const PELKNOB_CORE_INFO& info);

    // A write changes only the outputs that are enabled. The others keep their levels; what was set here for
    // them waits until they are enabled, too. resetEnables() disables all.
    void resetEnables();
    void setAsyncOutValue(std::uint32_t index, bool value) { asyncOutValueBits_[index] = digit(value); }
    void setAsyncOutEnable(std::uint32_t index) { asyncOutEnableBits_[index] = '1'; }
    void setSyncOutEnable(std::uint32_t index) { syncOutEnableBits_[index] = '1'; }
    void setPulseStep(std::uint32_t index, std::uint32_t step, bool value) {
        syncOutPulseTrains_[std::size_t{index} * TRAIN_STEPS + step] = digit(value);
    }

    // What the last read found, in the order of InputText.
    std::span<const std::string> asyncInputs() const { return asyncIn_; }
    std::span<const std::string> syncInputs() const { return syncIn_; }

    // Write all outputs and read all inputs, each in one go. For a core without such ports nothing is
    // shifted. Failures are those of Pel_CoreComm.
    void sendOutputs(std::uint32_t session, const PEL_CORE_REF& core) const;
    void readInputs(std::uint32_t session, const PEL_CORE_REF& core);

private:
    static char digit(bool value) { return value ? '1' : '0'; }

    std::string asyncOutValueBits_;
    std::string syncOutPulseTrains_;  // one behind the other, each with its first step first
    std::string asyncOutEnableBits_;
    std::string syncOutEnableBits_;
    std::array<std::string, ASYNC_INPUT_TEXTS> asyncIn_;
    std::array<std::string, INPUT_TEXTS> syncIn_;
};

}  // namespace PelRT
