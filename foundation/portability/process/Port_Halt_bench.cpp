#include "foundation/portability/process/Port_Halt.h"

#include <benchmark/benchmark.h>

#include <atomic>

namespace {

void yardstickAtomic(benchmark::State& state) {
    static std::atomic<int> value = 0;
    for (auto _ : state) benchmark::DoNotOptimize(value.load());
}
BENCHMARK(yardstickAtomic);

void CheckHalt(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(Port_Halt::CheckHalt());
}
BENCHMARK(CheckHalt);

}  // namespace
