#include "tools/bitstream/prom/BS_PROMFILE.h"

#include "tools/bitstream/prom/Bs_PromList.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

using namespace samples;
using testing::HasSubstr;

const std::string kWord = fromHex("AA559966");

class PromFile : public InFolder {
protected:
    template <class File>
    std::string written(const std::vector<Load>& loads, std::int64_t start = 0,
                        std::int64_t end = 0x1000000) {
        const auto images = imagesOf(std::is_same_v<File, BS_MCSFILE> ? BS_PROM_MCS : BS_PROM_BIN, loads);
        File file("out", &images);
        file.swap = false;
        file.fill = 1;
        const bool failed = file.write(start, end);
        checksum = file.getchecksum();
        return failed ? said() : folder.read("out");
    }

    // The bytes, or else the messages.
    std::string read(const std::string& text) {
        folder.write("in", text);
        const auto file = make_promfile("in");
        return !file ? "no format" : file->read() ? said() : withBitsReversed(bytesOf(*file->current));
    }

    std::string placement(const std::vector<Load>& loads, std::int64_t size = 0) {
        const auto images = imagesOf(BS_PROM_MCS, loads);
        BS_MCSFILE file("out", &images);
        file.promsize = size;
        const bool failed = file.checkloads();
        const std::string messages = said();
        EXPECT_EQ(failed, messages.find("ERROR") != messages.npos);
        return messages;
    }

    std::uint32_t checksum = 0;
};

TEST_F(PromFile, EachFormatWritesItsRecords) {
    const std::vector<Load> loads = {{0x1010, kWord}};
    EXPECT_EQ(written<BS_MCSFILE>(loads, 0x1000), ":020000040000FA\n:04001000AA559966EE\n:00000001FF\n");
    EXPECT_EQ(written<BS_TEKFILE>(loads, 0x1000), "/00100405AA5599663C\n/00000000\n");
    EXPECT_EQ(written<BS_EXOFILE>(loads, 0x1000), "S1070010AA559966EA\nS9030000FC\n");
    EXPECT_EQ(written<BS_HEXFILE>(loads, 0x1000), "aa559966\n");
    EXPECT_EQ(written<BS_BINFILE>(loads, 0x1000), kWord);
}

TEST_F(PromFile, NoMcsRecordCrossesASegment) {
    const std::vector<Load> loads = {{0xFFFE, kWord}};
    EXPECT_EQ(written<BS_MCSFILE>(loads),
              ":020000040000FA\n:02FFFE00AA5502\n:020000040001F9\n:020000009966FF\n:00000001FF\n");
    const Setting segments("DOR_PROM_MCS16", "yes");
    EXPECT_THAT(written<BS_MCSFILE>(loads), HasSubstr("02\n:020000021000EC\n:02000000"));
    const BS_MCSPROM image(true, 0x5678, 0x1234000);
    EXPECT_STREQ(image.formatstart(), "4000:5678");
    EXPECT_STREQ(image.getformatname(), "Mcs86 (16-bit)");
}

TEST_F(PromFile, TheEnvironmentSetsTheLengthOfLines) {
    const std::string bytes = randomBytes(128);
    for (const auto& [length, start] : {std::pair{"8", "\n:10"}, {"127", "\n:7F"}, {"128", "\n:10"}}) {
        const Setting mcs("DOR_PROM_MCS_LENGTH", length);
        const std::string text = written<BS_MCSFILE>({{0, bytes}});
        EXPECT_THAT(text, HasSubstr("FA"s + start));
        EXPECT_EQ(read(text), bytes);
    }
    const Setting hex("DOR_PROM_HEX_LENGTH", "16");
    const std::string line = std::string(32, '3') + '\n';
    EXPECT_EQ(written<BS_HEXFILE>({{0, std::string(10, '3')}, {99, std::string(22, '3')}}),
              line + line + '\n');
}

TEST_F(PromFile, ExoStaysWideOnceAnImageNeedsIt) {
    EXPECT_EQ(written<BS_EXOFILE>({{0, "a"}, {0xFFFF, "b"}, {1, "c"}}),
              "S1040000619A\nS20500FFFF629A\nS2050000016396\nS804000000FB\n");
    EXPECT_EQ(written<BS_EXOFILE>({{0, "a"}, {0x20000, "b"}}, 0x20000), "S10400006299\nS9030000FC\n");
}

TEST_F(PromFile, AnImageAtTheEndOfTheRangeLeavesAnEmptyRecordWhereOneIsHarmless) {
    EXPECT_EQ(written<BS_MCSFILE>({{0x20000, "a"}}, 0, 0x20000),
              ":020000040002F8\n:0000000000\n:00000001FF\n");
    EXPECT_EQ(written<BS_TEKFILE>({{0x400, "a"}}, 0, 0x400), "/00000000\n");
    EXPECT_EQ(written<BS_EXOFILE>({{0x1000000, "a"}}), "S9030000FC\n");
    EXPECT_THAT(written<BS_TEKFILE>({{0xFFFF, "ab"}}), HasSubstr("Address 0x10000 is beyond"));
}

TEST_F(PromFile, TakesOfEachImageWhatLiesInTheRange) {
    const std::vector<Load> loads = {{9, "uvwxyz", false}, {0, "abcd"}};
    EXPECT_EQ(written<BS_BINFILE>(loads), "zyxwvuabcd");
    EXPECT_EQ(written<BS_BINFILE>(loads, 2, 6), "zycd");
    EXPECT_EQ(written<BS_BINFILE>(loads, 5, 8), "yxw");
    EXPECT_EQ(checksum, 'y' + 'x' + 'w');
}

TEST_F(PromFile, CountsTheFillOfEveryGapOnceInAnyOrder) {
    written<BS_MCSFILE>({{0x30, "\x05"}, {0x11, "\x07\x09", false}}, 0, 0x100);
    EXPECT_EQ(checksum, 5 + 7 + 9 + 0x100 - 3);
}

TEST_F(PromFile, ReadsWhatWasWritten) {
    const std::string bytes = randomBytes(0xFFF0);
    const std::vector<Load> loads = {{3, bytes.substr(0, 77)}, {0x55, bytes.substr(77)}};
    EXPECT_TRUE(read(written<BS_MCSFILE>(loads)) == bytes);
    EXPECT_TRUE(read(written<BS_EXOFILE>(loads)) == bytes);
    EXPECT_TRUE(read(written<BS_HEXFILE>(loads)) == bytes);
    EXPECT_TRUE(read(written<BS_TEKFILE>({{3, bytes}})) == bytes);
}

TEST_F(PromFile, ReadsTheFilesOfOtherPrograms) {
    EXPECT_EQ(read(":04001000aa559966ee \r\n:0400000500000000F7\r\n:00000001FF"), kWord);
    EXPECT_EQ(read("S1070010AA559966EA\n\n"), kWord);
    EXPECT_EQ(read("/00100405AA5599663C\n"), kWord);
    EXPECT_EQ(read("aA5\r\n5599\r\n667"), kWord);
}

TEST_F(PromFile, RefusesADamagedFileWithItsLine) {
    const std::string mcs = ":04001000AA559966EE\n", exo = "S1070010AA559966EA\n",
                      tek = "/00100405AA5599663C\n";
    const std::pair<std::string, const char*> cases[] = {
        {mcs + mcs, "line 2: the file ends without its end record"},
        {":00000001FF\n" + mcs, "line 2: the file ends without"},
        {mcs + ":04001000AA5599", "line 2: the record is cut short"},
        {mcs + ":", "line 2: the record is cut short"},
        {mcs + "\n:00000001FF\n", "line 2: the line is no record"},
        {":04001000AA559967EE\n", "line 1: the checksum is wrong"},
        {":04001000AA55G966EE\n", "line 1: a character is no"},
        {":04001000AA559966EE00\n", "line 1: the record is longer"},
        {":" + std::string(100000, '0'), "line 1: the record is longer"},
        {":00000006FA\n", "line 1: the record has an unknown type"},
        {exo + "S1070010AA559966EB\n", "line 2: the checksum is wrong"},
        {exo + "S1020000FD\n", "line 2: the record is cut short"},
        {"S0030000FC\n", "line 1: the line is no record"},
        {tek + "/00100406AA5599663C\n", "line 2: the checksum is wrong"},
        {tek + "/00100405AA5599663D\n", "line 2: the checksum is wrong"},
        {"00\n001G\n", "Illegal hex value G in column 4"},
        {"00 1", "Illegal hex value 1 in column 4"},
        {"12G\r\n34", "Illegal hex value G in column 3"},
        {"x", "no format"},
        {"", "no format"},
    };
    for (const auto& [text, message] : cases) EXPECT_THAT(read(text), HasSubstr(message));
    EXPECT_TRUE(BS_BINFILE("in", nullptr).read());
    EXPECT_EXIT(make_promfile("none"), testing::ExitedWithCode(1), "Could not open file none");
}

TEST_F(PromFile, TakesTheSmallestSizeThatHoldsItsImages) {
    EXPECT_EQ(placement({{0x1FFFF, "ab", false}}),
              "0x2 (2) bytes loaded down from 0x1ffff Using generated prom size of 128K ");
    EXPECT_THAT(placement({{0x20000, "a"}}), HasSubstr("256K"));
    EXPECT_THAT(placement({{0, ""}, {0, "a"}}), HasSubstr("size of 1K"));
    EXPECT_THAT(placement({{0, "a"}}, 0x100000000), HasSubstr("user-specified prom size of 4194304K"));
    EXPECT_THAT(placement({{0x40000000, "a"}}), HasSubstr("beyond the maximum prom size"));
}

TEST_F(PromFile, ReportsEveryMisplacedImage) {
    const std::string ten(0x10, 'x');
    EXPECT_THAT(placement({{0x400, "a", false}}, 0x400),
                HasSubstr("Load address 0x400 is above the maximum load address of 0x3ff"));
    EXPECT_THAT(placement({{0x3F1, ten}}, 0x400),
                HasSubstr("0x10 bytes loaded up from 0x3f1 would exceed promsize 0x400"));
    EXPECT_THAT(placement({{0xE, ten, false}}),
                HasSubstr("0x10 bytes loaded down from 0xe would load below 0"));
    EXPECT_THAT(placement({{0x7FFFFFF1, ten}}, 0x100000000), HasSubstr("overflow past maximum address"));
    const std::string messages = placement({{4, "a"}, {0, ten}, {0x1E, ten, false}, {0x100, "a"}});
    EXPECT_THAT(messages, HasSubstr("0x10 bytes loaded up from 0x0 overlaps load at 0x4"));
    EXPECT_THAT(messages, HasSubstr("0x10 bytes loaded down from 0x1e overlaps load at 0x0"));
    EXPECT_THAT(messages, testing::Not(HasSubstr("0x100")));
    EXPECT_THAT(placement({{8, ten}, {0, ten}, {0xF, "a"}}),
                testing::MatchesRegex(".*from 0x0 overlaps load at 0x8.*from 0xf overlaps load at 0x8.*from "
                                      "0xf overlaps load at 0x0.*"));
}

TEST_F(PromFile, TheInstalledPromsAreKnown) {
    Bs_PromList list;
    ASSERT_TRUE(list.load(""));
    EXPECT_FALSE(list.load("proms")) << "every name is there already";
    EXPECT_EQ(list.getprom(-1), nullptr);
    EXPECT_EQ(list.getprom(list.getnumproms()), nullptr);
    const Bs_PromDevice &serial = *list.find("DqF01s"), &banked = *list.find("dqf32p"),
                        &wide = *list.find("dqf128x");
    EXPECT_EQ(serial.getname(), "DQF01S");
    EXPECT_EQ(serial.getvoltage(), VOLTS_3_3);
    EXPECT_EQ(serial.numconfigwidths(), 1);
    EXPECT_TRUE(serial.isserial() && banked.isserial() && !wide.isserial());
    EXPECT_EQ(banked.getnumbanks(), 4);
    EXPECT_EQ(banked.getconfigwidth(1), BS_WIDTH_8);
    EXPECT_EQ(wide.getconfigwidth(0), BS_WIDTH_16);
    EXPECT_EQ(wide.getconfigwidth(1), BS_WIDTH_SERIAL);
    EXPECT_THAT(said(), HasSubstr("Index into PROM device 1"));

    const auto older = BS_PROMDEVICE::load(nullptr);
    EXPECT_EQ(std::ssize(*older), list.getnumproms());
    const BS_PROMDEVICE& same = *BS_PROMDEVICE::find(older.get(), "dqf32p");
    EXPECT_EQ(std::tuple(same.name, same.size, same.voltage, same.serial),
              std::tuple("DQF32P", 4194304, VOLTS_1_8, false));
}

}  // namespace
