#include <gmock/gmock.h>

#include <cstdlib>
#include <functional>
#include <random>

#include "cable/comm/files/DsvfFile.h"
#include "cable/comm/files/StaplFile.h"
#include "cable/comm/files/SvfFile.h"
#include "cable/support/ErrorCode.h"
#include "tests/stapl/Arrays.h"
#include "tests/stapl/StaplPlayer.h"
#include "tests/support/FailingClose.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;
using namespace std::string_literals;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::StartsWith;
using Bytes = std::vector<std::uint8_t>;

// An empty array is absent.
bool scan(CommIo& file, std::uint8_t mode, int bits, const Bytes& tdi, const Bytes& tdiMask = {},
          const Bytes& tdo = {}, const Bytes& tdoMask = {}) {
    const auto orNull = [](const Bytes& bytes) { return bytes.empty() ? nullptr : bytes.data(); };
    return file.write(mode, orNull(tdi), bits, orNull(tdiMask), orNull(tdo), tdo.empty() ? 0 : bits,
                      orNull(tdoMask));
}

struct Case {
    const char* what;
    void (*write)(CommIo& file);
    std::string text;
};

class VectorFiles : public ::testing::Test {
protected:
    bool open(CommIo& file, const std::string& name, int number = kNewFile) {
        return file.open((folder_ / name).c_str(), number, 0, MODE_BS, false, false);
    }
    template <class File>
    std::string written(auto write, int number = kNewFile) {
        File file;
        EXPECT_TRUE(open(file, "file.out", number));
        write(file);
        file.close(false);
        return folder_.read("file.out");
    }
    template <class File>
    void expectStatements(const std::string& endOfHeader, const std::string& trailer,
                          std::span<const Case> cases) {
        for (const Case& one : cases) {
            std::string text = written<File>(one.write);
            text.erase(0, text.find(endOfHeader) + endOfHeader.size());
            EXPECT_EQ(text.substr(0, text.rfind(trailer)), one.text) << one.what;
        }
    }

    const TestConsole console_;
    const platform::TestFolder folder_;
};

