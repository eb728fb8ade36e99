/*
 * Feeds small memory maps to the engine, in the map language and in the short form behind "-mf",
 * and checks what becomes of them. Accepted input is compared as text: run leaves its result in
 * mapping, and describe turns that into lines. Refused input is compared by the outcome string of
 * run, where "0" is plain success and "0: 86" is success with a message. The mapping, the options
 * and the folder are shared through the fixture, so a check has to follow its own run before the
 * next one replaces the mapping.
 */
#include "tools/memmerge/engine/bmm/BmmParser.h"

#include "tests/support/TestDisk.h"
#include "tools/memmerge/engine/bmm/BmmWriter.h"
#include "tools/memmerge/engine/testing/EngineTest.h"
#include "tools/memmerge/engine/text/Lexer.h"

namespace memmerge {
namespace {

using MemoryMaps = EngineTest;

// Gives one line for the space with its bounds in hexadecimal, then one for each bus block as
// start+size with its lanes. Lane bits keep the direction in which they're held, so 15:8 and 8:15
// differ in the text. "at" stands for a Loc constraint and "near" for the other kind; <, > and <<
// mark the input, output and init file.
std::string describe(const AddressSpaceDefType& space) {
    std::string text = Port::formatted("%s %X:%X%s\n", space.name, space.startAddress, space.endAddress,
                                       space.wordAddressing ? " words" : "");
    for (const AddressRangeDefType& range : space.ranges) {
        for (const BusBlockType& block : range.busBlocks) {
            text += Port::formatted(" %s %X+%X", std::string(range.memoryType->name), block.startAddress,
                                    block.size);
            for (const BitLaneType& lane : block.lanes) {
                text += Port::formatted(" %s%s %d:%d", lane.absolutePath ? "/" : "", lane.name, lane.firstBit,
                                        lane.lastBit);
                if (lane.isLocated())
                    text += (lane.locKind == Constraint::Loc ? " at " : " near ") + lane.locationText();
                if (!lane.inputFile.empty()) text += " <" + lane.inputFile;
                if (!lane.outputFile.empty()) text += " >" + lane.outputFile;
                if (!lane.initFile.empty()) text += " <<" + lane.initFile;
            }
            text += '\n';
        }
    }
    return text;
}

// Templates come first and are marked as such, since they're held in templateMap and not among
// maps(). A map without spaces still gets its own line, as 'idle' does below.
std::string describe(const AddressMappingType& mapping) {
    std::string text;
    for (const AddressSpaceDefType* const model : mapping.templateMap.spaces)
        text += "template " + describe(*model);
    for (const AddressMapType& map : mapping.maps()) {
        text += Port::formatted("map '%s' %d %d\n", map.name, map.processorType, map.processorId);
        for (const AddressSpaceDefType* const space : map.spaces) text += describe(*space);
    }
    return text;
}

// One space of RAMB16 with one bus block of these lanes.
std::string withLanes(const std::string& lanes, const std::string& heading = "s RAMB16 [0:0xFFF]") {
    return addressSpace(heading, "BUS_BLOCK " + lanes + " END_BUS_BLOCK;\n");
}

// Checks the round trip: the sample is read, written with the suffix "_bd" and read again, and
// both readings must give the same description. A property that the writer drops therefore shows
// up only if describe prints it and the sample has it.
TEST_F(MemoryMaps, AreReadAndReadBackWhenWritten) {
    const std::string expected = R"(template pair 0:FFF
 RAMB16 0+1000 high 15:8 <my data.mem low 0:7
map 'cpu' 2 3
cpu.rom 0:665
 flash 0+666 rom 7:0
cpu.boot 10000:110FF
 RAMB18 10000+900 /top/u1.ram[3] 35:0 at X1Y2 >out/a.mem
 RAMB16 10900+800 /top/2/ram 31:0 near X0Y1
map 'idle' 8 4
map '' 1 0
words 20000:20FFF words
 RAMB18 20000+800 w[0] 8:0
 RAMB18 20800+800 w[1] 8:0
left 30000:30FFF
 RAMB16 30000+1000 top/left/high 15:8 <my data.mem top/left/low 0:7
ddr 40000000:401FFFFF
 MEMORY 40000000+200000 ddr 31:0
)";
    ASSERT_EQ(run(samples::kRichMap, "", "-p 4tlx25"), "0");
    EXPECT_EQ(describe(*mapping), expected);
    writeAnnotatedBmm("map", *mapping, "_bd");
    // Stops the test on failure, because the comparison that follows would then say nothing about
    // the written file.
    ASSERT_EQ(run("-bm map_bd -p 4tlx25"), "0");
    EXPECT_EQ(describe(*mapping), expected);

