/*
 * Runs the changing functions of File on real files and then looks at what lies on the disk, not
 * just at the answers. Each test gets a new fixture with two files, "a" holding "source" and "b"
 * holding "target". Within a test the steps build on each other, so their order matters. The last
 * test forks a process and kills it, to see that a replaced file is whole at any moment.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <functional>
#include <random>
#include <thread>

#include "foundation/portability/files/Port_File.h"
#include "tests/support/TestFolder.h"

namespace Port {
namespace {

namespace fs = std::filesystem;

struct FileChanges : testing::Test {
    const platform::TestFolder folder_;
    const std::string a_ = folder_.write("a", "source"), b_ = folder_.write("b", "target");
};

TEST_F(FileChanges, CopyContentOrAll) {
    chmod(a_.c_str(), 0444);
    fs::last_write_time(a_, fs::file_time_type::clock::now() - std::chrono::hours(1));
    // Read back from the file, since the file system may store a date less exactly than the clock
    // gives it.
    const auto date = fs::last_write_time(a_);

    EXPECT_TRUE(File::copy(a_, b_));
    EXPECT_EQ(folder_.read("b"), "source");
    EXPECT_TRUE(File::canwrite(b_));
    EXPECT_GT(fs::last_write_time(b_), date);

    // This works because the fresh copy left the target writable; it takes over 0444, which makes
    // the next copy_p() fail.
    EXPECT_TRUE(File::copy_p(a_, b_));
    EXPECT_FALSE(File::canwrite(b_));
    EXPECT_EQ(fs::last_write_time(b_), date);
    EXPECT_FALSE(File::copy_p(a_, b_)) << "a protected target";
    EXPECT_TRUE(File::copy_p_f(a_, b_));
}

TEST_F(FileChanges, CopyOnlyWhatDiffers) {
    ASSERT_TRUE(File::copy_p(a_, b_));
    struct stat before, after;
    stat(b_.c_str(), &before);
    EXPECT_TRUE(File::copy_p_v(a_, b_));
    stat(b_.c_str(), &after);
    // A real copy would put a new file with another inode in place, so an equal number shows that
    // nothing was copied.
    EXPECT_EQ(after.st_ino, before.st_ino);

    // Same length and, after the next line, same date: only the last letter tells that a copy is
    // needed.
    folder_.write("b", "sourcE");
    fs::last_write_time(b_, fs::last_write_time(a_));
    EXPECT_TRUE(File::copy_p_v(a_, b_));
    EXPECT_EQ(folder_.read("b"), "source");
}

TEST_F(FileChanges, NeverLoseTheOnlyCopy) {
    // Copying "a" to this link would mean copying it onto itself.
    ASSERT_EQ(symlink("a", (folder_ / "link").c_str()), 0);
    const std::string absent = folder_ / "absent", link = folder_ / "link";
    EXPECT_FALSE(File::copy(a_, a_));
    EXPECT_FALSE(File::copy(a_, link));
    EXPECT_FALSE(File::copy(absent, b_));
    EXPECT_FALSE(File::copy(folder_.path(), b_));
    EXPECT_TRUE(File::rename(a_, a_));
    EXPECT_FALSE(File::rename(absent, b_));
    EXPECT_FALSE(File::copy(a_, folder_ / "absent/b"));
    EXPECT_EQ(folder_.read("a"), "source");
    EXPECT_EQ(folder_.read("b"), "target");
    // "a", "b" and the link: the failed calls have left no half-made file behind.
    EXPECT_EQ(folder_.size(), 3);
}

TEST_F(FileChanges, RenameOverATarget) {
    // Needed because a success doesn't reset the reason of an earlier failure.
    File::clearerror();
    EXPECT_TRUE(File::rename(a_, b_));
    EXPECT_EQ(File::geterror(), 0);
    EXPECT_TRUE(File::rename(b_, a_));
    EXPECT_EQ(File::geterror(), File::kNoSuchFile) << "tells that there was no target";
    chmod(a_.c_str(), 0444);
    EXPECT_FALSE(File::rename(folder_.write("b", "target"), a_)) << "a protected target";
    EXPECT_EQ(folder_.read("a"), "source");
}

TEST_F(FileChanges, AppendFilesAndLines) {
    EXPECT_TRUE(File::append(a_, b_));
    // Doubles "a" and must stop there, although the file grows while it is read. The copy in "new"
    // is therefore doubled, while "b" received the text before that.
    EXPECT_TRUE(File::append(a_, a_));
    EXPECT_TRUE(File::append(a_, folder_ / "new"));
    EXPECT_TRUE(File::appendline("line", b_));
    EXPECT_EQ(folder_.read("a"), "sourcesource");
    EXPECT_EQ(folder_.read("new"), "sourcesource");
    EXPECT_EQ(folder_.read("b"), "targetsourceline\n");
    EXPECT_FALSE(File::append(folder_ / "absent", b_));
    // Each write to this device fails for lack of space, so the answer shows whether that failure
    // gets through.
    EXPECT_FALSE(File::append(a_, "/dev/full"));

    Stream* const container = File::open(b_, Stream::Version37, true);
    for (int i = 0; i < 50'000; ++i) container->write(i);
    ASSERT_TRUE(File::close(container));
    std::string damaged = folder_.read("b");
    // Changes one bit and keeps the length, so the failure can't come from a cut file.
    damaged[100] ^= 1;
    EXPECT_FALSE(File::append(folder_.write("b", damaged), a_)) << "only its first block is damaged";
}

TEST_F(FileChanges, RemoveOnlyWhatMayBeRemoved) {
    chmod(a_.c_str(), 0444);
    EXPECT_FALSE(File::remove(a_));
    EXPECT_EQ(File::geterror(), File::kWrongKind);
    EXPECT_TRUE(File::remove_f(a_));
    EXPECT_FALSE(File::remove(folder_.path()));
    EXPECT_TRUE(File::remove(b_));
    EXPECT_EQ(folder_.size(), 0);
}

TEST_F(FileChanges, RemoveTreesButNothingBehindALink) {
    chmod(folder_.write("tree/sub/protected", "x").c_str(), 0444);
    folder_.write("tree/free", "x");
    folder_.write("outside/file", "x");
    fs::create_directory_symlink("../outside", folder_ / "tree/link");
    const auto here = fs::current_path();

    // The protected file makes the answer false, yet its free neighbour is gone: the removal goes
    // on after a failure.
    EXPECT_FALSE(File::remove_r(folder_ / "tree"));
    EXPECT_TRUE(File::exist(folder_ / "tree/sub/protected"));
    EXPECT_FALSE(File::exist(folder_ / "tree/free"));
    EXPECT_TRUE(File::remove_r_f(folder_ / "tree/"));
    EXPECT_FALSE(File::exist(folder_ / "tree"));

    fs::create_directory_symlink("outside", folder_ / "link");
    // The separator at the end must not lead through the link; the file in "outside" is checked
    // next.
    EXPECT_TRUE(File::remove_r_f(folder_ / "link/"));
    EXPECT_EQ(folder_.read("outside/file"), "x");
    EXPECT_FALSE(File::remove_r(folder_ / "outside/.."));
    EXPECT_TRUE(File::exist(a_));
    EXPECT_EQ(fs::current_path(), here);
}

TEST_F(FileChanges, RemoveNothingThatHasNoName) {
    const auto here = fs::current_path();
    // An empty name that was taken for the current directory would now hit the test's own files,
    // which are counted at the end.
    fs::current_path(folder_.path());
    const FileName none("");
    EXPECT_FALSE(File::remove_r(none));
    EXPECT_EQ(File::geterror(), File::kNoSuchFile);
    EXPECT_FALSE(File::remove_r_f(none));
    EXPECT_FALSE(File::rename(none, folder_.path() + ".moved"));
    fs::current_path(here);
    EXPECT_EQ(folder_.size(), 2);
}

TEST_F(FileChanges, MakeFoldersWithTheirParents) {
    const std::string deep = folder_ / "x//y/z/";
    EXPECT_FALSE(File::mkdir(deep, false));
    EXPECT_TRUE(File::mkdir(deep, true));
    EXPECT_TRUE(File::isdir(folder_ / "x/y/z"));
    // Asked for a second time, the last folder exists, which is a failure even with `parents` set.
    EXPECT_FALSE(File::mkdir(deep, true));
    EXPECT_EQ(File::geterror(), File::kExists);
    EXPECT_FALSE(File::mkdir(a_ + "/below", true));
    EXPECT_TRUE(File::rmdir(deep));
}

TEST_F(FileChanges, SetPermissionsAndDates) {
    // 0x100 is the owner's read permission. As 0x80 is missing, the file loses its write
    // permission and stays readable.
    EXPECT_TRUE(File::chmod(a_, 0x100));
    EXPECT_FALSE(File::canwrite(a_));
    EXPECT_TRUE(File::make_writable(a_));
    EXPECT_TRUE(File::canwrite(a_));
    EXPECT_TRUE(File::canread(a_));

    fs::last_write_time(a_, fs::file_time_type());
    EXPECT_TRUE(File::touchfile(a_));
    EXPECT_GT(fs::last_write_time(a_), fs::file_time_type::clock::now() - std::chrono::minutes(1));
    EXPECT_TRUE(File::touchfile(folder_ / "new"));
    EXPECT_FALSE(File::touchfile(folder_ / "absent/new"));
}

// Kills a child that changes a file over and over, at a random moment each time.
TEST_F(FileChanges, LeaveAWholeFileWhenTheProcessIsKilled) {
    // Two lengths and two letters, so a file that is cut or mixed equals neither text.
    const std::string contents[] = {std::string(3000000, 'x'), std::string(2000000, 'y')};
    const std::string x = folder_.write("x", contents[0]), y = folder_.write("y", contents[1]);
    const std::string target = folder_.write("target", contents[0]), beside = folder_ / "beside";
    const std::function<void()> changes[] = {
        [&] { File::copy(x, target) && File::copy(y, target); },
        [&] { File::copy(x, beside) && File::rename(beside, target) && File::copy_p(y, target); },
    };
    // A fixed seed gives the same sequence of delays in each run.
    std::minstd_rand random(1);
    for (int round = 0; round < 60; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            // Never returns, so the child can't run on into the checks or other tests. Even rounds
            // use the first change, odd ones the second.
            for (;;) changes[round % std::size(changes)]();
        }
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 20000));
        kill(child, SIGKILL);
        // Once the child has been waited for, nothing changes the target while it is read.
        waitpid(child, nullptr, 0);
        const std::string found = folder_.read("target");
        ASSERT_TRUE(found == contents[0] || found == contents[1])
            << "round " << round << ": " << found.size();
    }
}

}  // namespace
}  // namespace Port
