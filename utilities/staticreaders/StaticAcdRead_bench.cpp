// A keyed data file of 1 MB beside reading its lines.
#include <benchmark/benchmark.h>

#include <fstream>
#include <string>

#include "tests/support/TestFolder.h"
#include "utilities/staticreaders/StaticAcdRead.h"

namespace {

constexpr int kEntries = 20'000;

// A step of 1 gives the keys in the order of their numbers, one that has no divisor in common with their
// number mixes them.
std::string write(const char* name, int step) {
    static const platform::TestFolder folder;
    std::string text = "::\n";
    for (int i = 0; i < kEntries; ++i) {
        text += "SPEED_" + std::to_string(i * step % kEntries) + " = 4,100 : 5,133 : 6,166, \"fast\";\n";
    }
    return folder.write(name, text + ";");
}
const std::string& ordered() {
    static const std::string path = write("ordered.acd", 1);
    return path;
}
const std::string& mixed() {
    static const std::string path = write("mixed.acd", 7'919);
    return path;
}

void lines(benchmark::State& state) {
    for (auto _ : state) {
        std::ifstream stream(ordered());
        std::string line;
        while (std::getline(stream, line)) benchmark::DoNotOptimize(line.data());
    }
}
BENCHMARK(lines)->Name("yardstick: read by lines");

void open(benchmark::State& state, const std::string& file, bool shared) {
    for (auto _ : state) {
        const StaticAcdRead reader(file.c_str(), nullptr, nullptr, false, false, shared);
        if (reader.getnumkeys() != kEntries) state.SkipWithError("entries are missing");
    }
}

void parse(benchmark::State& state) { open(state, ordered(), false); }
BENCHMARK(parse);

void parseMixed(benchmark::State& state) { open(state, mixed(), false); }
BENCHMARK(parseMixed)->Name("parse, keys in random order");

void openShared(benchmark::State& state) { open(state, ordered(), true); }
BENCHMARK(openShared);

}  // namespace
