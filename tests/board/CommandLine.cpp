/*
 * Turns the words of the command line into a CommandLine and writes the help text, both from the
 * one table of choices, so an option added there is parsed and listed alike. parse() cuts off the
 * program behind "--" and hands each word before it to apply(), which splits it at the equals
 * sign, finds its choice and calls the function stored there. That function writes straight into
 * the CommandLine. Whatever is wrong ends the parsing with a std::runtime_error whose text is
 * meant for the user.
 */
#include "tests/board/CommandLine.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <stdexcept>

#include "tests/board/Generation.h"

namespace board {
namespace {

// In bytes: 16 MiB, or 16777216 as the error message shows it.
constexpr std::uint32_t kLargestVector = 16 << 20;

// The value of a word like "--port=2540".
struct Option {
    // With its dashes, as it is compared with the table and quoted in messages.
    std::string name;
    std::string value;

    // Takes plain decimal digits from 0 to `most` inclusive. The check of `end` refuses trailing
    // characters, so "1k" fails although its 1 was read. An empty value, a minus sign and a number
    // beyond 32 bits come back from from_chars as errors.
    std::uint32_t number(std::uint32_t most) const {
        std::uint32_t result = 0;
        const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), result);
        if (error != std::errc() || end != value.data() + value.size() || result > most) {
            throw std::runtime_error(name + " takes a number up to " + std::to_string(most) + ", not \"" +
                                     value + "\"");
        }
        return result;
    }
};

// An empty `value` does more than shape the help: apply() then refuses a value, and otherwise
// demands one. `apply` is a plain function pointer, so the lambdas in the table can't capture
// anything.
struct Choice {
    std::string_view name;
    std::string_view value;  // as the help shows it, empty: takes none
    std::string_view meaning;
    void (*apply)(CommandLine& line, const Option& option);
};

// Devices are appended, so the order of the options is the order of the chain from TDI to TDO.
void addDevice(CommandLine& line, const Option& option) {
    const DeviceType* const type = findDeviceType(option.value);
    if (!type) throw std::runtime_error("there is no device \"" + option.value + "\"; --help lists them");
    line.devices.push_back(*type);
}

// Faults add up over several options. Only tdo-low and tdo-high exclude each other: they set the
// same field, and the later one wins.
void switchFaultOn(CommandLine& line, const Option& option) {
    for (const FaultChoice& choice : faultChoices()) {
        if (choice.name == option.value) return choice.switchOn(line.cable.faults);
    }
    throw std::runtime_error("there is no fault \"" + option.value + "\"; --help lists them");
}

