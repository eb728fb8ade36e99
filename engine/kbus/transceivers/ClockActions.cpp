/*
 * Answers requests for clock frequencies and for the origin of a reference clock from register
 * values held as text. Both actions work in two steps: getRegsToRead enters the names of the
 * registers they need, and once these hold values, readRegsAndUpdateParams fills in the parameters
 * that the request contains. Frequencies also need the system clock from the request itself, while
 * a clock that is driven elsewhere sends the question on to the next or previous slave.
 */
#include "engine/kbus/transceivers/ClockActions.h"

#include <stdexcept>
#include <vector>

#include "engine/kbus/transceivers/PelKbus_Zalmet.h"
#include "engine/util/Pel_NumberUtil.h"
#include "foundation/portstd/Port_Scanf.h"

namespace PelRT {
namespace {

constexpr char kUnknownSource[] = "Unknown ref clock source";

// Values of REFCLKSEL; all others choose the clock network of the device.
enum ClockSource : std::uint64_t { kFromPrevious = 1, kOwnPins = 3, kFromNext = 5, kAlsoFromNext = 7 };

std::vector<std::string> parametersOf(std::span<const Param2Reg> clocks) {
    std::vector<std::string> names;
    for (const Param2Reg& clock : clocks) names.emplace_back(clock.parameter);
    return names;
}

// The registers hold hexadecimal text. With a count of 62 (98), a tune value of 190 (400) and a
// system clock of 100, this gives (98 + 2) * 4 * 100 / 400 = 100, in the unit of the system clock.
// A tune value of 0 gives 0 instead of a division by zero.
double frequencyOf(const Param2Reg& clock, const TextMap& registers, double systemClock) {
    constexpr std::uint64_t kMissedCounts = 2;
    constexpr double kCyclesInCount = 4;
    const std::uint64_t count = Pel_NumberUtil::hexStr2ULL(valueOf(registers, clock.counter));
    const std::uint64_t tune = Pel_NumberUtil::hexStr2ULL(valueOf(registers, clock.tune));
    if (tune == 0) return 0;
    return static_cast<double>(count + kMissedCounts) * kCyclesInCount * systemClock /
           static_cast<double>(tune);
}

}  // namespace

double givenFrequency(const TextMap& params, const std::string& name, const char* wanted,
                      const char* function) {
    if (!params.contains(name)) {
        throw std::logic_error(std::string("Cannot calculate ") + wanted + ", since " + name +
                               " has not been passed in to " + function + "() function.");
    }
    double frequency = 0;
    Port::sscanf(params.at(name).c_str(), "%lf", &frequency);
    return frequency;
}

// The span doesn't own its table, which must outlive the action.
ClockFreqParamAction::ClockFreqParamAction(std::span<const Param2Reg> clocks, std::uint32_t priority)
    : PelKbus_ParamAction(parametersOf(clocks), priority), clocks_(clocks) {}

void ClockFreqParamAction::getRegsToRead(TextMap& registers) const {
    for (const Param2Reg& clock : clocks_) {
        // A value that is already entered under this name stays as it is.
        registers.try_emplace(clock.counter);
        registers.try_emplace(clock.tune);
    }
}

void ClockFreqParamAction::readRegsAndUpdateParams(bool areAllRequested, const TextMap& registers,
                                                   TextMap& params) const {
    if (areAllRequested) return;  // such a request brings no system clock
    const double systemClock =
        givenFrequency(params, SysclockFreqParamAction::PARAM_NAME, "clock frequencies", "getParam");
    for (const Param2Reg& clock : clocks_) {
        // Checked first, since params[...] would otherwise add clocks that the request didn't
        // name.
        if (!params.contains(clock.parameter)) continue;
        Pel_NumberUtil::double2Str(frequencyOf(clock, registers, systemClock), params[clock.parameter]);
    }
}

void PelKbus_T5Qom_RefClockParamAction::getRegsToRead(TextMap& registers) const {
    for (const char* const name :
         {CLKSOUTH_SEL, CLKNORTH_SEL, REFCLK_SEL, DualLocation::DUAL_NUMBER, DualLocation::DUAL_COORDINATE}) {
        registers.try_emplace(name);
    }
}

void PelKbus_T5Qom_RefClockParamAction::readRegsAndUpdateParams(bool, const TextMap& registers,
                                                                TextMap& params) const {
    // Unlike the frequencies, this needs nothing from the request but the names, so a request for
    // everything isn't turned away.
    const std::string location = DualLocation::makeLocationName(registers);
    if (params.contains(REFCLK_SOURCE)) params[REFCLK_SOURCE] = getRefClkSource(registers);
    if (params.contains(SOUTH_DRIVER)) {
        // Any text other than exactly "1" means that the clock isn't driven here. If slave A has
        // REFCLKSEL 5, B after it has CLKSOUTH_SEL 0 and C after that has 1, then A asks B, B asks
        // C, and A gets the location of C.
        params[SOUTH_DRIVER] = valueOf(registers, CLKSOUTH_SEL) == "1" ? location : nextSouthDriver();
    }
    if (params.contains(NORTH_DRIVER)) {
        params[NORTH_DRIVER] = valueOf(registers, CLKNORTH_SEL) == "1" ? location : previousNorthDriver();
    }
}

std::string PelKbus_T5Qom_RefClockParamAction::getRefClkSource(const TextMap& registers) const {
    switch (Pel_NumberUtil::hexStr2ULL(valueOf(registers, REFCLK_SEL))) {
        case kFromPrevious:
            return previousNorthDriver();
        case kOwnPins:
            return DualLocation::makeLocationName(registers);
        case kFromNext:
        case kAlsoFromNext:
            return nextSouthDriver();
        default:
            return "GREFCLK";
    }
}

std::string PelKbus_T5Qom_RefClockParamAction::nextSouthDriver() const {
    return PelKbus_Slave::getParamFromOtherSlave(slave_.getNextSlave(), SOUTH_DRIVER, kUnknownSource);
}

std::string PelKbus_T5Qom_RefClockParamAction::previousNorthDriver() const {
    return PelKbus_Slave::getParamFromOtherSlave(slave_.getPreviousSlave(), NORTH_DRIVER, kUnknownSource);
}

}  // namespace PelRT
