#include "foundation/portability/files/UT_FILEENCODE.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string>

// Loading a file of 50 MB beside reading it with the C library.
namespace {

constexpr std::size_t kSize = 50'000'000;

class File {
public:
    explicit File(bool encode) {
        ::close(::mkstemp(path_));
        UT_FILEENCODE text;
        text.writeline(std::string(kSize, 'x').c_str());
        text.dump(path_, encode);
    }
    ~File() { ::unlink(path_); }
    const char* path() const { return path_; }

private:
    char path_[32] = "/tmp/encode.XXXXXX";
};

void yardstickReadWholeFile(benchmark::State& state) {
    const File file(false);
    for (auto _ : state) {
        std::FILE* const in = std::fopen(file.path(), "rb");
        const auto text = std::make_unique_for_overwrite<char[]>(kSize);
        benchmark::DoNotOptimize(std::fread(text.get(), 1, kSize, in));
        std::fclose(in);
    }
}
BENCHMARK(yardstickReadWholeFile)->Unit(benchmark::kMillisecond);

void LoadWholeFile(benchmark::State& state) {
    const File file(state.range(0) != 0);
    for (auto _ : state) {
        UT_FILEENCODE text;
        text.load(file.path());
        benchmark::DoNotOptimize(text);
    }
}
BENCHMARK(LoadWholeFile)->ArgName("encoded")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
