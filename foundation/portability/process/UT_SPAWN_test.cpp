/*
 * Checks UT_SPAWN with real programs: exit codes and errors of runs that are waited for, refused
 * command lines, starts in the background and the search along PATH. One test starts programs in a
 * second thread while the first one forks. Tests that need files work in a TestFolder of their
 * own, and the last test changes the working folder and PATH of the whole process, so it has to
 * restore both.
 */
#include "foundation/portability/process/UT_SPAWN.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "foundation/portability/files/Port_Env.h"
#include "tests/support/TestFolder.h"

namespace {

TEST(Spawn, WaitsForExitCodes) {
    UT_SPAWN spawn;
    EXPECT_EQ(spawn.get_name(), nullptr);
    EXPECT_EQ(spawn.spawn_and_wait("sh -c \"exit 3\""), UT_SPAWN::SPAWN_OK);
    EXPECT_EQ(spawn.get_child_retcode(), 3);
    EXPECT_STREQ(spawn.errmsg(), "");
    EXPECT_EQ(spawn.spawn_and_wait("absent -x"), UT_SPAWN::SPAWN_FAILED);
    EXPECT_STREQ(spawn.errmsg(), "absent:  No such file or directory");
    EXPECT_EQ(spawn.get_spawn_errno(), ENOENT);
    EXPECT_STREQ(spawn.get_name(), "absent");
    // `test` gives 0 only when both texts with a blank arrive as one argument each; split into
    // words they would be no valid comparison.
    const char* const list[] = {"test", "a b", "=", "a b"};
    EXPECT_EQ(spawn.spawn_and_wait(4, list), UT_SPAWN::SPAWN_OK);
    EXPECT_EQ(spawn.get_child_retcode(), 0);
    EXPECT_EQ(spawn.spawn_and_wait(0, list), UT_SPAWN::SPAWN_FAILED);
}

TEST(Spawn, RefusesWhatIsNoCommand) {
    for (const char* command : {"", "  ", "echo \"a", static_cast<const char*>(nullptr)}) {
        // A new object for each command, since the internal error stays set once it has occurred.
        UT_SPAWN spawn;
        EXPECT_EQ(spawn.spawn(command, 0), UT_SPAWN::SPAWN_FAILED);
        EXPECT_STREQ(spawn.errmsg(), "Internal spawn error.");
    }
    // Counted with a blank behind each argument this is 4 + 1 + 2042 + 1 = 2048, one more than
    // allowed.
    EXPECT_EQ(UT_SPAWN().spawn(("true " + std::string(2042, 'x')).c_str(), 0), UT_SPAWN::SPAWN_FAILED);
    EXPECT_EQ(UT_SPAWN().spawn("absent", 0), UT_SPAWN::SPAWN_OK);
}

TEST(Spawn, DoesNotWaitUnlessAsked) {
    const platform::TestFolder folder;
    UT_SPAWN spawn;
    EXPECT_EQ(spawn.spawn(("sh -c \"sleep 0.2; echo > " + folder / "made" + "\"").c_str(), 0),
              UT_SPAWN::SPAWN_OK);
    // The child sleeps before it makes the file, so a folder that is still empty shows that spawn
    // didn't wait.
    EXPECT_EQ(folder.size(), 0);
    for (int i = 0; i < 500 && folder.size() == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(folder.size(), 1);
}

TEST(Spawn, LeavesForkedChildrenTheEnvironment) {
    std::atomic<bool> isOver = false;
    std::thread starting([&] {
        while (!isOver) EXPECT_EQ(UT_SPAWN().spawn_and_wait("true"), UT_SPAWN::SPAWN_OK);
    });
    int status = 0;
    for (int i = 0; i < 30 && status == 0; ++i) {
        // Only the calling thread lives on in the child. If the other thread held a lock on the
        // environment at that moment, nobody would release it there and GetEnv would hang; the
        // alarm then ends the child, and its status is no longer 0. Repeating the fork makes it
        // likelier to hit such a moment.
        const pid_t child = ::fork();
        if (child == 0) {
            ::alarm(60);
            ::_exit(Port_Env::GetEnv("PATH") ? 0 : 1);
        }
        EXPECT_EQ(::waitpid(child, &status, 0), child);
    }
    EXPECT_EQ(status, 0);
    isOver = true;
    starting.join();
}

TEST(Spawn, SearchesThePathOnlyForNamesWithoutAFolder) {
    const platform::TestFolder folder;
    // Found first along PATH but not executable, so the search has to go on to there/tool, which
    // exits with 5.
    folder.write("here/tool", "may not run");
    std::filesystem::permissions(folder.write("there/tool", "#!/bin/sh\nexit 5"),
                                 std::filesystem::perms::owner_all);
    const auto before = std::filesystem::current_path();
    const std::string path = std::getenv("PATH");
    std::filesystem::current_path(folder / "here");
    setenv("PATH", (folder / "here" + ":" + folder / "there").c_str(), 1);
    UT_SPAWN spawn;
    EXPECT_EQ(spawn.spawn_and_wait("tool"), UT_SPAWN::SPAWN_OK);
    EXPECT_EQ(spawn.get_child_retcode(), 5);
    EXPECT_STREQ(spawn.errmsg(), "");
    // The '/' in the name rules out the search: this is here/tool, and its failure must not lead
    // on to the other folder.
    EXPECT_EQ(spawn.spawn_and_wait("./tool"), UT_SPAWN::SPAWN_FAILED);
    std::filesystem::current_path(before);
    setenv("PATH", path.c_str(), 1);
}

}  // namespace
