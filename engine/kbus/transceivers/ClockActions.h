#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/kbus/parameters/PelKbus_ParamAction.h"
#include "engine/kbus/transceivers/Transceiver.h"
#include "platform/Export.h"

// The parameters of transceiver test slaves that tell of clocks. Setting them changes nothing.
namespace PelRT {

class PelKbus_Slave;

// The frequency that a request brings under this name; 0 when its text begins with no number. A request
// without it throws std::logic_error, which says that `wanted` can't be calculated in `function`.
DORVEL_API double givenFrequency(const TextMap& params, const std::string& name, const char* wanted,
                                 const char* function);

// Only makes the name known under which a request brings the frequency of the core's system clock.
class DORVEL_API SysclockFreqParamAction final : public PelKbus_ParamAction {
public:
    static constexpr char PARAM_NAME[] = "sysclk_freq";

    explicit SysclockFreqParamAction(std::uint32_t priority) : PelKbus_ParamAction({PARAM_NAME}, priority) {}

    void getRegsToRead(TextMap&) const override {}
    void readRegsAndUpdateParams(bool, const TextMap&, TextMap&) const override {}
    void setParams(const TextMap&, TextMap&) const override {}
};

// The frequencies of the transceiver's clocks, from their counters and the system clock, with six decimals.
class DORVEL_API ClockFreqParamAction final : public PelKbus_ParamAction {
public:
    ClockFreqParamAction(std::span<const Param2Reg> clocks, std::uint32_t priority);

    void getRegsToRead(TextMap& registers) const override;
    void readRegsAndUpdateParams(bool areAllRequested, const TextMap& registers,
                                 TextMap& params) const override;
    void setParams(const TextMap&, TextMap&) const override {}

private:
    std::span<const Param2Reg> clocks_;
};

// Where the reference clock of a pair of transceivers comes from. Pairs hand a clock on to the north and to
// the south, so the question goes along the chain of slaves until one drives that clock itself.
class DORVEL_API PelKbus_T5Qom_RefClockParamAction final : public PelKbus_ParamAction {
public:
    static constexpr char REFCLK_SOURCE[] = "refclk_source";
    static constexpr char SOUTH_DRIVER[] = "internal_param_SOUTH_DRIVER";
    static constexpr char NORTH_DRIVER[] = "internal_param_NORTH_DRIVER";
    // Registers.
    static constexpr char REFCLK_SEL[] = "REFCLKSEL";
    static constexpr char CLKSOUTH_SEL[] = "CLKSOUTH_SEL";
    static constexpr char CLKNORTH_SEL[] = "CLKNORTH_SEL";

    PelKbus_T5Qom_RefClockParamAction(const PelKbus_Slave& slave, std::uint32_t priority)
        : PelKbus_ParamAction({REFCLK_SOURCE, SOUTH_DRIVER, NORTH_DRIVER}, priority), slave_(slave) {}

    void getRegsToRead(TextMap& registers) const override;
    void readRegsAndUpdateParams(bool, const TextMap& registers, TextMap& params) const override;
    void setParams(const TextMap&, TextMap&) const override {}

    std::string getRefClkSource(const TextMap& registers) const;

private:
    std::string nextSouthDriver() const;
    std::string previousNorthDriver() const;

    const PelKbus_Slave& slave_;
};

}  // namespace PelRT
