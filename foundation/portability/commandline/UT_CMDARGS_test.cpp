/*
 * Checks how command lines are read against a template, how command files are expanded and
 * written, and what a user sees as help. The two big tables go through read(), which runs the
 * checker directly with a handler that records the message, and turns the result into one
 * comparable string. The other tests build UT_CMDARGS or UT_CMDFILE themselves, with files in a
 * temporary folder where they need some. The tests of help compare captured console output and
 * depend on the environment variable DORVEL, which must name an installation with the help file of
 * pel_server.
 */
#include "foundation/portability/commandline/UT_CMDARGS.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>

#include "foundation/portability/commandline/UT_CMDCHK.h"
#include "foundation/portability/commandline/UT_CMDFILE.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portstd/Port_WideText.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestFolder.h"

namespace {

using testing::ElementsAre;
using Words = std::vector<const char*>;

// The first word names the program and thereby its help file. Switches that are written here with
// two dashes are typed with one: the tables accept "-multiclient" and refuse "--multiclient".
constexpr const char* kServer =
    "pel_server [-port <portnumber>] [-password <password>] [-l <logfile>] [--exit_on_session_end] "
    "[--multiclient] [--intstyle  kem | zorun | silent ]";

// Writes into a string that belongs to the caller and has to outlive the checker. A second message
// would replace the first.
class Problem final : public Port::CmdargErrHandler {
public:
    explicit Problem(std::string* text) : text_(text) {}
    void TemplateError(const char* message) override { *text_ = message; }
    void CommandLineError(const wchar_t* message) override { *text_ = Port::toUtf8(message); }

private:
    std::string* text_;
};

// What was understood, "-switch(argument,name=argument) argument name=argument"; or what is wrong.
std::string read(const char* usage, const Words& words) {
    // Serves twice: the handler puts its message here, and if there is none, the result is built
    // in it. It is declared before the checker so that it outlives the handler's pointer.
    std::string text;
    UT_CMDCHK check(std::make_unique<Problem>(&text));
    const auto found = check.chkargs(static_cast<int>(words.size()), words.data(), UT_CMDOPCODES(usage));
    // An error without a message, or a message without an error, fails here, whatever the table
    // expects.
    EXPECT_EQ(found->iserror(), !text.empty());
    if (found->iserror()) return text;
    if (found->gaveusage()) return "usage";
    const auto show = [&](const UT_CMDARGINFO& argument, char before) {
        // No separator at the very start or right behind a bracket, so the first argument of a
        // switch follows "(" directly, as in "-u(hexaddr=0#,file=a)".
        if (!text.empty() && text.back() != '(') text += before;
        if (argument.getargname()) text += argument.getargname() + std::string("=");
        // The "#" marks a word that counts as a number. Among the cases below, "10" for <n:1,10>
        // gives "n=10#" but for a plain <n> gives "n=10", while behind a switch a plain name is
        // enough, as in "-port(portnumber=50001#)".
        text += argument.isnum() ? std::to_string(argument.getargnum32()) + '#' : argument.getargtxt();
    };
    for (int i = 0; i < found->getnumsw(); ++i) {
        text += (i ? " " : "") + std::string(found->getsw(i)->getswname()) + '(';
        for (int j = 0; j < found->getsw(i)->getnumargs(); ++j) show(*found->getsw(i)->getarg(j), ',');
        text += ')';
    }
    for (int i = 0; i < found->getnumargs(); ++i) show(*found->getarg(i), ' ');
    return text;
}

TEST(CommandLine, IsReadAsTheTemplateSays) {
    // A word without an extension gets the first one listed, so "top" becomes "top.bit". One that
    // is there already is kept whatever its case, and a dot in a folder's name, as in "a.b/top",
    // doesn't count as one.
    const char* const kFiles = "cmd <f[.bit|.rbt]>";
    // The words decide between the forms: "1" alone can't fill <a> and <b>, so it is <c>.
    const char* const kForms = "cmd (<a> <b>) | ([-x] <c>)";
    // Has switches that may come repeatedly, lists that run until the next switch, and keywords in
    // the middle of arguments. With "-u 0 a -u 100 b c" the second "-u" ends the files of the
    // first and then takes two of its own.
    const char* const kMemory =
        "tessel [-c [<hexbyte>]] [-o <outfile> {<outfile>}] {-u <hexaddr> <file> {<file>}} {-bd <file> "
        "[start <hexaddr>] [tag <tagname> {<tagname>}]} {-data_file up|down <hexaddr>} [-z [<version:0,3>]]";
    const struct {
        const char* usage;
        Words words;
        const char* result;
    } cases[] = {
        {kServer, {}, ""},
        {kServer, {"-port", "50001", "-intstyle", "kem"}, "-port(portnumber=50001#) -intstyle(kem)"},
        {kServer, {"-port", "-5"}, "-port(portnumber=-5#)"},
        {kServer, {"-password", "", "-multiclient"}, "-password(password=) -multiclient()"},
        {kServer, {"-H"}, "usage"},
        {kServer, {"-?", "anything"}, "usage"},
        {"cmd <a>", {}, "usage"},
        {"cmd (<a>) | ([<b>])", {}, ""},

        {"cmd <a> {<b>}", {"1", "2", "3"}, "a=1 b=2 b=3"},
        {"cmd [-l <log>] <a> <b>", {"1", "-l", "x", "2"}, "-l(log=x) a=1 b=2"},
        {"cmd [-a] [-b] [-c <x>]", {"-ab"}, "-a() -b()"},
        {"cmd <n:1,10>", {"10"}, "n=10#"},
        {"cmd <n>", {"10"}, "n=10"},
        {"cmd a|&b|c", {"b"}, "b"},
        {"cmd <x> [&<y>]", {"1", "2"}, "x=1 y=2"},

        {kFiles, {"top"}, "f=top.bit"},
        {kFiles, {"top.RBT"}, "f=top.RBT"},
        {kFiles, {"a.b/top"}, "f=a.b/top.bit"},
        {"cmd <f[.v|.bit]>", {"abcd"}, "f=abcd.v"},
        {"cmd <f[.v|.bit]>", {"ab"}, "f=ab.v"},
        {"cmd <f[.bit|.v]>", {"a.v"}, "f=a.v"},
        {"cmd <f<.dat>>", {"top"}, "f=top.dat"},
        {"cmd <f<.dat>>", {"top.v"}, "f=top.v"},

        {kForms, {"-x", "5"}, "-x() c=5"},
        {kForms, {"1"}, "c=1"},

        {kMemory, {"-c", "-o", "a", "b"}, "-c() -o(outfile=a,outfile=b)"},
        {kMemory,
         {"-u", "0", "a", "-u", "100", "b", "c"},
         "-u(hexaddr=0#,file=a) -u(hexaddr=100#,file=b,file=c)"},
        {kMemory, {"-bd", "m", "tag", "x", "y"}, "-bd(file=m,tag,tagname=x,tagname=y)"},
        {kMemory, {"-bd", "m", "start", "10", "tag", "x"}, "-bd(file=m,start,hexaddr=10#,tag,tagname=x)"},
        {kMemory, {"-data_file", "up", "0", "-z", "3"}, "-data_file(up,hexaddr=0#) -z(version=3#)"},
        {"cmd [-a <x> [-b] [-c <y>] {-d}]",
         {"-a", "1", "-c", "2", "-d", "-b", "-d"},
         "-a(x=1#) -c(y=2#) -d() -b() -d()"},
    };
    // The rows share one check, so the message has to say which template and words failed.
    for (const auto& [usage, words, result] : cases) {
        EXPECT_EQ(read(usage, words), result) << usage << ": " << testing::PrintToString(words);
    }
}

TEST(CommandLine, SaysWhatIsWrong) {
    // The messages count words from 1 and include the switches, so "foo" in "-intstyle foo" is
    // Argument[2]. Joined letters work just for switches without arguments: "-ab" is taken above,
    // but "-ac" is refused as a whole because -c needs <x>.
    const struct {
        const char* usage;
        Words words;
        const char* problem;
    } cases[] = {
        {kServer, {"-port", "1", "-help"}, "Switch \"-help\" is not allowed.\n"},
        {kServer, {"-PORT", "1"}, "Switch \"-PORT\" is not allowed.\n"},
        {kServer, {"--multiclient"}, "Switch \"--multiclient\" is not allowed.\n"},
        {kServer, {"-"}, "Switch \"-\" is not allowed.\n"},
        {kServer, {"-port"}, "Argument <portnumber> must be specified for the switch \"-port\".\n"},
        {kServer,
         {"-port", "-l", "x"},
         "Argument <portnumber> must be specified for the switch \"-port\".\n"},
        {kServer, {"-port", "1", "-port", "2"}, "Switch \"-port\" is excluded or already used.\n"},
        {kServer, {"x"}, "Unexpected argument[1] \"x\" found.\n"},
        {kServer,
         {"-intstyle", "foo"},
         "Switch \"-intstyle\" has invalid value. Argument[2] \"foo\" needs to match one of these keywords: "
         "\"kem|zorun|silent\".\n"},
        {"cmd [-a] [-b] [-c <x>]", {"-ac"}, "Switch \"-ac\" is not allowed.\n"},
        {"cmd [-a] [-b] [-c <x>]", {"-aa"}, "Switch \"-a\" is excluded or already used.\n"},
        {"cmd [-a | -b]", {"-a", "-b"}, "Switch \"-b\" is excluded or already used.\n"},
        {"cmd <n:1,10>", {"11"}, "Argument[1] <n> is not in range.  It must be between 1 and 10.\n"},
        {"cmd <n:1,10>",
         {"99999999999"},
         "Expecting an integer value for argument[1] <n> .  \"99999999999\" is invalid.\n"},
        {"cmd [-n <n:1,10>]",
         {"-n", "x"},
         "Expecting an integer value for argument[2] <n> of the switch \"-n\".  \"x\" is invalid.\n"},
        {"cmd [-n <n:1,10>]",
         {"-n", "0"},
         "Argument[2] <n> is not in range for the switch \"-n\". It must be between 1 and 10.\n"},
        {"cmd <f[.bit|.rbt]>",
         {"top.x"},
         "Argument \"top.x\" has an invalid extension.  The valid extension is \".bit|.rbt\".  If your file "
         "name has more than one \".\" in it you must explicitly enter the full file name with its "
         "extension.\n"},
        {"cmd {[a]}", {"a", "b"}, "Unexpected argument[2] \"b\" found.\n"},
        {"cmd on|off", {"up"}, "Argument[1] \"up\" needs to match one of these keywords: \"on|off\".\n"},
        {"cmd <a> on|&off|up", {"1"}, "Missing a keyword argument.  You must specify: \"on|off|up\".\n"},
        {"cmd (<a> <b>) | ([-x] <c>)", {"1", "2", "3"}, "Unexpected argument[3] \"3\" found.\n"},
        {"cmd (<a> x) | (<a> y)",
         {"1", "z"},
         "Argument[2] \"z\" needs to match one of these keywords: \"x\".\n"},
    };
    for (const auto& [usage, words, problem] : cases) {
        EXPECT_EQ(read(usage, words), problem) << usage << ": " << testing::PrintToString(words);
    }
    // The template takes any number of words, so what stops these 40000 is the limit itself.
    EXPECT_EQ(read("cmd {<a>}", Words(40000, "x")), "Too many arguments.  The limit is 32767.\n");
}

TEST(CommandLine, IsAskedByNameAndPlace) {
    // "tool" is dropped as the program's name. The rest counts from 0, so "40000" has index 4, and
    // "x" belongs to no switch because "-g" takes a single option.
    const Words words = {"tool", "-g", "a \"b\" c", "x", "-g", "40000", "last one"};
    const UT_CMDARGS arguments(7, words.data(), "tool {-g <option>} {<file>}", nullptr,
                               UT_CMDARGS::kNoInstallation);
    EXPECT_EQ(arguments.getsw("-g", 1)->getarg("option", 0)->getargvindex(), 4);
    EXPECT_EQ(arguments.getsw("-g", 2), nullptr);
    // The switch is there but has one argument, so a second one is answered with null, and as a
    // number with 0.
    EXPECT_EQ(arguments.getsw("-g", 0)->getargtxt(1), nullptr);
    EXPECT_EQ(arguments.getsw(1)->getargnum32(1), 0);
    EXPECT_FALSE(arguments.findsw("-G"));
    EXPECT_STREQ(arguments.getarg("file", 1)->getargtxt(), "last one");
    EXPECT_EQ(arguments.getarg("other", 0), nullptr);
    // The original keeps the program's name and the order, and puts quotes around words with
    // blanks without doubling those inside. The rebuilt line leaves out the name, puts the
    // switches first, doubles inner quotes and ends each word with a blank.
    EXPECT_STREQ(arguments.getorigcmdline(), "tool -g \"a \"b\" c\" x -g 40000 \"last one\"");
    EXPECT_EQ(arguments.getcmdline(), "-g \"a \"\"b\"\" c\" -g 40000 x \"last one\" ");

    // Shifting moves positions in the copy, so the original can serve for comparison at the end.
    UT_CMDARGS rest = arguments;
    rest.shift();
    rest.shiftsw();
    EXPECT_EQ(rest.getcmdline(), "-g 40000 \"last one\" ");
    // One of the two words was out of sight already. The first of these calls hides the other, and
    // the second finds nothing left and must not go beyond the end.
    rest.shift();
    rest.shift();
    EXPECT_EQ(rest.getnumargs(), 0);
    rest.reset();
    rest.resetsw();
    EXPECT_EQ(rest.getcmdline(), arguments.getcmdline());

    // There are two words and two switches, so 2 is the first index too high and -1 the first too
    // low.
    EXPECT_EXIT(arguments.getarg(2), testing::ExitedWithCode(19), "getarg: Arg index out of bounds.");
    EXPECT_EXIT(arguments.getsw(-1), testing::ExitedWithCode(19), "getsw: Switch index out of bounds.");
    // 40000 fits 32 bits but is beyond the 32766 that the short form allows.
    EXPECT_EXIT(arguments.getsw(1)->getargnum(0), testing::ExitedWithCode(19), "value out of bounds");
}

TEST(CommandLine, IsShownToTheProgramsAuthor) {
    const TestConsole console;
    const Words words = {"-g", "a", "x"};
    const UT_CMDOPCODES opcodes("tool [-g <option>] {<file>}");
    // This constructor takes every word as an argument, so the list begins with the switch and not
    // with a program's name. The blanks before the line breaks are part of the expected text.
    EXPECT_EQ(TestConsole::shownBy([&] { UT_CMDARGS(3, words.data(), &opcodes).dump(); }),
              "Dump of UT_CMDARGSIMP object:\nNumber of switches = 1 \nNumber of args     = 1 \n"
              "sw[0]: name=-g \nswarg[0]: \nswarg=a \n\narg[0]: \nval=x \n\n");
}

TEST(CommandFile, StandsForItsWords) {
    const platform::TestFolder folder;
    // A "#" starts a comment at the beginning of a word but not within one, so "c#d" stays whole.
    // The carriage return goes with the line end, two quotes inside a quoted word stand for one,
    // so four give two, and a pair of quotes alone is an empty word.
    const std::string file =
        folder.write("args", "-a 1 # comment\n\"two words\"\r\n\t a\"\"b  c#d \"x\"\"\"\"y\" \"\"");
    // The last "-f" has no file behind it. It vanishes from the words without making the load
    // fail.
    const Words words = {"-f", file.c_str(), "-x", "-f"};
    const UT_CMDFILE expanded(4, words.data());
    EXPECT_TRUE(expanded.loadstat());
    const Words read(expanded.getargv(), expanded.getargv() + expanded.getargc());
    EXPECT_THAT(std::vector<std::string>(read.begin(), read.end()),
                ElementsAre("-a", "1", "two words", "a", "b", "c#d", "x\"\"y", "", "-x"));
    // The list ends with a null pointer, as argv does.
    EXPECT_EQ(expanded.getargv()[expanded.getargc()], nullptr);
}

TEST(CommandFile, ComesBackAsItWasWritten) {
    const platform::TestFolder folder;
    const Words words = {"-name", "a b", "\"", "#1", "", "1#", "1\r"};
    const std::string file = folder / "args";
    // The 1 is the index of the first word to write, so "-name" is left out and six words remain.
    EXPECT_TRUE(UT_CMDFILE(7, words.data()).unload(file.c_str(), 1));
    // Words get quotes where they would otherwise be read differently: for a blank, a quote, a
    // leading "#", no characters at all or a carriage return. "1#" needs none.
    EXPECT_EQ(folder.read("args"), "\"a b\"\n\"\"\"\"\n\"#1\"\n\"\"\n1#\n\"1\r\"\n");
    UT_CMDFILE back;
    EXPECT_TRUE(back.load(file.c_str(), 0));
    // Loading again replaces the words. If it added to them, there would be 12.
    EXPECT_TRUE(back.load(file.c_str(), 0));
    ASSERT_EQ(back.getargc(), 6);
    for (int i = 0; i < 6; ++i) EXPECT_STREQ(back.getargv()[i], words[i + 1]);
    // A folder can't be written as a file, and a word with a line break is refused too.
    EXPECT_FALSE(back.unload(folder.path().c_str(), 0));
    const char* const twoLines = "a\nb";
    EXPECT_FALSE(UT_CMDFILE(1, &twoLines).unload(file.c_str(), 0));
}

TEST(CommandFile, MakesTheCommandLineWrongWhenItIs) {
    const platform::TestFolder folder;
    const std::string good = folder.write("good", "a");
    // Makes a whole container file first; its last byte is cut off below to get a damaged one.
    Port::Stream* const container = Port::File::open(folder / "cut", Port::Stream::Version37, true);
    *container << "a";
    // Has to be closed before it is read back, or the text taken below might be incomplete.
    ASSERT_TRUE(Port::File::close(container));
    const std::string whole = folder.read("cut");
    // In turn: no such file, a quote still open at the end of its line, a byte that can't occur in
    // UTF-8, a zero byte, and the cut container. The length 5 is given for the zero byte, since a
    // plain literal would end there.
    for (const std::string& file :
         {folder / "absent", folder.write("quote", "a \"b\nc"), folder.write("binary", "a \xFF"),
          folder.write("zero", std::string("a\0b c", 5)),
          folder.write("cut", whole.substr(0, whole.size() - 1))}) {
        // The good file comes last to show that a later success doesn't clear the earlier failure.
        const Words words = {"tool", "-f", file.c_str(), "-f", good.c_str()};
        const UT_CMDARGS arguments(5, words.data(), "tool {<file>}", nullptr, UT_CMDARGS::kNoInstallation);
        EXPECT_TRUE(arguments.iserror()) << file;
        // The words that remain fit the template, so the error comes from the file alone and no
        // help is due.
        EXPECT_FALSE(arguments.gaveusage());
    }
}

struct Help : testing::Test {
    const TestConsole console_;
};
using HelpDeathTest = Help;

// What the user sees who types this.
std::string shownFor(const Words& words, const char* usage = kServer) {
    // The object is thrown away at once, as what its constructor prints is all that matters. With
    // flags 0 the first word is the program's name and the installation is searched; "no help"
    // shows that the search found no file.
    return TestConsole::shownBy([&] {
        UT_CMDARGS(
            static_cast<int>(words.size()), words.data(), usage, [] { std::puts("no help"); }, 0);
    });
}

TEST_F(Help, IsTheUsageAndTheFileOfTheInstallation) {
    std::ifstream file(std::getenv("DORVEL") + std::string("/base/msgs/usenglish/pel_server.usg"));
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    const std::string usage = UT_CMDOPCODES(kServer).usage() + '\n';
    // Without this, a missing file would give an empty text and the cause of the failures below
    // would be hard to see.
    EXPECT_THAT(text, testing::HasSubstr("-port"));
    EXPECT_EQ(shownFor({"pel_server", "-help"}), usage + " \n" + text);
    // A mistyped switch gives the same help as a request. The "1" behind it is not reported as an
    // unknown architecture.
    EXPECT_EQ(shownFor({"pel_server", "-prot", "1"}), usage + " \n" + text);
    // The slash makes openFor() refuse the word, so the general help follows the message, although
    // a folder of that name exists.
    EXPECT_EQ(
        shownFor({"pel_server", "-help", "../base"}),
        usage +
            "There is no ../base architecture specific help available for pel_server.  The architecture "
            "independent help is instead provided below.\n \n" +
            text);
    // ".exe" stays in the usage line but not in the name of the help file. As there is none for
    // "other", the program's function prints instead.
    EXPECT_EQ(shownFor({"other", "-h"}, "other.exe <a>"), "Usage: other.exe <a>\nno help\n");
}

[[noreturn]] void showHelp(const char* topic) {
    // A death test matches what the child writes to the error output, so the standard output is
    // sent there too.
    dup2(STDERR_FILENO, STDOUT_FILENO);
    const Words words = {"tool", "-help", topic};
    // The first object sees the topic. The second is told of two words, so it has none and prints
    // the general file, without calling its function.
    UT_CMDARGS(3, words.data(), "tool <a>", nullptr, 0);
    UT_CMDARGS(
        2, words.data(), "tool", "M.1", "tool <a>", [](const char*) {}, 0);
    std::exit(0);
}

TEST_F(HelpDeathTest, MayBeSpecificToAnArchitecture) {
    // In this style the child starts the test binary anew and runs this test from the top, so it
    // makes its own folder and sets its own DORVEL before showHelp() runs.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const platform::TestFolder folder;
    // The general file lies in the first folder and the one for arch1 in the second, so both
    // folders have to be searched. The text has a percent sign, an empty line and no final line
    // break, which must all come through, with a break added at the end.
    folder.write("mine/data/tool.usg", "100%s\n\nlast");
    folder.write("base/arch1/data/tool.usg", "for arch1");
    const std::string installed = std::getenv("DORVEL");
    // DORVEL may list several folders, separated by semicolons.
    setenv("DORVEL", (folder / "mine;" + folder / "base").c_str(), 1);
    // The three lines skipped in the middle are the two of the release and the usage of the second
    // object.
    EXPECT_EXIT(showHelp("Arch1"), testing::ExitedWithCode(0),
                "Usage: tool <a>\n \nfor arch1\n(.*\n){3} \n100%s\n\nlast\n$");
    // The other tests of this process need the real installation again.
    setenv("DORVEL", installed.c_str(), 1);
}

TEST_F(Help, IsLeftToACallerWhoWantsNoneShown) {
    const auto gaveUsage = [](const char* word) {
        // The address of the single pointer serves as a list of one word.
        return UT_CMDCHK(1).chkargs(1, &word, UT_CMDOPCODES("tool [-a]"))->gaveusage();
    };
    EXPECT_EQ(TestConsole::shownBy([&] {
                  // A request for help is still reported, though nothing is printed. A wrong
                  // switch doesn't count as usage given here.
                  EXPECT_TRUE(gaveUsage("-help"));
                  EXPECT_FALSE(gaveUsage("-b"));
              }),
              "");
}

TEST_F(Help, BeginsWithTheRelease) {
    const auto shown = [](const Words& words) {
        return TestConsole::shownBy([&] {
            UT_CMDARGS("tool", "M.1", static_cast<int>(words.size()), words.data(), "tool [-intstyle <x>]",
                       nullptr, 0);
        });
    };
    EXPECT_THAT(shown({"tool"}), testing::StartsWith("Release "));
    // The switch silences the greeting entirely, so the output is empty.
    EXPECT_EQ(shown({"tool", "-intstyle", "kem"}), "");
    // The release comes once before the usage, from the reading itself, because introduce() prints
    // nothing after help.
    EXPECT_THAT(shown({"tool", "-help"}), testing::ContainsRegex("^Release .*\n.*\nUsage: tool"));
}

}  // namespace
