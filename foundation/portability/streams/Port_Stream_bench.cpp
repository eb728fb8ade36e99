#include "foundation/portability/streams/Port_Stream.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>

// Numbers and lines through Port::Stream beside the C library's and the C++ library's files.
namespace {

constexpr int kNumbers = 10'000'000;
constexpr int kLines = 2'000'000;  // of 50 characters

class File {
public:
    File() { ::close(::mkstemp(path_)); }
    ~File() { ::unlink(path_); }
    const char* path() const { return path_; }

private:
    char path_[32] = "/tmp/stream.XXXXXX";
};

void yardstickFwrite(benchmark::State& state) {
    const File file;
    for (auto _ : state) {
        std::FILE* const out = std::fopen(file.path(), "wb");
        for (int i = 0; i < kNumbers; ++i) std::fwrite(&i, sizeof i, 1, out);
        std::fclose(out);
    }
}
BENCHMARK(yardstickFwrite)->Unit(benchmark::kMillisecond);

void WriteInt32(benchmark::State& state) {
    const File file;
    for (auto _ : state) {
        Port::Stream out(file.path(), Port::Stream::Write);
        for (int i = 0; i < kNumbers; ++i) out.writeint32(i);
    }
}
BENCHMARK(WriteInt32)->Unit(benchmark::kMillisecond);

void yardstickFread(benchmark::State& state) {
    const File file;
    ::truncate(file.path(), kNumbers * 4) == 0 ? void() : std::abort();
    for (auto _ : state) {
        std::FILE* const in = std::fopen(file.path(), "rb");
        for (int value; std::fread(&value, sizeof value, 1, in) == 1;) benchmark::DoNotOptimize(value);
        std::fclose(in);
    }
}
BENCHMARK(yardstickFread)->Unit(benchmark::kMillisecond);

void ReadInt32(benchmark::State& state) {
    const File file;
    ::truncate(file.path(), kNumbers * 4) == 0 ? void() : std::abort();
    for (auto _ : state) {
        Port::Stream in(file.path(), Port::Stream::Read);
        for (std::int32_t value; in.readint32(&value) == 4;) benchmark::DoNotOptimize(value);
    }
}
BENCHMARK(ReadInt32)->Unit(benchmark::kMillisecond);

class Lines : public File {
public:
    Lines() {
        std::ofstream file(path());
        for (int i = 0; i < kLines; ++i) file << std::string(static_cast<std::size_t>(i % 100), 'x') << '\n';
    }
};

void yardstickGetline(benchmark::State& state) {
    const Lines lines;
    for (auto _ : state) {
        std::ifstream file(lines.path());
        for (std::string line; std::getline(file, line);) benchmark::DoNotOptimize(line);
    }
}
BENCHMARK(yardstickGetline)->Unit(benchmark::kMillisecond);

void ReadLine(benchmark::State& state) {
    const Lines lines;
    for (auto _ : state) {
        Port::Stream file(lines.path(), Port::Stream::Read);
        for (std::string line; !file.geteof(); file.readline(line)) benchmark::DoNotOptimize(line);
    }
}
BENCHMARK(ReadLine)->Unit(benchmark::kMillisecond);

void ReadLineIntoBuffer(benchmark::State& state) {
    const Lines lines;
    for (auto _ : state) {
        Port::Stream file(lines.path(), Port::Stream::Read);
        for (char line[200]; file.readline(line, sizeof line) > 0;) benchmark::DoNotOptimize(line);
    }
}
BENCHMARK(ReadLineIntoBuffer)->Unit(benchmark::kMillisecond);

}  // namespace
