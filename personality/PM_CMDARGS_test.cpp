#include "personality/PM_CMDARGS.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <vector>

#include "personality/testing/TestFamily.h"
#include "tests/support/TestConsole.h"

namespace {

using TestInstallation::write;

// What the user sees, without the line that the template makes.
std::string shownFor(std::vector<const char*> words) {
    std::string text = TestConsole::shownBy([&] {
        const PM_CMDARGS arguments(
            static_cast<int>(words.size()), words.data(), "tool [-l <log>] <part>", nullptr,
            [] { std::puts("no help"); }, 0);
        EXPECT_TRUE(arguments.pmgaveusage());
    });
    return text.substr(text.find('\n') + 1);
}

struct HelpOnFamilies : testing::Test {
    static void SetUpTestSuite() {
        TestInstallation::writeFamily("brisca");
        TestInstallation::writeFamily("tornel");
        write("base/tornel/data/tool.usg", "100%d\n\n" + std::string(255, 'x') + "\nlast");
    }
    const std::string kNone =
        "There is no Brisca architecture specific help available for tool.  The architecture independent "
        "help is instead provided below.\n";
};

TEST_F(HelpOnFamilies, ComesFromTheirData) {
    EXPECT_EQ(shownFor({"tool", "-help", "Tornel"}), " 100%d\n\n" + std::string(254, 'x') + "\nx\n");
    EXPECT_EQ(shownFor({"tool", "-l", "x", "-h", "tornel"}).substr(0, 6), " 100%d") << "a wrong command line";
    EXPECT_EQ(shownFor({"tool", "-?", "Brisca"}), kNone + "no help\n");
    EXPECT_EQ(shownFor({"tool", "-help", "../tornel"}), "no help\n");
    EXPECT_EQ(shownFor({"tool", "-help"}), "no help\n");
    write("base/data/tool.usg", "common\n");
    EXPECT_EQ(shownFor({"tool", "-?", "Brisca"}), " common\n");
    EXPECT_EQ(shownFor({"tool", "-help"}), " common\n");
}

TEST_F(HelpOnFamilies, IsNotGivenForAGoodCommandLine) {
    const char* const words[] = {"3b500e", "-l", "log"};
    const PM_CMDARGS arguments(3, words, "tool [-l <log>] <part>", nullptr, nullptr,
                               PM_CMDARGS::kNoProgramName);
    EXPECT_FALSE(arguments.iserror() || arguments.pmgaveusage());
    EXPECT_STREQ(arguments.getarg("part", 0)->getargtxt(), "3b500e");
    EXPECT_TRUE(arguments.findsw("-l"));
    EXPECT_STREQ(arguments.getorigcmdline(), "3b500e -l log");
}

}  // namespace
