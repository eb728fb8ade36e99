/*
 * Measures how long it takes to pack 127 blocks of TDI bits into the slot stream, with a plain
 * copy of as many bytes as the yardstick.
 */
#include <benchmark/benchmark.h>

#include <cstring>
#include <vector>

#include "cable/ports/JtpBitBuffer.h"

namespace DorCommNS {
namespace {

constexpr int kBlockBits = 8192, kBlocks = 127;

// The stream that they make.
void yardstickCopy(benchmark::State& state) {
    const std::vector<std::uint8_t> stream(kBlocks * kBlockBits / 2, 0x5A);
    std::vector<std::uint8_t> copy(stream.size());
    for (auto _ : state) {
        std::memcpy(copy.data(), stream.data(), stream.size());
        benchmark::DoNotOptimize(copy.data());
    }
}
BENCHMARK(yardstickCopy)->Unit(benchmark::kMicrosecond);

// A buffer full of blocks, behind a move of so many clocks.
void PacksAWrite(benchmark::State& state) {
    const std::vector<std::uint8_t> tdi(kBlocks * kBlockBits / 8, 0x5A);
    JtpBitBuffer buffer(0);
    for (auto _ : state) {
        buffer.reset();
        // With 0 the blocks begin at the first slot of a group of four. With 3 they begin at its
        // last slot, and since 8192 is a multiple of 4, the later blocks stay off the group
        // boundary too.
        buffer.interleaveBits({.count = static_cast<int>(state.range(0))});
        for (int block = 0; block < kBlocks; ++block) {
            buffer.interleaveBits({.count = kBlockBits, .tdi = {.bits = &tdi[block * kBlockBits / 8]}});
        }
        benchmark::DoNotOptimize(buffer.stream());
    }
}
BENCHMARK(PacksAWrite)->Arg(0)->Arg(3)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace DorCommNS
