/*
 * Measures, against simulated hardware, how long it takes to load a large design and to open a
 * cable. The two loading benchmarks differ just in the cable they open, a virtual one served on a
 * local port or a simulated USB one, and share one measuring loop, so that their rates can be
 * compared. Wall time is taken, since waiting for the cable wouldn't show in CPU time.
 */
#include <benchmark/benchmark.h>

#include "engine/api/PelFpga.h"
#include "tests/board/Server.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/cables/CableSession.h"
#include "tests/support/cables/SimulatedCables.h"

namespace {

// 32 MB of frames.
constexpr std::uint32_t kFrames = 200'000;
const board::DeviceType kFpga = *board::findDeviceType("4tlx25");

void configure(benchmark::State& state, const CableSession& session) {
    // Built once, on the first call, and shared by both loading benchmarks, so that making the
    // design stays out of the timed loop.
    static const std::vector<std::uint8_t> design = board::sampleBitFile(kFpga, kFrames);
    if (!session.lockAndScan()) return state.SkipWithError("no chain");
    for (auto _ : state) {
        std::uint32_t result = 0;
        PelFpga_configureDevice(session, 0, "bit", PELFPGA_PROGRAM | PELFPGA_CHECK_INSTRUCTION_DONE,
                                design.data(), static_cast<std::uint32_t>(design.size()), &result, nullptr);
        // A load that fails quickly would pass for a fast one, so the result is checked in each
        // iteration.
        if (!(result & PELFPGA_INSTRUCTION_DONE)) state.SkipWithError("the device doesn't run");
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(design.size()));
}

// At its quickest, with large vectors.
void yardstickVirtualCable(benchmark::State& state) {
    board::Board board({.devices = {kFpga}});
    const board::Server server(board, 0, {.vectorBytes = 64 << 10}, nullptr);
    CableSession session;
    session.open("dorvel_dvc", {("host=127.0.0.1:" + std::to_string(server.port())).c_str()});
    configure(state, session);
}
BENCHMARK(yardstickVirtualCable)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

void ConfiguresOverUsb(benchmark::State& state) {
    const SimulatedCables cables({"usb"});
    CableSession session;
    session.open();
    configure(state, session);
}
BENCHMARK(ConfiguresOverUsb)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

void yardstickOpensACable(benchmark::State& state) {
    const SimulatedCables cables({"usb"});
    CableSession session;
    for (auto _ : state) benchmark::DoNotOptimize(session.open() | PelJtag_target_close(session));
}
BENCHMARK(yardstickOpensACable)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(20);

void FindsNoCable(benchmark::State& state) {
    const SimulatedCables cables({});
    CableSession session;
    for (auto _ : state) benchmark::DoNotOptimize(session.open());
}
BENCHMARK(FindsNoCable)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(20);

}  // namespace
