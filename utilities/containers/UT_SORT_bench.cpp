// Sorting a million records beside std::sort.
#include "utilities/containers/UT_SORT.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdint>
#include <random>
#include <vector>

namespace {

using Numbers = std::vector<std::uint32_t>;

int compare(const void* a, const void* b) {
    const auto left = *static_cast<const std::uint32_t*>(a), right = *static_cast<const std::uint32_t*>(b);
    // A difference could wrap: 0 - 3000000000 is 1294967296 in 32 bits, which would put 0 behind
    // the larger number.
    return (left > right) - (left < right);
}

void sortRecords(Numbers& numbers) {
    UT_SORT::qsort(reinterpret_cast<char*>(numbers.data()), static_cast<int>(numbers.size()),
                   sizeof numbers[0], compare);
}

void sort(benchmark::State& state, void (*sortAll)(Numbers&)) {
    Numbers shuffled(state.range(0));
    // The fixed seed gives both sorts the same numbers in each run.
    std::generate(shuffled.begin(), shuffled.end(), std::mt19937(1));
    for (auto _ : state) {
        // Sorting works in place, so without a new copy later rounds would get sorted numbers. The
        // time of copying counts in both sorts.
        Numbers numbers = shuffled;
        sortAll(numbers);
        benchmark::DoNotOptimize(numbers);
    }
}
BENCHMARK_CAPTURE(sort, std, [](Numbers& numbers) { std::ranges::sort(numbers); })
    ->Name("yardstick: std::sort")
    ->Arg(1'000'000)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(sort, records, sortRecords)->Arg(500'000)->Arg(1'000'000)->Unit(benchmark::kMillisecond);

}  // namespace
