#include "tools/memmerge/engine/bitstream/BitFile.h"

#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/TestDisk.h"
#include "tools/memmerge/engine/bitstream/Dump.h"
#include "tools/memmerge/engine/bitstream/Rewrite.h"
#include "tools/memmerge/engine/bitstream/SiteLayout.h"
#include "tools/memmerge/engine/testing/EngineTest.h"

namespace memmerge {
namespace {

using namespace std::string_literals;
using Bytes = std::vector<std::uint8_t>;

// Hexadecimal digits, with any blanks.
Bytes bytesOf(std::string digits) {
    std::erase(digits, ' ');
    Bytes bytes;
    for (std::size_t i = 0; i < digits.size(); i += 2)
        bytes.push_back(std::stoi(digits.substr(i, 2), nullptr, 16));
    return bytes;
}

class Bitstreams : public EngineTest {
protected:
    std::string dumped(const char* part, const Bytes& image, std::uint32_t flags = 0) {
        TextBuffer text;
        const std::string outcome = outcomeOf(
            [&] { dumpBitImage(*lookupDeviceTable(part), image, mapping.get(), flags, text, "x"); });
        return outcome == "0" ? text.text() : outcome;
    }

    // The stream with no lanes merged into it, or the outcome of a failure, which must leave it as it was.
    std::string rewritten(const char* part, const std::string& digits) {
        const AddressMappingType none("none.bmm", nullptr);
        Bytes image = bytesOf(digits);
        const std::string outcome =
            outcomeOf([&] { rewriteBitImage(*lookupDeviceTable(part), image, none, nullptr); });
        if (outcome == "0") return hexOf(image);
        EXPECT_EQ(image, bytesOf(digits));
        return outcome;
    }

    void writeDesign(const char* part, std::uint32_t frames) {
        const Bytes file = board::sampleBitFile(*board::findDeviceType(part), frames);
        folder.write("design.bit", {file.begin(), file.end()});
    }
};

const std::string kSync = "FFFFFFFF AA995566 ", kWrongCheck = "30000001 12345678 ";

TEST_F(Bitstreams, GetRightChecks) {
    struct Case {
        const char* part;
        std::string before, after;
    };
    const Case cases[] = {
        {"2t40", kSync + "30002001 00000000 " + kWrongCheck, kSync + "30002001 00000000 30000001 0000C601"},
        {"2t40", kSync + "30002001 00000005 30008001 00000007 " + kWrongCheck,
         kSync + "30002001 00000005 30008001 00000007 30000001 00000000"},
        {"2t40", kSync + "30012001 20000000 " + kWrongCheck, kSync + "30012001 20000000 30000001 0000DEFC"},
        // What goes on to the next device is neither read nor checked.
        {"2t40", kSync + "30010000 50000002 " + kWrongCheck + kWrongCheck,
         kSync + "30010000 50000002 " + kWrongCheck + "30000001 00000000"},
        // The pattern for the bus width may hold anything.
        {"4tlx25", "000000BB AA995566 30000001 " + kSync + "2800E001 00000000 " + kWrongCheck,
         "000000BB AA995566 30000001 " + kSync + "2800E001 00000000 30000001 00000000"},
        {"5tlx50", kSync + "30032001 12345678", kSync + "30032001 12345678"},
        // Zeros behind frames are a check; one that is right is known although it looks like a header.
        {"3b700a", "FFFF AA99 3061 3000 0000 0000", "FFFF AA99 3061 3000 3000 0000"},
        {"3b700a", "FFFF AA99 3061 3000 3000 3002 1234 5678", "FFFF AA99 3061 3000 3000 3002 0000 0000"},
        {"6blx4", "FFFF AA99 5566 5060 0000 0001 0007 0000 0001 2000",
         "FFFF AA99 5566 5060 0000 0001 0007 0003 0007 2000"},
        {"6blx4", "AA99 5566 3141 0010 3061 0007 9876 DEFC 2000",
         "AA99 5566 3141 0010 3061 0007 9876 DEFC 2000"},
    };
    for (const Case& c : cases) EXPECT_EQ(rewritten(c.part, c.before), hexOf(bytesOf(c.after))) << c.before;
}

TEST_F(Bitstreams, ThatCannotBeRewrittenStayAsTheyAre) {
    const std::string start = kSync + kWrongCheck;
    const std::pair<std::string, const char*> cases[] = {
        {"FFFFFFFF 30000001", "-1: 52"},
        {start + "30002001", "-1: 52"},
        {start + "3000", "-1: 52"},
        {start + "30004000 57FFFFFF 00000000", "-1: 52"},
        {start + "3001A001 00000000", "8: 89"},
        {start + "3001E001 00000000", "8: 89"},
        {start + "3000A001 00000040", "10: 114"},
        {start + "30014002 00000000 00000000", "10: 114"},
    };
    for (const auto& [digits, outcome] : cases) EXPECT_EQ(rewritten("4tlx25", digits), outcome) << digits;
}

TEST_F(Bitstreams, AreExplained) {
    const std::string text =
        dumped("2t40", bytesOf(kSync +
                               "20000000 00000000 30016001 00000019 28008001 30012001 20000005 "
                               "30008001 00000007 30002001 02000000 30008001 00000063 "
                               "30014001 00000041 30004001 41424344 00000000 " +
                               kWrongCheck));
    for (const char* const line : {
             "Write of NOP command word 0x20000000.\n\nWrite of PAD word 0x00000000.\n\n",
             "Write of FLR (Frame length) register with a 26 - 1 word length, or 832 frame bit length.\n\n",
             "Read of CMD (Command) register of the current command value.\n\n",
             "with 0x20000005 COR value.\n    CRC_BYPASS   (Do not check against updated CRC value)       = "
             "on.\n",
             " = 5.\n\nWrite of CMD (Command) register with RCRC (Reset CRC) command value.\n\n",
             "with 0x02000000 BRAM FAR address value.\n    Block type (CLB 0 or BRAM 1)    = 1.\n\n",
             "with 0x00000063 (Unknown) command value.\n\n",
             "with 1 words of sync data.\n\n 00000000:   00 00 00 41 ",
             "with 1 words of data.\n\nWrite of 1 words of CLB data.\n\n 00000000:   41 42 43 44 ",
             "ABCD\n\nWrite of Auto CRC word 0x00000000. Calculated CRC value = 0x0000DEFC.\n\n",
             "Write of CRC (CRC Check) register with 0x12345678 CRC value. Calculated CRC value = "
             "0x0000DEFC.\n\n",
         }) {
        EXPECT_THAT(text, HasSubstr(line));
    }
}

TEST_F(Bitstreams, ShowEachSiteThatLiesInThem) {
    ASSERT_EQ(run(addressSpace("s RAMB36 [0:0x11FF]", busBlock("u", 1, 36, {"LOC = X0Y1"})), ""), "0");
    const Bytes image = board::sampleStream(*board::findDeviceType("5tlx50"), 8016 + 128 + 100);
    const auto headings = [&](std::uint32_t flags) {
        std::istringstream text(dumped("5tlx50", image, flags));
        std::string found;
        for (std::string line; std::getline(text, line);) {
            if (line.starts_with("BRAM data")) found += line.substr(22, 10) + '|';
            if (line.starts_with("BRAM parity") || line.ends_with("B data.") || line.ends_with("M data."))
                found += line.substr(0, 15) + '|';
        }
        return found;
    };
    EXPECT_THAT(headings(0),
                StartsWith("Write of 328656|Write of 5248 w|Row 00. No|BRAM parity.|Row 01. No|BRAM parity.|"
                           "Row 01. De|BRAM parity.|Row 04. No|"));
    EXPECT_EQ(headings(kUsedOnlyDump),
              "Write of 328656|Write of 5248 w|Row 01. De|BRAM parity.|Write of 4141 w|");
    EXPECT_EQ(headings(kRawDump), "Write of 338045|");
    EXPECT_FALSE(mapping->spaces().front()->hasContent);
}

TEST_F(Bitstreams, HoldEachBitOfALaneWhereItsFamilyWantsIt) {
    struct Case {
        const char *part, *type;
        int width;
        std::string word;  // with one bit set
        std::uint32_t frame, bit;
    };
    const Case cases[] = {
        {"t50", "RAMB4", 8, "@F 80", 32, 18},          {"2t40", "RAMB16", 8, "@3B 80", 1, 96 + 1},
        {"2t40", "RAMB18", 9, "000 100", 0, 96 + 257}, {"3b50", "RAMB16", 8, "@1 80", 0, 80 + 7},
        {"3b50", "RAMB18", 9, "100", 64, 80},          {"5tlx30", "RAMB16", 8, "@1F 02", 1, 0},
        {"6blx4", "RAMB16", 8, "01", 0, 144},          {"6blx4", "RAMB16", 1, "4", 0, 144 + 1},
        {"6blx4", "RAMB16", 16, "0001", 0, 144},       {"6blx4", "RAMB16", 32, "00010000", 32, 144},
        {"6blx4", "RAMB18", 36, "080000000", 0, 144},
    };
    for (const Case& c : cases) {
        const DeviceTableType& device = *lookupDeviceTable(c.part);
        const MEMORYType& type = *findMemoryTypeByName(device.family.memoryTypes, c.type);
        const std::string heading = Port::formatted("s %s [0:%d]", c.type, type.countedBits() / 8 - 1);
        ASSERT_EQ(run(addressSpace(heading, busBlock("u", 1, c.width)), c.word), "0");
        Bytes block(blockReach(device)), expected = block;
        placeSiteBits(device, type, 0, lane("u0"), siteContentOf(*lane("u0").content), block);
        const std::uint32_t bit = c.frame * device.bramFrameBits + c.bit;
        expected[bit / 8] = 0x80 >> bit % 8;
        EXPECT_TRUE(block == expected) << c.part << ' ' << c.width << ": at byte "
                                       << std::ranges::find_if(block, std::identity()) - block.begin();
    }
}

TEST_F(Bitstreams, ShowParityAsItWasGiven) {
    for (const auto& [part, frames, parity] : {std::tuple{"3b500e", 691, "21"}, {"6blx45t", 9200, "84"}}) {
        writeDesign(part, frames);
        ASSERT_EQ(run(addressSpace("s RAMB18 [0:0x8FF]", busBlock("u", 1, 36, {"LOC = X0Y0"})),
                      "1DEADBEEF 201020304", "-bt design"),
                  "0");
        TextBuffer dump;
        dumpBitFile("design_rp", dump, kUsedOnlyDump | kHeadlessDump, mapping.get());
        const std::string text = dump.text().substr(dump.text().find("Design instance"), 5000);
        EXPECT_THAT(text, testing::AllOf(HasSubstr("\".\n\nDEADBEEF0102030400"),
                                         HasSubstr("BRAM parity.\n\n"s + parity + "00")));
    }
}

TEST_F(Bitstreams, KeepTheirHeaderOfEitherForm) {
    const Bytes stream = bytesOf(kSync + "30000001 00000000");
    const std::string data(stream.begin(), stream.end());
    const std::string tagged =
        "\0\0\0\1a\0\0b\0\7"
        "4tlx25\0c\0\4day\0d\0\5noon\0e\0\0\0\x10"s;
    const std::string older =
        "\x19top\0x\0"
        "4tlx25\0today\0reserved\0\0\0\x87"s;
    const AddressMappingType none("none.bmm", nullptr);
    for (const auto& [header, shown] :
         {std::pair{
              tagged,
              "Design name: \t\nPart:        \t4tlx25\nDate:        \tday noon\nBits:        \t128\n\n"},
          {older,
           "Design name: \ttop\nPart:        \t4tlx25\nDate:        \ttoday\nBits:        \t128\n\n"}}) {
        folder.write("a.bit", header + data);
        rewriteBitFile("a", "b", none, nullptr);
        EXPECT_EQ(folder.read("b.bit"), header + data);
        TextBuffer dump;
        dumpBitFile("a", dump, 0, nullptr);
        EXPECT_THAT(dump.text(),
                    HasSubstr("\n\nMemweave BIT file dump.\n\nDorvel BIT Dedudivid\nFile:        \ta.bit\n"s +
                              shown));
        for (std::size_t size = 0; size < header.size() + data.size(); ++size) {
            folder.write("a.bit", (header + data).substr(0, size));
            EXPECT_EQ(outcomeOf([] { openBitFile("a"); }), "-1: 52") << size;
        }
    }
    folder.write("a.bit", "text");
    EXPECT_EQ(outcomeOf([] { openBitFile("a"); }), "10: 52");
    folder.write("a.bit", std::string(older).replace(older.find("4tlx"), 1, "9") + data);
    EXPECT_EQ(outcomeOf([] { openBitFile("a"); }), "8: 4");
}

TEST_F(Bitstreams, AreNotReplacedWhenDataWouldBeLost) {
    const auto map = [](const char* second) {
        return addressSpace("s COMBINED [0:0xFFF]", "ADDRESS_RANGE RAMB16 " +
                                                        busBlock("u", 1, 8, {"LOC = X0Y0"}) +
                                                        "END_ADDRESS_RANGE; ADDRESS_RANGE RAMB16 " +
                                                        busBlock("v", 1, 8, {second}) + "END_ADDRESS_RANGE;");
    };
    const std::string inPlace = "-bt design -o b design";
    writeDesign("4tlx25", 4764 + 64);
    const std::string before = folder.read("design.bit");
    EXPECT_EQ(run(map(""), "11", inPlace), "12: 47");
    EXPECT_EQ(run(addressSpace("s MEMORY [0:7]", busBlock("u", 1, 8)), "11", inPlace), "12: 113");
    EXPECT_EQ(run(map("LOC = X1Y0"), "@800 11", inPlace), "8: 109");
    EXPECT_EQ(run(map("LOC = X0Y1"), "11", inPlace + " -p 4tlx60"), "8: 4");
    EXPECT_EQ(run(map("LOC = X0Y1"), "11", "-bt design -o b absent/design"), "1: 1");
    {
        const platform::FullDisk full(1000);
        EXPECT_EQ(run(map("LOC = X0Y1"), "11", inPlace), "1: 2");
    }
    EXPECT_TRUE(folder.read("design.bit") == before);
    constexpr auto kPrivate = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;
    std::filesystem::permissions("design.bit", kPrivate);
    EXPECT_EQ(run(map("LOC = X1Y0"), "11", inPlace), "0");
    EXPECT_EQ(std::filesystem::status("design.bit").permissions(), kPrivate);
    EXPECT_FALSE(folder.read("design.bit") == before);

    writeDesign("4tlx25", 40);
    EXPECT_EQ(run(map("LOC = X0Y1"), "11", inPlace), "8: 109");
    ASSERT_EQ(run(addressSpace("s RAMB32 [0:0xFFF]", busBlock("u", 1, 8, {"LOC = X0Y0"})), "11"), "0");
    EXPECT_EQ(outcomeOf([&] { rewriteBitFile("design", "", *mapping, nullptr); }), "3: 104");
}

TEST_F(Bitstreams, OfDevicesThatLackABlockRamTakeNoDataForIt) {
    const Bytes stream = bytesOf(kSync + "30000001 00000000");
    folder.write("a.bit", "\x19top\0x\0002b300e\0today\0reserved\0\0\0\x80"s +
                              std::string(stream.begin(), stream.end()));
    const std::string map = addressSpace("s RAMB4 [0:0x1FF]", busBlock("u", 1, 8, {"LOC = R0C2"}));
    EXPECT_EQ(run(map, "11", "-bt a -o b b"), "12: 86");
    EXPECT_FALSE(std::filesystem::exists("b.bit"));
}

TEST_F(Bitstreams, TakeBlockRamsFromAWriteOfTheirOwnAndFromBothProcessors) {
    const auto processor = [](const char* heading) {
        return "ADDRESS_MAP "s + heading + ' ' +
               addressSpace("s RAMB16 [0:0x7FF]", busBlock("u", 1, 8, {"LOC = X0Y1"})) + "END_ADDRESS_MAP;";
    };
    folder.write("first.mem", "@17 80 @1B 00");
    ASSERT_EQ(run(processor("one PPC405 1") + processor("two PPC405 2"), "@1F 80 @1B 80",
                  "tag two -bd first.mem tag one"),
              "0");
    const std::string start = kSync + "30002001 00000000 30004001 00000000 30002001 02000000 30004680 ";
    Bytes image = bytesOf(start + std::string(2 * 64 * 104, '0')), expected = image;
    rewriteBitImage(*lookupDeviceTable("2t40"), image, *mapping, nullptr);
    expected[bytesOf(start).size() + 96 / 8] = 0xA0;
    EXPECT_TRUE(image == expected);
}

TEST_F(Bitstreams, KeepDataOutOfTheFramesOfOtherColumns) {
    ASSERT_EQ(run(addressSpace("s RAMB16 [0:0x7FF]", busBlock("u", 1, 8, {"LOC = X0Y1"})), "FF"), "0");
    const std::string logic = kSync + "30002001 00000000 30004001 00000000 ",
                      column = "30004680 " + std::string(2 * 64 * 104, '0');
    const auto rewrite = [this](Bytes& image) {
        return outcomeOf([&] { rewriteBitImage(*lookupDeviceTable("2t40"), image, *mapping, nullptr); });
    };
    Bytes onlySecond = bytesOf(logic + "30002001 02020000 " + column);
    EXPECT_EQ(rewrite(onlySecond), "8: 109");

    Bytes both = bytesOf(logic + "30002001 02000000 " + column + column);
    EXPECT_EQ(rewrite(both), "0");
    EXPECT_TRUE(hexOf(both).ends_with(hexOf(bytesOf(column))));
}

}  // namespace
}  // namespace memmerge
