// Understanding a part's name: the first time among 50 families, then again.
#include <benchmark/benchmark.h>

#include "personality/PM_PIC.h"
#include "personality/TestFamily.h"

namespace {

// Each family has a number in the names of its parts, "dq3b500e7".
void installFamilies() {
    for (int i = 0; i < 50; ++i) {
        const std::string number = std::to_string(i);
        TestInstallation::writeFamily("family" + number, "DEVICE_FORMAT=dq3b_e" + number +
                                                             "x;DEVICE_INTERNAL=dq3b500e" + number +
                                                             "x,k3b500e,3b500e" + number + "x;");
    }
}

void understand(benchmark::State& state, const char* name) {
    for (auto _ : state) {
        const PM_PIC part(name, true, PM_BINDING_SUPPORTED_ONLY);
        if (!part.IsValid()) state.SkipWithError("not understood");
    }
}

void first(benchmark::State& state) {
    installFamilies();
    understand(state, "3b500e49xpk100-4");
}
BENCHMARK(first)->Iterations(1)->Unit(benchmark::kMicrosecond);

void again(benchmark::State& state) {
    understand(state, "3b500e49xpk100-4");
}
BENCHMARK(again)->Unit(benchmark::kMicrosecond);

}  // namespace
