#include "engine/kbus/parameters/PelKbus_DefaultParamReader.h"

#include <filesystem>
#include <optional>
#include <sstream>

#include "engine/kbus/testing/SlaveTest.h"

namespace PelRT {
namespace {

using ::testing::ElementsAre;

constexpr char kRegisters[] = "A,0,0,0,7,,rw,,y\nB,1,0,0,3,,rw,,y\n";
constexpr char kParameters[] =
    "mode,0,OFF,A=00\n"
    "mode,1,On,A=01,,\"B=1010\"\n"
    "mode,2,Same,A=1,B=1010\n"
    "later,0,Two,A=10\n"
    "later,1,Else,\n"
    "mode,0,Hidden,A=11\n";

class Parameters : public SlaveTest {
protected:
    Parameters() {
        useFiles(kRegisters, kParameters);
        initialize(kPlain);
    }
};

TEST_F(Parameters, ReadAsTheFirstChoiceThatTheRegistersFit) {
    const struct {
        Words words;
        const char *mode, *later;
    } cases[] = {{{0, 5}, "OFF", "Else"}, {{1, 10}, "On", "Else"}, {{1, 0}, "", "Else"}, {{2, 0}, "", "Two"}};
    for (const auto& [values, mode, later] : cases) {
        setWords(0, values);
        EXPECT_EQ(parameters(), (TextMap{{"mode", mode}, {"later", later}}));
        EXPECT_EQ(parameters({{"mode", "old"}}), (TextMap{{"mode", mode}}));
    }
    EXPECT_EQ(commandsOf([&] { parameters(); }), 3);
    EXPECT_THAT(choices({{"mode", ""}}), ElementsAre("OFF", "On", "Same"));
}

TEST_F(Parameters, AreSetInTheOrderOfTheFileAndWrittenAtOnce) {
    setParameters({{"mode", "oN"}});
    EXPECT_THAT(words(0, 2), ElementsAre(1, 10));
    EXPECT_EQ(commandsOf([&] { setParameters({{"later", "two"}, {"mode", "off"}}); }), 6);
    EXPECT_THAT(words(0, 2), ElementsAre(2, 10));
    EXPECT_EQ(commandsOf([&] { setParameters({{"mode", ""}}); }), 0);
}

TEST_F(Parameters, AreRefusedBeforeAnythingIsMoved) {
    const struct {
        MapFunction function;
        TextMap request;
        const char* message;
    } cases[] = {
        {PelKbus_getParameters,
         {{"mode", ""}, {"x", ""}},
         "PelKbus_getParameter() - Unknown parameter name 'x'"},
        {PelKbus_setParameters, {{"Mode", "On"}}, "PelKbus_getParameter() - Unknown parameter name 'Mode'"},
        {PelKbus_setParameters,
         {{"mode", "On"}, {"later", "3"}},
         "Setting Parameter 'later' to value '3' is not a valid choice."},
        {askChoices, {}, "PelKbus_getParameterChoices(): 'params' argument has no parameter name passed in."},
        {askChoices, {{"x", ""}}, "PelKbus_getParameterChoices(): param 'x' is not a valid parameter."},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(
            commandsOf([&] { EXPECT_EQ(failure(call(test.function, test.request)), error(test.message)); }),
            0);
    }
}

TEST_F(Parameters, ComeFromAFileThatEachSessionReadsOnce) {
    useFiles(kRegisters, "fresh,0,Yes,\n");
    initialize(kPlain);
    EXPECT_EQ(parameters().count("fresh"), 0u);
    for (const std::string name : {"first", "second"}) {  // the second may get the handle of the first
        useFiles(kRegisters, name + ",0,Yes,\n");
        const BoardSession other({"4tlx25"});
        ActionMap actions;
        PelKbus_DefaultParamReader::addToHashMap(other, folder_ / "p.csv", actions);
        EXPECT_EQ(actions.at(name)->getPriority(), 10002u);
    }
}

using ParameterFiles = SlaveTest;

TEST_F(ParameterFiles, AreRefusedWithTheirBadLine) {
    const struct {
        std::string line;
        const char* reason;
    } cases[] = {{"p,0,On", nullptr},
                 {"", nullptr},
                 {",0,On,A=1", nullptr},
                 {"p,0,On,=1", nullptr},
                 {"p,0,On,A=1,ABC", nullptr},
                 {"p,1,On,A=1", "choice_index out-of-order"},
                 {"p,0,On,A=012", "Expected a binary value"},
                 {"p,0,On,AB=", "Internal error: bad binStr for Pel_NumberUtil::binStr2HexStr"}};
    for (const auto& [line, reason] : cases) {
        useFiles(kRegisters, line + '\n');
        Texts expected = reason ? error(reason) : Texts();
        expected.insert(expected.end(),
                        {"512 Unable to parse file: " + folder_ / "p.csv line:2: " + line, kAborted});
        EXPECT_EQ(failure(PelKbus_initialize(session_, &kPlain)), expected);
    }
    std::filesystem::remove(folder_ / "p.csv");
    EXPECT_THAT(failure(PelKbus_initialize(session_, &kPlain)),
                ElementsAre("256 Unable to open PelKbus parameter file: " + folder_ / "p.csv", kAborted));
}

TEST_F(ParameterFiles, PrintRegistersWithTheirFirstWidth) {
    std::ostringstream printed;
    PelKbus_DefaultParamReader::readAndPrint(
        folder_.write("p.csv", "header\r\nMODE,0,OFF,A=00\r\nMODE,1,\"ON\",,A=1101,B=00101"), printed);
    EXPECT_EQ(printed.str(), "header\nMODE,0,OFF,A=00\nMODE,1,ON,A=01,B=00101\n");
}

}  // namespace
}  // namespace PelRT
