/*
 * Fixes how usage templates are read, seen from outside in four ways: the usage line, the messages
 * a handler gets, the end of the process when there is no handler, and the list of opcodes. Tables
 * pair a template with the text expected of it, and the template is printed with a failed
 * comparison. Usage lines, handler messages and opcode lists are compared in full, so blanks,
 * order and offsets count as behaviour.
 */
#include "foundation/portability/commandline/UT_CMDOPCODES.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "tests/support/TestConsole.h"

namespace {

using testing::ElementsAre;

// Collects the messages in a vector that belongs to the test. The handler can't keep them itself:
// it is handed over to UT_CMDOPCODES and is gone once the constructor has returned. The vector has
// to outlive that call.
class Faults final : public Port::CmdargErrHandler {
public:
    explicit Faults(std::vector<std::string>* messages) : messages_(messages) {}
    void TemplateError(const char* message) override { messages_->emplace_back(message); }
    // Has to be defined because it is pure virtual in the base; these tests match no command
    // lines.
    void CommandLineError(const wchar_t*) override {}

private:
    std::vector<std::string>* messages_;
};

// The usage line is a tidied form of the template, not a copy. Blanks around '|' go, parts written
// without a gap such as "]{" get one, and a line without arguments ends in a blank. Hidden parts
// vanish: a|&b|&c|d becomes a|d, and [&<y> <z>] disappears as a whole.
TEST(UsageTemplate, TellsTheUserWhatToType) {
    const struct {
        const char* text;
        const char* usage;
    } cases[] = {
        {"pel_server [-port <portnumber>] [-password <password>] [-l <logfile>] [--exit_on_session_end] "
         "[--multiclient] [--intstyle  kem | zorun | silent ]",
         "Usage: pel_server [-port <portnumber>] [-password <password>] [-l <logfile>] "},
        {"tessel [-b] [-spi] [-p mcs|exo|tek|hex|bin|ieee1532|ufp] [-o <outfile> {<outfile>}] [-s <size> "
         "{<size>}] [-x <dorvel_prom> {<dorvel_prom>}] [-c [<hexbyte>]] [-l] [-w] [--a] [--all] [-bpi_dc "
         "serial|parallel] [-intstyle kem|zorun|silent] [-t <templatefile[.pft]>] [-z [<version:0,3>]] [-i "
         "<version:0,3>] [-data_width 8|16|32] [-config_mode wideport8|wideport16|wideport32] {-ver "
         "<version:0,3> <file> {<file>}} {-u <hexaddr> <file> {<file>}} {-d <hexaddr> <file> {<file>}} {-n "
         "<file> {<file>}} {-bd <file> [start <hexaddr>] [tag <tagname> {<tagname>}]}{-bm <file>}{-data_file "
         "up|down <hexaddr> <file> {<file>}}[-r <promfile>]{--g <option>}[--y]",
         "Usage: tessel [-b] [-spi] [-p mcs|exo|tek|hex|bin|ieee1532|ufp] [-o <outfile> {<outfile>}] [-s "
         "<size> {<size>}] [-x <dorvel_prom> {<dorvel_prom>}] [-c [<hexbyte>]] [-l] [-w] [-bpi_dc "
         "serial|parallel] [-intstyle kem|zorun|silent] [-t <templatefile[.pft]>] [-z [<version:0,3>]] [-i "
         "<version:0,3>] [-data_width 8|16|32] [-config_mode wideport8|wideport16|wideport32] {-ver "
         "<version:0,3> <file> {<file>}} {-u <hexaddr> <file> {<file>}} {-d <hexaddr> <file> {<file>}} {-n "
         "<file> {<file>}} {-bd <file> [start <hexaddr>] [tag <tagname> {<tagname>}]} {-bm <file>} "
         "{-data_file up|down <hexaddr> <file> {<file>}} [-r <promfile>] "},
        {"cmd", "Usage: cmd "},
        {"cmd (a) | (b)", "Usage: cmd  ( a) | ( b) "},
        {"cmd <file[.dat|.lib]>", "Usage: cmd <file[.dat|.lib]>"},
        {"cmd <f<.dat>> <n:1,16> <m:-5,+5>", "Usage: cmd <f<.dat>> <n:1,16> <m:-5,5>"},
        {"cmd [-F] [--x] <a>", "Usage: cmd [-F] <a>"},
        {"cmd [-a | +b <x> [-c] {-d}]", "Usage: cmd [-a|+b <x> [-c] {-d}] "},
        {"cmd <x> a|&b|&c|d [&<y> <z>] {&<y>}", "Usage: cmd <x> a|d"},
        {"cmd <x> &b|c", "Usage: cmd <x> c"},
    };
    for (const auto& [text, usage] : cases) EXPECT_EQ(UT_CMDOPCODES(text).usage(), usage) << text;
}

// A template in the table must give exactly one message, so a first fault may not set off others.
// Several rows mark a border with something that is accepted: a range needs different bounds, so
// 5,5 is refused; -H is reserved just like -h, and --f in spite of being hidden; and &b|c is
// refused as the first argument, though the usage test accepts it after <x>.
TEST(UsageTemplate, NamesItsFaults) {
    const struct {
        const char* text;
        const char* message;
    } cases[] = {
        {"", "The first word in the format string must be the cmd name."},
        {"cmd <>", "Literal expected inside of <>s."},
        {"cmd <a b>", "Unknown token found inside of <>s."},
        {"cmd <a[<]>", "Illegal token found inside of <>s."},
        {"cmd <a[&|.b]>", "Illegal token found inside of <>s."},
        {"cmd <a<5>>", "Illegal token found inside of <>s."},
        {"cmd <a[&]>", "Can't hide single literal argument."},
        {"cmd <a[.b>", "Expecting a closing ']'."},
        {"cmd <a[.b] c>", "Expecting a closing '>'."},
        {"cmd <a:b,5>", "Number expected after ':'."},
        {"cmd <a:1-5>", "A range indicator ',' is expected."},
        {"cmd <a:5,5>", "The min range must be less than the max range."},
        {"cmd <a:1,5 b>", "An endvar '>' is expected."},
        {"cmd a&b", "The character '&' in keyword 'a&b' is not allowed."},
        {"cmd [-]", "A switch name is expected."},
        {"cmd [-H]", "The '-H' switch is reserved for help."},
        {"cmd [--f]", "The '-f' switch is reserved for command files."},
        {"cmd [-a|b]", "Unexpected '|' found in switch statement."},
        {"cmd [-a|-b|c]", "Illegal term found.  Switch expected."},
        {"cmd {-a {-b}}", "Cannot nest repeating switches."},
        {"cmd {-a]", "Expecting a '}' to terminate switch."},
        {"cmd <a>}", "Unexpected '}' found."},
        {"cmd {<a> {<b>}}", "Cannot nest repeat {} clauses."},
        {"cmd ((a))", "Cannot nest groups '()'."},
        {"cmd a)", "Unexpected ')' found."},
        {"cmd a>", "Unexpected endvar '>' found."},
        {"cmd -a", "Unexpected switch found.  Switches need to be enclosed by []s."},
        {"cmd :", "Unexpected ':' found."},
        {"cmd <a> | b", "Unexpected '|' found."},
        {"cmd a | <b>", "Unexpected '|' found."},
        {"cmd (a) | b", "Unexpected '|' found."},
        {"cmd (a) b", "Expecting an opening '('."},
        {"cmd &b|c", "& can only hide literal or variable"},
        {"cmd <x> a|b|&c", "Unexpected '&' found."},
        {"cmd <x> &<b>", "Unexpected '&' found."},
        {"cmd {<a> [<b>}]", "Closing ']' expected."},
    };
    for (const auto& [text, message] : cases) {
        std::vector<std::string> messages;
        const UT_CMDOPCODES refused(text, std::make_unique<Faults>(&messages));
        EXPECT_THAT(messages, ElementsAre(message)) << text;
        EXPECT_TRUE(refused.iserror());
        // Even the empty template answers with the name cmd, which in that case can't come from
        // its text.
        EXPECT_EQ(refused.usage(), "Usage: cmd ");
    }
    std::vector<std::string> messages;
    UT_CMDOPCODES("cmd ([{<a>", std::make_unique<Faults>(&messages));
    // Brackets left open are the exception to one message for a template: three of them give three
    // messages. Their order is ')', '}', ']', which isn't the order of nesting.
    EXPECT_THAT(messages,
                ElementsAre("Closing ')' expected.", "Closing '}' expected.", "Closing ']' expected."));
    // The handlers add to the same vector, so the earlier messages would be counted again.
    messages.clear();
    // Very deep nesting has to end in one message of its own, without a crash and without a
    // message for each of the 30000 open brackets.
    UT_CMDOPCODES(("cmd " + std::string(30000, '[')).c_str(), std::make_unique<Faults>(&messages));
    EXPECT_THAT(messages, ElementsAre("Too many nested brackets."));
}

// Googletest runs suites whose names end in DeathTest before the others. The exit code must agree
// with the one that report() passes to issueFatal(). Positions count from zero: in "cmd <5>" the
// '<' is at 4 and the 5 at 5. The expected text is a regular expression, hence the escaped
// brackets.
TEST(UsageTemplateDeathTest, EndsTheProgramWhoseTemplateIsWrong) {
    EXPECT_EXIT(UT_CMDOPCODES("cmd <5>"), testing::ExitedWithCode(19),
                "Literal expected inside of <>s.  Error at fmtstr\\[5\\]=\"5\".  fmtstr = \"cmd <5>\"\n");
    EXPECT_EXIT(UT_CMDOPCODES("cmd [-f <x>]"), testing::ExitedWithCode(19), "fmtstr\\[6\\]=\"f\"");
    EXPECT_EXIT(UT_CMDOPCODES("cmd <n:5,4>"), testing::ExitedWithCode(19), "fmtstr\\[9\\]=\"4\"");
}

// The compiled form, one opcode or operand a line.
std::string opcodes(const char* text) {
    const TestConsole console;
    const UT_CMDOPCODES compiled(text);
    std::string lines = TestConsole::shownBy([&] { compiled.dumpops(); });
    // Turns the listing into a single line that is easy to compare; its last line end becomes the
    // blank at the end of the expected texts.
    std::ranges::replace(lines, '\n', ' ');
    return lines;
}

TEST(UsageTemplate, ShowsItsAuthorHowItWasUnderstood) {
    // A hidden switch is marked by OP_SECRETSW in place of OP_SWITCH, a hidden keyword by an
    // OP_SECRETARG in front of it. With one form both offsets are 0, and the group of arguments is
    // listed although it is empty.
    EXPECT_EQ(opcodes("pel_server [-l <logfile>] [--multiclient] [--intstyle  kem | &zorun | silent ]"),
              "Switch OPs are: OP_GROUP "
              "OP_SWITCH OP_KEY OP_LITERAL -l OP_ENDKEY OP_VAR OP_LITERAL logfile OP_ENDSWITCH "
              "OP_SECRETSW OP_KEY OP_LITERAL -multiclient OP_ENDKEY OP_ENDSWITCH "
              "OP_SECRETSW OP_KEY OP_LITERAL -intstyle OP_ENDKEY OP_KEY OP_LITERAL kem OP_SECRETARG "
              "OP_LITERAL zorun "
              "OP_LITERAL silent OP_ENDKEY OP_ENDSWITCH OP_ENDGROUP "
              "Arg OPs are: OP_GROUP OP_ENDGROUP "
              "Number of grps = 1 Grp arg and sw offsets are: arggrpoff[0]=0     swgrpoff[0]=0 ");
    // The offsets can be checked by counting lines. The first group of arguments has 9 lines up to
    // the number 16, 8 for the repeated <f<.x>> and 1 for OP_ENDGROUP, so the second begins at 18.
    // The first group of switches is just OP_GROUP and OP_ENDGROUP, so the second begins at 2. The
    // switch -s, written inside the option with <g>, moves to the switch list and brings an
    // OP_OPTION of its own.
    EXPECT_EQ(opcodes("cmd (<n:1,16> {<f<.x>>}) | ([<g[.a|.b]> [-s {-r}]])"),
              "Switch OPs are: OP_GROUP OP_ENDGROUP "
              "OP_GROUP OP_OPTION OP_SWITCH OP_KEY OP_LITERAL -s OP_ENDKEY "
              "OP_SWITCH OP_REPEAT OP_KEY OP_LITERAL -r OP_ENDKEY OP_ENDSWITCH OP_ENDSWITCH OP_ENDOPTION "
              "OP_ENDGROUP "
              "Arg OPs are: OP_GROUP OP_VAR OP_LITERAL n OP_RANGE OP_NUMBER 1 OP_NUMBER 16 "
              "OP_REPEAT OP_VAR OP_LITERAL f OP_VARSUFFIX OP_LITERAL <.x OP_ENDREPEAT OP_ENDGROUP "
              "OP_GROUP OP_OPTION OP_VAR OP_LITERAL g OP_SUFFIX OP_LITERAL .a|.b OP_ENDOPTION OP_ENDGROUP "
              "Number of grps = 2 Grp arg and sw offsets are: arggrpoff[0]=0     swgrpoff[0]=0 "
              "arggrpoff[1]=18     swgrpoff[1]=2 ");
}

}  // namespace
