// The shared string beside std::string.
#include <benchmark/benchmark.h>

#include <string>

#include "foundation/portability/text/Port_String.h"

namespace {

using SharedString = Port::StringBase<char>;

template <class String>
void copy(benchmark::State& state) {
    const String text(std::string(state.range(0), 'x').c_str());
    for (auto _ : state) {
        String copy = text;
        benchmark::DoNotOptimize(copy);
    }
}
BENCHMARK_TEMPLATE(copy, std::string)->Name("yardstick: copy<std::string>")->Arg(0);
BENCHMARK_TEMPLATE(copy, SharedString)->Arg(0)->Arg(10)->Arg(1'000'000);

template <class String>
void appendCharacters(benchmark::State& state) {
    for (auto _ : state) {
        String text;
        for (auto i = state.range(0); i > 0; --i) text += static_cast<char>(i);
        benchmark::DoNotOptimize(text);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK_TEMPLATE(appendCharacters, std::string)
    ->Name("yardstick: appendCharacters<std::string>")
    ->Arg(30)
    ->Arg(1000)
    ->Arg(1'000'000);
BENCHMARK_TEMPLATE(appendCharacters, SharedString)->Arg(30)->Arg(1000)->Arg(1'000'000);

// Last, as the process counts with locked instructions once it has had a second thread.
BENCHMARK_TEMPLATE(copy, std::string)->Name("yardstick: copy<std::string>")->Arg(100)->Threads(2);
BENCHMARK_TEMPLATE(copy, SharedString)->Arg(1'000'000)->Threads(2);

}  // namespace
