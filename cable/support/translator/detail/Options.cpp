#include "cable/support/translator/detail/Options.h"

#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <filesystem>

#include "foundation/portability/text/UT_STR.h"

namespace translator {
namespace {

constexpr std::int64_t kMostRepeats = 255;
constexpr std::int64_t kShortestRecord = 64;
constexpr std::int64_t kHighestSourceLevel = 3;

constexpr char kUsage[] =
    "\t-a <filename> = generate ASCII DSVF\n"
    "\t-d = delete output file before processing\n"
    "\t-extensions = support ENDIR/ENDDR (turns off -mindstate)\n"
    "\t-fpga = input file being processed is an FPGA SVF file\n"
    "\t-mindstate = use minimum DSTATE set compatible w/ DSVF player v4.x\n"
    "\t-multiple_runtest = input file has consecutive RUNTEST commands\n"
    "\t-nc = no compression during translation\n"
    "\t-r <num> = set DREPEAT value; default = 32 (0 for FPGAs/SPROMs)\n"
    "\t-rlen <rec len> = specify record length (usually for SPROMs)\n"
    "\t   default = 128 bits (32 hex chars) per record; applies only to FPGAs\n"
    "\t-s = skip TDO tests\n"
    "\t-useDSDR = use DSDR command if SDR MASK = 0\n"
    "\t-v2 = generate code compatible with DSVF player v2.x\n"
    "\t-w = overwrite output file (same as -d option)\n"
    "\t-dprintsrc N (where N = 0 to 3) = print source to output file\n"
    "\t\t0: do not print any source info (default)\n"
    "\t\t1: print SVF source line number\n"
    "\t\t2: print first %d chars of SVF source line\n"
    "\t\t3: do 1 and 2\n"
    "\t-dwait = use DWAIT command instead of DRUNTEST\n";
constexpr char kParts[] = "Parts supported:\n\tevery device with a test access port of IEEE 1149.1\n";
constexpr char kInternalOptions[] =
    "\n*** Internal options:\n"
    "\t-ver \"str\" = version string to add to top of DSVF file\n"
    "\t-dmaxsrclines L = max no. of SVF source lines to copy to\n"
    "\t     SVF file (use with -dprintsrc N)\n";

// The options, and what of the command line only matters while it is read.
struct Given : Options {
    std::int64_t key = 0;
    bool showsAllOptions = false;
    bool hasRecordLength = false;
    bool hasOutputFirst = false;
    bool hasStrayWords = false;
};

struct Switch {
    const char* word;
    void (*apply)(Given& given);
};
constexpr Switch kSwitches[] = {
    {"-d", [](Given& given) { given.replaces = true; }},
    {"-w", [](Given& given) { given.replaces = true; }},
    {"-c", [](Given& given) { given.appends = true; }},
    {"-fpga", [](Given& given) { given.splitsScans = true; }},
    {"-s", [](Given& given) { given.skipsTdoTests = true; }},
    {"-usedsdr", [](Given& given) { given.usesDsdr = true; }},
    {"-extensions", [](Given& given) { given.writesEndStates = given.writesAllStates = true; }},
    {"-mindstate", [](Given& given) { given.writesAllStates = false; }},
    {"-multiple_runtest", [](Given& given) { given.runsEveryRuntest = true; }},
    {"-inorder", [](Given& given) { given.writesSirAtOnce = true; }},
    {"-dwait", [](Given& given) { given.usesDwait = given.writesSirAtOnce = true; }},
    {"-v2", [](Given& given) { given.isForVersion2 = true; }},
    {"-nc", [](Given&) {}},
    {"-dshowallopts", [](Given& given) { given.showsAllOptions = true; }},
};

struct NumberOption {
    const char* word;
    std::int64_t Given::*number;
    const char* whenMissing;
};
constexpr NumberOption kNumberOptions[] = {
    {"-r", &Given::repeatCount, "%s: specify programming retry count"},
    {"-rlen", &Given::recordLength, "%s: specify record length"},
    {"-runmin", &Given::leastRunCount, "%s: specify min RUNTEST wait time"},
    {"-dprintsrc", &Given::sourceLevel, "%s: missing print/display control value"},
    {"-dmaxsrclines", &Given::lastSourceLine, "%s: specify max src lines to copy to DSVF"},
    {"-z", &Given::key, "%s: specify option key"},
};

struct FileOption {
    const char* word;
    std::string Given::*path;
};
constexpr FileOption kFileOptions[] = {{"-o", &Given::output}, {"-a", &Given::listing}, {"-l", &Given::log}};

template <class Row, std::size_t size>
const Row* find(const Row (&table)[size], const char* word) {
    const Row* const row =
        std::ranges::find_if(table, [word](const Row& row) { return UT_STR::ICompare(row.word, word) == 0; });
    return row == std::end(table) ? nullptr : row;
}

bool areTheSameFile(const std::string& one, const std::string& other) {
    namespace fs = std::filesystem;
    if (one.empty() || other.empty()) return false;
    std::error_code ignored;
    // Also for files that are yet to be made.
    const auto placeOf = [&](const std::string& path) {
        return fs::weakly_canonical(fs::absolute(path, ignored), ignored);
    };
    const fs::path place = placeOf(one);
    return fs::equivalent(one, other, ignored) || (!place.empty() && place == placeOf(other));
}

class CommandLine {
public:
    CommandLine(std::span<const char* const> words, Report& report) : words_(words), report_(report) {}

