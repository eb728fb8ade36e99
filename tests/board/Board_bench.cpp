#include <benchmark/benchmark.h>

#include <cstring>

#include "tests/board/Board.h"
#include "tests/board/SampleDesign.h"

namespace board {
namespace {

// 32 MB of frames.
constexpr std::uint32_t kFrames = 200'000;

std::uint8_t mirrored(std::uint8_t byte) {
    std::uint8_t result = 0;
    for (int i = 0; i < 8; ++i) result = static_cast<std::uint8_t>(result << 1 | (byte >> i & 1));
    return result;
}

// The way from Test-Logic-Reset with CFG_IN loaded into Shift-DR, and all the data from there.
void LoadsADesign(benchmark::State& state) {
    std::vector<std::uint8_t> tdi = sampleStream(*findDeviceType("4tlx25"), kFrames);
    for (std::uint8_t& byte : tdi) byte = mirrored(byte);
    const std::vector<std::uint8_t> tms(tdi.size());
    std::vector<std::uint8_t> tdo(tdi.size());
    for (auto _ : state) {
        Board board({.devices = {*findDeviceType("4tlx25")}});
        board.shift(0b0'0110, 0, 5);  // Shift-IR
        board.shift(0b1'00'0000'0000 >> 1, 0x3C5, 10);
        board.shift(0b0'0011, 0, 5);  // by Update-IR and Select-DR-Scan to Shift-DR
        board.shift(tms.data(), tdi.data(), tdo.data(), static_cast<std::uint32_t>(8 * tdi.size()));
        if (board.device(0).configuration()->frames().word(kFrames - 1, 0) != sampleWord(kFrames - 1, 0)) {
            state.SkipWithError("the frames did not arrive");
        }
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(tdi.size()));
}
BENCHMARK(LoadsADesign)->Unit(benchmark::kMillisecond);

// The yardstick: the same bytes copied in and out.
void Copies(benchmark::State& state) {
    const std::vector<std::uint8_t> in(164ull * kFrames, 1);
    std::vector<std::uint8_t> out(in.size());
    for (auto _ : state) {
        std::memcpy(out.data(), in.data(), in.size());
        benchmark::DoNotOptimize(out.data());
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(in.size()));
}
BENCHMARK(Copies)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace board
