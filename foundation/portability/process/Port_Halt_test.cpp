#include "foundation/portability/process/Port_Halt.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <vector>

#include "foundation/portability/detail/HaltTable.h"

namespace {

const auto kSelf = static_cast<std::uint32_t>(::getpid());

std::vector<int>& seen() {
    static std::vector<int> actions;
    return actions;
}
void doAsAsked() {
    seen().push_back(Port_Halt::GetAction());
    Port_Halt::SetHaltValue(Port_Halt::GetAction());
}

struct Halt : testing::Test {
    ~Halt() override {
        Port_Halt::SetHandler(nullptr);
        Port_Halt::SetHaltValue(Port_Halt::HaltCode(0));
        seen().clear();
    }
};

TEST_F(Halt, IsForgottenWithoutAHandler) {
    Port_Halt::SendSignal(kSelf, Port_Halt::HaltCode(2));
    EXPECT_EQ(Port_Halt::IsSignalDelivered(kSelf), 0);
    EXPECT_EQ(Port_Halt::CheckHalt(), 0);
    EXPECT_EQ(Port_Halt::IsSignalDelivered(kSelf), 1);
    EXPECT_TRUE(Port_Halt::CheckForContinueCmd());
    EXPECT_EQ(Port_Halt::IsSignalDelivered(1), 1) << "nobody has that id";
}

TEST_F(Halt, IsWhatTheHandlerMakesOfTheLastRequest) {
    Port_Halt::SetHandler(doAsAsked);
    Port_Halt::SendSignal(kSelf, Port_Halt::HALT_EXIT);
    Port_Halt::SendSignal(kSelf, Port_Halt::HaltCode(3));
    EXPECT_TRUE(Port_Halt::CheckForHaltCmd());
    EXPECT_TRUE(Port_Halt::Halted());
    EXPECT_EQ(Port_Halt::GetAction(), Port_Halt::HALT_NONE);
    EXPECT_EQ(seen(), std::vector{3});
    EXPECT_EXIT(
        {
            Port_Halt::SetHaltValue(Port_Halt::HALT_EXIT);
            Port_Halt::CheckHalt();
            std::exit(1);
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(Halt, IsNotForForkedChildren) {
    Port_Halt::SendSignal(kSelf, Port_Halt::HaltCode(2));
    EXPECT_EXIT(std::exit(Port_Halt::CheckHalt()), testing::ExitedWithCode(0), "");
    EXPECT_EQ(Port_Halt::IsSignalDelivered(kSelf), 0);
    Port_Halt::CheckHalt();
    EXPECT_EQ(Port_Halt::IsSignalDelivered(kSelf), 1);
}

TEST_F(Halt, IsNoticedAfterAnInterrupt) {
    Port_Halt::SetHandler(doAsAsked);
    Port_Halt::Start();
    ::raise(SIGINT);
    EXPECT_FALSE(Port_Halt::CheckForHaltCmd());
    EXPECT_EQ(seen(), std::vector<int>{Port_Halt::HALT_NONE});
    Port_Halt::Stop();
    EXPECT_EXIT(::raise(SIGINT), testing::KilledBySignal(SIGINT), "");
}

TEST(HaltTable, GivesTheSlotsOfKilledProgramsToOthers) {
    const std::string name = "test.halt." + std::to_string(kSelf);
    static std::uint32_t killed = 0;
    Port::HaltTable table(name, [](std::uint32_t process) { return process != killed; });
    for (std::uint32_t process = 1000; process < 1256; ++process) EXPECT_TRUE(table.claim(process));
    EXPECT_FALSE(table.claim(5));
    EXPECT_TRUE(table.claim(1000)) << "whoever had this id before is gone";
    table.request(1100, 2);
    killed = 1100;
    Port::HaltTable::Slot* const slot = table.claim(5);
    ASSERT_TRUE(slot);
    EXPECT_FALSE(table.isRequested(5)) << "that was for the one who was killed";
    EXPECT_FALSE(table.claim(6));
    table.release(*slot, 5);
    EXPECT_TRUE(table.claim(6));
    ::shm_unlink(('/' + name + '.' + std::to_string(::geteuid())).c_str());
}

}  // namespace
