// A tree of texts beside std::map.
#include <benchmark/benchmark.h>

#include <map>
#include <string>
#include <vector>

#include "foundation/portability/text/UT_STR.h"
#include "utilities/containers/UT_BTR_TREE.h"

namespace {

const std::vector<std::string>& keys() {
    static const auto keys = [] {
        std::vector<std::string> keys;
        // The product wraps around at 32 bits, which scatters the keys: 0, 1 and 2 give net_0,
        // net_2654435761 and net_1013904226. The factor is odd, so no two keys are equal.
        for (unsigned i = 0; i < 100'000; ++i) keys.push_back("net_" + std::to_string(i * 2654435761u));
        return keys;
    }();
    return keys;
}

int compare(void* data, const char* key) { return UT_STR::Compare(key, static_cast<char*>(data)); }

void fillMap(benchmark::State& state) {
    const auto before = [](const char* a, const char* b) { return UT_STR::Compare(a, b) < 0; };
    for (auto _ : state) {
        std::map<const char*, void*, decltype(before)> map(before);
        for (const std::string& key : keys()) map[key.c_str()] = &state;
    }
}
BENCHMARK(fillMap)->Name("yardstick: fill a map");

void fillTree(benchmark::State& state) {
    for (auto _ : state) {
        UT_BTR_TREE tree(compare);
        // The data must be in place before the next add() compares with them. The texts are static
        // and outlive the tree, which is built and destroyed in each timed round, like the map.
        for (const std::string& key : keys()) *tree.add(key.c_str()) = const_cast<char*>(key.c_str());
    }
}
BENCHMARK(fillTree);

}  // namespace
