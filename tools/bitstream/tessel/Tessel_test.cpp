#include "tools/bitstream/tessel/testing/Tessel.h"

#include <numeric>

#include "foundation/portstd/Port_Printf.h"
#include "tools/bitstream/testing/Expansion.h"

namespace {

using namespace samples;
using testing::ContainsRegex;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

// a.bit and b.bit are designs of 0x300 and 0x200 bytes, c.raw has 0x21.
class PromGenerator : public Tessel {
protected:
    PromGenerator() {
        folder.write("a.bit", bitFile("a", "4tlx25", a));
        folder.write("b.bit", bitFile("b;Encrypt=Yes;lck_cycle=2;match_cycle=nowait", "5tlx50", b));
        folder.write("c.raw", c);
    }

    // As another program reads a file of records, with '.' in the gaps.
    std::string contentOf(const std::string& file, const std::string& format, std::size_t size) const {
        succeeds(Port::formatted("srec_cat %s %s -fill 0x2E 0 %u -o read.out -binary", file, format, size));
        return folder.read("read.out");
    }

    const std::string a = randomBytes(0x300, 1), b = randomBytes(0x200, 2), c = randomBytes(0x21, 3);
};

std::string backwards(const std::string& bytes) { return {bytes.rbegin(), bytes.rend()}; }
std::string gap(std::size_t size) { return std::string(size, '.'); }

TEST_F(PromGenerator, RecordsAreReadByAnotherProgramToTheRightBytes) {
    const std::string low = withBitsReversed(a + b), high = withBitsReversed(backwards(a + b)),
                      data = withBitsReversed(c);
    const std::string expected = gap(0x13) + low + gap(0x2ED) + data + gap(0x2DF) + high;
    for (const auto& [format, name] :
         {std::pair{"mcs"s, "-intel"}, {"exo", "-motorola"}, {"tek", "-tektronix"}}) {
        tessel("-w -p " + format + " -o out -d FFF a -n b -u 1:3 a.bit -n b.bit -data_file up 0x800 c.raw");
        EXPECT_TRUE(contentOf("out." + format, name, 0x1000) == expected) << format;
    }
}

TEST_F(PromGenerator, LargeImagesAreReadByAnotherProgramToTheRightBytes) {
    const std::string large = randomBytes(0x30005);
    folder.write("large.raw", large);
    const std::string expected = gap(0xFFF3) + large;
    for (const std::string setting : {"DOR_PROM_MCS_LENGTH=127", "DOR_PROM_MCS16=Yes"}) {
        succeeds(setting + " tessel -w -spi -data_file up FFF3 large.raw");
        EXPECT_TRUE(contentOf("large.mcs", "-intel", expected.size()) == expected) << setting;
    }
    tessel("-w -b -p exo -data_file down 3FFF7 large.raw");
    EXPECT_TRUE(contentOf("large.exo", "-motorola", expected.size()) == gap(0xFFF3) + backwards(large));
}

TEST_F(PromGenerator, PlainFormatsHoldNothingButTheBytes) {
    tessel("-b -p hex -u 0 a -u 1000 b");
    tessel("-b -p bin -w -u 0 a -u 1000 b");
    succeeds("python3 -c \"open('hex.out', 'wb').write(bytes.fromhex(open('a.hex').read()))\"");
    EXPECT_TRUE(folder.read("hex.out") == a + b);
    EXPECT_TRUE(folder.read("a.bin") == a + b);
}

TEST_F(PromGenerator, ATemplateMakesAnArrayThatCompiles) {
    folder.write("array.pft", R"(begindata = "#include <stdio.h>
static const unsigned prom[] = {"
item_prefix = "0x"
item_suffix = ","
bytes_per_word = 4
byte_order = 3, 2, 1, 0
shift_out_first = "msb"
enddata = "};
int main(void) { return fwrite(prom, sizeof prom, 1, stdout) != 1; }"
)");
    tessel("-p ufp -t array -c 2E -all -s 1 -u 4 a");
    succeeds("cc -x c a.ufp -o array && ./array > array.out");
    EXPECT_TRUE(folder.read("array.out") == gap(4) + a + gap(0xFC));
}

TEST_F(PromGenerator, ConvertsAPromFile) {
    tessel("-p exo -u 0 a");
    tessel("-r a.exo -b -p bin -o back");
    EXPECT_TRUE(folder.read("back.bin") == a);
}

// Plain digits would not show that their beginning is lost.
TEST_F(PromGenerator, RefusesAPromFileFromAPipe) {
    folder.write("long.hex", std::string(0x30000, 'a'));
    expectRefusal("cat long.hex | tessel -r /dev/stdin -o out", "/dev/stdin is not a valid prom file");
    EXPECT_THAT(tessel("-r /dev/stdin -o out < long.hex"), HasSubstr("0x18000 (98304) bytes"));
}

TEST_F(PromGenerator, SpreadsImagesOverPromsInSeries) {
    EXPECT_THAT(tessel("-b -s 1 1 1 -o out.x -u 0 a -n b"),
                HasSubstr("range 0000:0800 - 0000:0bff for the PROM out_2.mcs does not contain any"));
    EXPECT_TRUE(contentOf("out_0.mcs", "-intel", 0x400) + contentOf("out_1.mcs", "-intel", 0x100) == a + b);
    EXPECT_THAT(folder.read("out_0.cfi"),
                HasSubstr("0x00000300 END_ADDRESS 0x000003FF DIRECTION_UP   \"b.bit\""));
    EXPECT_THAT(folder.read("out_1.cfi"),
                HasSubstr("0x00000400 END_ADDRESS 0x000004FF DIRECTION_UP   \"b.bit\""));
    EXPECT_FALSE(exists("out_2.mcs") || exists("out_2.prm") || exists("out_2.cfi"));
}

TEST_F(PromGenerator, DealsWordsOutToPromsSideBySide) {
    folder.write("d.raw", "abcdefghi");
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"wideport16 -s 1 1", {"acegi", "bdfh"}},
        {"wideport32 -s 1 1 -data_width 16", {"abefi", "cdgh"}},
        {"wideport32 -s 1 1 1 1", {"aei", "bf", "cg", "dh"}},
    };
    for (const auto& [switches, shares] : cases) {
        tessel("-w -b -p bin -data_file up 0 d.raw -config_mode "s + switches);
        for (std::size_t i = 0; i < shares.size(); ++i)
            EXPECT_EQ(folder.read(Port::formatted("d_%u.bin", i)), shares[i]);
    }
}

