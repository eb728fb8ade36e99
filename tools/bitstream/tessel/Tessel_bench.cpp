#include <benchmark/benchmark.h>

#include <cstdlib>
#include <random>

#include "tests/support/TestFolder.h"

// Whole runs that turn 64 MB into an MCS file and back; the yardstick is objcopy doing the same.
namespace {

constexpr std::size_t kSize = 64'000'000;

const platform::TestFolder folder;

bool run(const std::string& command) {
    const std::string script =
        "cd '" + folder.path() + "' && PATH=\"$DORVEL/bin/linux64:$PATH\" && " + command;
    return std::system((script + " >/dev/null").c_str()) == 0;
}

bool makeInputs() {
    std::mt19937 random;
    std::string bytes(kSize, 0);
    for (char& byte : bytes) byte = static_cast<char>(random());
    folder.write("in.raw", bytes);
    return run("tessel -data_file up 0 in.raw");
}

void measure(benchmark::State& state, const std::string& command) {
    static const bool hasInputs = makeInputs();
    for (auto _ : state) {
        state.PauseTiming();
        run("rm -f out.*");
        state.ResumeTiming();
        if (!hasInputs || !run(command)) state.SkipWithError(("failed: " + command).c_str());
    }
}

void byTheClock(benchmark::internal::Benchmark* benchmark) {
    benchmark->UseRealTime()->Iterations(3)->Unit(benchmark::kMillisecond);
}

void yardstickObjcopyToMcs(benchmark::State& state) {
    measure(state, "objcopy -I binary -O ihex in.raw out.mcs");
}
BENCHMARK(yardstickObjcopyToMcs)->Apply(byTheClock);

void dataFileToMcs(benchmark::State& state) { measure(state, "tessel -o out -data_file up 0 in.raw"); }
BENCHMARK(dataFileToMcs)->Apply(byTheClock);

void yardstickObjcopyFromMcs(benchmark::State& state) {
    measure(state, "objcopy -I ihex -O binary in.mcs out.bin");
}
BENCHMARK(yardstickObjcopyFromMcs)->Apply(byTheClock);

void mcsToBinary(benchmark::State& state) { measure(state, "tessel -o out -p bin -r in.mcs"); }
BENCHMARK(mcsToBinary)->Apply(byTheClock);

}  // namespace
