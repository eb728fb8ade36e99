#include "tools/memmerge/engine/messages/Messages.h"

#include "foundation/portability/Port_StartUp.h"
#include "tests/support/TestDisk.h"
#include "tests/support/TestMessages.h"
#include "tools/memmerge/engine/files/FileNames.h"
#include "tools/memmerge/engine/testing/EngineTest.h"

namespace memmerge {
namespace {

using Messages = EngineTest;

TEST_F(Messages, ShowTheLineWithACaretAndTheLinesThatCalledIt) {
    folder.write("map.bmm", "#define BAD ADDRESS_MAP\tcpu 5\r\n\r\n  BAD x\r\n");
    EXPECT_EQ(resultOf([&] { merge("-bm map"); }), Result::BadDefinition);
    EXPECT_EQ(messages(),
              "\nERROR:Memweave:6 - Illegal token '5', 'proccesor type keyword (PPC405)' expected.\n"
              "   Line #1, Macro \"BAD\".\n"
              "ADDRESS_MAP        cpu 5\n"
              "                       ^\n"
              "   Line #3, File \"map.bmm\".\n"
              "  BAD x\n"
              "^\n\n");
    resultOf([&] { merge("-bm"); });
    EXPECT_THAT(messages(), EndsWith("symbol 'EOF'.\n\n"));
}

TEST_F(Messages, AreFilteredByClass) {
    folder.write("map.txt.bmm", "");
    EXPECT_EQ(run("-bm map.txt.x"), "17: 115 53");
    EXPECT_EQ(run("-q w -bm map.txt.x"), "17");
    resultOf([&] { merge("-q D -mf m rom 16 8"); });
    EXPECT_THAT(
        messages(),
        testing::AllOf(
            StartsWith("\nDEBUG:Memweave - Compiled -mf command.\n\nDEFINE_MEMORY_TYPE rom [0x10] 8;"),
            HasSubstr("BmmInfo.cpp\", line number ")));
    EXPECT_EQ(run("-intstyle kem -bm absent"), "1");
}

TEST_F(Messages, TheLogHoldsThemAndAllThatIsWritten) {
    const std::string map = "#warning careful\n" + addressSpace("s RAMB16 [0:0x7FF]", busBlock("u", 1, 8));
    folder.write("map.bmm", map);
    EXPECT_EQ(run("-log run.txt -bm map -u -o u out"), "0: 86");
    EXPECT_TRUE(closeLogFile());
    EXPECT_THAT(folder.read("run.txt"),
                testing::AllOf(StartsWith("// Release "), HasSubstr("WARNING:Memweave:86 - careful"),
                               EndsWith(folder.read("out.ucf"))));

    EXPECT_EQ(run("-log absent/run -bm map"), "0: 1 86");
    const platform::FullDisk full(10);
    run("-log run -bm map");
    EXPECT_FALSE(closeLogFile());
}

TEST_F(Messages, ReachNoManagerThatAnotherHasDeleted) {
    struct Deleter : Port::TestMessages {
        void output(MsgType, const wchar_t* const*, int) override { later.reset(); }
        std::unique_ptr<Port::TestMessages> later;
    } deleter;
    deleter.later = std::make_unique<Port::TestMessages>();
    EXPECT_EQ(run("-bm absent"), "1: 1");
    EXPECT_FALSE(deleter.later);
}

TEST_F(Messages, CanBeWrittenAsACatalogue) {
    EXPECT_EQ(run("-msg list"), "-2");
    EXPECT_THAT(
        folder.read("list.msg"),
        testing::AllOf(
            HasSubstr(
                "\n32\nData segment starting at 0x%08lX, has exceeded 0xFFFFFFFF addressing boundary.\\n\n"
                "Data segment starting at 0x!%1!, has exceeded 0xFFFFFFFF addressing boundary.\\n\n;;\n"),
            HasSubstr("\n#86\n#%s\n#!%1!\n#;;\n"),
            EndsWith("File !%1! will be replaced with the extension .!%2!.\n;;\n")));
    EXPECT_EQ(run("-msgc list"), "-2");
    EXPECT_THAT(folder.read("list.c"),
                HasSubstr("\n\nPort_LocError( \"A data file to dump was missing.\" );\n"));
    EXPECT_EQ(run("-msg absent/list"), "1: 2");
}

TEST(Listing, ShowsDatesAndBytes) {
    std::tm time{};
    ::strptime("2010-06-28 18:28:33", "%F %T", &time);
    EXPECT_EQ(formatDateText(time), "Monday June 28, 2010 - 06:28:33 pm");
    time.tm_hour = 0;
    EXPECT_THAT(formatDateText(time), EndsWith("12:28:33 am"));

    const std::uint8_t bytes[] = {'a', 0x7F, ' ', 0xFF, '~'};
    TextBuffer text;
    dumpHexBytes(text, HexStyle::WithAddressesAndCharacters, 0xABC, bytes, 4);
    dumpHexBytes(text, HexStyle::Bare, 0, bytes, 4);
    EXPECT_EQ(text.text(), " 00000ABC:   61 7F 20 FF   a. .\n 00000AC0:   7E            ~\n617F20FF\n7E\n");
}

TEST_F(Messages, WarnOfAnExtensionThatIsReplaced) {
    struct Case {
        const char *name, *rule, *suffix, *composed, *warning;
    };
    for (const Case& c : {Case{"a.b/design", "+wvl", "_x", "a.b/design_x.wvl", ""},
                          {"C:\\proj\\design.bmm", "+wvl", "", "C:/proj/design.bmm", ""},
                          {"design.bmm", "mem", "", "design.mem", "115"},
                          {"file.", "bmm", "", "file..bmm", ""}}) {
        EXPECT_EQ(composeFileName(c.name, c.rule, c.suffix), c.composed);
        EXPECT_EQ(messageNumbers(), c.warning) << c.name;
    }
    folder.write("lib/MAP.BMM", "ADDRESS_MAP m PPC405 1 END_ADDRESS_MAP;");
    EXPECT_EQ(run("-I inc:lib -bm other/MAP.BMM"), "0");
}

}  // namespace
}  // namespace memmerge