TEST_F(PromGenerator, ListsNoDataWhereAPromHasNone) {
    folder.write("d.raw", "ab");
    tessel("-data_file up 0 a.bit -data_file up 400 d.raw -config_mode wideport32 -s 2 2 2 2 -o d");
    EXPECT_THAT(folder.read("d_1.cfi"),
                HasSubstr("0x00000400 END_ADDRESS 0x00000400 DIRECTION_UP   \"d.raw\""));
    EXPECT_THAT(folder.read("d_2.cfi"), Not(HasSubstr("d.raw")));
}

TEST_F(PromGenerator, CountsAddressesInWords) {
    EXPECT_THAT(tessel("-data_width 16 -u 1000:10 a -d 0x400 b"), HasSubstr("multiplied by a factor of 2"));
    EXPECT_THAT(
        folder.read("a.cfi"),
        ContainsRegex(
            "DATA_WIDTH      16\n.*0x00010020 END.*0x00000801 END_ADDRESS 0x00000602 DIRECTION_DOWN"));
}

TEST_F(PromGenerator, CompressesOnRequest) {
    const std::string sparse = a + std::string(0x2000, '\0') + a;
    folder.write("sparse.bit", bitFile("s", "4tlx25", sparse));
    tessel("-z -b -p bin -u 0 sparse");
    EXPECT_LT(folder.read("sparse.bin").size(), 0x800u);
    EXPECT_TRUE(expand(folder.read("sparse.bin")).bytes == sparse);
    EXPECT_THAT(folder.read("sparse.cfi"), HasSubstr("\nCOMPRESSED\n"));
}

// A PROM that expanded plain data would configure nothing.
TEST_F(PromGenerator, CallsOnlyCompressedDataCompressed) {
    tessel("-o old -u 0 a");
    for (const std::string switches : {"-z 1 -u 0 a", "-z -r old.mcs"}) {
        EXPECT_THAT(tessel("-w -o out " + switches),
                    ContainsRegex("Nothing is compressed|are not compressed"));
        EXPECT_EQ(folder.read("out.mcs"), folder.read("old.mcs"));
        EXPECT_THAT(folder.read("out.cfi"), Not(HasSubstr("COMPRESSED"))) << switches;
    }
}

TEST_F(PromGenerator, SaysWhichAddressesItDoesNotKeep) {
    const std::pair<const char*, const char*> cases[] = {
        {"-p bin -u 0 a -data_file up 1000 c.raw", "what belongs to 0x1000 stands at 0x300 in it"},
        {"-p hex -u 20 a", "what belongs to 0x20 stands at 0x0 in it"},
        {"-p bin -d 4FF a -n b", "what belongs to 0x200 stands at 0x0 in it"},
    };
    for (const auto& [switches, warning] : cases)
        EXPECT_THAT(tessel("-w -o out "s + switches), HasSubstr(warning)) << switches;
    for (const std::string format : {"mcs", "exo"}) {
        tessel("-w -p " + format + " -o far -u 0 a -u 23456 b");
        EXPECT_THAT(tessel("-w -o out -r far." + format),
                    HasSubstr("what belongs to 0x23456 comes to 0x300"));
    }
    tessel("-s 1 1 -o near -u 0 a -n b");
    for (const std::string switches :
         {"-p bin -u 0 a -n b", "-p bin -s 1 1 -data_file up 400 c.raw -u 0 a", "-r near_0.mcs"})
        EXPECT_THAT(tessel("-w -o near " + switches), Not(HasSubstr("WARNING"))) << switches;
}

TEST_F(PromGenerator, SaysWhatItsOptionsAskForInVain) {
    const std::pair<const char*, const char*> cases[] = {
        {"-i 3 -x dqf32p -ver 1 a", "to start with version 3, which is not among its images"},
        {"-z 2 -x dqf32p -ver 1 a", "version 2 is not among the images"},
        {"-t array -u 0 a", "Template array.pft is not used"},
        {"-all -u 0 a", "not filled to its end (-all)"},
        {"-c -p bin -u 0 a", "The checksum leaves out unused addresses"},
        {"-b -p ufp -u 0 a", "The bits of each byte are reversed"},
        {"-bm system.bmm -u 0 a", "The memory map is not read"},
    };
    folder.write("array.pft", "");
    for (const auto& [switches, warning] : cases)
        EXPECT_THAT(tessel("-w -o out "s + switches), HasSubstr(warning)) << switches;
}

TEST_F(PromGenerator, WarnsOfUnusedAddressesOnlyWhereTheyCount) {
    folder.write("full.raw", std::string(0x800, 'x'));
    for (const std::string switches :
         {"-c -p bin -data_file up 0 full.raw", "-c -p hex -s 1 1 1 -data_file up 0 full.raw",
          "-c 0 -p bin -u 0 a", "-all -data_file up 0 full.raw", "-all -p ieee1532 -x dqf01s -u 0 a"})
        EXPECT_THAT(tessel("-w -o out " + switches), Not(ContainsRegex("\\(-(c|all)\\)"))) << switches;
    EXPECT_THAT(tessel("-w -c -p bin -s 1 2 -data_file up 0 full.raw"), HasSubstr("unused addresses (-c)"));
}

TEST_F(PromGenerator, ReportsWhatStandsWhere) {
    succeeds("touch -d '2010-03-05 09:07:02' a.bit b.bit c.raw");
    tessel("-c 01 -x dqf01s -g revision:7 -g board:lab -u 0 a b -data_file up 1000 c.raw");
    succeeds("srec_cat a.mcs -intel -fill 1 0 0x20000 -o all.out -binary");
    const std::string all = folder.read("all.out");
    const unsigned sum = std::accumulate(all.begin(), all.end(), 0u,
                                         [](unsigned sum, std::uint8_t byte) { return sum + byte; });

    EXPECT_THAT(folder.read("a.prm"),
                ContainsRegex("^TESSEL: Dorvel Prom Generator [^\n]+\n[^\n]+\n\ntessel -c 01 [^\n]+c.raw \n\n"
                              "PROM a.prm map: [^\n]+\n\nCalculating"));
    EXPECT_THAT(
        folder.read("a.prm"),
        EndsWith(Port::formatted("Calculating PROM checksum with fill value 01\n\n"
                                 "Format        Mcs86 (32-bit)\nSize          128K\n"
                                 "PROM start    0000:0000\nPROM end      0001:ffff\nPROM checksum %08x\n\n"
                                 "        Addr1        Addr2                     Date File(s)\n"
                                 "    0000:0000    0000:0553     Mar  5 09:07:02 2010 a.bit\n"
                                 "                               Mar  5 09:07:02 2010 b.bit\n"
                                 "    0000:1000    0000:1020     Mar  5 09:07:02 2010 c.raw\n",
                                 sum)));
    EXPECT_THAT(folder.read("a.sig"),
                ContainsRegex(Port::formatted("\n\nDATE      [0-9/]{8}-[0-9:]{5}\nSOURCE    a.mcs\n"
                                              "DEVICE    DQF01S\nSIGNATURE 0x%08X\n$",
                                              sum)));
    EXPECT_THAT(folder.read("a.cfi"), ContainsRegex("\nDATE            [0-9/]{10} - [0-9:]{5}\nSOURCE"));
    EXPECT_THAT(folder.read("a.cfi"),
                EndsWith(Port::formatted(
                    "SOURCE          a.mcs\nDEVICE          DQF01S\nDATA_WIDTH      8\n"
                    "FILL_DATA       0x01\nSIGNATURE       0x%08X\n"
                    "START_ADDRESS   0x00000000 END_ADDRESS 0x00000553 DIRECTION_UP   \"a.bit\" 4tlx25\n"
                    "%65s\"b.bit\" 5tlx50 ENCRYPTED\n"
                    "START_ADDRESS   0x00001000 END_ADDRESS 0x00001020 DIRECTION_UP   \"c.raw\" DATAFILE\n"
                    "GENERAL_OPTION board:lab\nGENERAL_OPTION revision:7\n",
                    sum, "")));
}

