/*
 * Times a start and a finish in a statistics file of 100 programs and, for comparison, the plain
 * writing of such a file. A round of StartAndFinish makes two updates, both of which lock, read
 * and replace the file.
 */
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <fstream>

#include "components/runstats/UtilC_CRunStatistics.h"
#include "tests/support/TestFolder.h"

// What counting adds to a program's run, beside writing a file of that size.
namespace {

std::string statisticsOf(int programs) {
    std::string text;
    for (int i = 0; i < programs; ++i) text += "program" + std::to_string(i) + " Start=1 Finish=1\n";
    return text;
}

void yardstickWrite(benchmark::State& state) {
    const platform::TestFolder folder;
    const std::string text = statisticsOf(100);
    for (auto _ : state) std::ofstream(folder / "file") << text;
}
BENCHMARK(yardstickWrite)->Unit(benchmark::kMicrosecond);

void StartAndFinish(benchmark::State& state) {
    const platform::TestFolder user;
    // Has to be set before a writer is made, since its constructor looks up the path.
    setenv("APPDATA", user.path().c_str(), 1);
    user.write("Dorvel/Kem/12.1/runstats", statisticsOf(100));
    for (auto _ : state) {
        UtilC::CRunStatisticsWriter().RecordStart("program7");
        // Another writer may record the finish, because the flag of the running program belongs to
        // the process.
        UtilC::CRunStatisticsWriter().RecordFinish("program7");
    }
}
BENCHMARK(StartAndFinish)->Unit(benchmark::kMicrosecond);

}  // namespace
