/*
 * Replaces files, links, devices and pipes, then reads back what a success or a failure left
 * there. Where the destructor matters, the replacement lives in an inner block, so that it is gone
 * before the folder is checked. errno is compared right after the call that failed, before
 * anything else can change it.
 */
#include "platform/files/FileReplacement.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cerrno>
#include <filesystem>

#include "tests/support/FailingClose.h"
#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"

namespace platform {
namespace {

// The folder starts with one file, so a size of 1 at the end means that nothing stayed beside it.
struct FileReplacementTest : testing::Test {
    const TestFolder folder_;
    const std::string target_ = folder_.write("file", "old");
};

TEST_F(FileReplacementTest, ShowsTheNewFileOnlyAfterTheCommit) {
    {
        FileReplacement replacement(target_);
        ASSERT_TRUE(replacement.write("new", 3));
        EXPECT_EQ(folder_.read("file"), "old");
        ASSERT_TRUE(replacement.commit());
    }
    EXPECT_EQ(folder_.read("file"), "new");
    EXPECT_EQ(folder_.size(), 1);
}

TEST_F(FileReplacementTest, LeavesTheOldFileWhenTheDiskIsFull) {
    {
        // Outlives the replacement, whose destructor thus has to clean up while the disk is still
        // full.
        const FullDisk disk(4);
        FileReplacement replacement(target_);
        EXPECT_FALSE(replacement.write("longer than the limit", 21));
        EXPECT_EQ(errno, EFBIG);
    }
    EXPECT_EQ(folder_.read("file"), "old");
    EXPECT_EQ(folder_.size(), 1) << "nothing may stay beside it";
}

TEST_F(FileReplacementTest, LeavesTheOldFileWhenOnlyTheCloseFails) {
    // Runs in a child process, so the failing close can't reach other tests. && goes from left to
    // right: errno is read straight after replaceFile().
    EXPECT_EXIT(std::_Exit(letCloseFail() && !replaceFile(target_, "new") && errno == ENOSPC ? 0 : 1),
                testing::ExitedWithCode(0), "");
    EXPECT_EQ(folder_.read("file"), "old");
    EXPECT_EQ(folder_.size(), 1);
}

TEST_F(FileReplacementTest, KeepsLinksAndPermissions) {
    ::chmod(target_.c_str(), 0640);
    std::filesystem::create_directory(folder_ / "folder");
    // Counts from the folder this link lies in: followLinks() goes from link to folder/link,
    // enters folder, and ../file leads back out to the target.
    std::filesystem::create_symlink("../file", folder_ / "folder/link");
    std::filesystem::create_symlink("folder/link", folder_ / "link");
    std::filesystem::create_symlink("folder/fresh", folder_ / "dangling");
    EXPECT_TRUE(replaceFile(folder_ / "link", "new"));
    EXPECT_TRUE(replaceFile(folder_ / "dangling", "first", 0600));

    struct stat facts;
    EXPECT_EQ(folder_.read("file"), "new");
    ASSERT_EQ(::lstat(target_.c_str(), &facts), 0);
    // Comes from the old file; the default of 0666 is for new ones.
    EXPECT_EQ(facts.st_mode, S_IFREG | 0640);
    EXPECT_EQ(folder_.read("folder/fresh"), "first");
    ASSERT_EQ(::lstat((folder_ / "folder/fresh").c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode, S_IFREG | 0600);
    EXPECT_TRUE(std::filesystem::is_symlink(folder_ / "link"));
}

TEST_F(FileReplacementTest, IsKnownByOneNameOnWhateverWayItIsReached) {
    // Each pair is a target and the link to it. a and b end at file, c and d at fresh, which
    // doesn't exist; folder leads to the folder it is in, so folder/b is b again.
    for (const auto& [target, link] : {std::pair{"file", "a"},
                                       {"a", "b"},
                                       {"fresh", "c"},
                                       {"c", "d"},
                                       {".", "folder"},
                                       {"/dev/null", "null"},
                                       {"/dev/null", "nil"}}) {
        std::filesystem::create_symlink(target, folder_ / link);
    }
    const auto areOne = [&](const char* one, const char* other) {
        return replacedFile(folder_ / one) == replacedFile(folder_ / other);
    };
    for (const char* const name : {"./file", "folder/file", "b", "folder/b"})
        EXPECT_TRUE(areOne("file", name));
    for (const char* const name : {"./fresh", "folder/fresh", "d"})
        EXPECT_TRUE(areOne("fresh", name)) << name;
    // Two links to one device stay two, since replacedFile() keeps the path of whatever exists and
    // is no regular file.
    EXPECT_FALSE(areOne("file", "fresh") || areOne("null", "nil"));
    EXPECT_EQ(replacedFile("fresh"), replacedFile("./fresh"));
}

TEST_F(FileReplacementTest, TakesTheNameFromALink) {
    std::filesystem::create_symlink("file", folder_ / "link");
    {
        // Name doesn't follow the link, so the rename puts the new file in the link's own place.
        FileReplacement replacement(folder_ / "link", 0600, FileReplacement::Replaces::Name);
        replacement.write("key", 3);
        ASSERT_TRUE(replacement.commit());
    }
    EXPECT_FALSE(std::filesystem::is_symlink(folder_ / "link"));
    EXPECT_EQ(folder_.read("link"), "key");
    EXPECT_EQ(folder_.read("file"), "old");
}

TEST_F(FileReplacementTest, RefusesWhatIsProtectedOrNoFile) {
    ::chmod(target_.c_str(), 0444);
    // Without a single write bit the answer is EACCES for root, too, whom the system itself would
    // let write.
    EXPECT_FALSE(replaceFile(target_, "new"));
    EXPECT_EQ(errno, EACCES);
    EXPECT_EQ(folder_.read("file"), "old");
    EXPECT_FALSE(replaceFile(folder_.path(), "new"));
    EXPECT_EQ(errno, EISDIR);
    EXPECT_FALSE(replaceFile(folder_ / "new/", "new"));
    EXPECT_FALSE(replaceFile("", "new"));
    // The system would stop at the zero byte and create new; the size below shows that it didn't.
    EXPECT_FALSE(replaceFile(folder_ / std::string("new\0er", 6), "new"));
    EXPECT_EQ(folder_.size(), 1);
}

// A user who may write to the file, but not to its folder.
struct FileOfAnotherFolder : FileReplacementTest {
    FileOfAnotherFolder() {
        ::chmod(target_.c_str(), 0666);
        ::chmod(folder_.path().c_str(), 0555);
        // Root may write to any folder, so he becomes kNobody for the test; another user stays who
        // he is.
        EXPECT_EQ(::seteuid(user_ == 0 ? kNobody : user_), 0);
    }
    ~FileOfAnotherFolder() override {
        // First the user: only the folder's owner or root can give it its permissions back.
        EXPECT_EQ(::seteuid(user_), 0);
        ::chmod(folder_.path().c_str(), 0755);
    }

    static constexpr uid_t kNobody = 65534;
    const uid_t user_ = ::geteuid();
};

TEST_F(FileOfAnotherFolder, IsWrittenInPlaceAndLeftEmptyAfterAFailure) {
    // Creating a file in the folder fails with EACCES, and begin() then turns to beginInPlace().
    EXPECT_TRUE(replaceFile(target_, "new"));
    EXPECT_EQ(folder_.read("file"), "new");
    {
        const FullDisk disk(4);
        EXPECT_FALSE(replaceFile(target_, "longer than the limit"));
        EXPECT_EQ(errno, EFBIG);
    }
    // Opening the file emptied it, and the destructor cuts off whatever part was written since.
    EXPECT_EQ(folder_.read("file"), "");
}

TEST_F(FileReplacementTest, WritesThroughToDevicesAndOpenFiles) {
    EXPECT_TRUE(replaceFile("/dev/null", "new"));
    EXPECT_FALSE(replaceFile("/dev/full", "new"));
    EXPECT_EQ(errno, ENOSPC);
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    const Descriptor reading(pipe[0]), writing(pipe[1]);
    // followLinks() stops at /proc/self/fd, where the link's text names no file, and the pipe is
    // opened through the link.
    EXPECT_TRUE(replaceFile("/dev/fd/" + std::to_string(writing.number()), "new"));
    char text[4];
    EXPECT_EQ(readSome(reading.number(), text, sizeof text), 3);
}

TEST_F(FileReplacementTest, StaysInItsFolder) {
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folder_.path());
    // Opens the folder now; the commit uses that descriptor, wherever the process has gone since.
    FileReplacement replacement("file");
    std::filesystem::current_path(before);
    ASSERT_TRUE(replacement.write("new", 3));
    ASSERT_TRUE(replacement.commit());
    EXPECT_EQ(folder_.read("file"), "new");
}

TEST_F(FileReplacementTest, FailsInAMissingFolder) {
    const FileReplacement replacement(folder_ / "absent/file");
    EXPECT_EQ(errno, ENOENT);
    EXPECT_FALSE(replacement.isOpen());
}

}  // namespace
}  // namespace platform