TEST_F(PromGenerator, DescribesAPromWhoseChecksumIsZero) {
    folder.write("zero.bit", bitFile("z;spi_buswidth=4", "4tlx25", std::string(8, '\0')));
    tessel("-spi -p bin -u 0 zero");
    EXPECT_THAT(folder.read("zero.cfi"), HasSubstr("DEVICE          1K\nDATA_WIDTH      4\n"));
}

// The last byte of "face" is the first one of its second block.
TEST_F(PromGenerator, GivesEachVersionItsOwnBlocks) {
    folder.write("face.bit", bitFile("f", "4tlx25", std::string(0x100001, '\0')));
    EXPECT_THAT(tessel("-x dqf32p -p ieee1532 -c 00 -i 2 -z 2 -o v -ver 1 face -ver 2 0 b -ver 0 a a"),
                HasSubstr("The address \"0\" will be ignored"));
    EXPECT_THAT(folder.read("v.cfi"),
                ContainsRegex("DEFAULT VERSION 2\n"
                              "BLOCK 0 VERSION 1 0x00000000\nBLOCK 1 VERSION 1 END 0x00000000\n"
                              "BLOCK 2 VERSION 2 END COMPRESSED 0x[0-9A-F]{8} DCM\n"
                              "BLOCK 3 VERSION 0 END 0x[0-9A-F]{8}\n$"));
    EXPECT_THAT(folder.read("v.prm"), HasSubstr("00300000     00300653"));
    EXPECT_THAT(folder.read("v.isc").substr(0, 400),
                HasSubstr("Entity DQF32P\n\t\t)\nData\t\tBTC (Initialize (FFFCA92F)),\n"
                          "Data\t\tSUCR (Initialize (FFFE)),\nData\t\tDONE (Initialize (C0)),\n"));
}

TEST_F(PromGenerator, ChainsTheSameTheOldWay) {
    tessel("-p bin -bpi_dc parallel -o new -u 0 b a");
    EXPECT_THAT(tessel("-y -p bin -bpi_dc parallel -o old -u 0 b a"), HasSubstr("deprecated"));
    EXPECT_TRUE(folder.read("old.bin") == folder.read("new.bin"));
    EXPECT_THAT(folder.read("old.bin"), HasSubstr(withBitsReversed(fromHex("3001E000"))));
}

