#include <benchmark/benchmark.h>

#include <chrono>

#include "engine/api/PelKnob.h"
#include "tests/support/engine/BareCable.h"
#include "tests/support/engine/BoardSession.h"

// One reading and one writing of all signals of a virtual I/O core on a simulated board. The yardstick is a
// bare socket that asks the same board for as many small shifts.
namespace {

constexpr PEL_CORE_REF kCore{0, 1, 1};
constexpr int kExchanges = 22;

void yardstickExchanges(benchmark::State& state) {
    board::Board board({.devices = {*board::findDeviceType("4tlx25")}});
    board::Server server(board, 0, {}, nullptr);
    BareCable cable(server.port());
    const std::uint8_t bits[3] = {};
    std::uint8_t answer[3];
    for (auto _ : state) {
        for (int i = 0; i < kExchanges; ++i) cable.shift(bits, bits, answer, 24);
    }
}
BENCHMARK(yardstickExchanges)->Unit(benchmark::kMicrosecond)->UseRealTime();

// The session holds the lock, as a program that polls does.
template <class Use>
void useValues(benchmark::State& state, Use use) {
    BoardSession session({"4tlx25"});
    session.lock();
    PelKnob_initCore(session, &kCore);
    PEL_CSTR_HASH_MAP values = PelContainer_hashmapCStr_new();
    PelContainer_hashmapCStr_setCStr(values, "async_out_data", "15");
    PelContainer_hashmapCStr_setCStr(values, "sync_out_data", "2");
    const std::uint64_t before = session.exchanges();
    for (auto _ : state) {
        if (use(session, &kCore, &values) != 0) return state.SkipWithError("the core doesn't answer");
    }
    state.counters["exchanges"] =
        static_cast<double>(session.exchanges() - before) / static_cast<double>(state.iterations());
    PelContainer_hashmapCStr_delete(values);
}
BENCHMARK_CAPTURE(useValues, read, PelKnob_readValues)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK_CAPTURE(useValues, write, PelKnob_writeValues)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace
