#include "engine/api/PelFpga.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "engine/fpga/stream/ConfigFiles.h"
#include "tests/board/SampleDesign.h"
#include "tests/board/Server.h"

// How long a design of 32 MB takes into a simulated device. The yardstick: a loop that sends the same bits in
// the same packets and does nothing else.
namespace {

constexpr std::uint32_t kFrames = 200'000;
constexpr std::uint32_t kVector = 64 << 10;
constexpr std::uint32_t kPacketBytes = kVector - 4;  // what a client fills of a vector
constexpr platform::Timeout kPatience = std::chrono::seconds(10);

const std::vector<std::uint8_t>& design() {
    static const auto file = board::sampleBitFile(*board::findDeviceType("4tlx25"), kFrames);
    return file;
}

// The stream as it is shifted.
PelRT::Pel_ByteBuffer& bits() {
    static PelRT::Pel_ByteBuffer stream = PelRT::readBitFile(design());
    return stream;
}

struct Lab {
    board::Board board{{.devices = {*board::findDeviceType("4tlx25")}}};
    board::Server server{board, 0, {.vectorBytes = kVector}, nullptr};
};

void yardstickSameShifts(benchmark::State& state) {
    const std::vector<std::uint8_t> tms(kPacketBytes);
    std::vector<std::uint8_t> tdo(kPacketBytes);
    for (auto _ : state) {
        Lab lab;
        lab.board.shift(0b00110, 0, 5);
        lab.board.shift(0b1000000000, 0x3C5, 10);  // CFG_IN
        lab.board.shift(0b0011, 0, 4);
        auto socket = platform::Socket::connect("127.0.0.1", lab.server.port(), kPatience);
        for (std::span<const std::uint8_t> rest(bits().uPtr(), bits().getSize()); !rest.empty();) {
            const auto packet = rest.first(std::min<std::size_t>(kPacketBytes, rest.size()));
            std::uint8_t header[10] = {'s', 'h', 'i', 'f', 't', ':'};
            const auto clocks = static_cast<std::uint32_t>(8 * packet.size());
            std::memcpy(header + 6, &clocks, sizeof clocks);
            if (!socket.send({header, std::span(tms).first(packet.size()), packet}, kPatience) ||
                !socket.receive(tdo.data(), packet.size(), kPatience)) {
                state.SkipWithError("the board left");
            }
            rest = rest.subspan(packet.size());
        }
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(design().size()));
}
BENCHMARK(yardstickSameShifts)->Unit(benchmark::kMillisecond)->UseRealTime();

void configureDevice(benchmark::State& state) {
    for (auto _ : state) {
        Lab lab;
        const std::string host = "host=127.0.0.1:" + std::to_string(lab.server.port());
        const char* const argv[] = {host.c_str()};
        std::uint32_t session = 0, result = 0;
        PelJtag_session_create([](auto, auto, auto) {}, 0, nullptr, &session);
        PelJtag_target_open(session, "dorvel_dvc", nullptr, 1, argv, nullptr);
        PelJtag_target_lock(session, 0, nullptr);
        PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT);
        PelFpga_configureDevice(session, 0, "bit", PELFPGA_CHECK_INSTRUCTION_DONE, design().data(),
                                static_cast<std::uint32_t>(design().size()), &result, nullptr);
        if (!(result & PELFPGA_INSTRUCTION_DONE)) state.SkipWithError("the device does not run the design");
        PelJtag_session_destroy(session);
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(design().size()));
}
BENCHMARK(configureDevice)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
