#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/kbus/parameters/PelKbus_ParamAction.h"
#include "engine/kbus/transceivers/Transceiver.h"
#include "platform/Export.h"

namespace PelRT {

class PelKbus_DefaultSlave;

// The line rate of a channel together with the dividers that make it, such as
//     2500.000 FB=2, REF=1, DIVSEL=1
// To read it and to list its choices, a request brings the frequency of the reference clock. Setting it sets
// the dividers of transmitter and receiver, and tunes the clock counters for the system clock that the
// request brings.
class DORVEL_API LineRateParamAction final : public PelKbus_ParamAction {
public:
    static constexpr char LINE_RATE_CHOICE_WRITE_FORMAT[] = "%4.3lf FB=%lu, REF=%lu, DIVSEL=%lu";
    // The format that reads such a text back, once its commas and equals signs have become blanks.
    static constexpr char LINE_RATE_CHOICE_READ_FORMAT[] = "%lf %*s %lu %*s %lu %*s %lu";

    // Throws std::logic_error when the slave lacks a parameter that the rate is read from.
    LineRateParamAction(PelKbus_DefaultSlave& slave, const Channel& channel, std::uint32_t priority);

    bool isChoiceParam() const override { return true; }
    void getRegsToRead(TextMap& registers) const override;
    void readRegsAndUpdateParams(bool areAllRequested, const TextMap& registers,
                                 TextMap& params) const override;
    void setParams(const TextMap& params, TextMap& registers) const override;
    // All rates that the PLL reaches and the core allows, in the order of the dividers' own choices.
    std::vector<std::string> getChoices(const TextMap& params) const override;

private:
    bool isOversampled(const TextMap& registers) const;
    void calcTuneValues(const LineSetting& line, TextMap& registers) const;

    // Of a parameter whose choices are numbers.
    std::uint64_t presentNumber(const char* parameter) const;
    std::vector<std::uint64_t> possibleNumbers(const char* parameter) const;

    PelKbus_DefaultSlave& slave_;
    const Channel& channel_;
    std::vector<const PelKbus_ParamAction*> subActions_;  // of the parameters that the rate is read from
};

}  // namespace PelRT
