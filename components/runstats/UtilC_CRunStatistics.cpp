/*
 * Counts the starts and ends of programs in the statistics file and reports them. The writer makes
 * its changes through RunStatsFile::update(), and the reader loads the table anew when it is
 * asked. The writers of a process share isRunning: a stored start sets it and the next finish or
 * error clears it, so a start is followed by at most one counted end.
 */
#include "components/runstats/UtilC_CRunStatistics.h"

#include <atomic>
#include <climits>

#include "components/runstats/UtilI_VectorHelper.h"

namespace UtilC {
namespace {

using String = Port::StringBase<char>;

// Whether the start of the running program is stored, and its end not yet. Each call of a program comes to a
// component of its own.
constinit std::atomic<bool> isRunning = false;

// Of each kind of failure: what counts it, and its name in a report.
struct Failure {
    RunCounter counter;
    const char* tag;
};
// failureOf() uses the code as an index, so the order here must be that of the error codes,
// counted from 0.
constexpr Failure kFailures[] = {
    {RunCounter::Fail, "error"},
    {RunCounter::Fatal, "fatal-error"},
    {RunCounter::Internal, "internal-error"},
    {RunCounter::Exception, "exception"},
    {RunCounter::Core, "core-dump"},
};

// Null for an unknown code.
const Failure* failureOf(UtilI::IRunStatisticsErrorCode code) {
    const auto index = static_cast<std::size_t>(code);
    return index < std::size(kFailures) ? &kFailures[index] : nullptr;
}

void countOneMore(RunStatsRecord& record, RunCounter counter) {
    // A counter stays at INT_MAX, as one more would overflow.
    if (record[counter] < INT_MAX) ++record[counter];
}

std::int32_t countOf(const RunStatsTable& table, const String& program, RunCounter counter) {
    // The name is spelled as it was when stored, so "my prog" finds "my_prog". Unlike operator[],
    // find() adds no record for an unknown program.
    const auto found = table.find(programKey(program));
    return found == table.end() ? 0 : found->second[counter];
}

// One pass into a new string, so the ampersands that it puts in are not escaped again.
std::string htmlText(const std::string& text) {
    std::string escaped;
    for (const char c : text) {
        if (c == '<') {
            escaped += "&lt;";
        } else if (c == '>') {
            escaped += "&gt;";
        } else if (c == '&') {
            escaped += "&amp;";
        } else {
            escaped += c;
        }
    }
    return escaped;
}

// Puts the value in as it is; text has to go through htmlText() first, numbers need not.
std::string cell(const std::string& tag, const std::string& value) {
    return "  <td><" + tag + '>' + value + "</" + tag + "></td>\n";
}

}  // namespace

bool CRunStatisticsWriter::RecordStart(const String& program) {
    // A start that can't be stored leaves the flag false, so the end of that run isn't counted
    // either.
    return isRunning = file_.update(
               [&](RunStatsTable& table) { countOneMore(table[programKey(program)], RunCounter::Start); });
}

bool CRunStatisticsWriter::RecordFinish(const String& program) {
    // exchange() reads and clears the flag in one step: when two threads report an end, one of
    // them counts. Without a stored start the file isn't touched. The flag stays cleared even if
    // the update fails, so a second try returns false.
    return isRunning.exchange(false) && file_.update([&](RunStatsTable& table) {
        countOneMore(table[programKey(program)], RunCounter::Finish);
    });
}

bool CRunStatisticsWriter::RecordError(const String& program, UtilI::IRunStatisticsErrorCode code) {
    return isRunning.exchange(false) && file_.update([&](RunStatsTable& table) {
        RunStatsRecord& record = table[programKey(program)];
        // An unknown code raises no counter, but it ends the run all the same, and the table is
        // stored.
        if (const Failure* const failure = failureOf(code)) countOneMore(record, failure->counter);
    });
}

bool CRunStatisticsWriter::RemoveProgram(const String& program) {
    return file_.update([&](RunStatsTable& table) { table.erase(programKey(program)); });
}

bool CRunStatisticsWriter::RemoveAll() {
    return file_.update([](RunStatsTable& table) { table.clear(); });
}

bool CRunStatisticsReader::GetReport(String& report) {
    const RunStatsTable programs = table();
    // With nothing counted the caller's text stays as it was, and the call still succeeds.
    if (programs.empty()) return true;
    std::string text = "<table>\n";
    for (const auto& [program, record] : programs) {
        text += "<tr>\n" + cell("dtag-program-name", htmlText(program)) +
                cell("dtag-total-run-started", std::to_string(record[RunCounter::Start])) +
                cell("dtag-total-run-finished", std::to_string(record[RunCounter::Finish]));
        for (const auto& [counter, tag] : kFailures) {
            text += cell(std::string("dtag-total-") + tag, std::to_string(record[counter]));
        }
        text += "</tr>\n";
    }
    report = text + "</table>\n";
    return true;
}

bool CRunStatisticsReader::GetProgramNames(Names& names) {
    // A list that the caller brings is emptied and used again; otherwise a new one is made.
    if (names) {
        names->Clear();
    } else {
        names = Names::Adopt(new UtilI::VectorHelper);
    }
    for (const auto& [program, record] : table()) names->Append(program);
    return true;
}

bool CRunStatisticsReader::GetStartCount(const String& program, std::int32_t& count) {
    // A program that was never counted gives 0 and true, just like one whose counter is 0.
    count = countOf(table(), program, RunCounter::Start);
    return true;
}

bool CRunStatisticsReader::GetFinishCount(const String& program, std::int32_t& count) {
    count = countOf(table(), program, RunCounter::Finish);
    return true;
}

bool CRunStatisticsReader::GetErrorCount(const String& program, UtilI::IRunStatisticsErrorCode code,
                                         std::int32_t& count) {
    const Failure* const failure = failureOf(code);
    // For an unknown code the count is 0 and the file isn't read.
    count = failure ? countOf(table(), program, failure->counter) : 0;
    return true;
}

}  // namespace UtilC