TEST_F(VectorFiles, SvfHasAStatementForEachOperation) {
    const Case kCases[] = {
        {"spare bits are dropped",
         [](CommIo& file) {
             scan(file, BS_ATOMIC_IR_SCAN, 10, {0xC5, 0xFF});
         },
         "SIR 10 TDI (03c5) ;\n"},
        {"masks are written when they change",
         [](CommIo& file) {
             for (const Bytes& mask : {Bytes{1}, Bytes{1}, Bytes{2}})
                 scan(file, BS_ATOMIC_DR_SCAN, 8, {0xA5}, {15}, {3}, mask);
         },
         "SDR 8 TDI (a5) SMASK (0f) TDO (03) MASK (01) ;\nSDR 8 TDI (a5) TDO (03) ;\nSDR 8 TDI (a5) TDO (03) "
         "MASK (02) ;\n"},
        {"or when a reader has forgotten them",
         [](CommIo& file) {
             scan(file, BS_ATOMIC_DR_SCAN, 8, {1}, {15});
             scan(file, BS_ATOMIC_DR_SCAN, 4, {1});
             scan(file, BS_ATOMIC_DR_SCAN, 8, {1});
             scan(file, BS_ATOMIC_DR_SCAN, 8, {1}, {15});
         },
         "SDR 8 TDI (01) SMASK (0f) ;\nSDR 4 TDI (01) ;\nSDR 8 TDI (01) ;\nSDR 8 TDI (01) SMASK (0f) ;\n"},
        {"a scan without masks doesn't inherit those of the one before",
         [](CommIo& file) {
             scan(file, BS_START_DR_SCAN, 4, {1}, {3}, {2}, {6});
             scan(file, BS_EXIT_SCAN, 4, {0});
             scan(file, BS_ATOMIC_DR_SCAN, 8, {0xFF});
             for (int i = 0; i < 2; ++i) scan(file, BS_ATOMIC_DR_SCAN, 8, {0xFF}, {}, {4});
         },
         "SDR 8 TDI (01) SMASK (f3) TDO (02) MASK (06) ;\nSDR 8 TDI (ff) SMASK (ff) ;\n"
         "SDR 8 TDI (ff) TDO (04) MASK (ff) ;\nSDR 8 TDI (ff) TDO (04) ;\n"},
        {"a comment hides no statement",
         [](CommIo& file) {
             for (const char* piece : {"//", " a"}) file.writeComment(piece, 2);
             scan(file, BS_ATOMIC_DR_SCAN, 4, {1});
             file.writeComment("!\n", 2);
             file.waitTck(2);
         },
         "// a\nSDR 4 TDI (01) ;\n!\nRUNTEST 2 TCK;\n"},
        {"pieces are joined, also those that lack a value",
         [](CommIo& file) {
             scan(file, BS_START_DR_SCAN, 4, {0x1});
             scan(file, BS_CONTINUE_SCAN, 8, {0x32}, {0x54}, {0x76});
             scan(file, BS_EXIT_SCAN, 8, {});
         },
         "SDR 20 TDI (000321) SMASK (0ff54f) TDO (000760) MASK (000ff0) ;\n"},
        {"a scan ends when its state is left",
         [](CommIo& file) {
             scan(file, BS_CONTINUE_SCAN, 4, {1});
             file.navigateTAP(STATE_SHIFT_DR, STATE_TEST_LOGIC_RESET);
             file.setCableOption("set_shift_mode", "SHIFT_IR");
             scan(file, BS_CONTINUE_SCAN, 4, {2});
         },
         "SDR 4 TDI (01) ;\nSTATE RESET;\nSIR 4 TDI (02) ;\n"},
        {"headers and trailers",
         [](CommIo& file) {
             scan(file, BS_HDR_SCAN, 0, {});
             for (const auto mode : {BS_HIR_SCAN, BS_TDR_SCAN, BS_TIR_SCAN}) scan(file, mode, 1, {1});
             EXPECT_FALSE(scan(file, SS_DOWNLOAD, 1, {1}));
         },
         "HDR 0 ;\nHIR 1 TDI (01) ;\nTDR 1 TDI (01) ;\nTIR 1 TDI (01) ;\n"},
        {"waits",
         [](CommIo& file) {
             file.waitTck(0);
             file.waitTime(0, true);
             file.waitTck(STATE_PAUSE_DR, 100);
             file.waitTck(UINT32_MAX);
             file.waitTime(STATE_SHIFT_DR, 0, true);
             file.waitTime(7, true);
         },
         "RUNTEST DRPAUSE 100 TCK;\nRUNTEST 4294967295 TCK;\nRUNTEST IDLE 0E-6 SEC;\nRUNTEST 7E-6 SEC;\n"},
        {"a wait names its state where a player would take another one",
         [](CommIo& file) {
             file.waitTck(STATE_TEST_LOGIC_RESET, 5);
             file.waitTck(2);
             scan(file, BS_ATOMIC_IR_SCAN, 4, {1});
             for (int i = 0; i < 2; ++i) file.waitTime(100, true);
             file.gotoState(STATE_PAUSE_DR);
             file.waitTck(3);
             file.navigateTAP(STATE_PAUSE_DR, STATE_RUN_TEST_IDLE);
             file.waitTck(4);
         },
         "RUNTEST RESET 5 TCK;\nRUNTEST 2 TCK;\nSIR 4 TDI (01) ;\nRUNTEST IDLE 100E-6 SEC;\n"
         "RUNTEST 100E-6 SEC;\nSTATE  DRPAUSE;\nRUNTEST DRPAUSE 3 TCK;\nRUNTEST IDLE 4 TCK;\n"},
        {"states",
         [](CommIo& file) {
             file.gotoState(STATE_SHIFT_IR);
             file.setCableOption("use_state_statement", "true");
             for (const auto state : {STATE_SELECT_DR_SCAN, STATE_CAPTURE_DR, STATE_RUN_TEST_IDLE})
                 file.gotoState(state);
             file.scanEndState(SCAN_IR, STATE_PAUSE_IR);
             EXPECT_FALSE(file.scanEndState(SCAN_DR, STATE_SHIFT_DR));
             EXPECT_FALSE(file.gotoState(static_cast<TAP_STATE>(16)));
         },
         "STATE  DRSELECT DRCAPTURE IDLE;\nENDIR IRPAUSE;\n"},
        {"the options for other programmers",
         [](CommIo& file) {
             file.setCableOption("svf_no_freq_statement", "false");
             file.setCableOption("write_spi_data", "true");
             scan(file, BS_CONTINUE_SCAN, 8, {1});
             scan(file, BS_EXIT_SCAN, 4, {2});
             file.waitTime(5, true);
         },
         "FREQUENCY 1E6 HZ;\nSDR 8 TDI (01) ;\nSDR 4 TDI (02) ;\nWAITTIME 5 uSec;\n"},
        {"long lines", [](CommIo& file) { scan(file, BS_ATOMIC_DR_SCAN, 1912, Bytes(239, 0xEE)); },
         "SDR 1912 TDI (" + std::string(232, 'e') + "\n" + std::string(246, 'e') + "\n) ;\n"},
    };
    expectStatements<SvfFile>("STATE RESET;\nSTATE IDLE;\n", "", kCases);
}

TEST_F(VectorFiles, SvfGoesOnBehindAnOldFileAndShowsItsStatementsOnRequest) {
    folder_.write("file.out", "// old\n");
    ::setenv("DOR_TAMBOR_SHOWSVFINLOG", "1", 1);
    std::string text;
    const std::string shown = console_.shownBy(
        [&] { text = written<SvfFile>([](CommIo& file) { file.waitTck(3); }, kAppendedFile); });
    ::unsetenv("DOR_TAMBOR_SHOWSVFINLOG");
    EXPECT_THAT(text, StartsWith("// old\n// Created using Dorvel Pel Software ["));
    EXPECT_EQ(shown,
              "TRST OFF;\nENDIR IDLE;\nENDDR IDLE;\nSTATE RESET;\nSTATE IDLE;\n"
              "HIR 0;\nTIR 0;\nHDR 0;\nTDR 0;\nRUNTEST IDLE 3 TCK;\n");
    EXPECT_TRUE(text.ends_with("\n\n" + shown));
}

TEST_F(VectorFiles, StaplHasAStatementForEachOperation) {
    const Case kCases[] = {
        {"scans",
         [](CommIo& file) {
             scan(file, BS_ATOMIC_IR_SCAN, 8, {0xA5});
             scan(file, BS_ATOMIC_DR_SCAN, 8, {0xA5}, {}, {0x00}, {0x7F});
             scan(file, BS_HIR_SCAN, 2, {3});
             scan(file, BS_TDR_SCAN, 0, {});
         },
         "IRSCAN 8, $a5\n ;\nDRSCAN 8, $a5\n, COMPARE $00\n, $7f\n, X;\nIF (!X) THEN GOTO F;\nPREIR 2, $03\n "
         ";\nPOSTDR 0 ;\n"},
        {"a loop of retries",
         [](CommIo& file) {
             file.startOperation(3);
             scan(file, BS_ATOMIC_DR_SCAN, 4, {1});
             file.waitTime(STATE_RUN_TEST_IDLE, 1000, true);
             scan(file, BS_ATOMIC_DR_SCAN, 8, {2}, {}, {3});
         },
         "DRSCAN 4, $01\n ;\nD = 1000;\nFOR I=1 TO 3;\nWAIT IDLE, D USEC;\nDRSCAN 8, $02\n, COMPARE $03\n, "
         "$ff\n, X;\n"
         "IF (!X) THEN DRSCAN 4, $01\n ;\nIF (!X) THEN CALL ADJUST_DELAY;\nIF (X)  THEN I=3;\nNEXT I;\nIF "
         "(!X) THEN GOTO F;\n"},
        {"loops that no compare ends",
         [](CommIo& file) {
             file.startOperation(3);
             for (const std::uint32_t clocks : {1, 2}) file.waitTck(clocks);
         },
         "D = 1;\nFOR I=1 TO 3;\nWAIT D CYCLES;\nI=3;\nNEXT I;\nD = 2;\nFOR I=1 TO 3;\nWAIT D "
         "CYCLES;\nI=3;\nNEXT I;\n"},
        {"no loop behind an instruction",
         [](CommIo& file) {
             file.startOperation(3);
             scan(file, BS_ATOMIC_IR_SCAN, 4, {1});
             file.waitTck(0);
             file.waitTck(STATE_PAUSE_DR, 5);
             file.setCableOption("reset_wait_time", "false");
             file.waitTime(6, true);
             file.scanEndState(SCAN_DR, STATE_PAUSE_DR);
         },
         "IRSCAN 4, $01\n ;\nD = 5;\nWAIT D CYCLES;\nWAIT D USEC;\nDRSTOP DRPAUSE;\n"},
        {"a wait that is more than an integer holds", [](CommIo& file) { file.waitTck(UINT32_MAX - 2); },
         "D = 2147483647;\nWAIT D CYCLES;\nD = 2147483646;\nWAIT D CYCLES;\n"},
        {"a long scan without compression",
         [](CommIo& file) {
             file.setCableOption("stapl_compression", "false");
             scan(file, BS_START_DR_SCAN, 72 * 8, Bytes(72, 0x11));
             scan(file, BS_EXIT_SCAN, 8, {0x22});
         },
         "DRSCAN 584, $22" + std::string(142, '1') + "\n11\n ;\n"},
    };
    expectStatements<StaplFile>("STATE RESET IDLE;\n", "\nSUCCESS:", kCases);
}

