#include <benchmark/benchmark.h>

#include <cstdio>
#include <random>
#include <vector>

#include "cable/comm/files/StaplFile.h"
#include "cable/comm/files/SvfFile.h"
#include "cable/support/translator/Svf2Dsvf.h"
#include "platform/bytes/HexDigits.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestFolder.h"

// The argument is the size of one scan in bytes; rates are of the text, two digits a byte.
namespace DorCommNS {
namespace {

using namespace TamborNS;
using Bytes = std::vector<std::uint8_t>;

constexpr std::size_t kBlock = 1024;  // as the engine hands a scan over
constexpr std::size_t kBuffer = 1 << 16;

const TestConsole console;
const platform::TestFolder folder;

// Like a design: mostly empty, with stretches of noise.
Bytes scanOf(const benchmark::State& state) {
    std::mt19937 random(1);
    Bytes bytes(static_cast<std::size_t>(state.range()));
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = i / 64 % 4 == 0 ? static_cast<std::uint8_t>(random()) : 0;
    return bytes;
}

void writeScan(CommIo&& file, const std::string& path, const Bytes& bytes, bool compresses = false) {
    file.open(path.c_str(), kNewFile, 0, MODE_BS, false, false);
    file.setCableOption("stapl_compression", textOf(compresses));
    for (std::size_t done = 0; done < bytes.size(); done += kBlock) {
        file.write(done + kBlock < bytes.size() ? BS_CONTINUE_SCAN : BS_EXIT_SCAN, &bytes[done], 8 * kBlock,
                   nullptr, nullptr, 0, nullptr);
    }
    file.close(false);
}

void measure(benchmark::State& state, auto work) {
    for (auto _ : state) work();
    state.SetBytesProcessed(state.iterations() * 2 * state.range());
}

void twoSizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(2 << 20)->Arg(20 << 20)->Unit(benchmark::kMillisecond);
}

void yardstickWriteDigits(benchmark::State& state) {
    const Bytes bytes = scanOf(state);
    measure(state, [&] {
        std::FILE* const file = std::fopen((folder / "digits").c_str(), "w");
        std::vector<char> text(kBuffer);
        for (auto byte = bytes.rbegin(); byte != bytes.rend();) {
            for (std::size_t i = 0; i < kBuffer; i += 2, ++byte) {
                text[i] = platform::kLowerHexDigits[*byte >> 4];
                text[i + 1] = platform::kLowerHexDigits[*byte & 15];
            }
            std::fwrite(text.data(), 1, kBuffer, file);
        }
        std::fclose(file);
    });
}
BENCHMARK(yardstickWriteDigits)->Apply(twoSizes);

void WritesSvf(benchmark::State& state) {
    const Bytes bytes = scanOf(state);
    measure(state, [&] { writeScan(SvfFile(), folder / "out.svf", bytes); });
}
BENCHMARK(WritesSvf)->Apply(twoSizes);

void WritesStapl(benchmark::State& state) {
    const Bytes bytes = scanOf(state);
    measure(state, [&] { writeScan(StaplFile(), folder / "out.stapl", bytes); });
}
BENCHMARK(WritesStapl)->Apply(twoSizes);

void WritesCompressedStapl(benchmark::State& state) {
    const Bytes bytes = scanOf(state);
    measure(state, [&] { writeScan(StaplFile(), folder / "out.stapl", bytes, true); });
}
BENCHMARK(WritesCompressedStapl)->Apply(twoSizes);

void yardstickReadDigits(benchmark::State& state) {
    writeScan(SvfFile(), folder / "in.svf", scanOf(state));
    Bytes bytes(static_cast<std::size_t>(state.range()) + kBuffer);
    measure(state, [&] {
        std::FILE* const file = std::fopen((folder / "in.svf").c_str(), "r");
        std::vector<char> text(kBuffer);
        std::size_t digits = 0;
        while (const std::size_t size = std::fread(text.data(), 1, kBuffer, file)) {
            for (const char character : std::span(text).first(size)) {
                const std::uint8_t value = platform::valueOfHexDigit(character);
                if (value == platform::kNoHexDigit) continue;
                std::uint8_t& byte = bytes[digits++ / 2];
                byte = static_cast<std::uint8_t>(byte << 4 | value);
            }
        }
        benchmark::DoNotOptimize(bytes.data());
        std::fclose(file);
    });
}
BENCHMARK(yardstickReadDigits)->Apply(twoSizes);

void TranslatesSvf(benchmark::State& state, const char* option) {
    const std::string input = folder / "in.svf", output = folder / "out.dsvf";
    writeScan(SvfFile(), input, scanOf(state));
    const char* const words[] = {"svf2dsvf", "-d", option, "-i", input.c_str(), "-o", output.c_str()};
    measure(state, [&] { svf2DsvfInterface(std::size(words), words); });
}
BENCHMARK_CAPTURE(TranslatesSvf, whole, "-nc")->Apply(twoSizes);
BENCHMARK_CAPTURE(TranslatesSvf, inPieces, "-fpga")->Apply(twoSizes);

}  // namespace
}  // namespace DorCommNS
