#include "foundation/portability/files/Port_FAM.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <fstream>
#include <mutex>

#include "foundation/portability/messages/Port_Exception.h"
#include "tests/support/TestFolder.h"

namespace Port {
namespace {

using namespace std::chrono_literals;

// Collects the names that a monitor tells.
class Listener : public FileCallback {
public:
    bool operator()(const StringBase<char>& fileName) override {
        const std::lock_guard guard(lock_);
        told_ += std::string(fileName) + " ";
        came_.notify_all();
        return true;
    }
    // What was told since the last call, as soon as there is something.
    std::string next(std::chrono::milliseconds patience = 2000ms) {
        std::unique_lock guard(lock_);
        came_.wait_for(guard, patience, [&] { return !told_.empty(); });
        return std::exchange(told_, "");
    }

private:
    std::mutex lock_;
    std::condition_variable came_;
    std::string told_;
};

struct FileMonitor : testing::Test {
    FileMonitor() { monitor_.SetFileCallback(listener_); }

    const platform::TestFolder folder_;
    const std::string a_ = folder_.write("a", "1"), b_ = folder_.write("b", "1");
    const std::shared_ptr<Listener> listener_ = std::make_shared<Listener>();
    FAM monitor_;
};

TEST_F(FileMonitor, TellsOnlyTheChangesAskedFor) {
    EXPECT_TRUE(monitor_.MonitorFile(a_, FAM::Size));
    EXPECT_TRUE(monitor_.MonitorFile(b_, FAM::Attributes));
    EXPECT_FALSE(monitor_.MonitorFile(a_, FAM::Attributes)) << "watched already";
    EXPECT_THROW(monitor_.MonitorFile((folder_ / "absent").c_str(), FAM::Size), FAMException);
    monitor_.StartMonitor();

    chmod(a_.c_str(), 0444);
    chmod(b_.c_str(), 0444);
    EXPECT_EQ(listener_->next(), b_ + " ");
    chmod(b_.c_str(), 0644);
    EXPECT_EQ(listener_->next(), b_ + " ");
    chmod(a_.c_str(), 0644);
    folder_.write("b", "longer");
    std::fstream(a_, std::ios::in | std::ios::out) << "2";
    EXPECT_EQ(listener_->next(50ms), "") << "a change that keeps the size";
}

TEST_F(FileMonitor, SeesAFileThatAnotherReplaces) {
    monitor_.MonitorFile(a_, FAM::Size);
    monitor_.StartMonitor();
    std::filesystem::rename(folder_.write("new", "longer"), a_);
    EXPECT_EQ(listener_->next(), a_ + " ");
    std::filesystem::remove(a_);
    std::filesystem::rename(folder_.write("new", "back"), a_);
    EXPECT_EQ(listener_->next(), a_ + " ");
}

TEST_F(FileMonitor, KeepsToTheFileThatANameMeant) {
    std::filesystem::create_directory(folder_ / "links");
    std::filesystem::create_symlink(a_, folder_ / "links/a");
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folder_.path());
    monitor_.MonitorFile("links\\a", FAM::Size);
    std::filesystem::current_path(before);
    monitor_.StartMonitor();
    for (int i = 0; i < 2; ++i) {
        std::ofstream(a_, std::ios::app) << "more";
        EXPECT_EQ(listener_->next(), "links\\a ");
    }
}

TEST_F(FileMonitor, TellsAfterAPauseWhatChangedMeanwhile) {
    monitor_.MonitorFile(a_, FAM::Size);
    monitor_.StartMonitor();
    monitor_.SuspendMonitor();
    folder_.write("a", "12");
    folder_.write("a", "123");
    EXPECT_EQ(listener_->next(50ms), "");
    monitor_.ResumeMonitor();
    EXPECT_EQ(listener_->next(), a_ + " ");

    monitor_.ExitMonitor();
    monitor_.ExitMonitor();
    folder_.write("a", "1234");
    monitor_.StartMonitor();
    EXPECT_EQ(listener_->next(50ms), "") << "it has to be resumed before";
    monitor_.ResumeMonitor();
    monitor_.StartMonitor();
    EXPECT_EQ(listener_->next(), a_ + " ");
}

TEST_F(FileMonitor, MayEndInsideItsCallback) {
    struct Ending : Listener {
        bool operator()(const StringBase<char>& fileName) override {
            monitor.reset();
            return Listener::operator()(fileName);
        }
        std::unique_ptr<FAM> monitor = std::make_unique<FAM>();
    };
    const auto ending = std::make_shared<Ending>();
    ending->monitor->SetFileCallback(ending);
    ending->monitor->MonitorFile(a_, FAM::Size);
    ending->monitor->MonitorFile((folder_ / "./a").c_str(), FAM::Size);
    ending->monitor->StartMonitor();
    folder_.write("a", "12");
    EXPECT_EQ(ending->next(), a_ + " ");
    EXPECT_EQ(ending->next(50ms), "") << "under the other name";
}

}  // namespace
}  // namespace Port
