#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

// What is counted of a program.
enum class RunCounter { Start, Finish, Fail, Fatal, Internal, Exception, Core };
constexpr std::size_t kRunCounters = 7;

struct RunStatsRecord {
    std::array<std::int32_t, kRunCounters> counts{};

    std::int32_t& operator[](RunCounter counter) { return counts[static_cast<std::size_t>(counter)]; }
    std::int32_t operator[](RunCounter counter) const { return counts[static_cast<std::size_t>(counter)]; }
};

// The records by the names of the programs, as programKey() spells them.
using RunStatsTable = std::map<std::string, RunStatsRecord>;
std::string programKey(std::string_view program);

// The text of the statistics file, one line a program:
//     pel_server Start=12 Finish=10 Fail=0 Fatal=1 Internal=0 Exception=0 Core=0
// A line is read up to its first unknown word, and what it doesn't have is 0.
std::string toText(const RunStatsTable& table);
RunStatsTable tableFrom(std::string_view text);
