#include "engine/util/Pel_ByteBuffer.h"

#include <benchmark/benchmark.h>

#include <cstring>
#include <vector>

// Each operation works on 100 MB; the first yardstick is one memcpy of as many bytes.
namespace PelRT {
namespace {

constexpr std::size_t kSize = 100'000'000;

void bytesPerSecond(benchmark::State& state) {
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * kSize));
}

void yardstickMemcpy(benchmark::State& state) {
    Pel_ByteBuffer from(kSize, 0, 0);
    Pel_ByteBuffer to(kSize, 0, 0);
    for (auto _ : state) {
        std::memcpy(to.ptr(), from.ptr(), kSize);
        benchmark::ClobberMemory();
    }
    bytesPerSecond(state);
}
BENCHMARK(yardstickMemcpy)->Unit(benchmark::kMillisecond);

void shiftBits(benchmark::State& state) {
    Pel_ByteBuffer buffer(kSize, 0, 0);
    for (auto _ : state) {
        buffer.shiftBitsDown(3);
        benchmark::DoNotOptimize(buffer.ptr());
    }
    bytesPerSecond(state);
}
BENCHMARK(shiftBits)->Unit(benchmark::kMillisecond);

void reverseBits(benchmark::State& state) {
    Pel_ByteBuffer buffer(kSize, 0, 0);
    for (auto _ : state) buffer.swapBitOrderWithinEachByte();
    bytesPerSecond(state);
}
BENCHMARK(reverseBits)->Unit(benchmark::kMillisecond);

void reverseBytes(benchmark::State& state) {
    Pel_ByteBuffer buffer(kSize, 0, 0);
    for (auto _ : state) buffer.swapByteOrder(0, kSize);
    bytesPerSecond(state);
}
BENCHMARK(reverseBytes)->Unit(benchmark::kMillisecond);

// 1 MB pieces appended one after the other, to a vector and to a buffer. Both touch new memory.
constexpr std::size_t kPiece = 1'000'000;

void yardstickVector(benchmark::State& state) {
    const std::vector<unsigned char> piece(kPiece);
    for (auto _ : state) {
        std::vector<unsigned char> whole;
        for (std::size_t end = 0; end < kSize; end += kPiece)
            whole.insert(whole.end(), piece.begin(), piece.end());
        benchmark::DoNotOptimize(whole.data());
    }
    bytesPerSecond(state);
}
BENCHMARK(yardstickVector)->Unit(benchmark::kMillisecond);

void join(benchmark::State& state) {
    Pel_ByteBuffer pieces(kSize, 0, 0);
    Pel_ByteBuffer whole(kSize, 0, 0);
    for (auto _ : state) {
        whole.removeBytesAtEnd(kSize);
        for (std::size_t end = 0; end < kSize; end += kPiece) {
            whole.insertBytes(end, kPiece);
            std::memcpy(whole.ptr() + end, pieces.ptr() + end, kPiece);
        }
    }
    bytesPerSecond(state);
}
BENCHMARK(join)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace PelRT
