/*
 * Drives simulated chains of devices, through a ScanDriver or straight through Board::shift, and
 * compares the bits at TDO, the recording and the reported moves with expected values. Chains are
 * named from TDI to TDO, so the expected bits run the other way: the device named last comes out
 * first. Each board test builds its own chain, so no state passes from one to the next. The last
 * test uses no board and holds the device table against the installed list.
 */
#include "tests/board/Board.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <random>
#include <sstream>

#include "tests/board/ScanDriver.h"

namespace board {
namespace {

// Each name must be in the device table, because the pointer from the lookup is dereferenced at
// once.
Board chainOf(std::initializer_list<std::string_view> names, Faults faults = {}, Say moves = nullptr) {
    BoardOptions options;
    for (const std::string_view name : names) options.devices.push_back(*findDeviceType(name));
    options.faults = faults;
    options.moves = std::move(moves);
    return Board(std::move(options));
}

std::string idcodeBits(const char* name) { return bitsOf(findDeviceType(name)->idcode, 32); }

TEST(Board, ShowsIdentificationCodesAfterResetTheOneNearestTdoFirst) {
    Board board = chainOf({"4tlx25", "plain", "6tlx240t"});
    ScanDriver driver(board);
    driver.reset();
    driver.idle(1);
    // 32 bits of 6tlx240t, one BYPASS bit of plain, which captures 0, and 32 bits of 4tlx25 make
    // 65. The last 5 of the 70 bits are therefore the first ones that were shifted in.
    EXPECT_EQ(driver.scanData(std::string(70, '1')),
              idcodeBits("6tlx240t") + "0" + idcodeBits("4tlx25") + "11111");
}

TEST(Board, ShiftsOnTheClockThatLeavesAShiftStateAndNotOnTheOneThatEntersIt) {
    Board board = chainOf({"4tlx25"});
    ScanDriver driver(board);
    driver.idle(1);
    const std::string code = idcodeBits("4tlx25");
    // Select, Capture, then three bits of which the last leaves; Exit1, Pause, Exit2, and the rest.
    EXPECT_EQ(driver.clock("100"
                           "001"
                           "0010",
                           ""),
              "111" + code.substr(0, 3) + "1111");
    // Three of the 32 bits came out before the pause, so 29 clocks fetch the rest: 28 that stay in
    // Shift-DR and one that leaves it and still shifts.
    EXPECT_EQ(driver.clock(std::string(28, '0') + "1", ""), code.substr(3));
}

TEST(Board, GivesEachDeviceItsOwnInstruction) {
    Board board = chainOf({"4tlx25", "t600", "6blx45t"});
    ScanDriver driver(board);
    driver.idle(1);
    constexpr unsigned kUsercode = 0x3C8;
    // From TDO to TDI: BYPASS in 6 bits, IDCODE in 5, USERCODE in 10.
    EXPECT_EQ(driver.scanInstruction("111111" + bitsOf(0x09, 5) + bitsOf(kUsercode, 10)).substr(0, 2), "10");
    // 65 clocks are 1 for BYPASS and 32 each for the two codes; the last 32 are the constant that
    // a device answers to USERCODE.
    const std::string data = driver.scanData(std::string(65, '0'));
    EXPECT_EQ(data, "0" + idcodeBits("t600") + bitsOf(0x5EED0001, 32));
    // A reset selects the identification codes again.
    driver.reset();
    driver.idle(1);
    EXPECT_EQ(driver.scanData(std::string(32, '0')), idcodeBits("6blx45t"));
}

// Long vectors are shifted many bits at a time, which must not show.
TEST(Board, GivesTheSameBitsWhateverThePieces) {
    // The fixed seed makes a failure repeatable.
    std::mt19937 random(1);
    std::vector<std::uint8_t> tms(5000), tdi(tms.size()), tdo(tms.size());
    // Restless stretches between quiet ones.
    for (std::size_t i = 0; i < tms.size(); ++i)
        tms[i] = i % 100 < 20 ? static_cast<std::uint8_t>(random()) : 0;
    for (std::uint8_t& byte : tdi) byte = static_cast<std::uint8_t>(random());
    Board whole = chainOf({"4tlx25", "plain", "t600"});
    Board single = chainOf({"4tlx25", "plain", "t600"});
    // 39997 clocks end inside a byte, so the last piece is an odd one, too.
    const std::uint32_t clocks = 8 * 5000 - 3;
    whole.shift(tms.data(), tdi.data(), tdo.data(), clocks);
    for (std::uint32_t i = 0; i < clocks; ++i) {
        // Bit 0 of a byte is the first clock: clock 10 is bit 2 of byte 1.
        const std::uint64_t bit = single.shift(tms[i / 8] >> i % 8 & 1, tdi[i / 8] >> i % 8 & 1, 1);
        ASSERT_EQ(tdo[i / 8] >> i % 8 & 1, bit) << i;
    }
    // The last clock can still change the state without showing at TDO, so the states are compared
    // as well.
    EXPECT_EQ(whole.state(), single.state());
}

TEST(Board, RecordsTheWiresAcrossExchanges) {
    Board board({.devices = {*findDeviceType("plain")}, .records = true});
    ScanDriver driver(board);
    // TDI that isn't given is recorded as 0: "1" becomes 1000 and "101" becomes 1010. The first
    // four clocks only lead to Shift-DR, with TDO at 1; the next four give the 0 that BYPASS
    // captured and then TDI one clock late.
    driver.clock("0100", "1");
    driver.clock("0001", "101");
    EXPECT_EQ(board.recording().tms, "01000001");
    EXPECT_EQ(board.recording().tdi, "10001010");
    EXPECT_EQ(board.recording().tdo, "11110101");
}

TEST(Board, CanHoldTdoAtOneLevel) {
    // Low is a fault of its own here, not the absence of one. 40 bits are more than the 32 of the
    // register, so the shifted zeros are covered, too.
    for (const bool level : {false, true}) {
        Board board = chainOf({"4tlx25"}, {.stuckTdo = level});
        ScanDriver driver(board);
        driver.idle(1);
        EXPECT_EQ(driver.scanData(std::string(40, '0')), std::string(40, level ? '1' : '0'));
    }
}

TEST(Board, TellsTheMovesOfTheTestAccessPort) {
    std::vector<std::string> lines;
    Board board = chainOf({"4tlx25"}, {}, [&](std::string_view line) { lines.emplace_back(line); });
    // Bit 5 of the first byte leaves Run-Test/Idle, and Shift-DR begins with clock 8. Bit 4 of the
    // last byte is clock 44, the last one that shifts, which makes 37. The 5 bits beyond the 32 of
    // the code are ones from TDI, hence 0x1F before 21619321.
    const std::uint8_t tms[] = {0b00100000, 0, 0, 0, 0, 0b00110000},
                       tdi[6] = {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF};
    std::uint8_t tdo[6];
    board.shift(tms, tdi, tdo, 48);
    EXPECT_THAT(lines,
                testing::ElementsAre(
                    "Test-Logic-Reset for 1 clock", "Run-Test/Idle for 5 clocks",
                    "Select-DR-Scan, Capture-DR, Shift-DR for 37 clocks: in 0x1FFFFFFFFF, out 0x1F21619321",
                    "Exit1-DR, Update-DR, Run-Test/Idle for 1 clock"));
}

TEST(DeviceTypes, StandInTheInstalledDeviceList) {
    // DORVEL must be set in the environment. A list that can't be opened leaves `installed` empty,
    // and then each device with a code fails.
    std::ifstream list(std::string(std::getenv("DORVEL")) + "/data/pel/idcode.lst");
    std::vector<std::string> installed;
    for (std::string line; std::getline(list, line);) {
        std::erase(line, '_');
        std::string code, length, family, variant, name;
        if (std::istringstream(line) >> code >> length >> family >> variant >> name && code[0] == 'X') {
            // The first four characters stand where the revision is, which the comparison leaves
            // out; 28 binary digits remain.
            installed.push_back(code.substr(4) + " " + length + " " + family + " " + variant + " " + name);
        }
    }
    for (const DeviceType& type : deviceTypes()) {
        if (type.idcode == 0) continue;
        // The bits come with bit 0 first while the list writes the highest first, so they are
        // compared in reverse.
        const std::string code = bitsOf(type.idcode, 28);
        EXPECT_THAT(
            installed,
            testing::Contains(std::string(code.rbegin(), code.rend()) + " " +
                              std::to_string(type.instructionLength) + " " + std::to_string(type.family) +
                              " " + std::to_string(type.variant) + " " + std::string(type.name)));
    }
}

}  // namespace
}  // namespace board