TEST_F(PromGenerator, RefusesWhatCannotWorkAndWritesNothing) {
    const std::string whole = folder.read("a.bit");
    folder.write("cut.bit", whole.substr(0, whole.size() - 1));
    folder.write("head.bit", whole.substr(0, 30));
    folder.write("alien.bit", bitFile("x", "9zz99", "data"));
    folder.write("spi.bit", bitFile("x;spi_buswidth=2", "4tlx25", "data"));
    folder.write("cut.mcs", ":04001000AA559966EE\n");
    folder.write("wrong.exo", "S1070010AA559966EA\nS1070010AA559966EB\n");
    folder.write("wrong.pft", "colour = 1\n");
    folder.write("long.raw", std::string(0x900, 'x'));
    const auto inputs = folder.size();
    const std::pair<const char*, const char*> cases[] = {
        {"", "At least one -u, -d or -r option"},
        {"-p MCS -u 0 a", "MCS"},
        {"-u 0 cut", "cut.bit ends after 767 of its 768"},
        {"-u 0 head", "Cannot load bitfile"},
        {"-u 0 alien", "Invalid part 9zz99 in bitfile alien.bit"},
        {"-u 0 none c.raw",
         "Unable to read file 'none.bit' ERROR:Dedudivid - Bad bitfile format for file c.raw"},
        {"-data_file up 0 .", "Missing or invalid data files found after the '-data_file'"},
        {"-r cut.mcs -o out", "cut.mcs is damaged in line 1"},
        {"-r wrong.exo -o out", "wrong.exo is damaged in line 2"},
        {"-r long.raw", "long.raw is not a valid prom file"},
        {"-r cut.mcs -r cut.mcs", "-r"},
        {"-u 0 a -r cut.mcs", "Can not use -r switch with -d, -u, or -n"},
        {"-bm x.bmm -r cut.mcs", "Can not use -r switch with -bd or -bm"},
        {"-bd x.mem", "First data file \"x.mem\" does not have load address"},
        {"-n a", "At least one -u or -d option"},
        {"-u 12G a", "Invalid load address '12G'"},
        {"-u 0x a", "Invalid load address '0x'"},
        {"-u FFFFFFFF a", "Invalid load address 'FFFFFFFF'"},
        {"-data_width 32 -data_file up 0x20000000 c.raw", "Invalid load address '20000000'"},
        {"-d 2FF a -n b", "Invalid load address '-1'"},
        {"-u 100 b -u 0 a", "overlaps load at 0x100"},
        {"-s 1 -u 101 a", "would exceed promsize 0x400"},
        {"-s 2 1 -config_mode wideport16 -data_file up 0 long.raw", "would exceed promsize 0x400"},
        {"-s 4096 3000 -u 0 a", "3000K is not a power of 2"},
        {"-s 0 -u 0 a", "Invalid prom size"},
        {"-s 2097152 -u 0 a", "greater than maximum size"},
        {"-p tek -s 64 128 -u 0 a", "Size of prom 1 (128K) exceeds maximum size of 64K for TekHex"},
        {"-s 1 1 -o x y z -u 0 a", "prom sizes, 2, and the number of output files, 3"},
        {"-w -s 1 1 -o x.0 x.1 -u 0 a -n b", "the same file 'x.mcs'"},
        {"-w -s 1 1 -o x ./x -data_file up 0 long.raw", "the same file './x.mcs'"},
        {"-c 1FF -u 0 a", "Invalid PROM fill value '1FF'"},
        {"-p ufp -t wrong -u 0 a", "Unable to parse control file wrong.pft"},
        {"-x dqf99 -u 0 a", "Don't know about prom <dqf99>"},
        {"-b -x dqf01s -u 0 a", "Bytewide (-b) specified for serial prom"},
        {"-spi -x dqf01s -u 0 a", "SPI option (-spi) specified for serial prom"},
        {"-bpi_dc serial -x dqf01s -u 0 a", "(-bpi_dc) specified for serial prom"},
        {"-x dqf01s -d FFFF a", "Can not load down with a serial PROM"},
        {"-x dqf01s -u 1 a", "from an address other than 0"},
        {"-spi -s 1 1 -u 0 a", "can only be used with one PROM"},
        {"-p ieee1532 -u 0 a", "only valid for Dorvel PROMs"},
        {"-p ieee1532 -s 1 -u 0 a", "only valid for Dorvel PROMs"},
        {"-p ieee1532 -x dqf128x -u 0 a", "is not valid for the \"dqf128x\" PROM"},
        {"-x dqf128x -u 0 a", "only supports data_width 16"},
        {"-x dqf128x dqf128x -data_width 16 -u 0 a", "cannot be cascaded"},
        {"-x dqf128x -data_width 16 -u 2 a", "Three least significant bits"},
        {"-x dqf128x -data_width 16 -d 7FFF a", "does not support loading bit files down"},
        {"-x dqf01s -ver 0 a", "only valid for Dorvel Banked PROMs"},
        {"-x dqf32p -ver 0 a -n b", "not compatible with the \"-u\""},
        {"-x dqf32p -ver 0 a -data_file up 0 c.raw", "not compatible with the \"-bd\""},
        {"-x dqf32p -ver 0 a -ver 0 b", "version 0 has already been defined"},
        {"-g board -u 0 a", "\"-g board\" is not a supported"},
        {"-g colour:red -u 0 a", "\"-g colour\" is not a supported"},
        {"-g revision:1x -u 0 a", "has illegal value \"1x\""},
        {"-g revision:1 -g revision:1 -u 0 a", "more than once"},
        {"-config_mode wideport16 -u 0 a", "Two PROMs are required"},
        {"-config_mode wideport16 -data_width 32 -u 0 a", "cannot be less than PROM width"},
        {"-config_mode wideport16 -s 1 1 -z -u 0 a", "cannot be split"},
        {"-l -u 0 a", "Can not disable length count for bitfile a.bit"},
        {"-data_width 16 -u 0 a b", "Bitfiles b.bit and a.bit belong to different device families"},
        {"-u 0 a spi", "spi.bit configures the device in SPIx2 mode"},
        {"-data_width 8 -u 0 spi", "-data_width switch cannot be used"},
        {"-bpi_dc serial -u 0 a b", "tornel4 devices do not support this type of chain"},
        {"-o no/folder -u 0 a", "Unable to open file no/folder.mcs"},
    };
    for (const auto& [switches, message] : cases) {
        expectRefusal("tessel "s + switches, message);
        ASSERT_EQ(folder.size(), inputs) << switches;
    }
}

