/*
 * Measures Port::snprintf against std::snprintf on four sample calls. Each compare registers a
 * pair of benchmarks, the yardstick first, while static objects are initialised, so that the
 * benchmark library can run them later.
 */
#include "foundation/portstd/Port_Printf.h"

#include <benchmark/benchmark.h>

#include <cstdio>
#include <string>

// The yardstick is the C library's snprintf with the same format and arguments: at most twice its time.
namespace {

template <class... Arguments>
void compare(const char* name, const char* format, Arguments... arguments) {
    // Captures by value, because the benchmarks run after compare has returned.
    const auto run = [=](benchmark::State& state, auto print) {
        char buffer[256];
        for (auto _ : state) benchmark::DoNotOptimize(print(buffer, sizeof buffer, format, arguments...));
    };
    benchmark::RegisterBenchmark("yardstick: snprintf", [=](auto& state) {
        run(state, [](auto... all) { return std::snprintf(all...); });
    });
    benchmark::RegisterBenchmark(
        name, [=](auto& state) { run(state, [](auto... all) { return Port::snprintf(all...); }); });
}

const bool registered = [] {
    compare("message line", "%s:%s:%d - %s", "ERROR", "Portability", 42,
            "The file a.txt could not be opened.");
    compare("integers", "%d %u %08x %5d", -123456, 7u, 0xBEEFu, 17);
    // Static, because the benchmarks keep just the pointer and use it after this lambda has ended.
    static const std::string text(200, 'x');
    compare("long text", "%s", text.c_str());
    compare("number with a point", "%8.3f", 2500.125);
    return true;
}();

}  // namespace
