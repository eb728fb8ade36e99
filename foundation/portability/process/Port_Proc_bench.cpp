/*
 * Times two uses of Port::Process, reading a child's output and starting a child in the
 * background, each beside a plain way to do the same: popen with fread, and posix_spawnp. The two
 * readers run the same shell command and report bytes per second. The two starters stop the clock
 * while they wait for the child's end, so the run of the child itself is left out. All four go by
 * wall-clock time, since much of the work happens in other processes.
 */
#include "foundation/portability/process/Port_Proc.h"

#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <memory>

namespace {

// 209,715,200 bytes; `head -c` cuts the endless output of `yes` at exactly this size, so both
// readers get the same amount.
constexpr std::size_t kOutput = 200 << 20;
const std::string kPrinter =
    "yes 'a line of some forty characters or so' | head -c " + std::to_string(kOutput);

class Counter final : public Port::ChildOutput {
public:
    explicit Counter(std::size_t* count) : count_(count) {}
    bool HandleOutput(const char* text, bool) override {
        // A call may come without a text, and strlen must not see null.
        if (text) *count_ += std::strlen(text);
        return true;
    }
    void HandleEvents() override {}

private:
    // Belongs to the benchmark function: Run takes over the Counter, so the sum has to be kept
    // outside it.
    std::size_t* count_;
};

void yardstickPopen(benchmark::State& state) {
    const auto buffer = std::make_unique<char[]>(1 << 20);
    std::size_t count = 0;
    for (auto _ : state) {
        std::FILE* const output = ::popen(kPrinter.c_str(), "r");
        while (const std::size_t read = std::fread(buffer.get(), 1, 1 << 20, output)) count += read;
        ::pclose(output);
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(count));
}
BENCHMARK(yardstickPopen)->Unit(benchmark::kMillisecond)->UseRealTime();

void ReadOutput(benchmark::State& state) {
    std::size_t count = 0;
    for (auto _ : state) {
        Port::Process().Run(kPrinter.c_str(), std::make_unique<Counter>(&count), 200, true, true, false);
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(count));
}
BENCHMARK(ReadOutput)->Unit(benchmark::kMillisecond)->UseRealTime();

void yardstickPosixSpawn(benchmark::State& state) {
    char program[] = "true";
    char* const command[] = {program, nullptr};
    for (auto _ : state) {
        pid_t id;
        ::posix_spawnp(&id, program, nullptr, nullptr, command, environ);
        // Without waitpid each round would leave a zombie behind; the pause keeps that wait out of
        // the result.
        state.PauseTiming();
        ::waitpid(id, nullptr, 0);
        state.ResumeTiming();
    }
}
BENCHMARK(yardstickPosixSpawn)->Unit(benchmark::kMicrosecond)->UseRealTime();

void StartInBackground(benchmark::State& state) {
    const char* const command[] = {"true"};
    for (auto _ : state) {
        Port::Process process;
        process.Run(1, command, false, true);
        state.PauseTiming();
        while (process.ChildProcStatus() == Port::Process::PROCESS_RUNNING) ::usleep(100);
        // The clock runs again before `process` goes out of scope, so its destructor is part of
        // the measured time.
        state.ResumeTiming();
    }
}
BENCHMARK(StartInBackground)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace
