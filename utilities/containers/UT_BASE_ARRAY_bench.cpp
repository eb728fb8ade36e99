// Arrays of 32-bit numbers beside std::vector. Twice the elements take twice the time.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>
#include <vector>

#include "utilities/containers/UT_BARRAY.h"
#include "utilities/containers/UT_DARRAY.h"

namespace {

constexpr int kElements = 1'000'000;

template <class Array, class Storage>
class Numbers : public Array {
public:
    Numbers() : Array(&storage, sizeof(int), 10, 0) {}
    using Array::a_sort;
    Storage storage;

    void add(int number) { *static_cast<int*>(this->getaddr(this->getCount())) = number; }
};
using InOnePiece = Numbers<UT_DARRAY, void*>;
using InBlocks = Numbers<UT_BARRAY, void**>;

void appendToVector(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<int> numbers;
        for (int i = 0; i < state.range(); ++i) numbers.push_back(i);
        benchmark::DoNotOptimize(numbers.data());
    }
}
BENCHMARK(appendToVector)->Name("yardstick: append to a vector")->Arg(kElements);

template <class Array>
void append(benchmark::State& state) {
    for (auto _ : state) {
        Array numbers;
        for (int i = 0; i < state.range(); ++i) numbers.add(i);
        benchmark::DoNotOptimize(numbers.storage);
    }
}
BENCHMARK(append<InOnePiece>)->Arg(kElements / 2)->Arg(kElements);
BENCHMARK(append<InBlocks>)->Arg(kElements / 2)->Arg(kElements);

// Of one value with the exception of one element, or all different.
template <class Add>
void fill(benchmark::State& state, Add add) {
    std::mt19937 random;
    const int count = static_cast<int>(state.range());
    for (int i = 0; i < count; ++i) add(state.range(1) ? static_cast<int>(random()) : i != count / 2);
}

void sortVector(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        std::vector<int> numbers;
        fill(state, [&](int number) { numbers.push_back(number); });
        state.ResumeTiming();
        std::ranges::stable_sort(numbers);
    }
}
BENCHMARK(sortVector)->Name("yardstick: sort a vector")->Args({kElements, 1});

template <class Array>
void sort(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        Array numbers;
        fill(state, [&](int number) { numbers.add(number); });
        state.ResumeTiming();
        numbers.a_sort(
            [](const void* a, const void* b) {
                const int left = *static_cast<const int*>(a), right = *static_cast<const int*>(b);
                return left < right ? -1 : left > right;
            },
            0, -1);
    }
}
BENCHMARK(sort<InOnePiece>)->ArgNames({"", "mixed"})->ArgsProduct({{kElements / 2, kElements}, {0, 1}});
BENCHMARK(sort<InBlocks>)->ArgNames({"", "mixed"})->Args({kElements, 1});

}  // namespace
