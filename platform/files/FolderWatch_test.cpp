/*
 * Changes files in a watched folder before calling wait(), and wakes a thread that waits without
 * any folder.
 */
#include "platform/files/FolderWatch.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "tests/support/TestFolder.h"

namespace platform {
namespace {

TEST(FolderWatch, NamesTheFileThatChangedOrWasReplaced) {
    const TestFolder folder;
    FolderWatch watch;
    const int number = watch.add(folder.path());
    ASSERT_GE(number, 0);
    EXPECT_EQ(watch.add(folder / "."), number);

    folder.write("written", "x");
    const auto written = watch.wait();
    ASSERT_FALSE(written.empty());
    EXPECT_EQ(written[0].folder, number);
    EXPECT_EQ(written[0].name, "written");

    std::filesystem::rename(folder / "written", folder / "renamed");
    // The rename is told as two events, the old name first, so the new one comes last.
    EXPECT_EQ(watch.wait().back().name, "renamed");
}

TEST(FolderWatch, WakesAWaitingThread) {
    FolderWatch watch;
    std::thread waiting([&] { EXPECT_TRUE(watch.wait().empty()); });
    // May come before the other thread waits; the counter keeps it until then.
    watch.wake();
    waiting.join();
}

}  // namespace
}  // namespace platform
