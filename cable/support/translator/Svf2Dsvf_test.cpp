#include "cable/support/translator/Svf2Dsvf.h"

#include <gmock/gmock.h>
#include <sys/resource.h>

#include <algorithm>
#include <sstream>

#include "cable/support/exception/TamborException.h"
#include "foundation/thread/WorkLimit.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"

namespace {

using namespace std::string_literals;
using ::testing::AllOf;
using ::testing::HasSubstr;
using ::testing::Not;

constexpr int kThrown = -1;

class Svf2Dsvf : public ::testing::Test {
protected:
    void SetUp() override {
        std::filesystem::current_path(folder_.path());
        typeAhead("");
    }
    void TearDown() override { std::filesystem::current_path("/"); }

    void typeAhead(const std::string& keys) {
        ASSERT_TRUE(std::freopen(folder_.write("keys", keys).c_str(), "r", stdin));
    }

    int run(const std::string& commandLine) {
        std::istringstream line("svf2dsvf " + commandLine);
        const std::vector<std::string> words{std::istream_iterator<std::string>(line), {}};
        std::vector<const char*> argv;
        for (const std::string& word : words) argv.push_back(word.c_str());
        int result = kThrown;
        testing::internal::CaptureStderr();
        shown_ = console_.shownBy([&] {
            try {
                result = svf2DsvfInterface(static_cast<int>(argv.size()), argv.data());
            } catch (const DorCommNS::CardmateRuntimeException&) {
            }
        });
        shown_ += testing::internal::GetCapturedStderr();
        return result;
    }
    int translate(const std::string& svf, const std::string& options = "") {
        folder_.write("in.svf", svf);
        return run("-d " + options + " -i in.svf -o out.dsvf -a listing");
    }
    // In one line.
    std::string listing() const {
        std::string text = folder_.read("listing");
        std::ranges::replace(text, '\n', '|');
        return text;
    }

