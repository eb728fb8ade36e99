/*
 * Reads dated lines of the form date::key=value into a table and looks values up by key, and by
 * date if one is given. parseReleaseFile passes the lines from last to first to parseLine, which
 * stores them through AddEntry. Stored dates and the dates asked for go through the same
 * parseDate, so they can be compared as numbers. The lookups share valuesOf, which gives an empty
 * list for an unknown key.
 */
#include "foundation/portability/detail/Version_Hash.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <iterator>
#include <optional>
#include <ranges>

#include "foundation/portability/text/UT_STR.h"

namespace Port {
namespace {

constexpr std::string_view kSummary = "summary";  // a text of its own layout, kept as it is

// A word and the blank that must end it.
std::optional<std::string> takeWord(std::string_view& text) {
    // Without unsigned, bytes above 127 could be negative and would be skipped like blanks.
    const auto begin = std::ranges::find_if(text, [](unsigned char c) { return c > ' ' && c != 127; });
    text.remove_prefix(static_cast<std::size_t>(begin - text.begin()));
    const std::size_t end = text.find(' ');
    // The text now holds no blank at all, so each later call on it fails too.
    if (end == text.npos) return std::nullopt;
    std::string word(text.substr(0, end));
    text.remove_prefix(end + 1);
    return word;
}

// Counts from 0 as std::tm does; an unknown word counts as January.
int monthOf(std::string_view word) {
    constexpr std::string_view months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                           "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    const auto found = std::ranges::find(months, word);
    return found == std::end(months) ? 0 : static_cast<int>(found - months);
}

// "Sat Dec 26 04:33:21 UTC 2026" as local time, whatever its zone says. Only equal dates and their
// order matter.
std::optional<std::int64_t> parseDate(std::string_view text) {
    // The words are taken from left to right, and the year stays behind in text because no blank
    // has to follow it. If any word is missing, so is the zone, which makes the one check below
    // enough.
    const auto weekday = takeWord(text), month = takeWord(text), day = takeWord(text), clock = takeWord(text),
               zone = takeWord(text);
    if (!zone) return std::nullopt;
    std::tm date{};
    std::sscanf(clock->c_str(), "%d %*c %d %*c %d", &date.tm_hour, &date.tm_min, &date.tm_sec);
    date.tm_mon = monthOf(*month);
    date.tm_mday = UT_STR::AToI(day->c_str());
    // std::tm counts years from 1900, so 2026 becomes 126.
    date.tm_year = std::max(UT_STR::AToI(std::string(text).c_str()), 0) - 1900;
    const std::time_t time = std::mktime(&date);
    // mktime reports failure as -1.
    return time == -1 ? std::nullopt : std::optional<std::int64_t>(time);
}

void parseLine(std::string_view line, Version_Hash& table) {
    constexpr std::string_view behindDate = "::";
    const std::size_t dateEnd = line.find(behindDate);
    if (dateEnd == line.npos) return;
    // A line with an unreadable date is kept under -1, behind all dates from 1970 on. getValue
    // never finds it by date, since it turns negative times away.
    const std::int64_t time = parseDate(line.substr(0, dateEnd)).value_or(-1);
    line.remove_prefix(dateEnd + behindDate.size());
    // The first '=' divides, so a value may hold more of them.
    const std::size_t equals = line.find('=');
    if (equals == line.npos) return;
    StringBase<char> key = line.substr(0, equals);
    StringBase<char> value = line.substr(equals + 1);
    key.Trim(" \t");
    if (key == kSummary) {
        value += '\n';
    } else {
        value.Trim(" \t\n");
    }
    table.AddEntry(key, time, value);
}

}  // namespace

void Version_Hash::AddEntry(std::string_view key, std::int64_t time, const String& value) {
    // emplace puts an entry behind those with an equal time, which keeps them in the order they
    // were added.
    entries_[std::string(key)].emplace(time, value);
}

const Version_Hash::Values& Version_Hash::valuesOf(std::string_view key) const {
    // Lets an unknown key return a reference too, without adding the key to the table.
    static const Values none;
    const auto found = entries_.find(key);
    return found == entries_.end() ? none : found->second;
}

Version_Hash::String Version_Hash::getValue(std::string_view key, std::string_view date) const {
    const Values& values = valuesOf(key);
    if (date.empty() || key == kSummary) return values.empty() ? String() : values.begin()->second;
    const auto time = parseDate(date);
    if (!time || *time < 0) return {};
    const auto [first, last] = values.equal_range(*time);
    return first == last ? String() : first->second;
}

Version_Hash::String Version_Hash::getOldestValue(std::string_view key) const {
    const Values& values = valuesOf(key);
    return values.empty() ? String() : values.rbegin()->second;
}

std::vector<Version_Hash::String> Version_Hash::getValueList(std::string_view key) const {
    std::vector<String> list;
    for (const auto& entry : valuesOf(key)) list.push_back(entry.second);
    return list;
}

Version_Hash parseReleaseFile(const std::vector<std::string>& lines) {
    Version_Hash table;
    // From the bottom up, so that among equal dates the last line is added first and is the one
    // getValue finds.
    for (const std::string& line : lines | std::views::reverse) parseLine(line, table);
    return table;
}

}  // namespace Port