TEST_F(VectorFiles, StaplCommentsNeverBecomeStatements) {
    ::setenv("DOR_TAMBOR_ENV_STAPL_PRINT_COMMENT", "true", 1);
    const std::string text = written<StaplFile>([](CommIo& file) {
        for (const std::string comment : {"//a\"; EXIT 1; \"\nEXIT 2;", "/", "//b\rEXIT 3;\r\nEXIT 4;\r"})
            file.writeComment(comment.c_str(), static_cast<int>(comment.size()));
    });
    ::unsetenv("DOR_TAMBOR_ENV_STAPL_PRINT_COMMENT");
    board::Board board({});
    EXPECT_THAT(stapl::play(text, board).printed,
                ElementsAre("\"a'; EXIT 1; '\"", "\"\"", "\"b\"", "\"Successful File Execution.\""));
}

TEST_F(VectorFiles, StaplRetriesWithGrowingWaitsAndThenFails) {
    for (const bool waitsWithRetry : {true, false}) {
        const std::string text = written<StaplFile>([&](CommIo& file) {
            file.startOperation(3);
            file.setCableOption("wait_with_retry", textOf(waitsWithRetry));
            file.waitTime(2400, true);
            // An identification code begins with a 1.
            scan(file, BS_ATOMIC_DR_SCAN, 1, {0}, {}, {0});
        });
        board::Board board({.devices = {*board::findDeviceType("4tlx25")}});
        const stapl::Played played = stapl::play(text, board);
        EXPECT_EQ(played.exitCode, 16);
        EXPECT_EQ(played.waitedMicroseconds, (waitsWithRetry ? std::vector<std::int64_t>{2400, 3000, 3750}
                                                             : std::vector<std::int64_t>{2400}));
    }
}

