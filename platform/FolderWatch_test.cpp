#include "platform/FolderWatch.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

namespace platform {
namespace {

TEST(FolderWatch, NamesTheFileThatChangedOrWasReplaced) {
    const auto folder = std::filesystem::path(testing::TempDir()) / ("watched_" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    FolderWatch watch;
    const int number = watch.add(folder);
    ASSERT_GE(number, 0);
    EXPECT_EQ(watch.add(folder / "."), number);

    std::ofstream(folder / "written") << "x";
    const auto written = watch.wait();
    ASSERT_FALSE(written.empty());
    EXPECT_EQ(written[0].folder, number);
    EXPECT_EQ(written[0].name, "written");

    std::filesystem::rename(folder / "written", folder / "renamed");
    EXPECT_EQ(watch.wait().back().name, "renamed");
    std::filesystem::remove_all(folder);
}

TEST(FolderWatch, WakesAWaitingThread) {
    FolderWatch watch;
    std::thread waiting([&] { EXPECT_TRUE(watch.wait().empty()); });
    watch.wake();
    waiting.join();
}

}  // namespace
}  // namespace platform
