/*
 * Measures how fast a board takes a design into its configuration memory, by direct calls and
 * through its server over TCP. Each load is registered right after a yardstick that moves as many
 * design bytes without using them, and the reporter of the benchmark program divides by the
 * yardstick before it, so the order of registration matters. Both loads bring the port to
 * Shift-DR, shift the same bits and then look for a word of the last frame.
 */
#include <benchmark/benchmark.h>

#include <cstring>
#include <thread>
#include <vector>

#include "tests/board/Board.h"
#include "tests/board/Server.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/engine/BareCable.h"

namespace board {
namespace {

// 32 MB of frames.
constexpr std::uint32_t kFrames = 200'000;
constexpr platform::Timeout kPatience = std::chrono::seconds(10);

std::uint8_t mirrored(std::uint8_t byte) {
    std::uint8_t result = 0;
    // Bit 0 of a byte is shifted first, so a stream that counts from the highest bit has to be
    // turned round: 0x01 becomes 0x80.
    for (int i = 0; i < 8; ++i) result = static_cast<std::uint8_t>(result << 1 | (byte >> i & 1));
    return result;
}

// The design as a client shifts it.
const std::vector<std::uint8_t>& designBits() {
    // Built on the first call and kept, so later rounds do not pay for it.
    static const std::vector<std::uint8_t> bits = [] {
        std::vector<std::uint8_t> stream = sampleStream(*findDeviceType("4tlx25"), kFrames);
        for (std::uint8_t& byte : stream) byte = mirrored(byte);
        return stream;
    }();
    return bits;
}

// From Test-Logic-Reset with CFG_IN loaded into Shift-DR.
void prepare(Board& board) {
    // TMS goes 0, 1, 1, 0, 0 from bit 0 on: Run-Test/Idle, Select-DR, Select-IR, Capture-IR,
    // Shift-IR.
    board.shift(0b00110, 0, 5);
    // The set bit of TMS accompanies the tenth and last instruction bit and leaves for Exit1-IR.
    board.shift(0b1000000000, 0x3C5, 10);
    // Through Update-IR, where the instruction takes effect, then Select-DR and Capture-DR to
    // Shift-DR.
    board.shift(0b0011, 0, 4);
}

bool hasDesign(Board& board) {
    return board.device(0).configuration()->frames().word(kFrames - 1, 0) == sampleWord(kFrames - 1, 0);
}

// The same bytes copied.
void yardstickCopy(benchmark::State& state) {
    std::vector<std::uint8_t> copy(designBits().size());
    for (auto _ : state) {
        std::memcpy(copy.data(), designBits().data(), copy.size());
        // Nobody reads the copy, so without this the compiler might drop it.
        benchmark::DoNotOptimize(copy.data());
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(copy.size()));
}
BENCHMARK(yardstickCopy)->Unit(benchmark::kMillisecond);

void LoadsADesign(benchmark::State& state) {
    const std::vector<std::uint8_t>& tdi = designBits();
    // All zeros: the port stays in Shift-DR throughout, which lets the board move whole words.
    const std::vector<std::uint8_t> tms(tdi.size());
    std::vector<std::uint8_t> tdo(tdi.size());
    for (auto _ : state) {
        Board board({.devices = {*findDeviceType("4tlx25")}});
        prepare(board);
        board.shift(tms.data(), tdi.data(), tdo.data(), static_cast<std::uint32_t>(8 * tdi.size()));
        if (!hasDesign(board)) state.SkipWithError("the frames did not arrive");
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(tdi.size()));
}
BENCHMARK(LoadsADesign)->Unit(benchmark::kMillisecond);

constexpr std::uint32_t kVector = 64 << 10;

// A peer that takes and gives as many bytes and does nothing with them.
void yardstickExchange(benchmark::State& state) {
    for (auto _ : state) {
        // Port 0 lets the system choose a free one. Listening begins before the thread does, so
        // the cable can connect even if accept comes later.
        platform::ListeningSocket listener =
            platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine);
        std::thread peer([&listener] {
            platform::Socket socket = listener.accept(kPatience);
            std::vector<std::uint8_t> bytes(2 * kVector);
            std::uint8_t header[10];
            while (socket.receive(header, sizeof header, kPatience)) {
                std::uint32_t clocks;
                std::memcpy(&clocks, header + 6, sizeof clocks);
                // TMS and TDI arrive together and TDO goes back: a full vector of 524288 clocks
                // takes 131072 bytes in and 65536 out.
                if (!socket.receive(bytes.data(), clocks / 4, kPatience) ||
                    !socket.send(bytes.data(), clocks / 8, kPatience))
                    return;
            }
        });
        BareCable(listener.port()).send(designBits(), kVector);
        // The thread uses `listener` by reference, so it has to end before this round does.
        peer.join();
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(designBits().size()));
}
// Part of the work is done in another thread, which the CPU time of this one would miss.
BENCHMARK(yardstickExchange)->Unit(benchmark::kMillisecond)->UseRealTime();

void LoadsADesignOverTcp(benchmark::State& state) {
    for (auto _ : state) {
        Board board({.devices = {*findDeviceType("4tlx25")}});
        prepare(board);
        // Declared after the board it serves, so it is destroyed first.
        const Server server(board, 0, {.vectorBytes = kVector}, nullptr);
        BareCable(server.port()).send(designBits(), kVector);
        if (!hasDesign(board)) state.SkipWithError("the frames did not arrive");
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(designBits().size()));
}
BENCHMARK(LoadsADesignOverTcp)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace board