    Options read() {
        while (!words_.empty()) readOption(take());
        report_.echoOnStandardError(given_.key % 2 != 0);
        checkInputs();
        checkOutputs();
        if (!given_.log.empty()) openLog();
        if (given_.inputs.empty() || given_.output.empty() || given_.hasStrayWords) showUsage();
        checkNumbers();
        if (given_.splitsScans) given_.repeatCount = 0;
        return given_;
    }

private:
    const char* take() {
        const char* const word = words_.front();
        words_ = words_.subspan(1);
        return word;
    }
    bool comesValue() const { return !words_.empty() && words_.front()[0] != '-'; }

    [[noreturn]] void refuse(const char* format, const auto&... values) {
        report_.complain(Port::formatted(format, values...));
        report_.giveUp();
    }

    void readOption(const char* word) {
        if (word[0] != '-') {
            given_.hasStrayWords = true;
        } else if (const Switch* const option = find(kSwitches, word)) {
            option->apply(given_);
        } else if (const NumberOption* const option = find(kNumberOptions, word)) {
            readNumber(*option);
        } else if (const FileOption* const option = find(kFileOptions, word)) {
            if (comesValue()) given_.*option->path = take();
        } else if (UT_STR::ICompare(word, "-i") == 0) {
            given_.hasOutputFirst = !given_.output.empty();
            while (comesValue()) given_.inputs.emplace_back(take());
        } else if (UT_STR::ICompare(word, "-ver") == 0) {
            if (words_.empty()) refuse("%s: specify DSVF version string", kProgram);
            given_.version = take();
        } else {
            refuse("%s: unknown option [%s]", kProgram, word);
        }
    }

    void readNumber(const NumberOption& option) {
        const std::string_view digits = words_.empty() ? "" : take();
        const auto [end, error] = std::from_chars(digits.begin(), digits.end(), given_.*option.number);
        if (error != std::errc() || end != digits.end()) refuse(option.whenMissing, kProgram);
        given_.hasRecordLength |= option.number == &Given::recordLength;
    }

    void checkInputs() {
        for (const std::string& input : given_.inputs) {
            for (const FileOption& option : kFileOptions) {
                if (!areTheSameFile(given_.*option.path, input)) continue;
                report_.error("(%s) %s", kProgram,
                              given_.hasOutputFirst ? "Input filename same as output"
                                                    : "Output filename same as input");
            }
            std::error_code ignored;
            if (std::filesystem::is_directory(input, ignored) || ::access(input.c_str(), R_OK) != 0) {
                report_.error("(%s) cannot open [%s]", kProgram, input);
            }
        }
    }

    void checkOutputs() {
        const auto keepApart = [this](const std::string& one, const std::string& other) {
            std::error_code ignored;
            if (areTheSameFile(one, other) && !std::filesystem::is_character_file(one, ignored)) {
                report_.error("(%s) Two outputs are the same file [%s]", kProgram, one);
            }
        };
        keepApart(given_.output, given_.listing);
        keepApart(given_.output, given_.log);
        keepApart(given_.listing, given_.log);
    }

    void openLog() {
        platform::OutputFile log(given_.log, platform::OutputFile::Start::Empty);
        if (!log.isOpen()) report_.error("(%s) cannot open [%s]", kProgram, given_.log);
        report_.keepLog(std::move(log));
    }

    void checkNumbers() {
        if (given_.repeatCount < 0 || given_.repeatCount > kMostRepeats) {
            report_.error("[%s] range[%ld <= %ld <= %ld]", "repeat count", 0, given_.repeatCount,
                          kMostRepeats);
        }
        if (given_.recordLength < kShortestRecord || given_.recordLength % 4 != 0) {
            report_.error("Record length must be >= 64 or a multiple of 4");
        }
        if (given_.hasRecordLength && !given_.splitsScans) {
            report_.error("Use \"-fpga\" option when specifying FPGA/PROM rec length");
        }
        if (given_.sourceLevel < 0 || given_.sourceLevel > kHighestSourceLevel) {
            report_.error("Print/Display control value must be in range [0..3]");
        }
    }

    [[noreturn]] void showUsage() {
        report_.complain("Missing input or output file");
        report_.complain(Port::formatted("Usage: %s [options] -i <input file> -o <output file>", kProgram));
        Port::printf(kUsage, kCommentSize);
        std::fflush(stdout);
        std::fputs("--- Press enter key to continue --- ", stderr);
        readAnswer();
        std::fputs(kParts, stdout);
        if (given_.showsAllOptions) std::fputs(kInternalOptions, stdout);
        report_.giveUp();
    }

    std::span<const char* const> words_;
    Report& report_;
    Given given_;
};

}  // namespace

Options readOptions(std::span<const char* const> words, Report& report) {
    return CommandLine(words, report).read();
}

}  // namespace translator
