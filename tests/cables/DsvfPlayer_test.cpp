#include <gmock/gmock.h>

#include "cable/comm/player/PlayDsvf.h"
#include "cable/support/ProgressInterfaceClass.h"
#include "tests/cables/testing/OpenedCable.h"
#include "tests/support/TestFolder.h"

namespace DorCommNS {
namespace {

using namespace std::string_literals;
using ::testing::HasSubstr;

// Records. Behind a reset the device's data register holds its identification code, whose lowest bit is 1.
const std::string kEnd = "\0"s, kEightBits = "\x08\0\0\0\x08"s, kLowestBitCounts = "\x01\x01";
const std::string kReset = "111111";

std::string runTest(std::uint8_t microseconds) { return "\x04\0\0\0"s + static_cast<char>(microseconds); }
std::string idle(std::size_t clocks) { return std::string(clocks, '0'); }

bool play(const std::string& records, std::vector<const char*> options = {}) {
    const platform::TestFolder folder;
    const std::string path = folder.write("file.dsvf", records);
    options.insert(options.begin(), {"playdsvf", path.c_str()});
    return playDsvfInterface(static_cast<int>(options.size()), options.data()) == 1;
}

// The bits that went in while the port was in a Shift state, with a blank behind each scan.
std::string shiftedIn(const board::Recording& clocks) {
    using enum board::TapState;
    std::string bits;
    board::TapState state = TestLogicReset;
    for (std::size_t i = 0; i < clocks.tms.size(); ++i) {
        if (state == ShiftDr || state == ShiftIr) bits += clocks.tdi[i];
        state = next(state, clocks.tms[i] == '1');
        if (state == UpdateDr || state == UpdateIr) bits += ' ';
    }
    return bits;
}

TEST(DsvfPlayer, DrivesThePortAsTheRecordsSay) {
    const std::string eight =
        "0000000"
        "1";
    const struct {
        const char* what;
        std::string records, tms, tdi;
    } kCases[] = {
        {"a data scan", kEightBits + "\x03\xC1",
         "0"
         "100" +
             eight + "10",
         "10000011 "},
        {"instructions, with a wait", runTest(3) + "\x02\x02\x01" + "\x15\0\x09\x01\x02"s,
         "0"
         "1100"
         "01"
         "10"
         "000"
         "1100"
         "0" +
             eight +
             "10"
             "000",
         "10 010000001 "},
        {"an empty scan only waits", runTest(2) + "\x03",
         "0"
         "00",
         ""},
        {"scans that end in Pause", "\x13\x01\x14\x01\x02\x01\x01" + kEightBits + "\x03\x01",
         "0"
         "1100"
         "1"
         "0"
         "11"
         "100" +
             eight + "0",
         "1 10000000"},
        {"pieces", kEightBits + "\x0C\x01\x0D\x02\x08\0\0\0\x01\x0E\x01"s,
         "0"
         "100" +
             idle(16) +
             "1"
             "10",
         "10000000010000001 "},
        {"pieces that compare", "\x08\0\0\0\x01\x0F\0\x01\x11\x01\0"s,
         "0"
         "100"
         "0"
         "1"
         "10",
         "01 "},
        {"a state to itself", "\x12\x06\x12\x06\x12\x07\x12\0"s,
         "01010"
         "111010"
         "1" +
             kReset,
         "  "},
        {"a wait between two states", "\x17\x0D\x01\0\0\0\x02"s,
         "011010"
         "00"
         "110",
         " "},
        {"a longer wait by the cable's clock", "\x17\x01\x01\0\0\0\x33"s, "0" + idle(6 * 51), ""},
        {"steps of address and data", "\x08\0\0\0\x0C\x0A\0\x80\0\x05\x0B\0\x82\x02\x01\x02"s,
         "0"
         "100"
         "0000" +
             eight +
             "10"
             "100"
             "0000" +
             eight +
             "10"
             "100"
             "0000" +
             eight + "10",
         "010000010000 110000001000 011000011000 "},
    };
    for (const auto& [what, records, tms, tdi] : kCases) {
        OpenedCable cable("usb");
        ASSERT_TRUE(cable.openAndPower());
        EXPECT_TRUE(play(records + kEnd)) << what << cable.told();
        // No flush of the test's: the player has to leave nothing behind.
        const board::Recording clocks =
            cable.cables.withBoard([](board::Board& board) { return board.recording(); });
        EXPECT_EQ(clocks.tms, kReset + tms) << what;
        EXPECT_EQ(shiftedIn(clocks), tdi) << what;
    }
}

TEST(DsvfPlayer, RetriesAScanWithLongerWaits) {
    OpenedCable cable("usb");
    ASSERT_TRUE(cable.openAndPower(750'000));
    EXPECT_FALSE(play("\x07\x03" + runTest(100) + kEightBits + kLowestBitCounts + "\x09\0\0"s + kEnd));
    const std::string scan = "100" + idle(7) + "1", spoiled = scan +
                                                              "010"
                                                              "110";
    EXPECT_EQ(cable.clocks().tms, kReset + "0" + spoiled + idle(125) + spoiled + idle(156) + spoiled +
                                      idle(195) + scan + "10" + idle(195));
    EXPECT_TRUE(play(kEightBits + kLowestBitCounts + "\x09\0\xFF"s + kEnd));
}

TEST(DsvfPlayer, FailsOnDamagedFiles) {
    const std::pair<std::string, const char*> kCases[] = {
        {"\x07\0\x05"s, "Illegal command in the record at byte 2."},
        {"\x18", "Illegal command"},
        {"\x12\x01\x12\x07", "Illegal state"},
        {"\x12\x10", "Illegal state"},
        {"\x13\x02", "Illegal state"},
        {"\x08\0\0\xDA\xC8"s, "longer than 7000 bytes"},
        {"\x08\xFF\xFF\xFF\xFF", "longer than 7000 bytes"},
        {"\x15\xFF\xFF", "longer than 7000 bytes"},
        {kEightBits + kLowestBitCounts + "\x09\0\0"s, "TDO mismatch in"},
        {kEightBits + "\x0F\0\0"s, "TDO mismatch in"},
    };
    for (const auto& [records, message] : kCases) {
        OpenedCable cable("usb");
        ASSERT_TRUE(cable.openAndPower());
        EXPECT_FALSE(play(records + kEnd)) << message;
        EXPECT_THAT(cable.told(),
                    testing::AllOf(HasSubstr(message), HasSubstr("did not complete sucessfully")));
    }
}

TEST(DsvfPlayer, FailsOnEveryCutFileAndWithoutItsCable) {
    const std::string records =
        "\x16"
        "a\0"s +
        runTest(0) + kEightBits + "\x09\0\0\x17\x01\x01\0\0\0\0\x02\x08\0"s + kEnd;
    OpenedCable cable("usb");
    EXPECT_FALSE(play(records));
    ASSERT_TRUE(cable.openAndPower());
    for (std::size_t size = 0; size < records.size(); ++size)
        EXPECT_FALSE(play(records.substr(0, size))) << size;
    EXPECT_TRUE(play(records));
    cable.cables.change("unplug-after=0");
    EXPECT_FALSE(play("\x12\x01" + kEnd));

    const char* const folder[] = {"playdsvf", "/"};
    EXPECT_EQ(playDsvfInterface(2, folder), 0);
    EXPECT_THAT(cable.told(), HasSubstr("ERROR:  Cannot open file /"));
}

TEST(DsvfPlayer, ReportsProgressAndPrintsCommentsOnRequest) {
    OpenedCable cable("usb");
    ASSERT_TRUE(cable.openAndPower());
    ProgressInterfaceClass::startProgressUpdate(100);
    const std::string comment(64, 'c');
    EXPECT_EQ(TestConsole::shownBy([&] {
                  EXPECT_TRUE(play("\x16" + comment + "\0\x17\x01\x01\0\0\x03\xE8"s + kEnd, {"-v", "1"}));
              }),
              " " + comment + "\n");
    // Two for the bytes, and two for 6000 clocks.
    EXPECT_EQ(ProgressInterfaceClass::getCBData()->getCurrentCount(), 4);
}

}  // namespace
}  // namespace DorCommNS