TEST_F(VectorFiles, StaplCompressesArraysWhereThatPays) {
    std::mt19937 random(1);
    const auto noise = [&](std::size_t size) {
        Bytes bytes(size);
        std::ranges::generate(bytes, [&] { return static_cast<std::uint8_t>(random()); });
        return bytes;
    };
    const auto repeated = [](const Bytes& bytes, int times) {
        Bytes all;
        while (times-- > 0) all.insert(all.end(), bytes.begin(), bytes.end());
        return all;
    };
    const std::pair<Bytes, char> kCases[] = {{Bytes(5, 0), '$'},
                                             {Bytes(259, 0), '@'},
                                             {repeated(noise(7), 3000), '@'},
                                             {noise(3000), '$'},
                                             {repeated(noise(8191), 4), '@'},
                                             {repeated(noise(8192), 4), '$'}};
    for (const auto& [bytes, mark] : kCases) {
        const std::string text = written<StaplFile>(
            [&](CommIo& file) { scan(file, BS_ATOMIC_DR_SCAN, static_cast<int>(8 * bytes.size()), bytes); });
        EXPECT_EQ(text.find("more than 16K bits") != text.npos, bytes.size() >= 2048);
        std::string literal = text.substr(text.find_first_of("$@"));
        literal.erase(literal.find(' '));
        std::erase(literal, '\n');
        EXPECT_EQ(literal[0], mark) << bytes.size();
        std::vector<bool> expected;
        for (std::size_t i = 0; i < 8 * bytes.size(); ++i) expected.push_back(bytes[i / 8] >> i % 8 & 1);
        EXPECT_TRUE(stapl::bitsOf(literal) == expected) << bytes.size();
    }
}

TEST_F(VectorFiles, StaplChecksAllOfAFileThatItAppendsTo) {
    StaplCrc standard;
    standard.add("1234\r56789");
    EXPECT_EQ(standard.value(), 0x906E);

    folder_.write("file.out", "' old\r\n");
    board::Board board({});
    EXPECT_EQ(stapl::play(written<StaplFile>([](CommIo&) {}, kAppendedFile), board).exitCode, 0);
}

TEST_F(VectorFiles, StaplGoesOnWithAProgramBeforeItsEnd) {
    folder_.write("file.out", "' remark");
    std::string text;
    for (int session = 0; session < 3; ++session) {
        text = written<StaplFile>(
            [](CommIo& file) {
                file.writeHeader("' half a line", 13);
                // An identification code begins with a 1. A padding that is left over would show its third
                // bit.
                scan(file, BS_ATOMIC_DR_SCAN, 1, {0}, {}, {1});
                scan(file, BS_HDR_SCAN, 2, {0});
            },
            kAppendedFile);
    }
    board::Board board({.devices = {*board::findDeviceType("4tlx25")}});
    EXPECT_EQ(stapl::play(text, board).exitCode, 0) << text;

    const Port::TestMessages messages;
    for (const std::string& other : {"' no end\nEXIT 0;\n"s, text + "\n"}) {
        folder_.write("file.out", other);
        StaplFile file;
        EXPECT_FALSE(open(file, "file.out", kAppendedFile));
        EXPECT_EQ(folder_.read("file.out"), other);
    }
    EXPECT_THAT(messages.text(), HasSubstr("it is no STAPL program with the end that this system writes"));
}

TEST_F(VectorFiles, DsvfSavesItsTextThroughNoLink) {
    const Port::TestMessages messages;
    folder_.write("other", "kept");
    std::filesystem::create_symlink("other", folder_ / "out.svf");
    DsvfFile file;
    ASSERT_TRUE(open(file, "out.dsvf", kAppendedFile));
    file.setCableOption("save_svf", "true");
    scan(file, BS_ATOMIC_IR_SCAN, 4, {1});
    EXPECT_FALSE(file.setCableOption("flush_dsvf", "true"));
    EXPECT_EQ(folder_.read("other"), "kept");
}

TEST_F(VectorFiles, DsvfIsOneFileHoweverOftenItIsFlushedOrContinued) {
    const std::string start = "\x07\x20\x12\0\x12\x01"s, join = "\x07\0"s;
    const auto session = [&](int number) {
        DsvfFile file;
        ASSERT_TRUE(open(file, "OUT.DSVF", number));
        file.setCableOption("save_svf", "true");
        scan(file, BS_ATOMIC_IR_SCAN, 4, {1});
        file.waitTime(STATE_RUN_TEST_IDLE, 9, true);
        EXPECT_TRUE(file.setCableOption("flush_dsvf", "true"));
        file.setCableOption("device_type", "CPLD2");
        scan(file, BS_ATOMIC_IR_SCAN, 4, {2});
    };
    const std::string records =
        start + "\x04\0\0\0\x09\x02\x04\x01"s + join + "\x07\0\x13\0\x14\0\x12\0\x12\x01\x02\x04\x02"s;
    folder_.write("OUT.DSVF", "");
    session(kAppendedFile);
    session(kAppendedFile);
    EXPECT_EQ(folder_.read("OUT.DSVF"), records + join + records + '\0');
    session(kNewFile);
    EXPECT_EQ(folder_.read("OUT.DSVF"), records + '\0');
    const std::string svf = folder_.read("OUT.svf");
    EXPECT_EQ(svf.find("RUNTEST IDLE 9 TCK;"), svf.rfind("RUNTEST"));
    EXPECT_THAT(svf, HasSubstr("SIR 4 TDI (02)"));
    EXPECT_EQ(folder_.size(), 2);
}

