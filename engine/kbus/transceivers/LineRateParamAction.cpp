/*
 * Computes the line rate of a channel from its dividers and reference clock, lists the rates that
 * can be chosen, and turns a chosen one back into divider and clock counter settings. One text
 * form serves all three: reading and listing write it, and setting parses it. Reference clocks are
 * in megahertz and rates in megabits a second, apart from the register with the limit. Reading
 * relies on the registers that getRegsToRead named, whereas setting and listing query the slave
 * while they run.
 */
#include "engine/kbus/transceivers/LineRateParamAction.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <stdexcept>

#include "engine/kbus/slaves/PelKbus_DefaultSlave.h"
#include "engine/kbus/transceivers/ClockActions.h"
#include "engine/util/Pel_NumberUtil.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/portstd/Port_Scanf.h"

namespace PelRT {
namespace {

constexpr char kMaxLineRate[] = "MAX_LINERATE";  // in bits a second; 0 for no limit
constexpr double kBitsInMegabit = 1'000'000;
constexpr double kRateTolerance = 1;  // by which a limit may be passed
constexpr double kBitsInCycle = 2;    // of the oscillator
constexpr double kOversampling = 5;
constexpr double kHighestOversampledRate = 480;

struct DividerValues {
    std::uint64_t feedback, reference, output;
};

struct LineRate {
    double rate;
    DividerValues dividers;
};

double real(std::uint64_t number) { return static_cast<double>(number); }

std::string makeLineRateChoiceString(double rate, const DividerValues& dividers) {
    return Port::formatted(LineRateParamAction::LINE_RATE_CHOICE_WRITE_FORMAT, rate,
                           static_cast<std::uint32_t>(dividers.feedback),
                           static_cast<std::uint32_t>(dividers.reference),
                           static_cast<std::uint32_t>(dividers.output));
}

// Nothing unless the text has all four numbers, and a rate above 0.
std::optional<LineRate> readLineRateChoiceString(std::string text) {
    constexpr int kNumbers = 4;
    // The blanks let %*s skip a label alone: "FB=2, REF=1" becomes "FB 2  REF 1". Left as it was,
    // "FB=2," would be skipped as one word together with its number.
    std::ranges::replace_if(
        text, [](char c) { return c == ',' || c == '='; }, ' ');
    double rate = 0;
    std::uint32_t feedback = 0, reference = 0, output = 0;
    const int numbers = Port::sscanf(text.c_str(), LineRateParamAction::LINE_RATE_CHOICE_READ_FORMAT, &rate,
                                     &feedback, &reference, &output);
    // Skipped words don't count, so a full text gives 4. The format %lf also takes "inf" and
    // "nan", which isfinite keeps out.
    if (numbers != kNumbers || !std::isfinite(rate) || rate <= 0) return std::nullopt;
    return LineRate{rate, {feedback, reference, output}};
}

// What decides which line rates a channel offers.
struct Offer {
    const Pll& pll;
    double multipliedClock;     // the reference clock times the multiplier
    std::uint64_t highestRate;  // as its register has it
    bool isOversampled;

