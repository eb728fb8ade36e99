#include <benchmark/benchmark.h>
#include <zlib.h>

#include <charconv>
#include <cstdio>
#include <random>

#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/TestFolder.h"
#include "tests/support/merging/MergeSamples.h"
#include "tools/memmerge/engine/bitstream/Rewrite.h"
#include "tools/memmerge/engine/bmm/BmmParser.h"
#include "tools/memmerge/engine/data/MemFile.h"
#include "tools/memmerge/engine/output/InitOutputs.h"
#include "tools/memmerge/engine/translation/Translation.h"

namespace memmerge {
namespace {

using samples::addressSpace;
using samples::busBlock;
using Bytes = std::vector<std::uint8_t>;

constexpr const char* kLargestDevice = "6tlx760";
constexpr int kRows = 72, kAllBrams = 720, kBramBytes = 4608;
constexpr std::uint32_t kAllFrames = 71'280;

std::unique_ptr<AddressMappingType> mappingOf(std::string text) {
    CmdOptionsType options;
    options.bmmFiles = {{BmmEntry::Text, std::move(text)}};
    return buildBmmMapping(options);
}

Bw_DataFile noise(std::uint32_t size) {
    Bw_DataFile file;
    file.image.resize(size);
    std::ranges::generate(file.image, std::minstd_rand());
    file.programSections = {{0, 0, size, std::uint64_t{size} * 8, file.image.data()}};
    return file;
}

// Full RAMB36, spread over the whole device.
std::unique_ptr<AddressMappingType> filledBrams(int count) {
    std::vector<std::string> locations;
    for (int i = 0; i < count; ++i) {
        const int site = i * (kAllBrams - 1) / (count - 1);
        locations.push_back(Port::formatted("LOC = X%dY%d", site / kRows, site % kRows));
    }
    auto mapping = mappingOf(addressSpace(Port::formatted("s RAMB36 [0:%d]", count * kBramBytes - 1),
                                          busBlock("u", count, 36, locations)));
    Translation(*mapping, false).place(noise(count * kBramBytes), {});
    return mapping;
}

Bytes largestBitstream() { return board::sampleStream(*board::findDeviceType(kLargestDevice), kAllFrames); }

void yardstickCrc32(benchmark::State& state) {
    const Bytes image = largestBitstream();
    for (auto _ : state) benchmark::DoNotOptimize(::crc32_z(0, image.data(), image.size()));
}
BENCHMARK(yardstickCrc32)->Unit(benchmark::kMillisecond);

void RewritesBlockRams(benchmark::State& state) {
    Bytes image = largestBitstream();
    const auto mapping = filledBrams(static_cast<int>(state.range()));
    const auto goOn = [](std::uint32_t, const char*) { return 0; };
    for (auto _ : state) rewriteBitImage(*lookupDeviceTable(kLargestDevice), image, *mapping, goOn);
}
BENCHMARK(RewritesBlockRams)->Arg(8)->Arg(kAllBrams)->Unit(benchmark::kMillisecond);

// 8 MB of words with so many digits.
std::string memText(std::int64_t digits) {
    std::mt19937 random;
    std::string text;
    while (text.size() < 8 << 20) {
        text += Port::formatted("%08X", random()).substr(0, digits);
        text += random() % 8 == 0 ? '\n' : ' ';
    }
    return text;
}

void yardstickFromChars(benchmark::State& state) {
    const std::string text = memText(state.range());
    for (auto _ : state) {
        std::uint32_t word = 0;
        for (const char *next = text.data(), *end = next + text.size(); next < end; ++next) {
            next = std::from_chars(next, end, word, 16).ptr;
            benchmark::DoNotOptimize(word);
        }
    }
}
BENCHMARK(yardstickFromChars)->Arg(2)->Arg(8)->Unit(benchmark::kMillisecond);

void ReadsMemWords(benchmark::State& state) {
    const std::string text = memText(state.range());
    for (auto _ : state) {
        state.PauseTiming();
        InputFile file{"a.mem", text};
        state.ResumeTiming();
        benchmark::DoNotOptimize(readMemFile(std::move(file), 16));
    }
}
BENCHMARK(ReadsMemWords)->Arg(2)->Arg(8)->Unit(benchmark::kMillisecond);

constexpr std::uint32_t kPlacedBytes = 16 << 20;

void yardstickDeal(benchmark::State& state) {
    const Bytes data = noise(kPlacedBytes).image;
    Bytes lanes(kPlacedBytes);
    constexpr std::size_t kDepth = kPlacedBytes / 4;
    for (auto _ : state) {
        const std::uint8_t* from = data.data();
        for (std::uint8_t *to = lanes.data(), *end = to + kDepth; to < end; ++to) {
            for (std::size_t lane = 0; lane < 4; ++lane) to[lane * kDepth] = *from++;
        }
        benchmark::DoNotOptimize(lanes.data());
    }
}
BENCHMARK(yardstickDeal)->Unit(benchmark::kMillisecond);

void PlacesIntoFourLanesOfWidth(benchmark::State& state) {
    const Bw_DataFile file = noise(kPlacedBytes);
    const auto mapping =
        mappingOf(addressSpace("s MEMORY [0:0xFFFFFF]", busBlock("u", 4, static_cast<int>(state.range()))));
    for (auto _ : state) Translation(*mapping, false).place(file, {});
}
BENCHMARK(PlacesIntoFourLanesOfWidth)->Arg(8)->Arg(32)->Unit(benchmark::kMillisecond);

void readLanes(benchmark::State& state, int count) {
    const std::string map =
        addressSpace(Port::formatted("s RAMB4 [0:%d]", count * 512 - 1), busBlock("u", count, 8));
    for (auto _ : state) benchmark::DoNotOptimize(mappingOf(map));
}
void yardstickThousandLanes(benchmark::State& state) { readLanes(state, 1'000); }
void ReadsTenTimesTheLanes(benchmark::State& state) { readLanes(state, 10'000); }
BENCHMARK(yardstickThousandLanes)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadsTenTimesTheLanes)->Unit(benchmark::kMillisecond);

void placeSections(benchmark::State& state, int count) {
    std::string text;
    for (int i = 0; i < count; ++i) text += Port::formatted("@%X 01234567\n", 8 * i);
    for (auto _ : state) {
        const auto mapping =
            mappingOf(addressSpace(Port::formatted("s MEMORY [0:%d]", 8 * count - 1), busBlock("u", 4, 8)));
        Translation(*mapping, false).place(readMemFile({"a.mem", text}, 16), {});
    }
}
void yardstickFiveThousandSections(benchmark::State& state) { placeSections(state, 5'000); }
void PlacesTenTimesTheSections(benchmark::State& state) { placeSections(state, 50'000); }
BENCHMARK(yardstickFiveThousandSections)->Unit(benchmark::kMillisecond);
BENCHMARK(PlacesTenTimesTheSections)->Unit(benchmark::kMillisecond);

constexpr int kShownBrams = 100;

void yardstickSnprintf(benchmark::State& state) {
    const Bytes data = noise(kShownBrams * kBramBytes).image;
    std::string text(2 * data.size() + 1, ' ');
    for (auto _ : state) {
        for (std::size_t i = 0; i < data.size(); ++i) std::snprintf(&text[2 * i], 3, "%02X", data[i]);
        benchmark::DoNotOptimize(text.data());
    }
}
BENCHMARK(yardstickSnprintf)->Unit(benchmark::kMillisecond);

void WritesInitText(benchmark::State& state) {
    const platform::TestFolder folder;
    const auto mapping = filledBrams(kShownBrams);
    CmdOptionsType options;
    options.verilogOutput = folder / "init";
    for (auto _ : state) writeInitOutputs(options, *mapping);
}
BENCHMARK(WritesInitText)->Unit(benchmark::kMillisecond);

void DumpsBytes(benchmark::State& state) {
    const Bytes data = noise(kShownBrams * kBramBytes).image;
    for (auto _ : state) {
        TextBuffer text;
        dumpHexBytes(text, HexStyle::WithAddressesAndCharacters, 0, data, 32);
        benchmark::DoNotOptimize(text.text().data());
    }
}
BENCHMARK(DumpsBytes)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace memmerge
