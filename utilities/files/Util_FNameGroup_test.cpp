/*
 * Plays the part of a command-line tool: defines slots, adds files as a user would name them, and
 * looks at the answers and the names that result. Most tests share a group with a source, an
 * optional object file and a map that is never taken from the command line. Ordered and unordered
 * groups are covered separately, because they choose slots in different ways. Misuse is tried in
 * child processes, since it ends the process.
 */
#include "utilities/files/Util_FNameGroup.h"

#include <gtest/gtest.h>

#include <functional>

#include "tests/support/TestFolder.h"

namespace {

using Group = Util_FNameGroup;

// Slot 0 must be named by the user. Slots 1 and 2 follow from it, but slot 1 may also be given,
// with or without its extension.
Group compilerFiles(unsigned flagsOfMap = 0) {
    Group files(2, 1, true);
    files.define("src", Group::MatchExtension, Group::NoMaster);
    files.define("obj", Group::MatchExtension | Group::AddExtension, 0);
    files.define("map", flagsOfMap, 0);
    return files;
}

TEST(FileNameGroup, MakesTheNamesThatAreNotGiven) {
    Group files = compilerFiles();
    // Slot 0 is the first one missing. The early check() does no harm: files can still be added
    // and checked again.
    EXPECT_EQ(files.check(), 0);
    // The refused file leaves slot 0 free, so the next one still lands there.
    EXPECT_EQ(files.add("x.txt"), Group::WrongExtension);
    // The dot in the folder must not pass for the start of an extension, and the backslash becomes
    // a slash.
    EXPECT_EQ(files.add("dir.d\\top.src"), Group::Accepted);
    EXPECT_EQ(files.check(), -1);
    EXPECT_STREQ(files.get_fname(0), "dir.d/top.src");
    EXPECT_STREQ(files.get_fname(1), "dir.d/top.obj");
    EXPECT_STREQ(files.get_fname(2), "dir.d/top.map");
    EXPECT_FALSE(files.is_derived(0));
    EXPECT_TRUE(files.is_derived(1));
    EXPECT_FALSE(files.files_equal(0, 1));
}

TEST(FileNameGroup, TakesFilesInOrder) {
    Group files = compilerFiles(Group::BaseNameOnly);
    EXPECT_EQ(files.add("dir/top.src"), Group::Accepted);
    EXPECT_EQ(files.add("other"), Group::Accepted);
    // The group has three slots, but the third is not for the command line.
    EXPECT_EQ(files.add("more.obj"), Group::TooManyFiles);
    EXPECT_EQ(files.check(), -1);
    EXPECT_STREQ(files.get_fname(1), "other.obj");
    // The user named this file, yet it counts as derived because the group completed the name.
    EXPECT_TRUE(files.is_derived(1));
    // The map follows slot 0 and not the file before it, and loses the folder.
    EXPECT_STREQ(files.get_fname(2), "top.map");
}

TEST(FileNameGroup, TakesFilesByTheirExtensions) {
    Group files(3, 0, false);
    const char* const lists[] = {"lst", nullptr};
    for (int i = 0; i < 2; ++i) files.define("v", Group::MatchExtension, Group::NoMaster);
    files.define(lists, 2, Group::MatchExtension, 0);
    // The dot belongs to the folder, so this file has no extension and goes to slot 2, whose list
    // ends with null.
    EXPECT_EQ(files.add("dir.v/list"), Group::Accepted);
    EXPECT_EQ(files.add("a.v"), Group::Accepted);
    EXPECT_EQ(files.check(), 1);
    EXPECT_EQ(files.add("b.v"), Group::Accepted);
    EXPECT_EQ(files.add("c.v"), Group::SlotsFilled);
    EXPECT_EQ(files.add("d.vhd"), Group::UnknownExtension);
    EXPECT_EQ(files.check(), -1);
    EXPECT_STREQ(files.get_fname(1), "b.v");
    // A name that the user gives wins over the one that would follow from the master.
    EXPECT_STREQ(files.get_fname(2), "dir.v/list");
}

TEST(FileNameGroup, AsksTheFileSystem) {
    const platform::TestFolder folder;
    Group files = compilerFiles();
    files.add(folder.write("top.src", "").c_str());
    files.check();
    EXPECT_TRUE(files.file_exist(0));
    EXPECT_FALSE(files.file_exist(1));
    // The file doesn't exist yet; being writable includes that it could be created.
    EXPECT_TRUE(files.is_writable(1));
}

TEST(FileNameGroup, EndsTheProcessWhenItIsMisused) {
    const struct {
        std::function<void()> misuse;
        const char* message;
    } cases[] = {
        {[] { compilerFiles().get_fname(0); }, "File Group has not been checked."},
        {[] { compilerFiles().is_derived(3); }, "Invalid index=3, Range<0,3>: Derived index out of range."},
        {[] { compilerFiles().define("x", 0, 0); }, "Too many definitions."},
        {[] { compilerFiles().add(nullptr); }, "Adding NULL file."},
        {[] { Group(1, 0, true).define("x", 4, 0); }, "Invalid flags=4."},
        {[] { Group(1, 0, true).define("x", 0, 1); }, "Invalid master file."},
        {[] { Group(1, 0, true).define("x", 8, Group::NoMaster); }, "tail only is an invalid flag"},
        {[] { Group(1, 0, true).define(nullptr, 0, 0, 0); }, "Size of extension array is zero."},
        {[] { Group(1, 0, true).check(); }, "Extension types are not set."},
        {[] { Group(1, 0, false).define("x", 0, 0); }, "extension must be enforced"},
        {[] { Group(1, 0, false).define("x", 3, 0); }, "add extension is an invalid flag"},
        {[] { Group(1, 0, false).add("x"); }, "Nothing to match"},
        {[] { Group(0, 1, true).define("x", 0, Group::NoMaster); }, "Application files must be derived."},
        {[] {
             Group circle(0, 2, true);
             // Slot 0 follows 1 and slot 1 follows 0, so the climb from slot 0 comes back to where
             // it began.
             for (const unsigned short master : {1, 0}) circle.define("a", 0, master);
             circle.check();
         },
         "Invalid master file chain, index=0."},
        {[] {
             Group circle(0, 3, true);
             // Slots 1 and 2 follow each other and slot 0 leads into their circle. The climb never
             // meets slot 0 again, so only the count of steps ends it.
             for (const unsigned short master : {1, 2, 1}) circle.define("a", 0, master);
             circle.check();
         },
         "Check Failed."},
    };
    for (const auto& [misuse, message] : cases) {
        // Each misuse runs in a child process of its own, so the loop goes on after the exit.
        EXPECT_EXIT(misuse(), testing::ExitedWithCode(2), message);
    }
}

}  // namespace