    // With a multiplied clock of 625, FB 2, REF 1 and DIVSEL 1, the oscillator runs at 1250 and
    // the rate is 2500, provided that 1250 lies within the PLL's range, whose ends count as
    // inside. Dividers of 0 are left out before they can divide.
    void addChoices(const DividerValues& dividers, std::vector<std::string>& choices) const {
        if (dividers.reference == 0 || dividers.output == 0) return;
        const double oscillator = multipliedClock * real(dividers.feedback) / real(dividers.reference);
        const bool isReached = oscillator >= pll.lowestFrequency && oscillator <= pll.highestFrequency;
        if (!isReached) return;
        const double rate = oscillator * kBitsInCycle / real(dividers.output);
        // The register counts bits a second: 3125000000 becomes 3125, and rates up to 3126 pass.
        if (highestRate == 0 || rate <= real(highestRate) / kBitsInMegabit + kRateTolerance) {
            choices.push_back(makeLineRateChoiceString(rate, dividers));
        }
        // This test is independent of the one above, so a set of dividers can give the full rate,
        // its fifth, both or neither. A rate of 2000 gives 400, which is within 480 + 1.
        if (isOversampled && rate / kOversampling <= kHighestOversampledRate + kRateTolerance) {
            choices.push_back(makeLineRateChoiceString(rate / kOversampling, dividers));
        }
    }
};

// What doesn't fit the register, being negative or no number too, gives its largest value.
std::uint64_t cutTuneValue(double value) {
    constexpr std::uint64_t kLargest = 0xFFFF;
    const double whole = std::trunc(value);
    // Compared before the cast, since converting a double that the integer type can't hold is
    // undefined. NaN fails the comparison and so ends as the largest value; 99.9 gives 99.
    return whole >= 0 && whole < kLargest ? static_cast<std::uint64_t>(whole) : kLargest;
}

}  // namespace

LineRateParamAction::LineRateParamAction(PelKbus_DefaultSlave& slave, const Channel& channel,
                                         std::uint32_t priority)
    : PelKbus_ParamAction({channel.lineRate, channel.referenceClock}, priority),
      slave_(slave),
      channel_(channel) {
    // Only the transmitter's dividers are read back; the receiver's are just written, in
    // setParams. The pointers stored here aren't owned, so the slave's actions for these names
    // must exist before this one is made and stay alive as long as it is used.
    const auto& [feedback, reference, output] = channel.transmitter;
    for (const std::string name : {feedback, reference, output, channel.multiplierSource}) {
        subActions_.push_back(slave.getParamAction(name));
        if (subActions_.back()) continue;
        throw std::logic_error("Internal error: During init linerate choice, cannot find parameter: " + name);
    }
}

void LineRateParamAction::getRegsToRead(TextMap& registers) const {
    // The name is null for a PLL without an oversampling register.
    if (channel_.pll.oversampleMode) registers.try_emplace(channel_.pll.oversampleMode);
    for (const PelKbus_ParamAction* const action : subActions_) action->getRegsToRead(registers);
}

void LineRateParamAction::readRegsAndUpdateParams(bool areAllRequested, const TextMap& registers,
                                                  TextMap& params) const {
    if (areAllRequested) return;  // such a request brings no reference clock
    const double clock = givenFrequency(params, channel_.referenceClock, "line rate choice", "getParam");
    // A separate map keeps the divider values out of the caller's answer.
    TextMap settings;
    for (const PelKbus_ParamAction* const action : subActions_) {
        action->readRegsAndUpdateParams(false, registers, settings);
    }
    const auto number = [&](const char* name) { return Pel_NumberUtil::decStr2ULL(settings[name]); };
    const Dividers& names = channel_.transmitter;
    const DividerValues dividers{number(names.feedback), number(names.reference), number(names.output)};

    const std::uint64_t up =
        channel_.pll.presentMultiplier(number(channel_.multiplierSource)) * dividers.feedback;
    const std::uint64_t down = dividers.reference * dividers.output;
    // With multiplier 5, FB 2, REF 1, DIVSEL 1 and a clock of 125, this is 10 * 125 * 2 / 1 =
    // 2500, or 500 when oversampled. If REF or DIVSEL is 0 the rate becomes 0, and setParams
    // refuses a text with that rate.
    double rate = down == 0 ? 0 : real(up) * clock * kBitsInCycle / real(down);
    if (isOversampled(registers)) rate /= kOversampling;
    params[channel_.lineRate] = makeLineRateChoiceString(rate, dividers);
}

// The line rate text and the presence of the system clock are checked before registers gets its
// first entry. The rate in the text serves only the tune values; the dividers are set from the
// three numbers behind it.
void LineRateParamAction::setParams(const TextMap& params, TextMap& registers) const {
    const std::string text = valueOf(params, channel_.lineRate);
    const std::optional<LineRate> wanted = readLineRateChoiceString(text);
    if (!wanted) throw std::logic_error("Unable to set line rate from string '" + text + "'");
    const double systemClock =
        givenFrequency(params, SysclockFreqParamAction::PARAM_NAME, "new line rate tune values", "setParam");
    calcTuneValues({wanted->rate, presentNumber(channel_.dataWidth), systemClock}, registers);

    TextMap settings;
    for (const Dividers& names : {channel_.transmitter, channel_.receiver}) {
        settings[names.feedback] = std::to_string(wanted->dividers.feedback);
        settings[names.reference] = std::to_string(wanted->dividers.reference);
        settings[names.output] = std::to_string(wanted->dividers.output);
    }
    slave_.setParametersInRegisterHashMap(settings, registers);
}

std::vector<std::string> LineRateParamAction::getChoices(const TextMap& params) const {
    const double clock =
        givenFrequency(params, channel_.referenceClock, "line rate choices", "getParamChoices");
    TextMap limits{{kMaxLineRate, ""}};
    if (channel_.pll.oversampleMode) limits.try_emplace(channel_.pll.oversampleMode);
    slave_.getRegisters(limits);
    const std::uint64_t multiplier = channel_.pll.offeredMultiplier(presentNumber(channel_.multiplierSource));
    const Offer offer{.pll = channel_.pll,
                      .multipliedClock = real(multiplier) * clock,
                      .highestRate = Pel_NumberUtil::hexStr2ULL(limits[kMaxLineRate]),
                      .isOversampled = isOversampled(limits)};

    const auto feedbacks = possibleNumbers(channel_.transmitter.feedback);
    const auto references = possibleNumbers(channel_.transmitter.reference);
    const auto outputs = possibleNumbers(channel_.transmitter.output);
    std::vector<std::string> choices;
    for (const std::uint64_t feedback : feedbacks) {
        for (const std::uint64_t reference : references) {
            for (const std::uint64_t output : outputs)
                offer.addChoices({feedback, reference, output}, choices);
        }
    }
    return choices;
}

bool LineRateParamAction::isOversampled(const TextMap& registers) const {
    const char* const mode = channel_.pll.oversampleMode;
    return mode && Pel_NumberUtil::hexStr2ULL(valueOf(registers, mode)) != 0;
}

void LineRateParamAction::calcTuneValues(const LineSetting& line, TextMap& registers) const {
    for (const TuneRule& rule : channel_.tuneRules) {
        // Register values are entered as hexadecimal text, whereas the dividers in setParams are
        // decimal, being parameters that the slave still has to translate.
        Pel_NumberUtil::uLL2HexStr(cutTuneValue(rule.value(line)), registers[rule.tune]);
    }
}

std::uint64_t LineRateParamAction::presentNumber(const char* parameter) const {
    // Asks the slave anew, so setParams works with the data width in force before its own changes
    // reach the slave.
    TextMap request{{parameter, ""}};
    slave_.getParameters(request);
    return Pel_NumberUtil::decStr2ULL(request[parameter]);
}

std::vector<std::uint64_t> LineRateParamAction::possibleNumbers(const char* parameter) const {
    std::vector<std::uint64_t> numbers;
    // The slave's order is kept and decides that of getChoices, where the feedback divider varies
    // slowest and the output divider fastest.
    for (const std::string& choice : slave_.getParameterChoices({{parameter, ""}})) {
        numbers.push_back(Pel_NumberUtil::decStr2ULL(choice));
    }
    return numbers;
}

}  // namespace PelRT
