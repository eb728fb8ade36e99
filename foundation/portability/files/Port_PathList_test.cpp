/*
 * Checks the order and contents of the folder lists and both exits without an installation. A
 * built list stays for the life of the process, so the installation cases ask for it only in the
 * child of a death test, which reports through stderr and its exit code.
 */
#include "foundation/portability/files/Port_PathList.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "tests/support/TestFolder.h"

namespace Port {
namespace {

std::string joined(const PathList& list) {
    std::string text;
    for (const auto& folder : list) text += std::string(folder) + "|";
    return text;
}

// Runs in a process that begins with this environment: the lists are read only once.
struct InstallationTest : testing::Test {
    // The threadsafe style starts the test program anew for the child, so no list built earlier in
    // the parent can reach it.
    InstallationTest() { testing::FLAGS_gtest_death_test_style = "threadsafe"; }
    ~InstallationTest() override {
        setenv("DORVEL", installed_.c_str(), 1);
        unsetenv("DIVUDEVI");
    }
    // Needs DORVEL to be set when the tests start, as a std::string can't be made from null.
    const std::string installed_ = std::getenv("DORVEL");
};

[[noreturn]] void printList() {
    fprintf(stderr, "list: %s\n", joined(DorvelPath::GetInstance()).c_str());
    std::exit(0);
}

TEST_F(InstallationTest, PutsThePersonalFolderFirst) {
    setenv("DIVUDEVI", "/usr/", 1);
    setenv("DORVEL", " \\etc\\ ;;/no where;/tmp//", 1);
    EXPECT_EXIT(printList(), testing::ExitedWithCode(0),
                "The DORVEL directory \"/no where\" does not exist.\n(.|\n)*list: /usr\\|/etc\\|/tmp\\|\n");
}

TEST_F(InstallationTest, EndsTheProcessWhenThereIsNone) {
    setenv("DIVUDEVI", "/usr", 1);
    setenv("DORVEL", "", 1);
    EXPECT_EXIT(DorvelPath::GetInstance(), testing::ExitedWithCode(11),
                "The DORVEL environment variable is not set or is empty.\n");
    unsetenv("DIVUDEVI");
    // Separators alone are text, so the variable counts as set and the code is 13, not 11.
    setenv("DORVEL", ";;", 1);
    EXPECT_EXIT(DorvelPath::GetInstance(), testing::ExitedWithCode(13), "Current setting is DORVEL=\";;\"\n");
    setenv("DORVEL", "/", 1);
    EXPECT_EXIT(DorvelPath::GetInstance(), testing::ExitedWithCode(13),
                "The DORVEL directory \"/\" does not exist.\n");
}

TEST(ToolEnvironment, MayBeEmpty) {
    unsetenv("DORENV");
    unsetenv("MYDORENV");
    const PathList& list = DorenvPath::GetInstance();
    EXPECT_EQ(list.size(), 0U);
    EXPECT_EQ(list.last(), list.end());
}

}  // namespace
}  // namespace Port
