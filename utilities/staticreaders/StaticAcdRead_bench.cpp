// A keyed data file of 1 MB beside reading its lines.
#include <benchmark/benchmark.h>

#include <fstream>
#include <string>

#include "platform/TestFolder.h"
#include "utilities/staticreaders/StaticAcdRead.h"

namespace {

constexpr int kEntries = 20'000;

const std::string& file() {
    static const platform::TestFolder folder;
    static const std::string path = [] {
        std::string text = "::\n";
        for (int i = 0; i < kEntries; ++i) {
            text += "SPEED_" + std::to_string(i) + " = 4,100 : 5,133 : 6,166, \"fast\";\n";
        }
        return folder.write("bench.acd", text + ";");
    }();
    return path;
}

void open(benchmark::State& state, bool shared) {
    for (auto _ : state) {
        const StaticAcdRead reader(file().c_str(), nullptr, nullptr, false, false, shared);
        if (reader.getnumkeys() != kEntries) state.SkipWithError("entries are missing");
    }
}

void parse(benchmark::State& state) {
    open(state, false);
}
BENCHMARK(parse);

void openShared(benchmark::State& state) {
    open(state, true);
}
BENCHMARK(openShared);

void lines(benchmark::State& state) {
    for (auto _ : state) {
        std::ifstream stream(file());
        std::string line;
        while (std::getline(stream, line)) benchmark::DoNotOptimize(line.data());
    }
}
BENCHMARK(lines)->Name("yardstick: read by lines");

}  // namespace
