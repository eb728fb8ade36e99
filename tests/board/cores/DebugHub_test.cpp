#include "tests/board/cores/DebugHub.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/board/ScanDriver.h"

namespace board {
namespace {

constexpr unsigned kHub = 15, kSlaveBus = 0, kVirtualIo = 1;

// A host that talks to the debug cores of one device, between another one and one more in BYPASS.
class Cores {
public:
    explicit Cores(Faults faults = {}, unsigned hubChain = 1, bool areConfigured = true)
        : board(
              {.devices = {*findDeviceType("5tlx50"), *findDeviceType("6tlx240t"), *findDeviceType("4tlx25")},
               .hubChain = hubChain,
               .areConfigured = areConfigured,
               .faults = faults,
               .steps = [this](std::string_view line) { steps.emplace_back(line); }}),
          driver(board) {
        driver.idle(1);
    }

    void instruct(std::uint32_t code) {
        driver.scanInstruction(std::string(10, '1') + bitsOf(~std::uint64_t{0x3F} | code, 10) +
                               std::string(10, '1'));
    }
    void begin(unsigned core, unsigned command) {
        instruct(0x02);
        const std::uint32_t word = (command & 0xF) << 8 | (command >> 4) << 6 | core << 12;
        driver.scanData(bitsOf(word, 17) + "0");
    }
    void write(unsigned core, unsigned command, const std::string& data) {
        begin(core, command);
        driver.scanData("10010101" + data + "0");
    }
    std::string read(unsigned core, unsigned command, unsigned bits) {
        begin(core, command);
        return driver.scanData("10010101" + std::string(bits + 5, '0')).substr(13);
    }
    std::uint32_t readNumber(unsigned core, unsigned command, unsigned bits) {
        const std::string answer = read(core, command, bits);
        return static_cast<std::uint32_t>(
            std::stoull(std::string(answer.rbegin(), answer.rend()), nullptr, 2));
    }

    std::vector<std::string> steps;
    Board board;
    ScanDriver driver;
};

TEST(DebugHub, CountsItsCores) {
    Cores cores;
    const std::string status = cores.read(kHub, 0, 64);
    EXPECT_EQ(status.substr(0, 32), bitsOf(0xA0001201, 32));
    EXPECT_EQ(status.substr(60), bitsOf(2, 4));
    EXPECT_EQ(cores.read(kSlaveBus, 0, 24).substr(16), bitsOf(14, 8));
    EXPECT_EQ(cores.read(7, 0, 32), std::string(32, '0')) << "there is no such core";
}

TEST(DebugHub, ComesWithTheDesign) {
    Cores cores({}, 1, false);
    EXPECT_EQ(cores.read(kHub, 0, 64), std::string(64, '0'));
    EXPECT_THAT(cores.steps,
                testing::ElementsAre("device 1: is asked for its debug cores, but runs no design"));
}

TEST(DebugHub, WantsAStartByteAndACommandBeforeEachFrame) {
    Cores cores;
    cores.begin(kVirtualIo, 2);
    cores.driver.scanData("11111111");
    EXPECT_THAT(cores.steps,
                testing::ElementsAre("device 1: debug hub: ignores a frame without its start byte"));
    cores.write(kVirtualIo, 2, "0000");
    cores.driver.scanData(
        "10010101"
        "00000");
    EXPECT_EQ(cores.steps.size(), 2u) << "the second frame has no command";
}

TEST(DebugHub, LeavesTheOtherChainsEmpty) {
    Cores onThird({}, 3);
    EXPECT_EQ(onThird.read(kHub, 0, 64), std::string(64, '0'));
    onThird.instruct(0x22);
    onThird.driver.scanData(bitsOf(0x0F000, 17) + "0");
    EXPECT_EQ(onThird.driver.scanData("10010101" + std::string(37, '0')).substr(13), bitsOf(0xA0001201, 32));
}

TEST(DebugHub, CanFailOnPurpose) {
    EXPECT_EQ(Cores({.hasUnreadableHub = true}).read(kHub, 0, 16), bitsOf(0xFF01, 16));
    Cores cardmate({.looksLikeCardmate = true});
    cardmate.instruct(0x03);
    EXPECT_EQ(cardmate.driver.scanData(std::string(26, '0')).substr(1, 24), bitsOf(7, 24));
}

TEST(VirtualIo, TellsTheWidthOfItsPorts) {
    EXPECT_EQ(Cores().read(kVirtualIo, 0, 136),
              bitsOf(0x50001C02A1090101, 64) + bitsOf(0x0000200060003000, 64) + bitsOf(0, 8));
}

// Two synchronous and six asynchronous outputs, looped back to three and five inputs.
TEST(VirtualIo, TakesEnabledOutputsAndShowsThemAtItsInputs) {
    Cores cores;
    // From the last data bit to the first: values, trains, enables of both kinds, output 0 always leading.
    const auto write = [&](const std::string& text) {
        cores.write(kVirtualIo, 1, std::string(text.rbegin(), text.rend()) + "0");
        cores.write(kVirtualIo, 2, "0000");
    };
    // Per input: value, rose, fell; for synchronous ones rose and fell again; one unused.
    const auto read = [&] {
        const std::string answer = cores.read(kVirtualIo, 3, 5 * 4 + 3 * 6 + 16).substr(0, 38);
        cores.read(kVirtualIo, 4, 4);
        return std::string(answer.rbegin(), answer.rend());
    };
    write(
        "101111"
        "0001000000000000"
        "1111111111111111"
        "101000"
        "10");
    EXPECT_EQ(read(),
              "1100"
              "0000"
              "1100"
              "0000"
              "0000"
              "011110"
              "000000"
              "000000");
    EXPECT_EQ(read(),
              "1000"
              "0000"
              "1000"
              "0000"
              "0000"
              "000000"
              "000000"
              "000000")
        << "activity was cleared";
    write(
        "000000"
        "0000000000000000"
        "0000000000000001"
        "100000"
        "01");
    EXPECT_EQ(read(),
              "0010"
              "0000"
              "1000"
              "0000"
              "0000"
              "000000"
              "110100"
              "000000");
}

TEST(SlaveBus, MovesWordsToAndFromItsSlaves) {
    Cores cores;
    const auto begin = [&](std::uint32_t control, std::uint32_t address) {
        cores.write(kSlaveBus, 4, bitsOf(control, 29));
        cores.write(kSlaveBus, 5, bitsOf(address, 19));
    };
    begin(0x200000, 0x21234);  // one word to slave 2
    cores.write(kSlaveBus, 6, bitsOf(0xBEEF, 18));
    begin(0x360000 | 2, 0x21235);  // two words to slave 3, counting up
    cores.write(kSlaveBus, 6, bitsOf(0x22221111, 34));
    begin(0x80000, 0x21237);  // one word to all
    cores.write(kSlaveBus, 6, bitsOf(0x5555, 18));
    begin(0x200000, 0x1234);
    EXPECT_EQ(cores.readNumber(kSlaveBus, 6, 16), 0xBEEFu);
    begin(0x360000 | 3, 0x1235);
    EXPECT_EQ(cores.read(kSlaveBus, 6, 48), bitsOf(0x555522221111, 48));
    begin(0x500000, 0x1237);
    EXPECT_EQ(cores.readNumber(kSlaveBus, 6, 16), 0x5555u);
    begin(0x260000 | 8, 0x1FFF0);  // what slave 2 is
    EXPECT_EQ(cores.read(kSlaveBus, 6, 128), bitsOf(0x0C01008000010042, 64) + bitsOf(0x000100000C010000, 64));
    begin(0x600000, 0x1234);  // nobody is there
    EXPECT_EQ(cores.readNumber(kSlaveBus, 6, 16), 0u);
}

TEST(SlaveBus, ResetsChosenSlaves) {
    Cores cores;
    for (const std::uint32_t slave : {0u, 1u}) {
        cores.write(kSlaveBus, 4, bitsOf(slave << 20, 29));
        cores.write(kSlaveBus, 5, bitsOf(0x20100, 19));
        cores.write(kSlaveBus, 6, bitsOf(7, 18));
    }
    cores.write(kSlaveBus, 1, bitsOf(0b101, 8));
    EXPECT_EQ(cores.readNumber(kSlaveBus, 2, 4), 0u);
    cores.write(kSlaveBus, 1, bitsOf(0b100, 8));
    EXPECT_EQ(cores.readNumber(kSlaveBus, 2, 4), 2u);
    cores.write(kSlaveBus, 1, bitsOf(0, 8));
    for (const std::uint32_t slave : {0u, 1u}) {
        cores.write(kSlaveBus, 4, bitsOf(slave << 20, 29));
        cores.write(kSlaveBus, 5, bitsOf(0x100, 19));
        EXPECT_EQ(cores.readNumber(kSlaveBus, 6, 16), slave == 0 ? 7u : 0u);
    }
    cores.write(kSlaveBus, 7, "1000");
    EXPECT_EQ(cores.readNumber(kSlaveBus, 7, 3), 4u) << "the clock stands still";
    EXPECT_EQ(cores.readNumber(kSlaveBus, 7, 3), 2u) << "a read releases it";
}

TEST(SystemMonitor, KeepsWhatIsWrittenAboveTheMeasuredValues) {
    Cores cores;
    cores.instruct(0x37);
    const auto exchange = [&](std::uint32_t word) {
        return cores.driver.scanData(bitsOf(word, 32) + "0").substr(1, 16);
    };
    exchange(0x08411234);  // write 0x1234 at 0x41
    exchange(0x08201234);  // and at 0x20, a measured value
    exchange(0x04410000);
    EXPECT_EQ(exchange(0x04200000), bitsOf(0x1234, 16));
    EXPECT_EQ(exchange(0x04000000), bitsOf(0x9F00, 16));
    EXPECT_EQ(exchange(0), bitsOf(0x9F00, 16));
}

}  // namespace
}  // namespace board
