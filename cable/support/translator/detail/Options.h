#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "cable/support/translator/detail/Report.h"

namespace translator {

// How many characters of a statement its comment has room for, with the zero behind them.
inline constexpr std::size_t kCommentSize = 70;

// What the command line asks for.
struct Options {
    std::vector<std::string> inputs;
    std::string output;
    std::string listing;  // the records as text; empty for none
    std::string log;
    bool replaces = false;  // without asking
    bool appends = false;

    std::int64_t repeatCount = 32;
    bool splitsScans = false;
    std::int64_t recordLength = 128;  // bits of the pieces of a split scan
    std::int64_t leastRunCount = 0;
    bool skipsTdoTests = false;
    bool usesDsdr = false;          // for scans that compare nothing
    bool writesEndStates = false;   // DENDIR and DENDDR
    bool writesAllStates = false;   // not only those of Test-Logic-Reset and Run-Test/Idle
    bool runsEveryRuntest = false;  // by an empty scan behind it
    bool writesSirAtOnce = false;
    bool usesDwait = false;
    bool isForVersion2 = false;

    std::int64_t sourceLevel = 0;  // from 1 the version is written, from 2 the statements' own text
    std::int64_t lastSourceLine = std::numeric_limits<std::int64_t>::max();
    std::optional<std::string> version;
};

// Opens the log, but leaves the other files as they are. Whatever is wrong is told and thrown.
Options readOptions(std::span<const char* const> words, Report& report);

}  // namespace translator