    const std::string written = folder.read("map_bd.bmm"), rule = "    " + std::string(79, '/') + '\n';
    // Ends before the version, so that a new release doesn't break the test.
    EXPECT_THAT(written, StartsWith("// BMM LOC annotation file.\n//\n// Release "));
    // Pins the layout, which the round trip can't see. The range 0x0 to 0x665 holds 1638 bytes,
    // hence 1.6 KBytes; the space is indented by four blanks inside its map, the bus block by
    // eight and the lane by twelve.
    EXPECT_THAT(
        written,
        HasSubstr("ADDRESS_MAP cpu HALYARD 3\n\n\n" + rule + "    //\n" +
                  "    // Processor 'cpu' address space 'rom' 0x00000000:0x00000665 (1.6 KBytes).\n    //\n" +
                  rule +
                  "\n    ADDRESS_SPACE rom flash [0x00000000:0x00000665]\n        BUS_BLOCK\n"
                  "            rom [7:0];\n        END_BUS_BLOCK;\n    END_ADDRESS_SPACE;\n\n"));
    // 1280 bytes are 1.25 KBytes, and the half tenth is rounded up. The exact multiple after it
    // has no decimal.
    EXPECT_EQ(formatSizeLabel(1280, false), "1.3 KBytes");
    EXPECT_EQ(formatSizeLabel(0x200000, true), "2 MWwords");

