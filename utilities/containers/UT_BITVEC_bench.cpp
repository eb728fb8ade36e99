// Appending bits one by one beside std::vector<bool>.
#include "utilities/containers/UT_BITVEC.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

void appendToVector(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<bool> bits;
        for (unsigned i = 0; i < state.range(0); ++i) bits.push_back(true);
        benchmark::DoNotOptimize(bits);
    }
}
BENCHMARK(appendToVector)
    ->Name("yardstick: std::vector<bool>")
    ->Arg(3'000'000)
    ->Unit(benchmark::kMillisecond);

void append(benchmark::State& state) {
    for (auto _ : state) {
        UT_BITVEC bits(0);
        // Each index lies one behind the end, so each call grows the vector by one bit.
        for (unsigned i = 0; i < state.range(0); ++i) bits.set(i);
        benchmark::DoNotOptimize(bits);
    }
}
// Growth that copied all words every time would show here as about nine times the time for three
// times the bits.
BENCHMARK(append)->Arg(1'000'000)->Arg(2'000'000)->Arg(3'000'000)->Unit(benchmark::kMillisecond);

}  // namespace
