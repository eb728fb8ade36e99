#include "engine/kbus/registers/PelKbus_RegisterHandler.h"

#include <filesystem>
#include <sstream>

#include "engine/kbus/testing/SlaveTest.h"

namespace PelRT {
namespace {

using ::testing::ElementsAre;

constexpr char kRegisters[] =
    "LOW,10,0,0,3,,r,,y\n"
    "REVERSED,10,0,3,0,,w,,\n"
    "\"FIVE\",10,0,\"8\",12,,rw,,y\r\n"
    "WIDE,14,1,0,7,,rw,,y\n"
    "WIDE,11,0,0,15,,rw,,y\n"
    "WIDE,14,1,15,8,,rw,,y\n"
    "UNUSED,none,0,0,99,,rw,,n\n"
    "BEYOND,12,0,14,17,,rw,,y";

// With each of the two handlers.
class Registers : public SlaveTest, public testing::WithParamInterface<const char*> {
protected:
    Registers() {
        setenv("DOR_PEL_SWITCH_REG_HANDLER", GetParam(), 1);
        useFiles(kRegisters);
        initialize(kPlain);
    }
    static bool areSingle() { return *GetParam(); }
};
INSTANTIATE_TEST_SUITE_P(Handler, Registers, testing::Values("", "single"));

TEST_P(Registers, AreComposedOfTheirSlices) {
    setWords(0x10, {0xFF05, 0x5678, 0xFFFF, 0, 0x0134});
    const TextMap all{{"LOW", "5"}, {"REVERSED", "A"}, {"FIVE", "1F"}, {"WIDE", "80345678"}, {"BEYOND", "3"}};
    EXPECT_EQ(registers(), all);
    EXPECT_EQ(registers({{"REVERSED", "old"}}), (TextMap{{"REVERSED", "A"}}));
}

TEST_P(Registers, ChangeOnlyTheirOwnBits) {
    setWords(0x10, {0xFFFF, 0xFFFF, 0x0001, 0x1234, 0xFFFF});
    setRegisters({{"REVERSED", "1"}, {"FIVE", "e1"}, {"WIDE", "c00abcd"}, {"BEYOND", "F"}});
    EXPECT_THAT(words(0x10, 5), ElementsAre(0xE1F8, 0xABCD, 0xC001, 0x1234, 0x3000));
}

TEST_P(Registers, TakeFewCommands) {
    const TextMap two{{"LOW", "1"}, {"WIDE", "2"}};
    EXPECT_EQ(commandsOf([&] { registers(); }), areSingle() ? 7 * 3 : 3);
    EXPECT_EQ(commandsOf([&] { registers(two); }), areSingle() ? 4 * 3 : 3);
    EXPECT_EQ(commandsOf([&] { setRegisters(two); }), areSingle() ? 4 * 6 : 6);
    EXPECT_EQ(commandsOf([&] { setRegisters({}); }), 0);
}

TEST_P(Registers, AreRefusedBeforeAnythingIsWritten) {
    for (const std::string name : {"UNUSED", "low", ""}) {
        const Texts expected{"256 Invalid Register Name: " + name + '\n', kAborted};
        EXPECT_EQ(failure(call(PelKbus_getRegisters, {{name, ""}})), expected);
        EXPECT_EQ(failure(call(PelKbus_setRegisters, {{"LOW", "1"}, {name, "1"}})), expected);
    }
    EXPECT_EQ(failure(call(PelKbus_setRegisters, {{"LOW", "1"}, {"WIDE", ""}})),
              error("Invalid Hex String: "));
    EXPECT_THAT(words(0x10, 1), ElementsAre(0));

    useFiles("A,10,0,0,3,,rw,,y\nFAR,FFFFFFFF,0,0,3,,rw,,y\n");
    initialize(kPlain);
    EXPECT_THAT(failure(call(PelKbus_setRegisters, {{"A", "1"}, {"FAR", "1"}})),
                ElementsAre(testing::HasSubstr("0xffffffff.  Kbus bus addresses")));
    EXPECT_THAT(words(0x10, 1), ElementsAre(0));
}

TEST_P(Registers, ComeFromTheFileAsItWasWhileAnySlaveUsesIt) {
    useFiles("");
    initialize(kT6Qir);
    EXPECT_EQ(registers().size(), 5u);
    must(PelKbus_terminate(session_, &kPlain));
    initialize(kT6Qir);
    EXPECT_EQ(commandsOf([&] { EXPECT_EQ(registers().size(), 0u); }), 0);
}

using RegisterFiles = SlaveTest;

TEST_F(RegisterFiles, AreRefusedWithTheirBadLine) {
    constexpr char kNoAddress[] = "Expected an address of up to 8 hexadecimal digits, without 0x";
    const struct {
        std::string line;
        const char* reason;
    } cases[] = {{"A,0,0,0,3,,rw,", nullptr},
                 {"", nullptr},
                 {"A,0x10,0,0,3,,rw,,y", kNoAddress},
                 {"A,100000010,0,0,3,,rw,,y", kNoAddress},
                 {"A,0,0,0,32,,rw,,y", "Expected a bit number from 0 to 31"},
                 {"A,0,0,-1,3,,rw,,y", "Expected a bit number from 0 to 31"},
                 {"A,0,0,4294967296,3,,rw,,y", "Expected a bit number from 0 to 31"}};
    for (const auto& [line, reason] : cases) {
        useFiles("GOOD,0,0,0,3,,rw,,y\n" + line + '\n');
        Texts expected = reason ? error(reason) : Texts();
        expected.push_back("512 Unable to parse file: " + folder_ / "r.csv line:3: " + line + '\n');
        expected.push_back(kAborted);
        EXPECT_EQ(failure(PelKbus_initialize(session_, &kPlain)), expected);
    }
    useFiles(std::string("A\0B,0,0,0,3,,rw,,y\n", 20));
    EXPECT_THAT(failure(PelKbus_initialize(session_, &kPlain)),
                testing::Contains("256 A line can't hold a zero byte"));
    std::filesystem::remove(folder_ / "r.csv");
    EXPECT_THAT(failure(PelKbus_initialize(session_, &kPlain)),
                ElementsAre("256 Unable to open PelKbus register file: " + folder_ / "r.csv", kAborted));
}

TEST_F(RegisterFiles, PrintWhatCountsInThem) {
    const std::string file = folder_.write("r.csv",
                                           "any, header\r\n"
                                           "A,C,1,3,0,\"text\",write or read,more,,one,\"two\"\n"
                                           "B,5,0,0,0,,,,no\n"
                                           "C,000000001A,-1, 4,5x,,,,yes\n");
    std::ostringstream printed;
    PelKbus_DefaultRegisterHandler::readAndPrint(session_, file, printed);
    EXPECT_EQ(printed.str(), "any, header\nA,0c,1,3,0,text,rw,more,y,\"two\"\nC,1a,4294967295,4,5,,,,y\n");
    EXPECT_FALSE(PelKbus_DefaultRegisterHandler::findRegisterHandler(file));
}

}  // namespace
}  // namespace PelRT
