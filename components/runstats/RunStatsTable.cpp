/*
 * Converts the statistics between a table and lines of text. toText() writes the names as they
 * stand in the table, so they must have gone through programKey(), which leaves no separator in
 * them; tableFrom() takes the first word of a line as the name and the rest as pairs of keyword
 * and number.
 */
#include "components/runstats/RunStatsTable.h"

#include <algorithm>

#include "foundation/portability/text/UT_STR.h"

namespace {

constexpr std::string_view kSeparators = " =,\t\r\n";
constexpr std::string_view kKeywords[kRunCounters] = {"Start",    "Finish",    "Fail", "Fatal",
                                                      "Internal", "Exception", "Core"};

// The next word of a line, empty behind the last one.
std::string takeWord(std::string_view& line) {
    // With nothing but separators left the search gives npos, which min() turns into the length of
    // the line.
    line.remove_prefix(std::min(line.find_first_not_of(kSeparators), line.size()));
    const std::string word(line.substr(0, line.find_first_of(kSeparators)));
    line.remove_prefix(word.size());
    return word;
}

RunStatsRecord takeCounts(std::string_view& line) {
    RunStatsRecord record;
    for (;;) {
        // At the end of the line the word is empty, which is no keyword, so the loop ends there
        // too.
        const auto keyword = std::ranges::find(kKeywords, takeWord(line));
        if (keyword == std::end(kKeywords)) return record;
        record.counts[static_cast<std::size_t>(keyword - kKeywords)] = UT_STR::AToI(takeWord(line).c_str());
    }
}

}  // namespace

std::string programKey(std::string_view program) {
    // "my prog,2" becomes "my_prog_2". An empty name needs the "_", or tableFrom() would take
    // "Start" for the name of the program.
    std::string key(program.empty() ? "_" : program);
    std::ranges::replace_if(
        key, [](char c) { return kSeparators.find(c) != kSeparators.npos; }, '_');
    return key;
}

std::string toText(const RunStatsTable& table) {
    std::string text;
    for (const auto& [program, record] : table) {
        text += program;
        for (std::size_t i = 0; i < kRunCounters; ++i) {
            text += ' ' + std::string(kKeywords[i]) + '=' + std::to_string(record.counts[i]);
        }
        text += '\n';
    }
    return text;
}

RunStatsTable tableFrom(std::string_view text) {
    RunStatsTable table;
    while (!text.empty()) {
        std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const std::string program = takeWord(line);
        // Of two lines for the same program the later one wins.
        if (!program.empty()) table[program] = takeCounts(line);
    }
    return table;
}