TEST_F(PromGenerator, TouchesNothingThatExistsUnlessAsked) {
    folder.write("a_1.prm", "mine");
    expectRefusal("tessel -s 1 1 -u 0 a -n b", "Output file 'a_1.prm' exists. Use -w to overwrite.");
    EXPECT_EQ(folder.read("a_1.prm"), "mine");
    EXPECT_TRUE(exists("a_0.mcs"));
    EXPECT_FALSE(exists("a_1.mcs") || exists("a_0.cfi"));
    tessel("-w -s 1 1 -u 0 a -n b");
    EXPECT_THAT(folder.read("a_1.prm"), HasSubstr("b.bit"));
}

TEST_F(PromGenerator, KeepsALinkToAFileThatIsNotThereYet) {
    succeeds("mkdir -p served/deep && ln -s served/deep near && ln -s ../new.bin near/a.bin");
    expectRefusal("tessel -b -p bin -o near/a -u 0 a", "Output file 'near/a.bin' exists.");
    tessel("-w -b -p bin -o near/a -u 0 a");
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "near/a.bin"));
    EXPECT_TRUE(folder.read("served/new.bin") == a);
}

// Files may have 2 KB, which is enough for the first PROM only.
TEST_F(PromGenerator, KeepsOnlyFinishedFilesWhenTheDiskIsFull) {
    folder.write("big.raw", std::string(0x1000, 'x'));
    expectRefusal("trap '' XFSZ; ulimit -f 4; tessel -p bin -s 1 4 -data_file up 0 big.raw",
                  "Unable to write file big_1.bin");
    EXPECT_EQ(folder.read("big_0.bin").size(), 0x400u);
    EXPECT_FALSE(exists("big_1.bin") || exists("big_1.prm") || exists("big_0.cfi"));
    expectRefusal("ln -s /dev/full a.cfi; tessel -w -u 0 a", "Unable to write file a.cfi: No space left");
}

TEST_F(PromGenerator, PassesOverIncompleteRecordsOfALocalPromList) {
    folder.write(
        "local/data/proms.acd",
        "::PROM_DEVICES = nosize, 0, Serial : notype, 1024 : own, 2048, Serial : OWN, 1024, Serial;;");
    const std::string local = "DORVEL=\"$PWD/local;$DORVEL\" tessel -u 0 a -x ";
    expectRefusal(local + "nosize notype", "<nosize>. ERROR:Dedudivid - Don't know about prom <notype>");
    EXPECT_THAT(succeeds(local + "Own"), HasSubstr("prom size of 2K"));
}

TEST_F(PromGenerator, ExplainsItselfWithExamplesThatWork) {
    const std::string help = tessel("-h");
    succeeds("cp a.bit design.bit; cp c.raw logo.raw");
    for (const std::string example :
         {"tessel -u 0 design.bit",
          "tessel -w -spi -s 4096 -o flash -u 0 design.bit -data_file up 200000 logo.raw"}) {
        EXPECT_THAT(help, HasSubstr(example));
        succeeds(example);
    }
}

}  // namespace