    const TestConsole console_;
    const platform::TestFolder folder_;
    std::string shown_;
};

TEST_F(Svf2Dsvf, WritesEveryRecordWithItsHighestByteFirst) {
    const std::string svf =
        "ENDDR DRPAUSE; SIR 12 TDI (ABC); RUNTEST DRPAUSE 258 TCK ENDSTATE IDLE; STATE RESET;"
        "SDR 12 TDI (123) TDO (456) MASK (F0F); SIR 300 TDI (1);\x1A";
    EXPECT_EQ(translate(svf, "-r 5 -extensions -dwait -dprintsrc 1 -ver 0012"), 1);
    EXPECT_EQ(folder_.read("out.dsvf"),
              "\x07\x05\x16"
              "0012\0\x14\x01\x02\x0C\x0A\xBC\x17\x06\x01\0\0\x01\x02"
              "\x12\x02\x12\x09\x12\0\x08\0\0\0\x0C\x01\x0F\x0F\x04\0\0\0\0"
              "\x09\x01\x23\x04\x56\x15\x01\x2C"s +
                  std::string(37, 0) + "\x01\0"s);
    EXPECT_EQ(shown_, "");
}

TEST_F(Svf2Dsvf, TranslatesStatements) {
    const struct {
        const char *what, *options, *svf, *records;
    } kCases[] = {
        {"a wait goes before its scan and holds for the next", "",
         "SIR 8 TDI (A5); RUNTEST 100 TCK; SDR 8 TDI (00);",
         "DRUNTEST 0x00000064|DSIR 0x08 0xa5|DSDRSIZE 0x00000008|DTDOMASK 0x00|DSDRTDO 0x00 0x00|"},
        {"but not for the one after it", "-useDSDR",
         "SDR 4 TDI (0); RUNTEST 1 TCK; SDR 4 TDI (1); SDR 4 TDI (2);",
         "DRUNTEST 0x00000001|DSDRSIZE 0x00000004|DTDOMASK 0x00|DSDR 0x00|DSDR 0x01|"
         "DRUNTEST 0x00000000|DSDR 0x02|"},
        {"waits add up", "", "SIR 1 TDI (1); RUNTEST 100 TCK; ! remark\n runtest 1E2 tck; // remark",
         "DRUNTEST 0x000000C8|DSIR 0x01 0x01|"},
        {"a wait without a scan before it is a record", "",
         "SIR 1 TDI (1); RUNTEST 9 TCK; STATE IDLE; RUNTEST 5 TCK; RUNTEST DRPAUSE 6 TCK; SIR 1 TDI (0);",
         "DRUNTEST 0x00000009|DSIR 0x01 0x01|DSTATE 0x01|DWAIT 0x01 0x01 0x00000005|"
         "DWAIT 0x06 0x06 0x00000006|DRUNTEST 0x00000000|DSIR 0x01 0x00|"},
        {"which the old player doesn't know", "-v2 -dwait", "RUNTEST 5 TCK; SIR 1 TDI (0); STATE IDLE;",
         "DRUNTEST 0x00000005|DSDRSIZE 00000000|DSDR|DRUNTEST 0x00000000|DSIR 0x01 0x00|"},
        {"a reset isn't left out behind a scan", "",
         "SIR 1 TDI (1); RUNTEST 7 TCK; RUNTEST RESET 5 TCK; SIR 1 TDI (0); RUNTEST IDLE 1 TCK ENDSTATE "
         "RESET;",
         "DRUNTEST 0x00000007|DSIR 0x01 0x01|DWAIT 0x00 0x00 0x00000005|"
         "DRUNTEST 0x00000000|DSIR 0x01 0x00|DWAIT 0x01 0x00 0x00000001|"},
        {"nor one that ends the scan", "",
         "ENDIR RESET; SIR 1 TDI (1); RUNTEST 5 TCK; ENDIR IDLE; SIR 1 TDI (0);",
         "DRUNTEST 0x00000000|DSIR 0x01 0x01|DSTATE 0x00|DWAIT 0x01 0x01 0x00000005|DSIR 0x01 0x00|"},
        {"each wait has its own greatest time", "", "RUNTEST 1E-3 SEC MAXIMUM 2E-3 SEC; RUNTEST 3E-3 SEC;",
         "DWAIT 0x01 0x01 0x000003E8|DWAIT 0x01 0x01 0x00000BB8|"},
        {"or stay apart", "-dwait", "RUNTEST RESET 1 TCK; RUNTEST 2 TCK ENDSTATE IRPAUSE;",
         "DWAIT 0x00 0x00 0x00000001|DWAIT 0x00 0x0D 0x00000002|"},
        {"a time is the same at every frequency", "",
         "RUNTEST 1000E-6 SEC; FREQUENCY 2.5E3 HZ; RUNTEST 1.0e-3 SEC;",
         "DWAIT 0x01 0x01 0x000003E8|DWAIT 0x01 0x01 0x000003E8|"},
        {"a count lasts at least as long as the time beside it", "-dwait",
         "RUNTEST IDLE 2 TCK 1.00E-02 SEC; RUNTEST 1000 TCK 1000E-6 SEC;",
         "DWAIT 0x01 0x01 0x00002710|DWAIT 0x01 0x01 0x000003E8|"},
        {"the least wait", "-runmin 16 -multiple_runtest", "RUNTEST 3 TCK;",
         "DRUNTEST 0x00000010|DSDRSIZE 00000000|DSDR|"},
        {"the header is shifted first", "", "HIR 3 TDI (5); TIR 2 TDI (1); SIR 4 TDI (F) SMASK (9); HIR 0;",
         "DRUNTEST 0x00000000|DSIR 0x09 0x00cd|"},
        {"only what has a mask is compared around the scan", "",
         "HDR 4 TDI (1) TDO (2) MASK (3); TDR 4 TDI (4) TDO (5); SDR 8 TDI (66) TDO (77);",
         "DSDRSIZE 0x00000010|DTDOMASK 0x0ff3|DRUNTEST 0x00000000|DSDRTDO 0x4661 0x5772|"},
        {"TDI and MASK stay, TDO doesn't", "", "SDR 4 TDI (1) TDO (2) MASK (3); SDR 4 TDO (4); SDR 4;",
         "DSDRSIZE 0x00000004|DTDOMASK 0x03|DRUNTEST 0x00000000|DSDRTDO 0x01 0x02|DSDRTDO 0x01 0x04|"
         "DTDOMASK 0x00|DSDRTDO 0x01 0x00|"},
        {"no tests", "-s", "SDR 4 TDI (1) TDO (2);",
         "DSDRSIZE 0x00000004|DTDOMASK 0x00|DRUNTEST 0x00000000|DSDRTDO 0x01 0x00|"},
        {"the old player", "-v2", "STATE RESET; SIR 1 TDI (1); RUNTEST 2 TCK;",
         "DRUNTEST 0x00000002|DSIR 0x01 0x01|DSDRSIZE 00000000|DSDR|"},
        {"instructions in order", "-inorder", "SIR 1 TDI (1); RUNTEST 2 TCK;",
         "DSIR 0x01 0x01|DWAIT 0x01 0x01 0x00000002|"},
        {"the states that all players know", "", "STATE IDLE; STATE DRPAUSE; STATE RESET IDLE;",
         "DSTATE 0x01|DSTATE 0x00|DSTATE 0x01|"},
        {"all states", "-extensions", "STATE IRPAUSE; STATE DRPAUSE;",
         "DSTATE 0x01|DSTATE 0x02|DSTATE 0x09|DSTATE 0x0a|DSTATE 0x0c|DSTATE 0x0d|"
         "DSTATE 0x0e|DSTATE 0x0f|DSTATE 0x02|DSTATE 0x03|DSTATE 0x05|DSTATE 0x06|"},
        {"a path from where a scan ended", "", "ENDIR IRPAUSE; SIR 1 TDI (0); STATE IREXIT2 IRUPDATE IDLE;",
         "DRUNTEST 0x00000000|DSIR 0x01 0x00|DSTATE 0x01|"},
        {"no way out of a Pause that a scan has left", "-extensions -inorder",
         "STATE IRPAUSE; SIR 1 TDI (0); STATE IDLE;",
         "DSTATE 0x01|DSTATE 0x02|DSTATE 0x09|DSTATE 0x0a|DSTATE 0x0c|DSTATE 0x0d|DSIR 0x01 0x00|DSTATE "
         "0x01|"},
        {"or a wait", "-extensions",
         "ENDIR IRPAUSE; SIR 1 TDI (0); RUNTEST IRPAUSE 7 TCK; STATE IREXIT2 IRUPDATE IDLE;",
         "DENDIR 0x01|DRUNTEST 0x00000007|DSIR 0x01 0x00|DSTATE 0x01|"},
        {"but out of one in which the player stands", "-extensions -dwait",
         "ENDIR IRPAUSE; SIR 1 TDI (0); STATE IREXIT2 IRUPDATE IDLE; RUNTEST DRPAUSE 7 TCK; STATE IDLE;",
         "DENDIR 0x01|DSIR 0x01 0x00|DSTATE 0x0e|DSTATE 0x0f|DSTATE 0x01|"
         "DWAIT 0x06 0x06 0x00000007|DSTATE 0x07|DSTATE 0x08|DSTATE 0x01|"},
        {"an end state waits for the RUNTEST of the scan before", "-extensions",
         "SIR 1 TDI (0); ENDIR IRPAUSE; RUNTEST 7 TCK;", "DRUNTEST 0x00000007|DSIR 0x01 0x00|DENDIR 0x01|"},
        {"source text", "-dprintsrc 2 -dmaxsrclines 3", "TRST\r\nOFF; ;\n RUNTEST 1 TCK;\nTRST Z;",
         "DCOMMENT TRST OFF;|DWAIT 0x01 0x01 0x00000001|DCOMMENT RUNTEST 1 TCK;|"},
        {"pins", "", "PIOMAP (IN a OUT b INOUT c); PIO (H u Z);", ""},
    };
    for (const auto& [what, options, svf, records] : kCases) {
        EXPECT_EQ(translate(svf, options), 1) << what << shown_;
        EXPECT_EQ(listing(), "DREPEAT 0x20|"s + records + "DCOMPLETE|") << what;
    }
}

TEST_F(Svf2Dsvf, SplitsLongScans) {
    translate(
        "SDR 150 TDI (333333 2222222222222222 1111111111111111) TDO (5); RUNTEST 7 TCK; SDR 64 TDI (4);",
        "-fpga -r 5 -rlen 64");
    EXPECT_EQ(
        listing(),
        "DREPEAT 0x00|DSDRSIZE 0x00000040|DRUNTEST 0x00000000|DSDRTDOB 0x1111111111111111 0x0000000000000005|"
        "DSDRTDOC 0x2222222222222222 0x0000000000000000|DSDRSIZE 0x00000016|DSDRTDOE 0x333333 0x000000|"
        "DWAIT 0x01 0x01 0x00000007|"
        "DSDRSIZE 0x00000040|DTDOMASK 0x0000000000000000|DSDRTDO 0x0000000000000004 0x0000000000000000|"
        "DCOMPLETE|");
}

TEST_F(Svf2Dsvf, ReadsFieldsAcrossLinesAndBlocks) {
    std::string digits, lines;
    for (unsigned i = 0; digits.size() < 300'001; ++i) {
        digits += "0123456789abcdef"[i * i / 7 % 16];
        lines += digits.back() + (i % 777 == 0 ? "\r\n"s : "");
    }
    const std::string scan = "SDR 1200004 TDI (" + std::string(500'000, '0') + lines + ");";
    ASSERT_EQ(translate(scan + "SDR 8 TDI (0);" + scan, "-usedsdr"), 1);
    EXPECT_TRUE(listing().ends_with("|DSDR 0x0" + digits + "|DCOMPLETE|"));
    const std::string warning = "refuses more than 7000 bytes at once";
    EXPECT_EQ(shown_.find(warning), shown_.rfind(warning)) << "once is enough";
    EXPECT_THAT(shown_, HasSubstr(warning));
}

TEST_F(Svf2Dsvf, WarnsAndGoesOn) {
    const struct {
        const char *svf, *warning, *record;
        int result = 1;
    } kCases[] = {
        {"SIR 8 TDI (1FF);", "Ignoring excess MSB chars in field", "DSIR 0x08 0xff|"},
        {"SIR 3 TDI (D);", "1's in 1 MSB bits of leading hex char (D) will be ignored", "DSIR 0x03 0x05|"},
        {"RUNTEST 5 SCK;", "Delay must be in terms of TCK count", "DWAIT 0x01 0x01 0x00000005|"},
        {"FREQUENCY -1 HZ;", "Only positive real numbers allowed", ""},
        {"TRST ABSENT; TRST ON;", "No TRSTs allowed after TRST ABSENT", ""},
        {"RUNTEST 1 TCK; TRST ABSENT;", "ABSENT must be placed before", ""},
        {"TRST MAYBE;", "Unknown TRST type", ""},
        {"PIO (H);", "No PIOMAP defined; skipping data", ""},
        {"LOOP (3); SIR 1 TDI (1);", "Unknown SVF keyword [loop]", "DSIR 0x01 0x01|", 0},
    };
    for (const auto& [svf, warning, record, result] : kCases) {
        EXPECT_EQ(translate(svf), result) << svf;
        EXPECT_THAT(shown_, HasSubstr("Warning: "s + warning));
        EXPECT_TRUE(listing().ends_with(record + "DCOMPLETE|"s)) << listing();
    }
}

TEST_F(Svf2Dsvf, RefusesDamagedFilesAndNamesTheLine) {
    const std::pair<std::string, const char*> kCases[] = {
        {std::string(99, 'w') + ";", "token exceeds 98 characters"},
        {"SDR " + std::string(31, '0') + ";", "number exceeds [30] digits"},
        {"SDR x;", "Number expected"},
        {"SDR -1;", "Expected positive number"},
        {"SDR 0;", "Data length must be > 0"},
        {"SDR 4294967295 TDI (0);", "[length] range[0 <= 4294967295 <= 2147483647]"},
        {"SIR 65536 TDI (0); TRST ON;", "[SIR length] range[1 <= 65536 <= 65535]"},
        {"SDR 8 TDI (0); SDR 9;", "SVF rule violation"},
        {"SDR 8 TDI (0g);", "Invalid SVF data [g]"},
        {"SDR 8 TDI (00", "Token [)] not found"},
        {"SDR 8 TDI (00)", "Token [;] not found"},
        {"LOOP 3", "Token [;] not found"},
        {"SDR 8 TDI (0) TDI (0);", "Unknown token or TDI already specified"},
        {"SDR 8 TMS (0);", "Invalid SDR format [tms]"},
        {"RUNTEST DRSHIFT 1 TCK;", "[drshift]: invalid run state"},
        {"RUNTEST IDLE;", "Unsupported RUNTEST time/count format"},
        {"RUNTEST -1 TCK;", "Positive number required"},
        {"RUNTEST 1.x TCK;", "Incorrect real number syntax"},
        {"RUNTEST 1e TCK;", "Exponent sign ?"},
        {"RUNTEST 1 HOUR;", "Token [sec] not found"},
        {"RUNTEST 4294967296 TCK;", "[run count] range"},
        {"RUNTEST 1 SEC MAXIMUM SEC;", "Invalid RUNTEST max spec"},
        {"RUNTEST 2 SEC MAXIMUM 1 SEC;", "Min time (2.00e+00) > Max time (1.00e+00)"},
        {"RUNTEST 2E6 TCK 1 SEC MAXIMUM 1 SEC;",
         "2.00e+00 (Run count 2.00e+06/1.00e+06 Hz) > max (1.00e+00) sec"},
        {"RUNTEST 1 TCK ENDSTATE;", "Invalid ENDSTATE"},
        {"RUNTEST 1 TCK TWICE;", "Invalid RUNTEST format"},
        {"ENDDR DRSHIFT;", "[drshift]: invalid end state"},
        {"STATE HOME;", "[home]: invalid path/stable state"},
        {"STATE DRSHIFT;", "[drshift]: invalid stable state"},
        {"STATE IDLE DRPAUSE;", "Invalid pathstate from state idle"},
        {"STATE IDLE DRSELECT;", "[drselect]: stable state must be RESET/IDLE/DRPAUSE/IRPAUSE"},
        {"FREQUENCY 1 MHZ;", "Incorrect FREQUENCY format"},
        {"PIOMAP (UP a);", "Unknown/outdated PIOMAP data format"},
        {"PIOMAP (IN a OUT A);", "Invalid PIOMAP data"},
        {"PIOMAP (IN a); PIO (Q);", "Unexpected PIO char"},
        {"PIOMAP (IN a); PIO (HH);", "PIO char count != count in last PIOMAP (1)"},
        {"PIOMAP (IN a); PIO (X);", "Incorrect input pin data"},
        {"PIOMAP (OUT a); PIO (Z);", "Incorrect output pin data"},
    };
    for (const auto& [svf, error] : kCases) {
        EXPECT_EQ(translate("! first line\nTRST OFF;\n" + svf), kThrown) << svf;
        EXPECT_THAT(shown_, AllOf(HasSubstr(error), HasSubstr("[in.svf: line 3]:")));
        EXPECT_THAT(listing(), Not(HasSubstr("DCOMPLETE")));
    }
}

TEST_F(Svf2Dsvf, RefusesWrongCommandLinesAndLeavesTheFilesAlone) {
    const std::pair<const char*, const char*> kCases[] = {
        {"-rlen 100 -i in -o out", "Use \"-fpga\" option when specifying FPGA/PROM rec length"},
        {"-fpga -rlen 60 -i in -o out", "Record length must be >= 64 or a multiple of 4"},
        {"-r 256 -i in -o out", "[repeat count] range[0 <= 256 <= 255]"},
        {"-dprintsrc 4 -i in -o out", "Print/Display control value must be in range [0..3]"},
        {"-i in -o out -r", "svf2dsvf: specify programming retry count"},
        {"-i in -o out -ver", "svf2dsvf: specify DSVF version string"},
        {"-i in -o out -q", "svf2dsvf: unknown option [-q]"},
        {"-i absent -o out", "(svf2dsvf) cannot open [absent]"},
        {"-i . -o out", "(svf2dsvf) cannot open [.]"},
        {"-i in -o ./in", "(svf2dsvf) Output filename same as input"},
        {"-o link -i in", "(svf2dsvf) Input filename same as output"},
        {"-i in -o out -l link", "same as input"},
        {"-i in -o out -l ./out", "(svf2dsvf) Two outputs are the same file [out]"},
        {"-i in -o new -a ./new", "(svf2dsvf) Two outputs are the same file [new]"},
        {"-i in -o no/out", "missing [outfile] filename"},
        {"-i in", "Missing input or output file"},
        {"-i in -o out stray -dshowallopts", "*** Internal options:"},
    };
    std::filesystem::create_symlink(folder_.write("in", "TRST ON;"), "link");
    folder_.write("out", "old");
    for (const auto& [line, message] : kCases) {
        EXPECT_EQ(run("-d "s + line), kThrown) << line;
        EXPECT_THAT(shown_, HasSubstr(message));
        EXPECT_EQ(folder_.read("in") + folder_.read("out"), "TRST ON;old") << line;
    }
}

TEST_F(Svf2Dsvf, AsksBeforeItReplacesAFile) {
    folder_.write("in", "");
    const std::string empty = "\x07\x20\0"s;
    const std::tuple<const char*, const char*, std::string> kCases[] = {{"", "what?\nOverwrite\n", empty},
                                                                        {"", "e\no\n", "old"},
                                                                        {"", "", "old"},
                                                                        {"-w", "", empty},
                                                                        {"-c", "", "old" + empty}};
    for (const auto& [option, keys, expected] : kCases) {
        folder_.write("out", "old");
        typeAhead(keys);
        EXPECT_EQ(run("-i in -o out "s + option), expected == "old" ? kThrown : 1);
        EXPECT_EQ(folder_.read("out"), expected);
    }
}

TEST_F(Svf2Dsvf, JoinsItsInputsAndKeepsALog) {
    folder_.write("one", "SIR 1 TDI (1);");
    folder_.write("two", "RUNTEST 2 SCK;");
    EXPECT_EQ(run("-i one two -o out -a listing -l log"), 1);
    EXPECT_EQ(listing(), "DREPEAT 0x20|DRUNTEST 0x00000002|DSIR 0x01 0x01|DCOMPLETE|");
    EXPECT_THAT(folder_.read("log"),
                AllOf(HasSubstr("5.03\nStart  : "), HasSubstr("[two: line 1]:\nFinish : "),
                      HasSubstr("Elapsed Time (00:")));
}

TEST_F(Svf2Dsvf, TakesNoMemoryForBitsThatAreOnlyCounted) {
    const std::string longest = " 2147483647 TDI (1) SMASK (1) MASK (1);";
    rusage before, after;
    ::getrusage(RUSAGE_SELF, &before);
    EXPECT_EQ(translate("HDR" + longest + "TDR" + longest + "HIR" + longest + "STATE RESET;"), 1);
    ::getrusage(RUSAGE_SELF, &after);
    EXPECT_LT(after.ru_maxrss - before.ru_maxrss, 50'000) << "in kilobytes";
}

TEST_F(Svf2Dsvf, LeavesNoWholeFileWhenItIsGivenUp) {
    int questions = 0;
    const Port::WorkLimit limit([&] { return ++questions < 5; });
    EXPECT_EQ(translate("SDR 2147483647 TDI (0);"), kThrown);
    EXPECT_THAT(shown_, HasSubstr("given up"));
    EXPECT_LT(folder_.read("out.dsvf").size(), 1'000'000u);
}

TEST_F(Svf2Dsvf, FailsOnAFullDisk) {
    folder_.write("in", "SDR 8000 TDI (0);");
    const platform::FullDisk full(1000);
    EXPECT_EQ(run("-i in -o out"), kThrown);
    EXPECT_THAT(shown_, HasSubstr("Output file error"));
}

}  // namespace
