/*
 * Checks File's questions about existence, kind, access, date and names against real files in a
 * temporary folder. Where a question fails, several tests also look at File::geterror(), since
 * callers tell the reasons apart by it. The error is state shared between calls, so it is read
 * directly after the question it belongs to. The current folder and TZ belong to the whole process
 * as well.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <climits>
#include <filesystem>

#include "foundation/portability/files/Port_File.h"
#include "tests/support/TestFolder.h"

namespace Port {
namespace {

struct FileQuestions : testing::Test {
    const platform::TestFolder folder_;
    // Declared after folder_, because writing the file needs the folder.
    const std::string file_ = folder_.write("file", "x");
};

TEST_F(FileQuestions, TellFilesFromFolders) {
    const std::string folder = folder_.path();
    const struct {
        std::string path;
        bool exists, isFile, isFolder;
    } cases[] = {
        {file_, true, true, false},
        {file_ + "/", true, false, false},
        {folder, true, false, true},
        {folder + "\\", true, false, true},
        {folder + "/absent", false, false, false},
        {"/", true, false, true},
        {"", false, false, false},
        {"/dev/null", true, false, false},
    };
    // "file/" exists but is neither file nor folder, because only exist drops the separator at the
    // end. "/dev/null" exists and is neither kind.
    for (const auto& [path, exists, isFile, isFolder] : cases) {
        EXPECT_EQ(File::exist(path), exists) << path;
        EXPECT_EQ(File::isfile(path), isFile) << path;
        EXPECT_EQ(File::isdir(path), isFolder) << path;
    }
    EXPECT_FALSE(File::isfile(folder));
    EXPECT_EQ(File::geterror(), File::kWrongKind);
    // A null path counts as an empty one.
    EXPECT_FALSE(File::exist(nullptr));
    EXPECT_EQ(File::geterror(), File::kNoSuchFile);
}

TEST_F(FileQuestions, RefusePathsThatTheSystemCannotTake) {
    EXPECT_FALSE(File::exist(std::string(PATH_MAX + 1, 'x')));
    EXPECT_EQ(File::geterror(), File::kNameTooLong);
    // Long as a whole, but made of names of 100 characters each, so that no single name breaks the
    // limit of common file systems.
    std::string longPath = folder_.path();
    while (longPath.size() < 600) longPath += "/" + std::string(100, 'd');
    std::filesystem::create_directories(longPath);
    EXPECT_TRUE(File::isdir(longPath));
}

TEST_F(FileQuestions, TellWhatCanBeReadAndWritten) {
    EXPECT_TRUE(File::canread(file_));
    EXPECT_TRUE(File::canwrite(file_));
    // Without any write bit the answer is no for the superuser too, so the test also holds when
    // run as root.
    chmod(file_.c_str(), 0444);
    EXPECT_FALSE(File::canwrite(file_));

    // Starts from 0 to show that canwrite puts the old error back, although its own stat has
    // failed with ENOENT.
    File::clearerror();
    EXPECT_TRUE(File::canwrite(folder_ / "new"));
    EXPECT_EQ(File::geterror(), 0);
    EXPECT_FALSE(File::exist(folder_ / "new")) << "the question left a file";
    // Here the folder is absent too, so the file could not be created.
    EXPECT_FALSE(File::canwrite(folder_ / "absent/new"));

    std::filesystem::create_directory(folder_ / "empty");
    EXPECT_TRUE(File::canread_dir(folder_ / "empty"));
    EXPECT_TRUE(File::canwrite_dir(folder_ / "empty"));
    EXPECT_FALSE(File::canwrite_dir(file_));
}

TEST_F(FileQuestions, GiveTheDateOfAFile) {
    // The expected text is local time; tzset makes the C library take up the new zone.
    setenv("TZ", "UTC", 1);
    tzset();
    // The first entry is the access time, the second the modification time. 86400 + 5 seconds are
    // one day and five seconds after the start of 1970.
    const timespec times[] = {{0, 0}, {86400 + 5, 0}};
    utimensat(AT_FDCWD, file_.c_str(), times, 0);
    std::int64_t time = 0;
    EXPECT_TRUE(File::getdatetime(file_, time));
    EXPECT_EQ(time, 86405);
    // The ctime form takes 24 characters, a line feed and the terminating null.
    char text[26];
    File::asciidatetime(file_, text);
    EXPECT_STREQ(text, "Fri Jan  2 00:00:05 1970");
    File::asciidatetime(folder_ / "absent", text);
    EXPECT_STREQ(text, "?");
}

TEST_F(FileQuestions, CompareAndFindNames) {
    EXPECT_TRUE(File::namematch("C:\\Dir\\\\File", "c:/dir/file"));
    EXPECT_FALSE(File::namematch("a/b", "a/bc"));
    EXPECT_TRUE(File::isabsolute("\\a"));
    EXPECT_TRUE(File::isabsolute("C:/a"));
    EXPECT_FALSE(File::isabsolute("a/b"));

    const std::string slashed = folder_.path() + "/";
    // The null entry ends the search before the fourth folder, even though the count says 4.
    const char* folders[] = {"/nowhere", slashed.c_str(), nullptr, folder_.path().c_str()};
    char found[PATH_MAX];
    // Compares addresses: the answer has to be the very pointer from the array.
    EXPECT_EQ(File::find("file", folders, 4, found), folders[1]);
    EXPECT_EQ(found, file_);
    EXPECT_EQ(File::find("absent", folders, 4, nullptr), nullptr);
}

TEST_F(FileQuestions, FindNamesFromSystemsThatIgnoreCase) {
    folder_.write("Upper/parts.acd", "");
    folder_.write("lower/parts.acd", "");
    EXPECT_EQ(findWhateverCase(folder_.path(), "Upper/parts.acd"), folder_ / "Upper/parts.acd");
    EXPECT_EQ(findWhateverCase(folder_.path(), "Lower\\PARTS.acd"), folder_ / "lower/parts.acd");
    // Neither "Upper/PARTS.acd" nor "upper/parts.acd" exists; a mixture of both spellings is not
    // tried. The test relies on a file system that respects case.
    EXPECT_EQ(findWhateverCase(folder_.path(), "Upper/PARTS.acd"), "");
}

TEST_F(FileQuestions, EndTheProcessWhenTheCurrentFolderDoesNotFit) {
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folder_.path());
    char buffer[PATH_MAX];
    File::getcwd(buffer, sizeof buffer);
    EXPECT_EQ(File::getcwd(), buffer);
    // The exit happens in a child process, so the test itself goes on and can restore the folder.
    EXPECT_EXIT(File::getcwd(buffer, 4), testing::ExitedWithCode(69), "exceeds length limit of 4");
    std::filesystem::current_path(before);
}

}  // namespace
}  // namespace Port
