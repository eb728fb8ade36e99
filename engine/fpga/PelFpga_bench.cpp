#include "engine/api/PelFpga.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <fstream>
#include <string>
#include <vector>

#include "engine/fpga/stream/ConfigFiles.h"
#include "tests/board/Server.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/engine/BareCable.h"

// How long a design of 32 MB takes into a simulated device. The yardstick: a loop that sends the same bits in
// the same packets and does nothing else.
namespace {

constexpr std::uint32_t kFrames = 200'000;
constexpr std::uint32_t kVector = 64 << 10;
constexpr std::uint32_t kPacketBytes = kVector - 4;  // what a client fills of a vector

const std::vector<std::uint8_t>& design() {
    static const auto file = board::sampleBitFile(*board::findDeviceType("4tlx25"), kFrames);
    return file;
}

// A size from the system's account of this process.
double bytesOf(const std::string& key) {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;) {
        double kilobytes = 0;
        if (word == key && status >> kilobytes) return 1024 * kilobytes;
    }
    return 0;
}

struct Lab {
    board::Board board{{.devices = {*board::findDeviceType("4tlx25")}}};
    board::Server server{board, 0, {.vectorBytes = kVector}, nullptr};
};

void yardstickSameShifts(benchmark::State& state) {
    PelRT::Pel_ByteBuffer bits = PelRT::readBitFile(design());  // as it is shifted
    for (auto _ : state) {
        Lab lab;
        lab.board.shift(0b00110, 0, 5);
        lab.board.shift(0b1000000000, 0x3C5, 10);  // CFG_IN
        lab.board.shift(0b0011, 0, 4);
        BareCable(lab.server.port()).send({bits.uPtr(), bits.getSize()}, kPacketBytes);
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(design().size()));
}
BENCHMARK(yardstickSameShifts)->Unit(benchmark::kMillisecond)->UseRealTime();

// Opens a session on the board and loads the design; false when it doesn't run then.
bool configure(const Lab& lab) {
    const std::string host = "host=127.0.0.1:" + std::to_string(lab.server.port());
    const char* const argv[] = {host.c_str()};
    std::uint32_t session = 0, result = 0;
    PelJtag_session_create([](auto, auto, auto) {}, 0, nullptr, &session);
    PelJtag_target_open(session, "dorvel_dvc", nullptr, 1, argv, nullptr);
    PelJtag_target_lock(session, 0, nullptr);
    PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT);
    PelFpga_configureDevice(session, 0, "bit", PELFPGA_CHECK_INSTRUCTION_DONE, design().data(),
                            static_cast<std::uint32_t>(design().size()), &result, nullptr);
    PelJtag_session_destroy(session);
    return (result & PELFPGA_INSTRUCTION_DONE) != 0;
}

// How many times the memory of the design that takes at its peak, the device's own frames included and the
// caller's file not.
double designsInMemory() {
    const Lab lab;
    design();
    ::malloc_trim(0);
    std::ofstream("/proc/self/clear_refs") << 5;  // the peak begins anew
    const double before = bytesOf("VmRSS:");
    configure(lab);
    return (bytesOf("VmHWM:") - before) / static_cast<double>(design().size());
}

void configureDevice(benchmark::State& state) {
    state.counters["designsInMemory"] = designsInMemory();
    for (auto _ : state) {
        if (!configure(Lab())) state.SkipWithError("the device does not run the design");
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(design().size()));
}
BENCHMARK(configureDevice)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