TEST_F(VectorFiles, DsvfKeepsPaddingsAndEndStatesAcrossAFlush) {
    const auto recordsOf = [&](bool flushes) {
        return written<DsvfFile>([&](CommIo& file) {
            file.setCableOption("device_type", "prom2");
            scan(file, BS_HDR_SCAN, 12, {0x34, 2});
            file.scanEndState(SCAN_DR, STATE_PAUSE_DR);
            scan(file, BS_ATOMIC_DR_SCAN, 8, {0xAB});
            EXPECT_TRUE(!flushes || file.setCableOption("flush_dsvf", "true"));
            scan(file, BS_ATOMIC_DR_SCAN, 8, {0xCD});
        });
    };
    const std::string whole = recordsOf(false), flushed = recordsOf(true);
    const std::string lastScan = whole.substr(whole.find("\x0C\xD2\x34"s));
    EXPECT_THAT(flushed, ::testing::EndsWith(lastScan));
    EXPECT_GT(flushed.rfind("\x14\x01"s), flushed.find("\x0A\xB2\x34"s)) << "the end state";
}

TEST_F(VectorFiles, DsvfWithAGapIsNeverCompleted) {
    const Port::TestMessages messages;
    const std::string records = written<DsvfFile>([](CommIo& file) {
        file.writeComment("SIR 8;", 6);
        scan(file, BS_ATOMIC_IR_SCAN, 4, {1});
        EXPECT_FALSE(file.setCableOption("flush_dsvf", "true"));
        scan(file, BS_ATOMIC_IR_SCAN, 4, {2});
        takeLastError();
    });
    EXPECT_EQ(records, "\x07\x20\x12\0\x12\x01"s);
    EXPECT_EQ(takeLastError(), kTransferFailed);
    EXPECT_THAT(messages.text(), HasSubstr("SVF rule violation"));
}

TEST_F(VectorFiles, DsvfLosesItsEndWhenSomethingIsLostBehindAFlush) {
    const std::pair<const char*, void (*)(CommIo & file)> kLosses[] = {
        {"a full disk",
         [](CommIo& file) {
             const platform::FullDisk full(500);
             scan(file, BS_ATOMIC_DR_SCAN, 8000, Bytes(1000));
         }},
        {"a scan that counts as part of an unknown statement",
         [](CommIo& file) {
             file.writeComment("remark\n", 7);
             scan(file, BS_ATOMIC_IR_SCAN, 4, {2});
         }},
        {"a translation that stops behind an operand of zero",
         [](CommIo& file) {
             for (int i = 0; i < 2; ++i) scan(file, BS_ATOMIC_IR_SCAN, 4, {0});
             file.writeComment("SIR 8;", 6);
         }},
    };
    for (const auto& [what, lose] : kLosses) {
        const std::string records = written<DsvfFile>([&](CommIo& file) {
            scan(file, BS_ATOMIC_IR_SCAN, 4, {1});
            EXPECT_TRUE(file.setCableOption("flush_dsvf", "true"));
            lose(file);
            takeLastError();
        });
        EXPECT_EQ(takeLastError(), kTransferFailed) << what;
        EXPECT_NE(records.back(), '\0') << what;
    }
}

