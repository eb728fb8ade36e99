/*
 * Times a register read and a register write through HvScanio, next to a yardstick that shifts
 * 45-bit words through PelJtag directly. The three benchmarks share one reference, which is opened
 * at the first call and kept until the program ends. They fetch it before their loops begin, so
 * the cost of opening stays out of the figures.
 */
#include <benchmark/benchmark.h>

#include "engine/api/PelJtag.h"
#include "hostaccess/api/HvScanio.h"
#include "tests/host/HostBench.h"

// A register of the simulated board, over the server and the USB cable. The yardstick makes the same remote
// calls itself, in the same session.
namespace {

constexpr std::uint32_t kAddress = 0x10;

// A first reference is also the handle of the engine's session.
std::uint32_t reference() {
    // The bench has to stand before the reference is opened, since the open looks for its
    // simulated board.
    static const HostBench bench({});
    static const std::uint32_t reference = [] {
        std::uint32_t opened = 0;
        HvScanio_Open_WithStatus(0, HostString(HostBench::kResource), &opened, nullptr);
        return opened;
    }();
    return reference;
}

bool shift(std::uint32_t session, PelJtagShiftMode mode, std::uint64_t* word) {
    auto* const bytes = reinterpret_cast<std::uint8_t*>(word);
    const std::uint32_t status = PelJtag_tap_shiftDeviceDR(session, 0, mode, PELJTAG_RUN_TEST_IDLE, nullptr,
                                                           45, bytes, bytes, nullptr, nullptr);
    PelJtag_target_flush(session);
    return status == PELJTAG_SUCCESS;
}

void yardstickRemoteCalls(benchmark::State& state) {
    constexpr std::uint64_t kRead = 2;
    const std::uint32_t session = reference();
    for (auto _ : state) {
        // For address 0x10 the register number is 4, so the word is 2 << 32 | 4 << 34, which is
        // 0x1200000000.
        std::uint64_t word = kRead << 32 | std::uint64_t{kAddress / 4} << 34;
        bool isFine = shift(session, PELJTAG_SHIFT_WRITE, &word);
        do {
            // A word of zeros asks for nothing, so these shifts only fetch the reply.
            word = 0;
            isFine = isFine && shift(session, PELJTAG_SHIFT_READ, &word);
        } while (isFine && (word >> 32 & 3) != kRead);
        if (!isFine) state.SkipWithError("failed");
    }
}
BENCHMARK(yardstickRemoteCalls)->UseRealTime()->Unit(benchmark::kMicrosecond);

void readRegister(benchmark::State& state) {
    const std::uint32_t opened = reference();
    for (auto _ : state) {
        std::uint32_t value;
        if (HvScanio_Read32(opened, kAddress, &value) != HVSCANIO_SUCCESS) state.SkipWithError("failed");
    }
}
BENCHMARK(readRegister)->UseRealTime()->Unit(benchmark::kMicrosecond);

void writeRegister(benchmark::State& state) {
    const std::uint32_t opened = reference();
    for (auto _ : state) {
        // A record that holds an error would turn the next call into nothing, so each pass starts
        // a fresh one.
        HvScanioStatus status = HVSCANIO_FRESH_STATUS;
        HvScanio_Write32_WithStatus(opened, kAddress, 1, &status);
        if (status.code != HVSCANIO_SUCCESS) state.SkipWithError("failed");
    }
}
BENCHMARK(writeRegister)->UseRealTime()->Unit(benchmark::kMicrosecond);

}  // namespace
