#include "tools/memmerge/engine/options/OptionParser.h"

#include "tools/memmerge/engine/testing/EngineTest.h"

namespace memmerge {
namespace {

using testing::ElementsAre;

class Options : public EngineTest {
protected:
    std::string parse(const std::string& text) {
        return outcomeOf([&] { parseCommandOptions("/bin/merge " + text, options); });
    }
};

TEST_F(Options, AreRecorded) {
    folder.write("inc/more.opt", "#define START 0x10\n-md b.elf\nstart START boot 7 // -i\n-bx\n-u -a false");
    ASSERT_EQ(parse("-bd a.elf start tag cpu.mem x boot -I lib;inc/ -f more -bx out tag y -mm one -bm * -bt "
                    "top -o uVh res.txt "
                    "-d BeP -pg -p4tlx25ff668 -w off -DA -D B = \"x y\"/z -pp in"),
              "0");
    ASSERT_EQ(options.dataFiles.size(), 2u);
    const BDSwitchDataType &first = options.dataFiles[0], &second = options.dataFiles[1];
    EXPECT_THAT(first.tags, ElementsAre("cpu.mem", "x"));
    EXPECT_TRUE(first.boots && !first.bootAddress && !first.startAddress);
    EXPECT_TRUE(second.file == "b.elf" && second.startAddress == 0x10u && second.bootAddress == 7u);
    ASSERT_EQ(options.memPaths.size(), 2u);
    EXPECT_EQ(options.memPaths[0].file, ".");
    EXPECT_THAT(options.memPaths[1].tags, ElementsAre("y"));
    EXPECT_THAT(options.includeFolders, ElementsAre("lib/", "inc/"));
    EXPECT_TRUE(options.bmmFiles.size() == 1 && options.generatesMapping && options.bitInput == "top");
    EXPECT_TRUE(options.ucfOutput == "res.txt" && options.vhdlOutput == "res.txt" &&
                options.memOutput.empty());
    EXPECT_TRUE(options.writesUnusedSpaces && options.progress && !options.loadsInitFiles &&
                !options.ignoresUndefinedRanges);
    EXPECT_EQ(options.dumpFlags, kExtendedDump);
    EXPECT_EQ(options.device->name(), "dq4tlx25");
    EXPECT_EQ(options.defineText, "#define A\n#define B \"x y\"/z\n");
    EXPECT_EQ(options.preprocessFile, "in");
}

TEST_F(Options, WithErrorsAreRefused) {
    folder.write("nested.opt", "-f other");
    folder.write("help.opt", "-h");
    const std::pair<const char*, const char*> cases[] = {
        {"", "-1"},
        {"-h bd -z", "-1"},
        {"-p 4tlx25", "14: 56"},
        {"-z", "14: 11"},
        {"-bd -i", "14: 37 58"},
        {"-bd =", "1: 37"},
        {"-bd a.elf tag", "14: 62"},
        {"-bd a.elf tag a tag b", "14: 61"},
        {"-bd a.elf boot boot", "14: 60"},
        {"-bd a.elf start 1 start 2", "14: 108"},
        {"-bd a.elf start 0x100000000", "14: 6"},
        {"-bd a.elf b.elf", "14: 59"},
        {"-o", "14: 70"},
        {"-o u", "14: 37 71"},
        {"-o x a", "14: 67"},
        {"-o uu a", "14: 68"},
        {"-o uvh a -o U b", "14: 69"},
        {"-q eZ", "14: 67"},
        {"-a maybe", "14: 75"},
        {"-intstyle", "14: 77"},
        {"-intstyle loud", "14: 76"},
        {"-p 9x", "14: 74"},
        {"-f absent", "1: 1"},
        {"-f nested", "14: 73 72"},
        {"-f help", "14: 72"},
    };
    for (const auto& [text, outcome] : cases) {
        setMessageFilter(kUsualMessages);
        EXPECT_EQ(parse(text), outcome) << text;
    }
}

TEST_F(Options, ComeFromArguments) {
    const char* const arguments[] = {"/usr/bin/merge", "-bd", "my \"app\" -i.elf", "tag",
                                     "cpu-0",          "-p",  "3b500e-4"};
    const std::string text = joinCommandArguments(arguments);
    EXPECT_EQ(text, R"(merge -bd "my \"app\" -i.elf" tag "cpu-0" -p "3b500e-4")");
    parseCommandOptions(text, options);
    EXPECT_EQ(options.dataFiles.at(0).file, arguments[2]);
    EXPECT_THAT(options.dataFiles[0].tags, ElementsAre("cpu-0"));
    EXPECT_EQ(options.partName, "3b500e-4");
}

TEST_F(Options, TakeFileNamesOfArgumentsAsTheyAre) {
    for (const char* const name : {"c++/a,b@2.elf", "a\"b\".elf", "a#if(1)", "__LINE__"}) {
        const char* const arguments[] = {"merge+", "-bd", name, "-o", "u", name, "-bx", "-I", "my-maps:b+"};
        parseCommandOptions(joinCommandArguments(arguments), options);
        EXPECT_EQ(options.dataFiles.at(0).file, name);
        EXPECT_EQ(options.ucfOutput, name);
        EXPECT_THAT(options.includeFolders, ElementsAre("my-maps/", "b+/"));
    }
}

}  // namespace
}  // namespace memmerge
