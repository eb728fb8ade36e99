#include <benchmark/benchmark.h>
#include <zlib.h>

#include <cstdio>
#include <filesystem>
#include <random>

#include "tests/support/TestFolder.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/prom/BS_PROMFILE.h"

// Files are compared with fwrite and fread of as many bytes as they have, compression with zlib at level 6.
namespace {

constexpr std::size_t kPromSize = 64'000'000, kDesignSize = 16'000'000, kCompressedSize = 4'000'000;

const platform::TestFolder folder;
const std::string kFile = folder / "file", kPlainFile = folder / "plain";

BS_BITSTREAM randomStream(std::size_t size, std::int64_t percentZeros = 0) {
    std::mt19937 random;
    std::vector<std::uint8_t> bytes(size);
    for (std::uint8_t& byte : bytes) byte = static_cast<std::uint8_t>(random());
    for (std::uint8_t& byte : bytes) {
        if (percentZeros > 0 && static_cast<int>(random() % 100) < percentZeros) byte = 0;
    }
    BS_BITSTREAM stream;
    stream.addbytes(bytes);
    return stream;
}

// Each round writes a new file. Getting rid of the old one is not what is measured, nor is the first round,
// for which the system has to find memory.
void measureWriting(benchmark::State& state, const std::string& path, auto write) {
    write();
    for (auto _ : state) {
        state.PauseTiming();
        std::filesystem::remove(path);
        state.ResumeTiming();
        write();
    }
}

void measureFwrite(benchmark::State& state) {
    const std::string bytes(std::filesystem::file_size(kFile), 'x');
    measureWriting(state, kPlainFile, [&] {
        std::FILE* const file = std::fopen(kPlainFile.c_str(), "wb");
        std::fwrite(bytes.data(), 1, bytes.size(), file);
        std::fclose(file);
    });
}

template <class File>
void writeProm() {
    static const BS_BITSTREAM data = randomStream(std::is_same_v<File, BS_EXOFILE> ? 0xFFFFFF : kPromSize);
    static const DARRAY_BS_PROMPTR images = [] {
        DARRAY_BS_PROMPTR list;
        list.emplace_back(BS_PROM::create(BS_PROM_BIN, true, 0))->setdata(&data);
        return list;
    }();
    File(kFile.c_str(), &images).writeall();
}

template <class File>
void yardstickFwriteLike(benchmark::State& state) {
    writeProm<File>();
    measureFwrite(state);
}

template <class File>
void write(benchmark::State& state) {
    measureWriting(state, kFile, writeProm<File>);
}

BENCHMARK(yardstickFwriteLike<BS_MCSFILE>)->Unit(benchmark::kMillisecond);
BENCHMARK(write<BS_MCSFILE>)->Unit(benchmark::kMillisecond);
BENCHMARK(yardstickFwriteLike<BS_EXOFILE>)->Unit(benchmark::kMillisecond);
BENCHMARK(write<BS_EXOFILE>)->Unit(benchmark::kMillisecond);
BENCHMARK(yardstickFwriteLike<BS_HEXFILE>)->Unit(benchmark::kMillisecond);
BENCHMARK(write<BS_HEXFILE>)->Unit(benchmark::kMillisecond);

// The argument is the form.
void dumpDesign(const benchmark::State& state) {
    static const auto design = [] {
        auto file = BS_BITFILE::newbitfile("top", "tornel4", "4tlx25", 1312, 100'000);
        file->stream = randomStream(kDesignSize);
        return file;
    }();
    design->dump(kFile.c_str(), static_cast<BS_BITFORMAT>(state.range(0)));
}

void forms(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgName("form")->Arg(BS_4K)->Arg(BS_RBT)->Unit(benchmark::kMillisecond);
}

void yardstickFwrite(benchmark::State& state) {
    dumpDesign(state);
    measureFwrite(state);
}
BENCHMARK(yardstickFwrite)->Apply(forms);

void dumpBitFile(benchmark::State& state) {
    measureWriting(state, kFile, [&] { dumpDesign(state); });
}
BENCHMARK(dumpBitFile)->Apply(forms);

void yardstickFread(benchmark::State& state) {
    dumpDesign(state);
    const std::size_t size = std::filesystem::file_size(kFile);
    std::string bytes(size, 'x');
    for (auto _ : state) {
        std::FILE* const file = std::fopen(kFile.c_str(), "rb");
        benchmark::DoNotOptimize(std::fread(bytes.data(), 1, size, file));
        std::fclose(file);
    }
}
BENCHMARK(yardstickFread)->Apply(forms);

void loadBitFile(benchmark::State& state) {
    dumpDesign(state);
    for (auto _ : state) {
        if (!BS_BITFILE::loadnewbitfile(kFile.c_str())) state.SkipWithError("not loaded");
    }
}
BENCHMARK(loadBitFile)->Apply(forms);

void contents(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgName("percentZeros")->Arg(0)->Arg(90)->Unit(benchmark::kMillisecond);
}

void yardstickZlib(benchmark::State& state) {
    const BS_BITSTREAM data = randomStream(kCompressedSize, state.range(0));
    std::vector<Bytef> out(compressBound(kCompressedSize));
    for (auto _ : state) {
        uLongf size = out.size();
        compress2(out.data(), &size, data.bytes().data(), kCompressedSize, 6);
    }
}
BENCHMARK(yardstickZlib)->Apply(contents);

void compressImage(benchmark::State& state) {
    const BS_BITSTREAM data = randomStream(kCompressedSize, state.range(0));
    for (auto _ : state) {
        BS_BINPROM image(true, 0);
        image.setdata(&data);
        image.compress(0x800000);
    }
}
BENCHMARK(compressImage)->Apply(contents);

}  // namespace
