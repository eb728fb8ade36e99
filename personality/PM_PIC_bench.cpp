// Understanding a part's name, the first time among 50 families, then again, beside reading what defines
// these.
#include <benchmark/benchmark.h>

#include <fstream>

#include "personality/PM_PIC.h"
#include "personality/testing/TestFamily.h"

namespace {

constexpr int kFamilies = 50;

// Each family has a number in the names of its parts, "dq3b500e7".
void installFamilies() {
    // The x closes the number: family4 gets 3b500e4x, which is not the beginning of family49's
    // 3b500e49x, whereas a bare 3b500e4 would be.
    for (int i = 0; i < kFamilies; ++i) {
        const std::string number = std::to_string(i);
        TestInstallation::writeFamily("family" + number, "DEVICE_FORMAT=dq3b_e" + number +
                                                             "x;DEVICE_INTERNAL=dq3b500e" + number +
                                                             "x,k3b500e,3b500e" + number + "x;");
    }
}

void readDefinitions(benchmark::State& state) {
    installFamilies();
    for (auto _ : state) {
        for (int i = 0; i < kFamilies; ++i) {
            const std::string name = "family" + std::to_string(i);
            std::ifstream file(TestInstallation::path("base/" + name + "/data/" + name + ".acd"));
            // DoNotOptimize keeps the compiler from dropping lines that nothing else uses.
            for (std::string line; std::getline(file, line);) benchmark::DoNotOptimize(line.data());
        }
    }
}
BENCHMARK(readDefinitions)->Name("yardstick: read the definition files")->Unit(benchmark::kMicrosecond);

// Relies on the families that readDefinitions installs and is therefore registered after it. The
// part belongs to family49, the last one written.
void understand(benchmark::State& state) {
    for (auto _ : state) {
        const PM_PIC part("3b500e49xpk100-4", true, PM_BINDING_SUPPORTED_ONLY);
        if (!part.IsValid()) state.SkipWithError("not understood");
    }
}
// One iteration, because the process keeps what the search learns; a second would already measure
// what "again" does.
BENCHMARK(understand)->Name("first")->Iterations(1)->Unit(benchmark::kMicrosecond);
BENCHMARK(understand)->Name("again")->Unit(benchmark::kMicrosecond);

}  // namespace