// The help lists the options in this order. Given twice, --device and --cable add another entry,
// while options that assign a number or a file name keep the last one.
constexpr Choice kChoices[] = {
    {"--device", "NAME", "adds an FPGA to the chain, the first one nearest to TDI (default: one 4tlx25)",
     addDevice},
    {"--cable", "KIND", "adds a download cable, see below; USB cables get their ports in this order",
     [](CommandLine& line, const Option& option) {
         line.downloadCables.push_back(parseCable(option.value));
     }},
    {"--port", "N", "listens on this port, 0 for any free one (default: 2540)",
     [](CommandLine& line, const Option& option) {
         // The limit of 65535 is what makes the cast to 16 bits lossless.
         line.port = static_cast<std::uint16_t>(option.number(65535));
     }},
    {"--vector", "BYTES", "most bytes of TMS or TDI in one exchange (default: 2048)",
     [](CommandLine& line, const Option& option) { line.cable.vectorBytes = option.number(kLargestVector); }},
    {"--hub", "CHAIN", "puts the debug cores on this user chain, 1 to 4, or nowhere with 0 (default: 1)",
     [](CommandLine& line, const Option& option) { line.hubChain = option.number(4); }},
    {"--registers", "CHAIN", "puts the design's registers on this user chain, 1 to 4 (default: nowhere)",
     [](CommandLine& line, const Option& option) { line.registers.chain = option.number(4); }},
    {"--autorun", "", "has the design with these registers run as soon as it is loaded",
     [](CommandLine& line, const Option&) { line.registers.autoRuns = true; }},
    {"--configured", "", "starts with devices that run their designs, as from a PROM, not with empty ones",
     [](CommandLine& line, const Option&) { line.areConfigured = true; }},
    {"--closable", "", "speaks protocol 1.1, whose clients say when they leave",
     [](CommandLine& line, const Option&) { line.cable.offersClose = true; }},
    {"--steps", "", "tells in words what the devices do",
     [](CommandLine& line, const Option&) { line.tellsSteps = true; }},
    {"--moves", "", "tells that and how the test access port moves",
     [](CommandLine& line, const Option&) { line.tellsSteps = line.tellsMoves = true; }},
    {"--record", "FILE", "writes the levels of TMS, TDI and TDO, a character a clock, when it ends",
     [](CommandLine& line, const Option& option) { line.recordFile = option.value; }},
    {"--fault", "NAME", "does something wrong, see below", switchFaultOn},
    {"--design", "FILE", "writes a .bit file that configures the first device, and ends",
     [](CommandLine& line, const Option& option) { line.designFile = option.value; }},
    {"--frames", "N", "gives that file N frames, such as all that the device has (default: 4000)",
     [](CommandLine& line, const Option& option) { line.designFrames = option.number(100'000); }},
    {"--bitfile", "FILE", "writes that design as a bitfile of the graphical host, and ends",
     [](CommandLine& line, const Option& option) { line.hostBitfile = option.value; }},
    {"--seed", "N", "makes it another design, with another signature (default: 0)",
     [](CommandLine& line, const Option& option) { line.seed = option.number(UINT32_MAX); }},
    {"--help", "", "shows this", [](CommandLine& line, const Option&) { line.wantsHelp = true; }},
};

void apply(CommandLine& line, const std::string& word) {
    if (word == "-h") return apply(line, "--help");
    const std::size_t equals = word.find('=');
    // Only the first equals sign splits: "--cable=usb,packets=x" has the value "usb,packets=x".
    // Without one, `equals` is npos, so substr gives the whole word as the name.
    const Option option{word.substr(0, equals), equals == word.npos ? "" : word.substr(equals + 1)};
    for (const Choice& choice : kChoices) {
        if (choice.name != option.name) continue;
        // "--steps=1" is refused here, but "--steps=" passes, since an empty value counts as none.
        if (choice.value.empty() && !option.value.empty()) {
            throw std::runtime_error(option.name + " takes no value");
        }
        // "--port" and "--port=" both end here, so the functions in the table that use a value
        // never see an empty one.
        if (option.value.empty() && !choice.value.empty()) {
            throw std::runtime_error(option.name + " needs a value: " + option.name + "=" +
                                     std::string(choice.value));
        }
        return choice.apply(line, option);
    }
    throw std::runtime_error("unknown option \"" + word + "\"; --help lists them");
}

// The precisions bound the text because a string_view need not end in a zero. 17 columns just hold
// the longest entry, "--registers=CHAIN"; a longer one would push its meaning out of line.
std::string row(std::string_view name, std::string_view meaning) {
    return text("  %-17.*s %.*s\n", static_cast<int>(name.size()), name.data(),
                static_cast<int>(meaning.size()), meaning.data());
}

}  // namespace

CommandLine parse(const std::vector<std::string>& words) {
    CommandLine line;
    const auto end = std::ranges::find(words, "--");
    if (end != words.end()) {
        // Words behind the first "--" belong to the program, even if they look like options.
        line.program.assign(end + 1, words.end());
        if (line.program.empty()) throw std::runtime_error("-- needs a program behind it");
        // Set before the options are applied, so that an explicit --port still overrides it. With
        // a program to run, any free port will do.
        line.port = 0;
    }
    for (const std::string& word : std::span(words.begin(), end)) apply(line, word);
    // The default comes after the options; set earlier, it would stay in the chain in front of the
    // devices asked for.
    if (line.devices.empty()) line.devices.push_back(*findDeviceType("4tlx25"));
    return line;
}

std::string help() {
    std::string result =
        "simboard plays a board with a chain of FPGAs behind a network virtual cable.\n"
        "Programs open it as a target of the type dorvel_dvc with host=127.0.0.1:PORT.\n\n"
        "  simboard --device=4tlx25 --device=6tlx240t --steps\n\n"
        "It plays download cables, too. A program behind -- finds them as if they were plugged in;\n"
        "without one it prints what other programs need in their environment.\n\n"
        "  simboard --cable=usb -- first_steps_here auto sample.bit\n\nOptions:\n";
    for (const Choice& choice : kChoices) {
        result +=
            row(std::string(choice.name) + (choice.value.empty() ? "" : "=") + std::string(choice.value),
                choice.meaning);
    }
    result += "\nFaults:\n";
    for (const FaultChoice& choice : faultChoices()) result += row(choice.name, choice.meaning);
    result += "\n" + cableHelp() + "\nDevices:";
    // No type has this algorithm, so the first one gets a heading, too.
    unsigned algorithm = ~0u;
    for (const DeviceType& type : deviceTypes()) {
        // A heading starts wherever the algorithm changes, so types of one algorithm must stand
        // together in the table, or their heading appears twice.
        if (type.algorithm != algorithm) {
            const Generation* const generation = findGeneration(type.algorithm);
            result += "\n  " + std::string(generation ? generation->name : "not configurable") + ":";
        }
        algorithm = type.algorithm;
        result += " " + std::string(type.name);
    }
    return result;
}

// The comma goes before each name but the first; an empty list gives "0 devices ()".
std::string describe(const std::vector<DeviceType>& devices) {
    std::string names;
    for (const DeviceType& type : devices) names += (names.empty() ? "" : ", ") + std::string(type.name);
    return text("%zu device%s (%s)", devices.size(), devices.size() == 1 ? "" : "s", names.c_str());
}

}  // namespace board
