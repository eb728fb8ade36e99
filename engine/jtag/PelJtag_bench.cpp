#include "engine/api/PelJtag.h"

#include <benchmark/benchmark.h>

#include "engine/api/PelPlugin.h"
#include "platform/process/DynamicLibrary.h"
#include "tests/support/recorder/RecordedTarget.h"

// What the engine adds to a shift: the same shift of 32 bits through the C interface and directly on the
// plug-in, which does nothing.
namespace {

constexpr std::uint32_t kBits = 32;

// Nothing else does the same, so it stands in front of the yardstick.
void createSession(benchmark::State& state) {
    for (auto _ : state) {
        std::uint32_t session = 0;
        if (PelJtag_session_create(nullptr, 0, nullptr, &session) != 0) state.SkipWithError("no session");
        PelJtag_session_destroy(session);
    }
}
BENCHMARK(createSession)->Unit(benchmark::kMicrosecond);

void yardstickPlugin(benchmark::State& state) {
    RecordedTarget cable;
    cable.isRecording = false;
    const auto library =
        platform::DynamicLibrary::load(recorderPath() + "/plugins/Test/recorder/recorder.so");
    auto* const plugin = library.function<PelPluginInterface::PelPlugin*()>("PelPlugin_create")();
    const std::string argument = cable.argument();
    const char* const argv[] = {argument.c_str()};
    const PelPluginProgress progress{0, nullptr};
    plugin->openTarget(1, argv, &progress);
    std::uint8_t bits[4] = {};
    for (auto _ : state) {
        benchmark::DoNotOptimize(
            plugin->shiftDeviceDR(0, bits, bits, nullptr, nullptr, kBits, PELJTAG_RUN_TEST_IDLE, &progress));
    }
    library.function<void(PelPluginInterface::PelPlugin*)>("PelPlugin_destroy")(plugin);
}
BENCHMARK(yardstickPlugin);

void shiftDeviceDR(benchmark::State& state) {
    setenv("DOR_PEL_PLUGIN_PATH", recorderPath().c_str(), 1);
    RecordedTarget cable;
    cable.isRecording = false;
    const std::string argument = cable.argument();
    const char* const argv[] = {argument.c_str()};
    std::uint32_t session = 0;
    if (PelJtag_session_create(nullptr, 0, nullptr, &session) != 0 ||
        PelJtag_target_open(session, "recorder", nullptr, 1, argv, nullptr) != 0) {
        state.SkipWithError("no target");
        return;
    }
    std::uint8_t bits[4] = {};
    for (auto _ : state) {
        benchmark::DoNotOptimize(PelJtag_tap_shiftDeviceDR(session, 0, PELJTAG_SHIFT_READWRITE,
                                                           PELJTAG_RUN_TEST_IDLE, nullptr, kBits, bits, bits,
                                                           nullptr, nullptr));
    }
    PelJtag_session_destroy(session);
}
BENCHMARK(shiftDeviceDR);

}  // namespace