    // Writing has to fail while this object lives, and the file of the earlier run must still have
    // its old content afterwards.
    const platform::FullDisk full(100);
    EXPECT_EQ(outcomeOf([&] { writeAnnotatedBmm("map_bd", *mapping, ""); }), "1: 2");
    EXPECT_EQ(folder.read("map_bd.bmm"), written);
}

// The name of the generated space comes from the data file, whose name begins with a digit and has
// a hyphen. What is written must nevertheless be a name that the map language accepts.
TEST_F(MemoryMaps, MadeForDataCanBeReadBack) {
    folder.write("2024-01.mem", "@10 11");
    ASSERT_EQ(run("-bm * -bd \"2024-01.mem\""), "0");
    writeAnnotatedBmm("made", *mapping, "");
    EXPECT_EQ(run("-bm made -bd \"2024-01.mem\""), "0");
}

TEST_F(MemoryMaps, WithErrorsAreRefused) {
    // The map in good fits exactly: two 8-bit lanes of RAMB16 hold 0x800 bytes each, together the
    // 0x1000 of [0:0xFFF]. The template in model is closed by END_ADDRESS_SPACE, which is
    // accepted, as the instance cases get beyond it; a space closed by END_ADDRESS_TEMPLATE is
    // refused.
    const std::string
        good = withLanes("a [15:8]; b [7:0];"),
        model = "ADDRESS_TEMPLATE t RAMB16 [0x800] BUS_BLOCK a [7:0]; END_BUS_BLOCK; END_ADDRESS_SPACE;";
    // Some cases need arithmetic. With two definitions of m the first one stays, as its 8 bytes
    // fit [0:7] and the 9 of the second wouldn't. "x3 - 2y2*3" is X1Y6 and so collides with the
    // lane before it. Lanes [0:7] and [4:11] share four bits, and 21 appears four times. An
    // instance at 0xFFFFFC00 with 0x800 bytes would run past 32 bits, while MEMORY [0xFFFFFFFF:0]
    // is accepted with its bounds in falling order.
    const std::pair<std::string, const char*> cases[] = {
        {"// nothing", "17: 53"},
        {"BUS_BLOCK", "3: 11"},
        {good + good, "3: 34"},
        {good + "ADDRESS_MAP s PPC405 1", "3: 34"},
        {"ADDRESS_MAP s PPC405 1 END_ADDRESS_MAP;" + good, "3: 34"},
        {good + "ADDRESS_MAP m PPC405 0", "3: 54"},
        {"ADDRESS_MAP m PPC405 0 END_ADDRESS_MAP;" + good, "3: 54"},
        {"ADDRESS_MAP m PPC405 x", "3: 6"},
        {"ADDRESS_MAP m PPC405 1 " + model, "3: 14"},
        {"ADDRESS_MAP m PPC405 1 END_ADDRESS_MAP", "3: 15"},
        {"ADDRESS_SPACE s RAMB16 [0:2047] BUS_BLOCK a [7:0]; END_BUS_BLOCK; END_ADDRESS_TEMPLATE;", "3: 14"},
        {"ADDRESS_SPACE s RAMB16 [0:x]", "3: 6"},
        {"ADDRESS_TEMPLATE t RAMB16 [0]", "3: 94"},
        {"DEFINE_MEMORY_TYPE m [1:2] 8;", "3: 94"},
        {"DEFINE_MEMORY_TYPE m [0] 8;", "3: 11"},
        {"DEFINE_MEMORY_TYPE m [8] 8 0;", "3: 11"},
        {"DEFINE_MEMORY_TYPE m [8] 8; DEFINE_MEMORY_TYPE m [9] 8;" + withLanes("a [7:0];", "s m [0:7]"),
         "0: 98"},
        {withLanes("a [7:0];", "s GRID [0:7]"), "3: 104"},
        {withLanes("a [7:0];", "s RAMB4 [0:511]"), "3: 104"},
        {withLanes(""), "3: 11"},
        {withLanes("/ [7:0];"), "3: 11"},
        {withLanes("a/ [7:0];"), "3: 11"},
        {withLanes("a[15:8]; a [7:0];"), "3: 35"},
        {withLanes("a [7:-1];"), "3: 6"},
        {withLanes("a [7:0] loc = X0Y0;"), "3: 15"},
        {withLanes("a [7:0] LOC = Z0Y0;"), "3: 11"},
        {withLanes("a [7:0] LOC = \"X1/0Y0\";"), "3: 6"},
        {withLanes("a [7:0] LOC = X0Y0;", "s MEMORY [0:7]"), "3: 13"},
        {withLanes("a [7:0] LOC = X2Y0;"), "3: 6"},
        {withLanes("a [15:8] LOC = X1Y6; b [7:0] PLACED = \"x3 - 2y2*3\";"), "3: 105"},
        {withLanes("a RAMB32 [15:8] LOC = X1Y3; b [7:0] LOC = X1Y7;"), "3: 105"},
        {withLanes("b [7:0] LOC = X1Y7; a RAMB32 [15:8] LOC = X1Y3;"), "3: 105"},
        {withLanes("a [8:0];"), "3: 26"},
        {withLanes("a [0x7FFFFFFF:0];"), "3: 26"},
        {withLanes("a [7:0]; b [11:8];"), "3: 25"},
        {withLanes("a [7:0]; /b [15:8];"), "3: 95"},
        {withLanes("a [15:8];"), "3: 19"},
        {withLanes("a [7:0]; b [16:23];"), "3: 20"},
        {withLanes("a [7:0]; b [16:9];"), "3: 18"},
        {withLanes("a [0:7]; b [4:11];"), "3: 21 21 21 21 20"},
        {withLanes("a [0x7FFFFFFF:0x7FFFFFF8];"), "3: 19"},
        {withLanes("a [7:0];"), "3: 29"},
        {addressSpace("s RAMB16 [0:0x17FF]", busBlock("a", 1, 8) + busBlock("b", 2, 8)), "3: 95"},
        {addressSpace("s RAMB16 WORD_ADDRESSING [0:0xFFF]", busBlock("a", 1, 8) + busBlock("b", 2, 16)), "0"},
        {withLanes("a [31:0];", "s MEMORY [0:5]"), "3: 41"},
        {withLanes("a [31:0];", "s MEMORY [0xFFFFFFFF:0]"), "0"},
        {addressSpace("s COMBINED [0:7]",
                      "ADDRESS_RANGE MEMORY " + busBlock("a", 1, 8) + "END_ADDRESS_RANGE;"),
         "3: 41"},
        {model + "ADDRESS_INSTANCE t i [0xFFFFFC00] top;", "3: 93"},
        {model + "ADDRESS_INSTANCE u i [0] top;", "3: 11"},
        {model + "ADDRESS_INSTANCE t i [0:1] top;", "3: 96"},
        {model + "ADDRESS_INSTANCE t i [0] */top;", "3: 11"},
        {model + "ADDRESS_INSTANCE t i [0] top; ADDRESS_INSTANCE t j [0] top/;", "3: 97"},
    };
    // Prints the map on failure, as many cases share an outcome.
    for (const auto& [map, outcome] : cases) EXPECT_EQ(run(map, "", "-p 5tlx50"), outcome) << map;
}

TEST_F(MemoryMaps, DoNotMultiplyLongNamesWithoutBound) {
    // Lowers the limit for this test only. It needs a name, since an unnamed setting would end
    // with the statement.
    const Setting<TextLimits> tight(textLimits, {.expandedBytes = 10'000});
    const std::string path(1000, 'x');
    // The 0x2000 bytes take 16 blocks of 512 bytes. Each would carry the path of 1000 characters,
    // 16,000 in all, which is above the limit of 10,000.
    EXPECT_EQ(run("ADDRESS_TEMPLATE t RAMB4 [0x2000] " + busBlock("u", 16, 1) +
                      "END_ADDRESS_TEMPLATE; ADDRESS_INSTANCE t i [0] " + path + ';',
                  ""),
              "21: 13");
    // The short form makes the same 16 names and has to stop at the same limit.
    EXPECT_EQ(run("-mf a s 0 8 s RAMB4 0x2000 8 " + path), "21: 13");
}

// Later files can use the memory type and the SIZE that came earlier, and a file without
// statements does no harm beside others, though alone it is refused. In the result the space of
// the last file stands first.
TEST_F(MemoryMaps, OfSeveralFilesMakeOneMapping) {
    folder.write("types.bmm", "DEFINE_MEMORY_TYPE rom [SIZE] 8;");
    folder.write("empty.bmm", "// nothing");
    folder.write("one.bmm", withLanes("a [7:0];", "first rom [0:SIZE - 1]"));
    folder.write("two.bmm", withLanes("b [7:0];", "second rom [0:15]"));
    ASSERT_EQ(run("-D SIZE=16 -bm types -bm empty -bm one -bm two"), "0");
    EXPECT_EQ(describe(*mapping), "map '' 1 0\nsecond 0:F\n rom 0+10 b 7:0\nfirst 0:F\n rom 0+10 a 7:0\n");
}

TEST_F(MemoryMaps, CanBeGivenInShortForm) {
    // In the second case 8192 bytes make four RAMB16 of 2048; a 16-bit bus takes two side by side,
    // which gives two bus blocks of 0x1000 bytes, and only the first lane gets the input file. In
    // the last case the stars count names from the end of the path: in top/core/lo, * is lo and **
    // is core, and *** is top, hence top.x.
    const std::pair<const char*, const char*> cases[] = {
        {"m mem8k 8192 8 a data 0 8 s mem8k 8192 8 top/ram",
         "map '' 1 0\ndata 0:1FFF\n mem8k 0+2000 top/ram0 7:0\n"},
        {"p cpu BOLLARD 2 a x.y b 0x100 16 s ramb16 8192 8 */u < in.mem",
         "map 'cpu' 4 2\ncpu.x_y 100:20FF\n RAMB16 100+1000 /u0 15:8 <in.mem /u1 7:0\n RAMB16 1100+1000 /u2 "
         "15:8 /u3 7:0\n"},
        {"a s w 0 9 s RAMB18 2048 9 u f RAMB18 2048 9 top a/b << \"my init.mem\" > o.mem",
         "map '' 1 0\ns 0:FFF words\n RAMB18 0+800 u0 8:0\n RAMB18 800+800 top/a/b 8:0 >o.mem <<my "
         "init.mem\n"},
        {"t one 2048 8 s RAMB16 2048 8 r i one two 0x800 top/x",
         "template one 0:7FF\n RAMB16 0+800 r0 7:0\nmap '' 1 0\ntwo 800:FFF\n RAMB16 800+800 top/x/r0 7:0\n"},
        {"e r1 s RAMB16 2048 8 a/b -mf e r2 e r1 s RAMB16 2048 8 v -mf a s 0 8 e r2",
         "map '' 1 0\ns 0:FFF\n RAMB16 0+800 a/b0 7:0\n RAMB16 800+800 v0 7:0\n"},
        {"m rom 16 8 j both 0x20 8 s rom 16 8 late j both 0x10 8 s rom 16 8 early",
         "map '' 1 0\nboth 10:2F\n rom 10+10 early0 7:0\n rom 20+10 late0 7:0\n"},
        {"h lo top/core c ** * [0:7][0:0] << *.mem h hi top/core c core * [8:15][0:0] < ***.x a * 0 16 f "
         "RAMB16 4096 8 / c core",
         "map '' 1 0\nhi 0:FFF\n RAMB16 0+1000 top/core/hi 15:8 <top.x top/core/lo 7:0 <<lo.mem\n"},
    };
    for (const auto& [statements, expected] : cases) {
        ASSERT_EQ(run(std::string("-mf ") + statements), "0") << statements;
        EXPECT_EQ(describe(*mapping), expected) << statements;
    }
    // The parts lie at 0x0 and 0x20 with 0x10 bytes each, which leaves a gap. The run succeeds
    // with a message, and the later part is moved down to 0x10.
    EXPECT_EQ(run("-mf m rom 16 8 j both 0x20 8 s rom 16 8 late j both 0 8 s rom 16 8 early"), "0: 86");
    EXPECT_THAT(describe(*mapping), HasSubstr("both 0:1F\n rom 0+10 early0 7:0\n rom 10+10 late0 7:0\n"));
    ASSERT_EQ(run("-mf n sys m mem8k 8192 8 e r s mem8k 8192 8 /top/ram > a.mem a x.y 0 8 e r"), "0");
    EXPECT_EQ(options.generatedBmmText, "n sys m mem8k 8192 8 a x_y 0 8 s mem8k 8192 8 */top/ram > a.mem ");
    EXPECT_EQ(mapping->bmmFileName, "sys.bmm");
}

TEST_F(MemoryMaps, InShortFormWithErrorsAreRefused) {
    // The four cases with 106 don't divide into whole blocks and lanes, or give too many: 12 bits
    // aren't a multiple of 8, 100 bytes are less than one RAMB16, and 0xFFFFFFFF blocks of one
    // byte are far above kMostLanes. A group that names itself ends with the same outcome as text
    // that grows too long.
    const std::pair<const char*, const char*> cases[] = {
        {"r x", "3: 11"},
        {"a s 0 8", "3: 11"},
        {"a s 0 8 s none 8 8 u", "3: 11"},
        {"a * 0 8", "3: 111"},
        {"c part * 0", "3: 111"},
        {"a s 0 12 s RAMB16 2048 8 u", "3: 106"},
        {"a s 0 8 s RAMB16 2048 0 u", "3: 106"},
        {"a s 0 8 s RAMB16 100 8 u", "3: 106"},
        {"m bit 1 8 a s 0 8 s bit 0xFFFFFFFF 8 u", "3: 106"},
        {"a s 0 8 e r", "3: 79"},
        {"a s 0 8 f RAMB16 2048 8 / c none", "3: 79"},
        {"e r -mf e r", "3: 64"},
        {"e r e r a s 0 8 e r", "21: 13"},
        {"p cpu OTHER 1", "3: 6"},
    };
    for (const auto& [statements, outcome] : cases)
        EXPECT_EQ(run(std::string("-mf ") + statements), outcome) << statements;
}

}  // namespace
}  // namespace memmerge
