// Lists of a netlist beside std::vector. Twice the elements take twice the work, and a little more time where
// they outgrow the processor's caches.
#include <benchmark/benchmark.h>

#include <vector>

#include "utilities/containers/UT_BLIST.h"

namespace {

constexpr int kElements = 1'000'000;

void appendToVector(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<void*> vector;
        for (int i = 0; i < kElements; ++i) vector.push_back(&state);
        benchmark::DoNotOptimize(vector.data());
    }
}
BENCHMARK(appendToVector)->Name("yardstick: append to a vector");

void appendToList(benchmark::State& state) {
    for (auto _ : state) {
        UT_BLIST list(static_cast<std::uint16_t>(state.range(1)));
        for (int i = 0; i < state.range(0); ++i) list.l_append(&state);
    }
}
BENCHMARK(appendToList)->ArgNames({"", "block"})->ArgsProduct({{kElements / 2, kElements}, {5, 255}});

void walkList(benchmark::State& state) {
    UT_BLIST list(5);
    for (int i = 0; i < kElements; ++i) list.l_append(&state);
    for (auto _ : state) {
        UT_BLIST_ITER next(&list);
        while (void* const element = next.l_next()) benchmark::DoNotOptimize(element);
    }
}
BENCHMARK(walkList);

}  // namespace
