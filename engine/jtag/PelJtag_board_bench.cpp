#include <benchmark/benchmark.h>

#include <cstdlib>
#include <string>
#include <vector>

#include "engine/api/PelJtag.h"
#include "tests/board/Server.h"
#include "tests/support/engine/BareCable.h"

// Shifts through the engine and the virtual cable to a simulated board. The yardsticks are bare loops that
// send the very same packets to the same board.
namespace {

using Bytes = std::vector<std::uint8_t>;

constexpr std::uint32_t kLargeShift = 32 << 20;
constexpr std::uint32_t kVector = 64 << 10;
constexpr std::uint32_t kPacketBytes = kVector - 4;  // what the plug-in fills of a vector

// A device in BYPASS, once a session was there.
class Lab {
public:
    std::uint16_t port() const { return server_.port(); }

    // Has the chain to itself.
    std::uint32_t openSession() const {
        const std::string host = "host=127.0.0.1:" + std::to_string(port());
        const char* const argv[] = {host.c_str()};
        unsetenv("DOR_PEL_PLUGIN_PATH");
        std::uint32_t session = 0;
        const std::uint8_t bypass[] = {0xFF, 0xFF};
        if (PelJtag_session_create([](auto, auto, auto) {}, 0, nullptr, &session) != 0 ||
            PelJtag_target_open(session, "dorvel_dvc", nullptr, 1, argv, nullptr) != 0 ||
            PelJtag_target_lock(session, 0, nullptr) != 0 ||
            PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT) != 0 ||
            PelJtag_tap_shiftDeviceIR(session, 0, PELJTAG_SHIFT_WRITE, PELJTAG_RUN_TEST_IDLE, nullptr, 10,
                                      bypass, nullptr, nullptr, nullptr) != 0) {
            std::abort();
        }
        return session;
    }

private:
    board::Board board_{{.devices = {*board::findDeviceType("4tlx25")}}};
    board::Server server_{board_, 0, {.vectorBytes = kVector}, nullptr};
};

// From Run-Test/Idle through Shift-DR and back.
void shiftBare(BareCable& cable, std::uint32_t data) {
    constexpr std::uint32_t kPaths[] = {0b001, 0x80000000, 0b01}, kClocks[] = {3, 32, 2};
    std::uint32_t answer = 0;
    for (int i = 0; i < 3; ++i) {
        cable.shift(reinterpret_cast<const std::uint8_t*>(&kPaths[i]),
                    reinterpret_cast<const std::uint8_t*>(&data), reinterpret_cast<std::uint8_t*>(&answer),
                    kClocks[i]);
    }
}

void yardstickLargeShift(benchmark::State& state) {
    const Lab lab;
    PelJtag_session_destroy(lab.openSession());
    BareCable cable(lab.port());
    const std::uint8_t intoShift = 0b001, none = 0;
    std::uint8_t answer = 0;
    cable.shift(&intoShift, &none, &answer, 3);
    const Bytes data(kLargeShift);
    for (auto _ : state) cable.send(data, kPacketBytes);
}
BENCHMARK(yardstickLargeShift)->Unit(benchmark::kMillisecond)->UseRealTime();

void largeShift(benchmark::State& state) {
    const Lab lab;
    const std::uint32_t session = lab.openSession();
    Bytes data(kLargeShift);
    for (auto _ : state) {
        PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READWRITE, PELJTAG_RUN_TEST_IDLE, nullptr,
                                 8 * kLargeShift, data.data(), data.data(), nullptr, nullptr);
    }
    PelJtag_session_destroy(session);
}
BENCHMARK(largeShift)->Unit(benchmark::kMillisecond)->UseRealTime();

void yardstickSmallShift(benchmark::State& state) {
    const Lab lab;
    PelJtag_session_destroy(lab.openSession());
    BareCable cable(lab.port());
    for (auto _ : state) shiftBare(cable, 0x12345678);
}
BENCHMARK(yardstickSmallShift)->Unit(benchmark::kMicrosecond)->UseRealTime();

void smallShift(benchmark::State& state) {
    const Lab lab;
    const std::uint32_t session = lab.openSession();
    std::uint8_t data[4] = {};
    for (auto _ : state) {
        PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READWRITE, PELJTAG_RUN_TEST_IDLE, nullptr, 32, data,
                                 data, nullptr, nullptr);
    }
    PelJtag_session_destroy(session);
}
BENCHMARK(smallShift)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace
