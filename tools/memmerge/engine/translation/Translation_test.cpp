#include "tools/memmerge/engine/translation/Translation.h"

#include <regex>

#include "tools/memmerge/engine/testing/EngineTest.h"

namespace memmerge {
namespace {

class Placing : public EngineTest {
protected:
    // The bytes of each lane that aren't zero, as "offset:bytes", its parity behind a "+".
    std::string contents() const {
        const auto shown = [](std::span<const std::uint8_t> bytes) {
            const std::string digits = hexOf(bytes);
            const std::size_t first = digits.find_first_not_of('0') / 2,
                              last = digits.find_last_not_of('0') / 2;
            return first > bytes.size()
                       ? ""
                       : std::to_string(first) + ':' + digits.substr(2 * first, 2 * (last - first + 1));
        };
        std::string text;
        for (AddressSpaceDefType* const space : mapping->spaces()) {
            for (const BitLaneType* const lane : space->lanes()) {
                const MemoryContent content = lane->content ? *lane->content : MemoryContent();
                const std::string parity = shown(content.parity);
                text += shown(content.data) + (parity.empty() ? "" : '+' + parity) + '|';
            }
        }
        return text;
    }
};

TEST_F(Placing, DealsWordsToTheLanes) {
    const auto space = [](const char* heading, int lanes, int width) {
        return addressSpace(heading, busBlock("u", lanes, width));
    };
    const std::string bytes = space("s RAMB16 [0:0x1FFF]", 4, 8), words = space("s RAMB16 [0:0x7FF]", 1, 32);
    struct Case {
        std::string map, data, expected;
    };
    const Case cases[] = {
        {bytes, "11 22 33 44 55 66 77 88", "0:1155|0:2266|0:3377|0:4488|"},
        {bytes, "@2 11 22 33", "1:33||0:11|0:22|"},
        {space("s RAMB16 [0x20001000:0x200027FF]", 3, 8), "@20001000 11 22 33 44", "0:1144|0:22|0:33|"},
        {space("s RAMB16 [0:0xFFF]", 2, 16), "0102 0304 0506 0708 090A 0B0C 0D0E 0F10",
         "0:020106050A090E0D|0:040308070C0B100F|"},
        {words, "11223344 55", "0:4433221100000055|"},
        {words, "FFFFFFFF @1 1234 @3 5", "0:5F3412FF|"},
        {words, "@3 01 02030405 06070809 0A", "0:0100000005040302090807060000000A|"},
        {addressSpace("s RAMB16 [0:0x7FF]", "BUS_BLOCK u [0:15]; END_BUS_BLOCK;"), "0103 80", "0:80C001|"},
        {space("s RAMB16 [0:0xFFF]", 2, 1), "E4", "0:03|0:05|"},
        {space("s RAMB16 [0:0x7FF]", 1, 4), "@1 123", "1:2103|"},
        {space("s RAMB18 WORD_ADDRESSING [0:0x7FF]", 1, 9), "@3 1AB 0CD 1EF", "3:ABCDEF+0:28|"},
        {space("s RAMB18 WORD_ADDRESSING [0:0x7FF]", 2, 18), "@3 31234 25678", "4:7856+0:20|2:3412+0:0C|"},
        {space("s RAMB18 [0:0x8FF]", 1, 36), "@9 A11223344 B5", "8:4433221100000050+1:BA|"},
        {space("s RAMB36 [0:0x11FF]", 1, 72), "@9 C1 0102030405060708", "8:0807060504030201+1:C1|"},
        {addressSpace("s RAMB16 [0:0xFFF]", busBlock("u", 1, 8) + busBlock("v", 1, 16)), "@7FF 11 2233",
         "2047:11|0:3322|"},
        {addressSpace("s COMBINED [0:0x9FF]", "ADDRESS_RANGE RAMB4 " + busBlock("u", 1, 8) +
                                                  "END_ADDRESS_RANGE; ADDRESS_RANGE RAMB16 " +
                                                  busBlock("v", 1, 8) + "END_ADDRESS_RANGE;"),
         "@1FF 1122 @9FF 33", "511:11|0:22" + std::string(2 * 2046, '0') + "33|"},
        {bytes + addressSpace("t RAMB4 [0:0x1FF]", busBlock("v", 1, 8)), "@1 11", "1:11||0:11|||"},
    };
    for (const Case& c : cases) {
        ASSERT_EQ(run(c.map, c.data), "0") << c.map;
        EXPECT_EQ(contents(), c.expected) << c.map << c.data;
    }
}

TEST_F(Placing, RefusesDataThatFindsNoRoom) {
    const std::string small = addressSpace("s RAMB4 [0x100:0x2FF]", busBlock("u", 1, 8));
    const std::string other = addressSpace("t RAMB4 [0x400:0x5FF]", busBlock("v", 1, 8));
    const std::string words = addressSpace("s RAMB16 WORD_ADDRESSING [0x100:0x4FF]", busBlock("u", 2, 32));
    struct Case {
        std::string map, data, options, outcome;
    };
    const Case cases[] = {
        {small, "@2FF 11", "", "0"},
        {small, "@2FF 11 2", "-i", "7: 31"},
        {small, "@FF 11 22", "", "4: 33"},
        {small, "@FF 11 22", "-i", "7: 31"},
        {small, "@FE 11 22", "-i", "0"},
        {small, "@0", "", "0"},
        {small + other, "@400 11", "tag s", "0"},
        {small, "@100 11", "tag t", "19: 80"},
        {small, "@100 11", "boot", "18: 78"},
        {small, "@100 11 22", "start 0xFFFFFFFF", "2: 32"},
        {addressSpace("s RAMB18 WORD_ADDRESSING [0:0x7FF]", busBlock("u", 1, 9)), "@3 2AB", "", "0: 86"},
        {words, "@100 1", "", "0"},
        {words, "@4FE 11111111 22222222", "", "0"},
        {words, "@4FE 11111111 22222222 3", "", "7: 31"},
        {words, "@FE 11111111 22222222 3", "-i", "7: 31"},
        {words, "@FE 11111111 22222222", "-i", "0"},
        {addressSpace("s RAMB18 [0:0x8FF]", busBlock("u", 1, 4)), "@7FF 11 22", "", "7: 31"},
        {addressSpace("s RAMB16 [0:0x7FF]", "BUS_BLOCK u RAMB4 [7:0]; END_BUS_BLOCK;"), "@200 11", "",
         "7: 31"},
        {addressSpace("s MEMORY [0:0xFFFFFFFF]", busBlock("u", 4, 8)), "@FFFFFFFE 11 22", "", "0"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(run(c.map, c.data, c.options), c.outcome) << c.map << c.data << ' ' << c.options;
}

TEST_F(Placing, KeepsSegmentsWithTheirPromAndBootAddresses) {
    folder.write("a.elf",
                 samples::elfFile(
                     {{"", 0, 0, std::string(0x100, 'a')}, {"", 0x200, 0, std::string(0x80, 'b')}}, 0x11));
    folder.write("b.elf", samples::elfFile({{"", 0, 0x300, "c"}}, 0x22));
    folder.write("outside.mem", "@9000 00");
    const std::string map = addressSpace("s MEMORY [0:0xFFF]", busBlock("u", 1, 8));
    const auto segments = [this] {
        std::string text;
        for (const auto& [address, segment] : mapping->spaceByName("s")->transformRanges) {
            text += Port::formatted("%X %s %c %X|", address, segment.fileName, segment.bytes[0],
                                    segment.promAddress.value_or(0));
        }
        return text + Port::formatted("boot %X", mapping->maps().front().bootAddress.value_or(0));
    };
    ASSERT_EQ(run(map, "", "-i -bd a.elf start 0x1000 -bd outside.mem -bd b.elf"), "0");
    EXPECT_THAT(unplaced, testing::ElementsAre(HasSubstr("'outside.mem'")));
    EXPECT_EQ(segments(), "0 a.elf a 1000|200 a.elf b 1200|300 b.elf c 1280|boot 22");
    ASSERT_EQ(run(map, "", "-i -bd outside.mem start 0x1000 -bd b.elf"), "0");
    EXPECT_EQ(segments(), "300 b.elf c 1000|boot 22");
    ASSERT_EQ(run(map, "@300 78", "boot 0x33 -bd b.elf boot"), "0");
    EXPECT_EQ(segments(), "300 b.elf c 0|boot 33");
}

TEST_F(Placing, KeepsDistancesInThePromWhateverAddressesCount) {
    const std::string bytes = addressSpace("a RAMB4 [0:0x1FF]", busBlock("a", 1, 8));
    const std::string words = addressSpace("b RAMB4 WORD_ADDRESSING [0x200:0x2FF]", busBlock("b", 1, 16));
    const std::string more = addressSpace("c RAMB4 WORD_ADDRESSING [0x300:0x3FF]", busBlock("c", 1, 16));
    folder.write("a.elf", samples::elfFile({{"", 0x200, 0, "abcd"}, {"", 0x208, 0, "efgh"}}));
    struct Case {
        std::string map, data, expected, options = "start 0x1000";
    };
    const Case cases[] = {
        {bytes, "@0 11 22 33 @8 44 @4 55", "1000 1009 1008 "},
        {words, "@200 1111 2222 3333 @208 4444 @204 5555", "1000 1012 1010 "},
        {words, "@200 11 22 33 @202 44", "1000 1004 "},
        {words + more, "@2F0 1111 @300 2222", "1000 1020 "},
        {bytes + words, "@1F0 11 @200 2222 @202 3333", "1000 1010 1014 "},
        {words, "", "1000 1008 ", "-bd a.elf start 0x1000"},
    };
    for (const Case& c : cases) {
        ASSERT_EQ(run(c.map, c.data, c.options), "0") << c.data;
        std::string addresses;
        for (const AddressSpaceDefType* const space : mapping->spaces()) {
            for (const auto& [address, segment] : space->transformRanges)
                addresses += Port::formatted("%X ", segment.promAddress.value_or(0));
        }
        EXPECT_EQ(addresses, c.expected) << c.data;
    }
}

TEST_F(Placing, WarnsOnceOfEachTwoFilesThatOverlap) {
    const std::string bytes = addressSpace("s MEMORY [0:0xFFFFFFFF]", busBlock("u", 4, 8));
    const std::string words = addressSpace("s RAMB18 WORD_ADDRESSING [0:0x7FF]", busBlock("u", 2, 18));
    const std::string twoWidths =
        addressSpace("s COMBINED WORD_ADDRESSING [0:0x9FF]", "ADDRESS_RANGE RAMB16 " + busBlock("u", 2, 16) +
                                                                 "END_ADDRESS_RANGE; ADDRESS_RANGE RAMB16 " +
                                                                 busBlock("v", 1, 32) + "END_ADDRESS_RANGE;");
    struct Case {
        std::string map;
        std::vector<std::string> files;  // a.mem, b.mem and so on
        std::string expected;
    };
    const Case cases[] = {
        {bytes, {"11 22 33", "44 55"}, "ab in s|"},
        {bytes, {"@10 11 22", "@12 33", "@F 44"}, ""},
        {bytes, {"@10 11 22", "@10 33 44"}, ""},
        {bytes, {"@10 11 22", "@10 33 44", "@11 55"}, "ac in s|bc in s|"},
        {bytes, {"11 22 33 44 55 66", "@1 77", "@4 88"}, "ab in s|ac in s|"},
        {bytes, {"@4 88", "@1 77", "11 22 33 44 55 66"}, "ac in s|bc in s|"},
        {bytes, {"11 22 33 @1 44 @2 55", "@3 66"}, ""},
        {bytes, {"11 22 @10 33 44", "@1 55 @11 66"}, "ab in s|"},
        {bytes, {"@FFFFFFFE 11 22", "@FFFFFFFF 33", "@0 44"}, "ab in s|"},
        {words, {"11234 21234", "@2 31234 01234", "@3 11111"}, "bc in s|"},
        {twoWidths, {"@800 11112222 33334444", "@802 55556666"}, ""},
        {addressSpace("s RAMB4 [0:0x1FF]", busBlock("u", 1, 8)) +
             addressSpace("t RAMB4 [0x200:0x3FF]", busBlock("v", 1, 8)),
         {"@0 11 22 @200 33 44", "@1 55 @201 66"},
         "ab in s|ab in t|"},
    };
    for (const Case& c : cases) {
        folder.write("map.bmm", c.map);
        std::string arguments = "-bm map", name = "a.mem";
        for (const std::string& data : c.files) {
            folder.write(name, data);
            arguments += " -bd " + name;
            ++name[0];
        }
        ASSERT_NO_THROW(merge(arguments)) << c.map;
        // The same files once more are nothing new.
        unplaced = translateDataFileOptions(options, {*mapping, false});
        warnOfLosses(*mapping);
        const std::string told = messages();
        std::string overlaps;
        const std::regex pattern("'(.)\\.mem' and '(.)\\.mem' overlap in address space '(.)'");
        std::regex_replace(std::back_inserter(overlaps), told.begin(), told.end(), pattern, "$1$2 in $3|",
                           std::regex_constants::format_no_copy);
        EXPECT_EQ(overlaps, c.expected) << c.map << testing::PrintToString(c.files);
    }
}

TEST_F(Placing, FillsLanesFromTheirInitFiles) {
    const std::string map =
        addressSpace("s RAMB16 [0x8000:0x8FFF]", busBlock("u", 2, 16, {"", "INIT = init.mem"}));
    folder.write("init.mem", "@2 WORD");
    ASSERT_EQ(run(map, "", "-a -D WORD=1234"), "0");
    EXPECT_EQ(contents(), "|2:3412|");
    for (const char* const beyond : {"@7FF 1122", "@800 11", "@FFFFFFFF 11"}) {
        folder.write("init.mem", beyond);
        EXPECT_EQ(run(map, "", "-a"), "7: 31") << beyond;
    }
}

}  // namespace
}  // namespace memmerge
