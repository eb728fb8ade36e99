/*
 * Pins down how FileName splits, changes, resolves and shortens names. Several tests walk a table
 * of texts and expected results; those about splitting compare through parts(), which shows the
 * four parts side by side. Tests whose results depend on the current directory use the fixture,
 * which enters a folder of its own and goes back afterwards. Names come in with '\' and '/' alike,
 * while the expected results contain only '/'.
 */
#include "foundation/portability/files/Port_FileName.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "tests/support/TestFolder.h"

namespace Port {
namespace {

// The bars keep empty parts visible: "file" gives "||file|", so a text that lands in the wrong
// part fails the comparison.
std::string parts(const FileName& name) {
    return std::string(name.GetMount() + "|" + name.GetPath() + "|" + name.GetBase() + "|" +
                       name.GetExtension());
}

// Runs in a folder of its own, so that full names are known.
class FileNameTest : public testing::Test {
protected:
    FileNameTest() { std::filesystem::current_path(here_); }
    // Runs before the members are destroyed, so the process has left the folder by the time
    // folder_ goes.
    ~FileNameTest() override { std::filesystem::current_path(before_); }

    // Must stay the first member: members are initialized in this order, and all of them before
    // the constructor's body changes the directory.
    const std::filesystem::path before_ = std::filesystem::current_path();
    const platform::TestFolder folder_;
    // The system reports the current directory without symbolic links, so the expected path has to
    // be free of them too.
    const std::string here_ = std::filesystem::canonical(folder_.path());
};

TEST(FileName, TakesANameApart) {
    const struct {
        const char* text;
        const char* parts;
    } cases[] = {
        {"C:\\dir\\sub\\file.txt", "C:|/dir/sub/|file|.txt"},
        {"/dir/archive.tar.gz", "|/dir/|archive.tar|.gz"},
        {"file", "||file|"},
        {".cshrc", "||.cshrc|"},
        {"name.", "||name|."},
        {"dir/", "|dir/||"},
        {"a\\\\\\b//c", "|a/b/|c|"},
        {".", "|./||"},
        {"a/..", "|a/../||"},
        {"C:", "C:|||"},
        {"c:file", "c:||file|"},
        {"ab:c/d", "|ab:c/|d|"},
        {"//server/share/f.x", "|/server/share/|f|.x"},
        {nullptr, "|||"},
    };
    // Each text becomes a FileName through the implicit constructor. Only a single letter before
    // ':' counts as a mount, hence "ab:" stays in the path.
    for (const auto& [text, expected] : cases) EXPECT_EQ(parts(text), expected) << text;
}

TEST(FileName, TakesItsPartsInAnyForm) {
    EXPECT_EQ(parts(FileName("C:\\", "a\\\\b", "base", "txt")), "C:|a/b/|base|.txt");
    // Given as a part of its own, ".x.y" stays whole; only SetFullName and SetTail look for the
    // last dot.
    EXPECT_EQ(parts(FileName("d", "/", nullptr, ".x.y")), "d:|/||.x.y");

    FileName name("/dir/x.txt");
    name.SetTail(".cshrc");
    EXPECT_EQ(parts(name), "|/dir/||.cshrc");
    name.SetTail("name.");
    EXPECT_EQ(parts(name), "|/dir/|name|");
    name.SetTail("a.b.c");
    EXPECT_EQ(parts(name), "|/dir/|a.b|.c");
    // The base "a.b" and extension ".c" set above must disappear here.
    name.SetHead("C:\\dir");
    EXPECT_EQ(parts(name), "C:|/dir/||");
}

TEST(FileName, FindsItsExtensionWhateverTheCase) {
    const FileName name("file.txt");
    EXPECT_TRUE(name.HasExtension("TXT"));
    EXPECT_TRUE(name.HasExtension(".txt"));
    EXPECT_FALSE(name.HasExtension("tx"));
    EXPECT_FALSE(name.HasExtension(""));
    EXPECT_TRUE(FileName("file").HasExtension(nullptr));
}

TEST(FileName, PutsFoldersOnAndOffThePath) {
    FileName name("src/f.c");
    name.PushPathStart("lib");
    // A leading separator does not make the pushed folders absolute; they still go behind
    // "lib/src/".
    name.PushPathEnd("\\x\\y");
    name.PushPathEnd("");
    EXPECT_EQ(name.GetPath(), "lib/src/x/y/");
    EXPECT_EQ(name.PopPathEnd(), "y");
    EXPECT_EQ(name.PopPathStart(), "lib");
    EXPECT_EQ(name.GetPath(), "src/x/");

    name.SetPath("/abs");
    name.PushPathStart("lib");
    EXPECT_EQ(name.GetPath(), "/abs/") << "an absolute path has no room in front";
    EXPECT_EQ(name.PopPathStart(), "abs");
    // "abs" was the only folder, so both ends now have nothing to give.
    EXPECT_EQ(name.PopPathStart(), "");
    EXPECT_EQ(name.PopPathEnd(), "");
}

TEST(FileName, NormalizesWholeStepsOnly) {
    const struct {
        const char* path;
        const char* expected;
    } cases[] = {
        {"/a/b/../c/", "/a/c/"},        {"/../x/", "/x/"},
        {"/a/b/../../", "/"},           {"a/../b/", "a/../b/"},
        {".././x/", "../x/"},           {"/a/./b/", "/a/b/"},
        {"/t/..data/", "/t/..data/"},   {"/t/v1./x/", "/t/v1./x/"},
        {"/a/./../b/", "/b/"},          {"a/b/../../c/", "a/../c/"},
        {"../../../x/", "../../../x/"},
    };
    // Dots inside a longer name, as in "..data" or "v1.", are no steps. In "a/b/../../c/" the
    // first ".." cancels "b", the second meets the first folder of a relative path and stays.
    for (const auto& [path, expected] : cases) EXPECT_EQ(FileName(path).Normalize(true), expected) << path;
}

TEST_F(FileNameTest, ResolvesAgainstTheCurrentDirectory) {
    EXPECT_EQ(FileName("sub/f").MakeNative(), here_ + "/sub/f");
    EXPECT_EQ(FileName("\\abs\\f").MakeNative(), "/abs/f");
    // A name with a mount gets a path from the root and not the current directory.
    EXPECT_EQ(FileName("C:rel/f").MakeNative(), "C:/rel/f");
    EXPECT_EQ(FileName("../a.b").GetAbsolutePath(false),
              std::filesystem::path(here_).parent_path().string() + "/a.b");

    FileName bare("file.txt");
    // The comparison calls operator const char*, which stores the folder in `bare`; the later
    // change of directory therefore no longer matters to it.
    EXPECT_STREQ(bare, (here_ + "/file.txt").c_str());
    std::filesystem::current_path("/");
    EXPECT_EQ(bare.MakeNative(), here_ + "/file.txt") << "it keeps the folder that it was resolved in";
    EXPECT_EQ(FileName("f").MakeNative(), "/f");
}

TEST_F(FileNameTest, FillsMissingPartsWithDefaults) {
    EXPECT_EQ(FileName("/dir/").GetFullName(true, nullptr, nullptr, "x", "dat", false), "/dir/x.dat");
    // Only the path is missing, so "x" and ".dat" go unused; the default "sub" is relative and is
    // itself resolved in the current directory.
    EXPECT_EQ(FileName("a.b").GetFullName(true, nullptr, "sub", "x", ".dat", false), here_ + "/sub/a.b");
    EXPECT_EQ(FileName("a").GetFullName(true, "D:\\", "/p", nullptr, nullptr, false), "D:/p/a");
    EXPECT_EQ(FileName("/dir/").GetFullName(true, nullptr, nullptr, nullptr, nullptr, true), "/dir");
    // The root keeps its separator, since without it nothing would be left.
    EXPECT_EQ(FileName("/").GetFullName(true, nullptr, nullptr, nullptr, nullptr, true), "/");
}

TEST(FileName, BecomesAnAddress) {
    // With a drive the address starts with three slashes and writes the colon as '|'; the ".."
    // step is resolved on the way.
    EXPECT_EQ(FileName("C:\\dir\\..\\f.txt").GetNameAsURL(), "file:///C|/f.txt");
    EXPECT_EQ(FileName("/dir/f.txt").GetNameAsURL(), "file:/dir/f.txt");
}

TEST(FileName, ShortensForDisplay) {
    const struct {
        int maxLength;
        bool keepLongTail;
        const char* expected;
    } cases[] = {
        {30, false, "C:/aaa/bbb/ccc/file.txt"},
        {-1, false, "C:/aaa/bbb/ccc/file.txt"},
        {20, false, "C:/.../ccc/file.txt"},
        {10, false, "file.txt"},
        {5, true, "file.txt"},
        {5, false, ""},
    };
    for (const auto& [maxLength, keepLongTail, expected] : cases) {
        // The whole name has 23 characters, and -1 sets no limit. For 20, "C:/.../ccc/file.txt"
        // fits with 19. For 10, even "C:/.../file.txt" with its 15 is too long, which leaves the 8
        // of the file's name. For 5 that fails too, and keepLongTail decides.
        EXPECT_EQ(FileName("C:\\aaa\\bbb\\ccc\\file.txt").GetAbbreviatedName(maxLength, keepLongTail),
                  expected);
    }
}

TEST(FileName, KnowsNamesThatOtherSystemsRefuse) {
    // The colon of the mount is not held against the name.
    EXPECT_TRUE(FileName("C:\\dir\\f.txt").IsValidPath());
    EXPECT_FALSE(FileName("/dir/a*b").IsValidPath());
}

}  // namespace
}  // namespace Port
