#include "tests/support/merging/MergeSamples.h"
#include "tools/bitstream/tessel/testing/Tessel.h"

namespace {

using namespace samples;
using testing::HasSubstr;
using testing::Not;

// The design has eight bytes. The processor has two memories, and program.mem data for both and for neither.
class PromWithProcessorData : public Tessel {
protected:
    PromWithProcessorData() {
        folder.write("d.bit", bitFile("d", "4tlx25", "<design>"));
        folder.write("system.bmm", R"(
            ADDRESS_MAP cpu PPC405 1
              ADDRESS_SPACE code MEMORY [0x1000:0x100F]
                BUS_BLOCK board/first [7:0]; END_BUS_BLOCK;
              END_ADDRESS_SPACE;
              ADDRESS_SPACE data MEMORY [0x1010:0x101F]
                BUS_BLOCK board/second [7:0]; END_BUS_BLOCK;
              END_ADDRESS_SPACE;
            END_ADDRESS_MAP;
        )");
        folder.write("program.mem", "@100C 41 42\n@1010 43 44\n@2000 45\n");
        folder.write("more.mem", "@1018 58 59\n");
    }

    // As another program reads the PROM file, with '.' in the gaps.
    std::string promWith(const std::string& switches) const {
        tessel("-w -b -o out " + switches);
        succeeds("srec_cat out.mcs -intel -fill 0x2E -over out.mcs -intel -o read.out -binary");
        return folder.read("read.out");
    }
};

TEST_F(PromWithProcessorData, HoldsThemBehindTheDesign) {
    EXPECT_EQ(promWith("-u 0 d -bm system.bmm -bd program.mem"), "<design>AB..CD");
    EXPECT_THAT(folder.read("out.cfi"),
                HasSubstr("0x00000008 END_ADDRESS 0x00000009 DIRECTION_UP   \"program.mem\" DATAFILE"));
}

TEST_F(PromWithProcessorData, HoldsThemAtTheirStartAndByTheirTags) {
    EXPECT_EQ(promWith("-u 0 d -bm system.bmm -bd program.mem start A tag cpu.code -bd more.mem"),
              "<design>..ABXY");
    EXPECT_EQ(promWith("-data_width 16 -u 0 d -bm system.bmm -bd more.mem start 0x5"), "<design>..XY");
}

TEST_F(PromWithProcessorData, HoldsThemInTheOrderOfTheirAddressesWhereTheFormatHasNone) {
    tessel("-b -p bin -o out -bm system.bmm -bd more.mem start 8 -bd program.mem start 0");
    EXPECT_EQ(folder.read("out.bin"), "ABCDXY");
}

TEST_F(PromWithProcessorData, NeedsNoInitFilesOfBlockRams) {
    folder.write("ram.bmm",
                 "ADDRESS_SPACE ram RAMB16 [0x1000:0x17FF] BUS_BLOCK top/a [7:0] INIT = absent.mem; "
                 "END_BUS_BLOCK; END_ADDRESS_SPACE;");
    EXPECT_EQ(promWith("-u 0 d -bm ram.bmm -bd more.mem"), "<design>XY");
}

// The block RAM would lose some of these bits, but no image has what it holds.
TEST_F(PromWithProcessorData, HoldsAllBitsWhateverTheLanesTake) {
    folder.write("ram.bmm",
                 "ADDRESS_SPACE ram RAMB18 [0x1000:0x18FF] BUS_BLOCK top/a [8:0]; END_BUS_BLOCK; "
                 "END_ADDRESS_SPACE;");
    EXPECT_EQ(promWith("-u 0 d -bm ram.bmm -bd more.mem"), "<design>XY");
    EXPECT_THAT(tessel("-w -u 0 d -bm ram.bmm -bd more.mem"), Not(HasSubstr("WARNING")));
}

TEST_F(PromWithProcessorData, NeedsNoMemoryMap) { EXPECT_EQ(promWith("-bd more.mem start 0"), "XY"); }

TEST_F(PromWithProcessorData, HoldsTheSegmentsOfAProgramWithTheirGap) {
    folder.write("app.elf", elfFile({{".text", 0x8000, 0, "code"}, {".data", 0x8006, 0, "data"}}));
    EXPECT_EQ(promWith("-u 0 d -bd app.elf"), "<design>code..data");
}

TEST_F(PromWithProcessorData, TakesANameWithSwitchesInItAsAName) {
    folder.write("odd -log x.mem", "@1018 58\n");
    EXPECT_EQ(promWith("-u 0 d -bm system.bmm -bd 'odd -log x.mem'"), "<design>X");
}

TEST_F(PromWithProcessorData, IsNotWrittenWhenTheMergeFails) {
    folder.write("wrong.bmm", "ADDRESS_SPACE code MEMORY [0:15]\nnonsense");
    folder.write("wrong.mem", "@1000 4G\n");
    folder.write("long.mem", "@101F 41 42\n");
    for (const auto& [switches, message] :
         {std::pair{"-bm wrong.bmm -bd more.mem", "wrong.bmm"},
          {"-bm none.bmm -bd more.mem", "none.bmm"},
          {"-bm system.bmm -bd wrong.mem", "wrong.mem"},
          {"-bm system.bmm -bd none.mem -bd more.mem", "none.mem"},
          {"-bm system.bmm -bd long.mem", "Out of bounds code segment"},
          {"-bm system.bmm -bd more.mem tag gpu", "'gpu' was not found"},
          {"-bm system.bmm -bd more.mem start 7", "overlaps load at 0x0"}}) {
        expectRefusal("tessel -u 0 d "s + switches, message);
        EXPECT_FALSE(exists("d.mcs")) << switches;
    }
}

}  // namespace
