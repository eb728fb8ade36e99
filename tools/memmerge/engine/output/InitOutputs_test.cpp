#include "tools/memmerge/engine/output/InitOutputs.h"

#include "tests/support/TestDisk.h"
#include "tools/memmerge/engine/testing/EngineTest.h"

namespace memmerge {
namespace {

using InitOutputs = EngineTest;

const std::string kMap =
    "ADDRESS_MAP cpu PPC405 1 " +
    addressSpace("ram RAMB18 [0:0x8FF]", "BUS_BLOCK top/u.r[3] [35:0] LOC = X1Y2; END_BUS_BLOCK;") +
    "END_ADDRESS_MAP;" + addressSpace("idle RAMB4 [0x1000:0x11FF]", busBlock("v", 1, 8, {"PLACED = R1C0"}));

TEST_F(InitOutputs, AreWrittenInThreeLanguages) {
    ASSERT_EQ(run(kMap, "A01020304", "-o uvh out"), "0");
    const std::string data = std::string(56, '0') + "01020304", parity = std::string(63, '0') + 'A';
    const std::string ucf = folder.read("out.ucf");
    EXPECT_THAT(ucf, StartsWith("// UCF initialization records.\n//\n// Release "));
    EXPECT_THAT(ucf,
                HasSubstr(", from:\n//\n//     Map file     - map.bmm\n//     Data file(s) - data.mem\n//\n"
                          "// Address space 'cpu.ram' [0x00000000:0x000008FF], 2304 bytes in size.\n//\n"
                          "// Bus width = 36 bits, bit lane width = 36 bits, number of bus blocks = 1.\n\n"
                          "// BRAM 0 in address space [0x00000000:0x000008FF], bit lane [35:0]\n"
                          "INST top/u.r[3] LOC = RAMB16_X1Y2;\nINST top/u.r[3] INIT_00  = " +
                          data + ";\n"));
    EXPECT_THAT(ucf, testing::AllOf(HasSubstr("INST top/u.r[3] INITP_00 = " + parity + ";\n"),
                                    Not(HasSubstr("idle"))));
    EXPECT_THAT(folder.read("out.v"),
                HasSubstr("// INST top/u.r[3] LOC = RAMB16_X1Y2;\ndefparam top.u.r[3].INIT_00  = 256'h" +
                          data + ";\n"));
    EXPECT_THAT(
        folder.read("out.vhd"),
        testing::AllOf(
            HasSubstr("\nlibrary ieee;\nuse ieee.std_logic_1164;\n\npackage out_pkg_cpu_ram is\n\n"),
            HasSubstr("\tconstant top_u_r_3_INITP_00 : bit_vector(0 to 255) := x\"" + parity + "\";\n"),
            EndsWith("\";\n\nend out_pkg_cpu_ram;\n")));
}

TEST_F(InitOutputs, LeaveOutSpacesWithoutDataUnlessAsked) {
    EXPECT_EQ(run(kMap, "", "-o u out -bx"), "2: 86");
    EXPECT_EQ(folder.size(), 2);
    for (const std::string other : {"-o p annotated", "-o m program", "-d"})
        EXPECT_EQ(run(kMap, "", "-o u out " + other), "0: 86") << other;
    EXPECT_EQ(run(kMap, "11", "-o u out -bx . tag idle"), "0: 86");
    EXPECT_THAT(folder.read("out.ucf"), Not(HasSubstr("INST v0")));
    EXPECT_FALSE(std::filesystem::exists("idle_0.mem"));
    EXPECT_EQ(run(kMap, "", "-o u out.txt -bx . tag idle -u"), "0: 115");
    EXPECT_THAT(folder.read("out.ucf"),
                testing::AllOf(HasSubstr("Data file(s) - none\n"), HasSubstr("INST v0 LOC = RAMB4_R1C0;"),
                               EndsWith("INST v0 INIT_0F  = " + std::string(64, '0') + ";\n\n")));
    EXPECT_THAT(folder.read("idle_0.mem"),
                EndsWith("// Address space 'idle', bit lane [7:0].\n//\n"
                         "// Bus width = 8 bits, bit lane width = 8 bits, number of bus blocks = 1.\n"));
    EXPECT_EQ(folder.size(), 4);
}

// The second set would overwrite the first.
TEST_F(InitOutputs, HoldABlockRamOfTwoProcessorsOnceWithTheDataOfBoth) {
    const auto processor = [](const char* heading) {
        return Port::formatted("ADDRESS_MAP %s ", heading) +
               addressSpace("s RAMB16 [0:0x7FF]", busBlock("u", 1, 8)) + "END_ADDRESS_MAP;";
    };
    folder.write("first.mem", "@1 11");
    ASSERT_EQ(run(processor("one PPC405 1") + processor("two PPC405 2"), "@2 22",
                  "tag two -bd first.mem tag one -o uvh out -bx"),
              "0");
    for (const char* const name : {"out.ucf", "out.v", "out.vhd"}) {
        const std::string text = folder.read(name);
        const std::size_t record = text.find("INIT_00");
        EXPECT_EQ(text.find("INIT_00", record + 1), text.npos) << name;
        EXPECT_THAT(text.substr(record, 120), HasSubstr("00221100")) << name;
    }
    EXPECT_THAT(folder.read("two.s_0.mem"), EndsWith("\n@00000001\n    11\n\n@00000002\n    22\n"));
}

TEST_F(InitOutputs, GiveEachLaneAVhdlNameOfItsOwn) {
    const std::string lanes = "BUS_BLOCK top/ram[0] [15:8]; top/RAM_0 [7:0]; END_BUS_BLOCK;";
    ASSERT_EQ(run(addressSpace("s RAMB4 [0:0x3FF]", lanes), "11 22", "-o h out"), "0");
    EXPECT_THAT(folder.read("out.vhd"), testing::AllOf(HasSubstr("constant top_ram_0_INIT_00"),
                                                       HasSubstr("constant top_RAM_0_2_INIT_00")));
}

TEST_F(InitOutputs, AsMemFilesHoldTheWordsOfEachLane) {
    const auto repeated = [](const std::string& word, int count) {
        std::string text;
        while (count-- > 0) text += word;
        return text;
    };
    struct Case {
        std::string heading;
        int lanes, width;
        std::string data, part, first;
    };
    const Case cases[] = {
        {"s RAMB16 [0:0xFFF]", 2, 8, "@21 11 22 33 44 @3 55 66", "2t40",
         "\n@00000002\n    66\n\n@00000011\n    22 44\n"},
        {"s RAMB16 [0:0x7FF]", 1, 8, repeated("AB", 33), "2t40",
         "\n@00000000\n   " + repeated(" AB", 32) + "\n    AB\n"},
        {"s RAMB16 [0:0x7FF]", 1, 1, repeated("F", 17), "2t40",
         "\n@00000000\n   " + repeated(" 1", 64) + "\n    1 1 1 1\n"},
        {"s RAMB16 [0:0x7FF]", 1, 16, "@2 1234", "4tlx25", "\n@00000001\n    01234\n"},
        {"s RAMB18 WORD_ADDRESSING [0:0x7FF]", 1, 9, "@7FE 1AB 0CD", "2t40", "\n@000007FE\n    1AB 0CD\n"},
        {"s RAMB18 WORD_ADDRESSING [0:0x7FF]", 2, 18, "@2 31234 00000 25678", "2t40",
         "\n@00000001\n    31234 25678\n"},
        {"s RAMB36 [0:0x11FF]", 1, 72, "C10102030405060708", "5tlx50",
         "\n@00000000\n    C10102030405060708\n"},
    };
    for (const Case& c : cases) {
        ASSERT_EQ(run(addressSpace(c.heading, busBlock("u", c.lanes, c.width)), c.data, "-bx -p " + c.part),
                  "0")
            << c.heading;
        EXPECT_THAT(folder.read("s_0.mem"), EndsWith("number of bus blocks = 1.\n" + c.first));
    }
}

TEST_F(InitOutputs, OfOneNameDoNotOverwriteEachOthersData) {
    std::filesystem::create_directory_symlink(".", "near");
    const std::string map =
        addressSpace("s RAMB4 [0:0x3FF]", busBlock("u", 2, 8, {"OUTPUT = a.mem", "OUTPUT = near/a"}));
    for (const auto& [data, outcome] :
         {std::pair{"11 22", "1: 86"}, {"11 11", "0"}, {"11", "0"}, {"@1 11", "0"}}) {
        EXPECT_EQ(run(map, data, "-bx"), outcome) << data;
        EXPECT_THAT(folder.read("a.mem"), EndsWith(" 11\n")) << data;
    }
    const std::string two = addressSpace("s RAMB4 [0:0x1FF]", busBlock("u", 1, 8, {"OUTPUT = a"})) +
                            addressSpace("t RAMB4 [0x200:0x3FF]", busBlock("v", 1, 8, {"OUTPUT = a"}));
    EXPECT_EQ(run(two, "@0 11 @200 22", "-bx . tag s -bx near tag t"), "1: 86");
    EXPECT_EQ(run(two, "@0 33", "-bx -o m near/a"), "1: 86");
    EXPECT_THAT(folder.read("a.mem"), EndsWith(" 11\n"));
}

// The words of a lane as its INIT file gives them back. The second run has only that file.
TEST_F(InitOutputs, ForInitNamesReadBack) {
    struct Case {
        std::string heading, bits, data, part, file;
    };
    const Case cases[] = {
        {"RAMB16 [0:0x7FF]", "[7:0]", "@3 11 22 @9 33", "4tlx25",
         "@00000003\n    11 22\n\n@00000009\n    33\n"},
        {"RAMB16 [0:0x7FF]", "[0:15]", "@5 1234", "4tlx25", "@00000004\n    0012 3400\n"},
        {"RAMB16 [0:0x7FF]", "[0:0]", "@2 1E", "2t40", "@00000002\n    1E\n"},
        {"RAMB16 WORD_ADDRESSING [0:0xFFF]", "[0:3]", "@7 5", "2t40", "@00000006\n    0 5\n"},
        {"RAMB18 [0:0x8FF]", "[35:0]", "@9 A11223344 B5", "5tlx50", "@00000009\n    A11223344 B50000000\n"},
        {"RAMB18 WORD_ADDRESSING [0:0x3FF]", "[17:0]", "@5 31234", "5tlx50",
         "@00000004\n    00000 31234 00000 00000\n"},
        {"RAMB36 [0:0x11FF]", "[0:71]", "@9 C10102030405060708", "5tlx50",
         "@00000009\n    C10102030405060708\n"},
    };
    for (const Case& c : cases) {
        const std::string map =
            addressSpace("s " + c.heading, "BUS_BLOCK u " + c.bits + " INIT = u.mem; END_BUS_BLOCK;");
        const auto contentAfter = [&](const std::string& data, const std::string& more) {
            EXPECT_EQ(run(map, data, more + " -bx . -p " + c.part), "0") << c.heading << c.bits;
            EXPECT_THAT(folder.read("u.mem"), EndsWith("\n\n" + c.file)) << c.heading << c.bits;
            return hexOf(lane("u").content->data) + hexOf(lane("u").content->parity);
        };
        const std::string placed = contentAfter(c.data, "");
        EXPECT_EQ(contentAfter("", "-a"), placed) << c.heading << c.bits;
    }
    const std::string empty = addressSpace("s RAMB18 [0:0x8FF]", busBlock("u", 1, 36, {"INIT = u.mem"}));
    EXPECT_EQ(run(empty, "", "-u -bx"), "0");
    EXPECT_EQ(run(empty, "", "-a -bx"), "0");
}

TEST_F(InitOutputs, TakeThePlaceOfInputsOnlyIfTheseReadAsBefore) {
    const auto space = [](const char* text) {
        return addressSpace("s RAMB16 [0:0x7FF]", Port::formatted("BUS_BLOCK u %s; END_BUS_BLOCK;", text));
    };
    struct Case {
        std::string map, file, options, outcome;
    };
    const Case cases[] = {
        {space("[31:0] INIT = in.mem"), "@10 11223344", "-a", "0"},
        {space("[7:0] INIT = in.mem"), "@10 11", "-a -bd more.mem", "0"},
        {space("[7:0] OUTPUT = in.mem"), "@10 11", "-bd in.mem -bd more.mem", "1: 86"},
        {space("[7:0] OUTPUT = in.mem"), "@10 11", "-bd in.mem", "0"},
    };
    folder.write("more.mem", "@20 22");
    for (const Case& c : cases) {
        folder.write("in.mem", c.file);
        EXPECT_EQ(run(c.map, "", c.options + " -bx ."), c.outcome) << c.map << c.options;
        const std::string data = hexOf(lane("u").content->data);
        EXPECT_EQ(run(c.map, "", c.options), "0");
        EXPECT_EQ(hexOf(lane("u").content->data), data) << c.map << c.options;
    }
}

TEST_F(InitOutputs, ThatCannotBeWrittenAreFailures) {
    std::filesystem::create_directory("out");
    const std::string escaping = addressSpace(
        "s RAMB4 [0:0x3FF]", busBlock("u", 2, 8, {"OUTPUT = ../a.mem", "INPUT = x.mem OUTPUT = b"}));
    EXPECT_EQ(run(escaping, "11 22", "-bx out"), "1: 2");
    EXPECT_FALSE(std::filesystem::exists("a.mem"));
    EXPECT_THAT(folder.read("out/b.mem"), EndsWith(" 22\n"));

    EXPECT_EQ(run(kMap, "11", "-o v absent/out"), "1: 2");
    EXPECT_EQ(run(addressSpace("s MEMORY [0:7]", busBlock("u", 1, 8)), "11", "-o h out"), "12: 113");
    run(kMap, "11");
    folder.write("out.ucf", "old");
    const platform::FullDisk full(100);
    EXPECT_EQ(run("-bm map -bd data.mem -o u out"), "1: 2");
    EXPECT_EQ(run("-bm map -bd data.mem -bx"), "1: 2");
    EXPECT_EQ(folder.read("out.ucf"), "old");
}

}  // namespace
}  // namespace memmerge
