/*
 * Checks the answers of Version against a small file of facts and against the installation's own
 * file, then the program line and the splitting of version numbers. The table and its flags are
 * shared by the whole process, so the order of the questions within a test is part of what it
 * checks.
 */
#include "foundation/portability/files/Port_Version.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "foundation/portability/Release.h"
#include "tests/support/TestFolder.h"

namespace Port {
namespace {

using testing::ElementsAre;

// Covers line ends of both kinds, blanks around key and value, two facts of the same second, a
// fact without a date, and lines that lack '=' or "::".
constexpr const char* kFacts =
    "Mon Feb  2 10:00:00 GMT 2009::version=3.1\r\n"
    "Mon Feb  2 10:00:00 GMT 2009:: version = 3.2  \n"
    "Sat Feb  2 10:00:00 GMT 2008::version=2.0\n"
    "no date::version=1.0\n"
    "Mon Feb  2 10:00:00 GMT 2009::summary= a=b::c \n"
    "Mon jun  2 10:00:00 GMT 2009::month=June\n"
    "Mon Feb  2 10:00:00 GMT 2009::nothing\n"
    "version=0\n";

struct ReleaseFile : testing::Test {
    // Without this, later tests would be answered from the facts of this one.
    ~ReleaseFile() override { Version::ResetCache(); }
    const platform::TestFolder folder_;
    const std::string file_ = folder_.write("facts", kFacts);
};

TEST_F(ReleaseFile, GivesTheNewestOrTheDatedValue) {
    EXPECT_EQ(Version::getValueInstall("version", file_.c_str()), "3.2");
    EXPECT_EQ(Version::getValue("version", "Mon Feb  2 10:00:00 GMT 2009"), "3.2");
    // One blank instead of two and UTC instead of GMT still name the same second; the next line
    // asks for one second later.
    EXPECT_EQ(Version::getValue("version", "Sat Feb 2 10:00:00 UTC 2008"), "2.0");
    EXPECT_EQ(Version::getValue("version", "Sat Feb 2 10:00:01 UTC 2008"), "");
    EXPECT_EQ(Version::getValue("version", "no date"), "");
    // The fact dated "Mon jun" is found under January: the lower-case month isn't recognized as
    // June, and the weekday doesn't matter.
    EXPECT_EQ(Version::getValue("month", "Fri Jan  2 10:00:00 GMT 2009"), "June");
    EXPECT_EQ(Version::getValue("summary", "any"), " a=b::c \n");
    EXPECT_EQ(Version::getValue("nothing"), "");
    // Of the two facts of one second the later line counts as newer, and the one without a date is
    // the oldest.
    EXPECT_THAT(Version::getValueList("version", file_.c_str()), ElementsAre("3.2", "3.1", "2.0", "1.0"));
}

TEST_F(ReleaseFile, IsReadAgainByTheFirstQuestionOfEachKind) {
    Version::ResetCache();
    EXPECT_EQ(Version::getValue("version"), DORVEL_RELEASE) << "of the installation itself";
    EXPECT_EQ(Version::getValueInstall("version", file_.c_str()), "3.2");
    EXPECT_EQ(Version::getValue("version"), "3.2");
    // The first question for an oldest value reads the installation's file, and its table replaces
    // the facts for getValue, too.
    EXPECT_EQ(Version::getOldestValue("version"), DORVEL_RELEASE);
    EXPECT_EQ(Version::getValue("version"), DORVEL_RELEASE);
    EXPECT_EQ(Version::getValueInstall("version", (folder_ / "absent").c_str()), "");
    EXPECT_EQ(Version::getValueInstall("version", nullptr), DORVEL_RELEASE);
}

TEST(Release, IntroducesAProgram) {
    EXPECT_EQ(Version::toString("tool", "M.1"), "Release " DORVEL_RELEASE " tool M.1 (linux64)");
}

TEST(Release, SplitsItsNumber) {
    const struct {
        const char* text;
        const char* parts;
    } cases[] = {{"3.1", "3|1|"},   {"3.1.4-beta", "3|1|4"}, {"3.1.x", "3|1|"},
                 {"v3.1", "-|-|-"}, {"3", "-|-|-"},          {"3.", "-|-|-"}};
    // The results start as "-", so "-|-|-" shows that a refused text changed none of them.
    for (const auto& [text, parts] : cases) {
        StringBase<char> major = "-", minor = "-", patch = "-";
        EXPECT_EQ(Version::splitVersion(text, major, minor, patch), *parts != '-') << text;
        EXPECT_EQ(major + "|" + minor + "|" + patch, parts) << text;
    }
}

}  // namespace
}  // namespace Port
