/*
 * Times bursts, single words, register access and the parsing of register files. Benchmarks named
 * yardstick are what their neighbours are held against, such as a bare socket with clocks made
 * beforehand for the burst. Those that use the PelKbus calls go through measure, which prepares a
 * session outside the timed loop and adds the commands an iteration costs. They and the bare burst
 * go by real time, since they wait for a board, while parsing needs none and goes by CPU time.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <string>
#include <vector>

#include "engine/api/PelKbus.h"
#include "engine/kbus/registers/RegisterFile.h"
#include "tests/support/TestFolder.h"
#include "tests/support/engine/BareCable.h"
#include "tests/support/engine/BoardSession.h"

namespace {

constexpr PEL_SLAVE_REF kPlain{0, 1, 0}, kB6Qel{0, 1, 1};
constexpr std::uint32_t kAllWords = 0x20000;

// The clocks that a host gives a device for commands to the master of its slave bus, made beforehand.
class Clocks {
public:
    // Five ones bring a JTAG port to Test-Logic-Reset from any state, and the zero goes on to
    // Run-Test/Idle, where each scan begins and ends.
    Clocks() { move("111110"); }

    // Zeros follow the value.
    void command(std::uint32_t number, std::uint64_t value, std::uint32_t bitCount) {
        constexpr std::uint32_t kUser1 = 0x3C2, kStartByte = 0xA9;
        // From Run-Test/Idle the path 1100 leads to Shift-IR and 100 to Shift-DR. The instruction
        // goes first, since it chooses what the two data scans reach.
        scan("1100", kUser1, 10);
        scan("100", number << 8, 17);
        scan("100", value << 8 | kStartByte, 8 + bitCount);
    }

    void send(BareCable& cable) {
        constexpr std::uint32_t kClocksInExchange = 8 * board::VirtualCable::Options().vectorBytes;
        std::uint8_t answer[kClocksInExchange / 8];
        for (std::uint32_t done = 0; done < count_; done += kClocksInExchange) {
            // A full exchange is a multiple of eight clocks, so done / 8 is exactly the byte where
            // the next one starts.
            cable.shift(&tms_[done / 8], &tdi_[done / 8], answer, std::min(count_ - done, kClocksInExchange));
        }
    }

private:
    void scan(const std::string& path, std::uint64_t value, std::uint32_t bitCount) {
        move(path);
        // The last bit goes with TMS at 1, which leaves the shift state in the same clock. The
        // value moves one place at a time, so a scan of far more than 64 bits just ends in zeros.
        for (std::uint32_t i = 1; i <= bitCount; ++i, value >>= 1) add(i == bitCount, value & 1);
        move("10");
    }
    void move(const std::string& path) {
        for (const char tms : path) add(tms == '1', false);
    }
    void add(bool tms, bool tdi) {
        // A zero byte is added when the last one is full: at count_ 8 the size becomes 2, and the
        // clock takes bit 0 of the second byte.
        tms_.resize(count_ / 8 + 1);
        tdi_.resize(count_ / 8 + 1);
        tms_.back() |= static_cast<std::uint8_t>(tms << count_ % 8);
        tdi_.back() |= static_cast<std::uint8_t>(tdi << count_ % 8);
        ++count_;
    }

    std::vector<std::uint8_t> tms_, tdi_;
    std::uint32_t count_ = 0;
};

// A burst over all addresses of a slave on the simulated board, read (0) or written (1). The yardstick is a
// bare socket that has the same board do the same in as few exchanges as it takes.
void yardstickBareBurst(benchmark::State& state) {
    board::Board board({.devices = {*board::findDeviceType("4tlx25")}, .areConfigured = true});
    board::Server server(board, 0, {}, nullptr);
    BareCable cable(server.port());
    constexpr std::uint32_t kHalf = kAllWords / 2, kCountingBurst = 0x60000, kIsWrite = 0x20000;
    Clocks clocks;
    for (const std::uint32_t address : {0u, kHalf}) {
        // The burst is halved because its length shares a word with the flags: 0x20000 would
        // coincide with a bit of 0x60000, while 0x10000 lies just below them.
        clocks.command(4, kCountingBurst | kHalf, 29);
        clocks.command(5, address | (state.range(0) ? kIsWrite : 0), 19);
        clocks.command(6, 0, 16 * kHalf + 3);
    }
    for (auto _ : state) clocks.send(cable);
    const auto commands = server.betweenExchanges([&] { return board.device(0).hub().coreCommands(); });
    state.counters["commands"] = {static_cast<double>(commands), benchmark::Counter::kAvgIterations};
}
BENCHMARK(yardstickBareBurst)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

// Counts the commands that the board sees. The session holds the lock, as a program that polls does.
template <class Use>
void measure(benchmark::State& state, Use use) {
    BoardSession session({"4tlx25"});
    session.lock();
    PelKbus_initialize(session, &kB6Qel);
    // Taken after the slave is initialized, so that the commands of this preparation stay out of
    // the average.
    const std::uint64_t before = session.coreCommands(0);
    for (auto _ : state) {
        if (use(session) != 0) return state.SkipWithError("the slave doesn't answer");
    }
    state.counters["commands"] = {static_cast<double>(session.coreCommands(0) - before),
                                  benchmark::Counter::kAvgIterations};
}

void burst(benchmark::State& state) {
    std::vector<std::uint32_t> words(kAllWords);
    measure(state, [&](std::uint32_t session) {
        return state.range(0)
                   ? PelKbus_burstSlaveWrite(session, &kPlain, 0, 1, words.data(), kAllWords, nullptr)
                   : PelKbus_burstSlaveRead(session, &kPlain, 0, 1, words.data(), kAllWords, nullptr);
    });
}
BENCHMARK(burst)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

// The 24 counter registers of a transceiver test slave, against one word.
void yardstickOneWord(benchmark::State& state) {
    std::uint32_t word = 0;
    measure(state, [&](std::uint32_t session) {
        return PelKbus_singleSlaveRead(session, &kB6Qel, 0, &word, nullptr);
    });
}
BENCHMARK(yardstickOneWord)->Unit(benchmark::kMicrosecond)->UseRealTime();

template <class Use>
void useRegisters(benchmark::State& state, Use use) {
    // Six clocks with four endings make the 24 names. The map is built and deleted outside the
    // timed loop, and every iteration gets the same one.
    PEL_CSTR_HASH_MAP registers = PelContainer_hashmapCStr_new();
    for (const std::string clock :
         {"TXOUTCLK", "RXRECCLK", "TXUSRCLK", "TXUSRCLK2", "RXUSRCLK", "RXUSRCLK2"}) {
        for (const char* const ending : {"_FREQ_CNT0", "_FREQ_CNT1", "_FREQ_TUNE0", "_FREQ_TUNE1"}) {
            PelContainer_hashmapCStr_setCStr(registers, (clock + ending).c_str(), "1F40");
        }
    }
    measure(state, [&](std::uint32_t session) { return use(session, &kB6Qel, &registers); });
    PelContainer_hashmapCStr_delete(registers);
}
BENCHMARK_CAPTURE(useRegisters, get, PelKbus_getRegisters)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK_CAPTURE(useRegisters, set, PelKbus_setRegisters)->Unit(benchmark::kMicrosecond)->UseRealTime();

// Reads 100,000 lines, in files of so many lines that are all registers of their own, or all slices of one.
void parse(benchmark::State& state, int linesInFile, bool isOneRegister) {
    constexpr int kLines = 100'000;
    std::string text = "header\n";
    for (int line = 0; line < linesInFile; ++line) {
        // The numbers fall from linesInFile to 1, so the parser doesn't get its input already
        // sorted by number.
        const std::string number = std::to_string(linesInFile - line);
        text += "REGISTER" + (isOneRegister ? "" : number) + ",1f," + number + ",0,15,meaning,rw,unit,y\n";
    }
    const platform::TestFolder folder;
    const std::string file = folder.write("registers.csv", text);
    for (auto _ : state) {
        // A file of 10,000 lines is read ten times an iteration, one of 100,000 once, so the times
        // compare directly.
        for (int done = 0; done < kLines; done += linesInFile) {
            benchmark::DoNotOptimize(PelRT::RegisterFile(0, file).registers().size());
        }
    }
}
void yardstickTenFiles(benchmark::State& state) { parse(state, 10'000, false); }
BENCHMARK(yardstickTenFiles)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(parse, oneLargeFile, 100'000, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(parse, oneLargeRegister, 100'000, true)->Unit(benchmark::kMillisecond);

}  // namespace