TEST_F(VectorFiles, DsvfFollowsNoLinkInPlaceOfItsTemporaryFile) {
    std::filesystem::create_symlink(folder_.write("victim", "precious"), folder_ / "out_tempTambor.svf");
    DsvfFile file;
    EXPECT_FALSE(open(file, "out.dsvf"));
    EXPECT_EQ(folder_.read("victim"), "precious");
}

TEST_F(VectorFiles, BelongToOneWriterAtATime) {
    SvfFile svf[2];
    StaplFile stapl[2];
    DsvfFile dsvf[2];
    for (const auto& [first, second] :
         {std::pair<CommIo*, CommIo*>{&svf[0], &svf[1]}, {&stapl[0], &stapl[1]}, {&dsvf[0], &dsvf[1]}}) {
        ASSERT_TRUE(open(*first, "file.out"));
        scan(*first, BS_ATOMIC_DR_SCAN, 8, {1});
        first->setCableOption("flush_dsvf", "");
        const std::string before = folder_.read("file.out");
        for (const int number : {kNewFile, kAppendedFile}) EXPECT_FALSE(open(*second, "file.out", number));
        EXPECT_EQ(folder_.read("file.out"), before);
        first->close(false);
        EXPECT_TRUE(open(*second, "file.out"));
        second->close(false);
    }
}

// The scan is one that the translation warns of. The text that it reads isn't open for writing any more.
TEST_F(VectorFiles, DsvfBelongsToItsWriterAlsoWhileItIsTranslated) {
    DsvfFile first, second;
    const auto openSecond = [&] { return open(second, "file.out", kAppendedFile); };
    struct Rival : Port::TestMessages {
        void msgWrite(MsgType, const wchar_t*) override {
            if (tries++ == 0) hasOpened = open();
        }
        std::function<bool()> open;
        int tries = 0;
        bool hasOpened = false;
    } rival;
    rival.open = openSecond;
    ASSERT_TRUE(open(first, "file.out"));
    scan(first, BS_ATOMIC_DR_SCAN, 80'000, Bytes(10'000, 0x5A));
    first.close(false);
    EXPECT_GT(rival.tries, 0);
    EXPECT_FALSE(rival.hasOpened);
    EXPECT_GT(folder_.read("file.out").size(), 10'000u);
    EXPECT_TRUE(openSecond());
}

TEST_F(VectorFiles, TellWhatOnlyTheirCloseTells) {
    SvfFile svf;
    StaplFile stapl;
    DsvfFile dsvf;
    for (CommIo* const file : std::initializer_list<CommIo*>{&svf, &stapl, &dsvf}) {
        const auto isTold = [&] {
            if (!open(*file, "file.out") || !scan(*file, BS_ATOMIC_DR_SCAN, 8, {1})) return false;
            takeLastError();
            if (!platform::letCloseFail()) return false;
            file->close(false);
            return takeLastError() == kTransferFailed;
        };
        EXPECT_EXIT(std::_Exit(isTold() ? 0 : 1), testing::ExitedWithCode(0), "");
    }
}

TEST_F(VectorFiles, FailTheCallThatMeetsAFullDisk) {
    SvfFile svf;
    StaplFile stapl;
    DsvfFile dsvf;
    for (CommIo* const file : std::initializer_list<CommIo*>{&svf, &stapl, &dsvf}) {
        EXPECT_FALSE(scan(*file, BS_ATOMIC_DR_SCAN, 8, {1})) << "before it is open";
        ASSERT_TRUE(open(*file, "file.out"));
        file->setCableOption("stapl_compression", "false");
        const Port::TestMessages messages;
        const platform::FullDisk full(2000);
        EXPECT_TRUE(scan(*file, BS_ATOMIC_DR_SCAN, 8, {1}));
        EXPECT_FALSE(scan(*file, BS_ATOMIC_DR_SCAN, 8000, Bytes(1000)));
        EXPECT_EQ(takeLastError(), kTransferFailed);
        EXPECT_FALSE(file->waitTck(1));
        file->close(false);
        EXPECT_THAT(messages.text(), HasSubstr("The file is incomplete."));
    }
    EXPECT_EQ(folder_.read("file.out"), "");
}

}  // namespace
}  // namespace DorCommNS
