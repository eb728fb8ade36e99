#include "engine/fpga/stream/ConfigFiles.h"

#include <benchmark/benchmark.h>

#include <string>
#include <vector>

// Files with a stream of 32 MB. The yardstick: that many bytes copied into new memory.
namespace {

using namespace PelRT;
using File = std::vector<std::uint8_t>;

constexpr std::uint32_t kBytes = 32 << 20;

File fileOf(const std::string& text) { return {text.begin(), text.end()}; }

File bitFile() {
    std::string file("\0\1\0\0\0\0\0\1\0\0\0\1\0\0\0\1\0\0\0\1\0\0\2\0\0\0", 26);
    return fileOf(file + std::string(kBytes, '\x5A'));
}

File mcsFile() {
    std::string text;
    const std::string record = "00000102030405060708090A0B0C0D0E0F88\r\n";
    const auto hex = [](std::uint32_t value) {
        std::string digits(4, '0');
        for (int i = 0; i < 4; ++i) digits[i] = "0123456789ABCDEF"[value >> (12 - 4 * i) & 0xF];
        return digits;
    };
    for (std::uint32_t i = 0; i < kBytes; i += 16) {
        if (i % 0x10000 == 0) text += ":02000004" + hex(i >> 16) + "00\r\n";
        text += ":10" + hex(i & 0xFFFF) + record;
    }
    return fileOf(text + ":00000001FF\r\n");
}

File rbtFile() {
    std::string text = "Bits: " + std::to_string(std::uint64_t{8} * kBytes) + '\n';
    for (std::uint32_t i = 0; i < kBytes; i += 4) text += "10101010100110010101010101100110\n";
    return fileOf(text);
}

void reads(benchmark::State& state, const File& file, Pel_ByteBuffer (*read)(std::span<const std::uint8_t>)) {
    for (auto _ : state) benchmark::DoNotOptimize(read(file).uPtr());
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(file.size()));
}

Pel_ByteBuffer copy(std::span<const std::uint8_t> file) { return {file.data(), file.size(), 0, 0}; }

BENCHMARK_CAPTURE(reads, copy, bitFile(), copy)->Name("yardstick: copy")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(reads, bitFile, bitFile(), readBitFile)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(reads, mcsFile, mcsFile(), [](std::span<const std::uint8_t> file) {
    return readMcsFile(file, kBytes);
})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(reads, rbtFile, rbtFile(), readRbtFile)->Unit(benchmark::kMillisecond);

}  // namespace
