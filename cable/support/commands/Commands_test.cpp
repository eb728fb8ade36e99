/*
 * Checks how command lines are split, renumbered and matched against the commands of the tools.
 * The CommandSet tests need only their own strings, while those of AcdReader and TamborCmdargs
 * read the real tool data and depend on its entries. joined() turns a set into one string, so that
 * a whole result can be compared at once.
 */
#include <gmock/gmock.h>

#include "cable/support/commands/AcdReader.h"
#include "cable/support/commands/CommandSet.h"
#include "cable/support/commands/TamborCmdargs.h"
#include "cable/support/exception/TamborException.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestMessages.h"

namespace DorCommNS {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

// The brackets make empty words visible. The loop relies on the null behind the last word.
std::string joined(CommandSet* set) {
    if (!set) return "null";
    std::string text;
    for (const char* const* word = set->getCommands(); *word; ++word) text += '<' + std::string(*word) + '>';
    return text;
}

TEST(CommandSet, SplitsALine) {
    // Three blanks give one empty word and not three, as only the first piece of a line may be
    // empty.
    const std::pair<const char*, const char*> kCases[] = {
        {"-p 1\t\r\n-file \"a b.svf\"", "<-p><1><-file><a b.svf>"},
        {"# comment", "null"},
        {"", "null"},
        {"   ", "<>"},
        {" a", "<><a>"},
        {"lost\"kept\"next", "<kept><next>"},
    };
    for (const auto& [line, words] : kCases)
        EXPECT_EQ(joined(CommandSet::string2CommandSet(line).get()), words);
    const TestConsole console;
    const Port::TestMessages messages;
    EXPECT_THROW(CommandSet::string2CommandSet("a \"b c"), DataMismatchException);
    // The message quotes what follows the opening quotation mark, so the word "a" isn't in it.
    EXPECT_THAT(messages.text(), HasSubstr("Missing closing quotation mark b c."));
}

TEST(CommandSet, RenumbersPositions) {
    const struct {
        // In the first case -x ends the positions, so 5 stays, and -POSITION begins them again. In
        // the second, 2 is already 1 when the 0 stops the loop, and 4 isn't reached.
        const char *line, *decremented, *message;
    } kCases[] = {
        {"-p 1 3 -x 5 -POSITION 2", "<-p><0><2><-x><5><-POSITION><1>", ""},
        {"-p 2 0 4", "<-p><1><0><4>", "Position should start from 1."},
        {"-p abc", "<-p><abc>", "Expect an integer after -p|-position."},
    };
    const TestConsole console;
    for (const auto& [line, decremented, message] : kCases) {
        const auto set = CommandSet::string2CommandSet(line);
        const Port::TestMessages messages;
        // An empty message stands for a case that must succeed.
        EXPECT_EQ(set->decrementPositions(), *message == 0);
        EXPECT_THAT(messages.text(), HasSubstr(message));
        EXPECT_EQ(joined(set.get()), decremented);
    }
    // The 7 comes before any -p and stays as it is. A 0 is refused only when decrementing.
    const auto set = CommandSet::string2CommandSet("7 -p 0");
    EXPECT_TRUE(set->incrementPositions());
    EXPECT_EQ(joined(set.get()), "<7><-p><1>");
}

TEST(CommandSet, ChecksItsIndexesAndTakesItsOwnTexts) {
    // The capacity of 0 becomes 1, so the set has to grow while words are added.
    CommandSet set(0);
    set.addCommand("a word that is too long to lie within a string object");
    set.addCommand(-12);
    // The text lies in the set's own storage, which may move during this call, so the new word
    // must be made before the old storage goes.
    set.addCommand(set.getCommand(1));
    // The new text is the tail of the word being replaced: "object" begins at character 47.
    set.resetCommand(0, set.getCommand(0) + 47);
    EXPECT_EQ(joined(&set), "<object><-12><-12>");
    EXPECT_EQ(set.getCommand(-1), nullptr);
    EXPECT_THROW(set.resetCommand(3, "x"), OutOfRangeException);
}

TEST(AcdReader, ReadsTheToolsData) {
    const TestConsole console;
    AcdReader reader;
    EXPECT_THAT(reader.getStringVectorByKey("COMMAND_FORMAT"), testing::IsSupersetOf({"playdsvf", "TRUE"}));
    EXPECT_EQ(reader.getStringByKey("ABSENT"), nullptr);
    EXPECT_TRUE(reader.getLongVectorByKey("ABSENT").empty());
    EXPECT_FALSE(reader.isKey("ABSENT"));
    reader.setDevice("dq3b500e");
    EXPECT_STRNE(reader.getPM(), "base");
    // The family of the earlier device must not remain when the next one is unknown.
    reader.setDevice("unheard of");
    EXPECT_STREQ(reader.getPM(), "base");
}

TEST(TamborCmdargs, ReadsTheCommandLinesOfTheTools) {
    const TestConsole console;
    const char* const good[] = {"PlayDsvf", "-v", "2", "design.dsvf"};
    const auto line = TamborCmdargs::getCmdargs(4, good, true);
    EXPECT_STREQ(line->getsw("-v", 0)->getargtxt(0), "2");
    EXPECT_STREQ(line->getarg("file", 0)->getargtxt(), "design.dsvf");
    // Finds something only because getCmdargs() above has filled the command map.
    EXPECT_THAT(TamborCmdargs::findMatchingCommands("SVF"), ElementsAre("svf2dsvf"));

    const char* const wrong[] = {"playdsvf", "-loud", "design.dsvf"};
    console.shownBy([&] {
        // The same faulty line is returned with its error mark or refused, depending on `strict`.
        EXPECT_TRUE(TamborCmdargs::getCmdargs(3, wrong, false)->iserror());
        EXPECT_THROW(TamborCmdargs::getCmdargs(3, wrong, true), InvalidArgumentException);
    });
    // Starting one word later makes "-loud" the command's name, which has no entry.
    EXPECT_THROW(TamborCmdargs::getCmdargs(1, wrong + 1, true), ACDEntryNotFoundException);
    EXPECT_THROW(TamborCmdargs::getCmdargs(0, wrong, true), InvalidArgumentException);
}

}  // namespace
}  // namespace DorCommNS
