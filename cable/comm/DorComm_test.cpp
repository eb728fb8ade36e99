#include "cable/comm/DorComm.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "cable/support/Access.h"
#include "cable/support/exception/TamborException.h"
#include "foundation/thread/WorkLimit.h"
#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"
#include "tests/support/cables/SimulatedCables.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;
using testing::HasSubstr;

bool open(DorComm& cable, const char* port = "USB2", MODE_TYPE mode = MODE_BS) {
    return cable.setCable(port, 0, kDefaultSpeed, mode, false, nullptr, false);
}

std::vector<int> statuses;

// Has the next try for a lock made at once.
bool noteStatus(Callback& record) {
    statuses.push_back(record.getProgressStatus());
    return true;
}

TEST(DorComm, WaitsForTheLockOfAnotherClient) {
    const SimulatedCables cables({"usb"});
    DorComm holder, waiter;
    ASSERT_TRUE(open(holder) && open(waiter, "usb2", MODE_BS_FILE) && holder.lock(0) && holder.lock(0));
    waiter.setCallbackFunction(noteStatus);
    statuses.clear();
    const Port::TestMessages messages;
    EXPECT_FALSE(waiter.lock(3) || waiter.unlock());
    EXPECT_EQ(waiter.getLastError(), 8u);
    EXPECT_EQ(statuses, std::vector<int>(12, 8));
    EXPECT_EQ(messages.text(), " Cable is LOCKED. Retrying...\n");

    EXPECT_FALSE(open(waiter));
    EXPECT_TRUE(waiter.isAlreadyLocked());
    EXPECT_STREQ(waiter.getCableOption("open_flag"), "false");
    holder.close(false);
    EXPECT_TRUE(open(waiter) && waiter.lock(DorComm::kForever));
    EXPECT_FALSE(waiter.isAlreadyLocked());
}

// The system gives the number of the ended thread to the next one.
TEST(DorComm, WaitsForALockThatWasTakenOnAnEndedThread) {
    const SimulatedCables cables({"usb"});
    DorComm first, second;
    ASSERT_TRUE(open(first) && open(second));
    static DorComm* holder;
    static int waits;
    holder = &first;
    waits = 0;
    second.setCallbackFunction([](Callback&) { return ++waits == 2 && holder->unlock(); });
    std::thread([&] { EXPECT_TRUE(first.lock(0)); }).join();
    std::thread([&] { EXPECT_TRUE(second.lock(10)); }).join();
}

TEST(DorComm, EndsAWaitThatIsNotWantedAndNoTransfer) {
    const SimulatedCables cables({"usb"});
    DorComm holder, waiter;
    ASSERT_TRUE(open(holder) && open(waiter));
    std::thread([&] { EXPECT_TRUE(holder.lock(0)); }).join();
    const Port::WaitLimit none([] { return false; });
    EXPECT_FALSE(waiter.lock(-1));
    EXPECT_EQ(waiter.getLastError(), 0u) << "nothing is wrong";
    EXPECT_TRUE(holder.unlock() && waiter.isConnected(false));
}

TEST(DorComm, WaitsForALockUnderWhichAnotherThreadWorks) {
    const SimulatedCables cables({"usb"});
    DorComm first, second;
    ASSERT_TRUE(open(first) && open(second) && first.lock(0));
    static DorComm* holder;
    static int waits;
    holder = &first;
    waits = 0;
    second.setCallbackFunction([](Callback&) { return ++waits == 2 && holder->unlock(); });
    EXPECT_FALSE(second.lock(10)) << "it would wait for itself";
    waits = 0;
    std::thread([&] { EXPECT_TRUE(first.waitTime(1, false)); }).join();
    EXPECT_TRUE(second.lock(10));
}

TEST(DorComm, WaitsInAForkedChildForTheLockThatItsParentHad) {
    const SimulatedCables cables({"usb"});
    DorComm holder;
    ASSERT_TRUE(open(holder) && holder.lock(0));
    static int waits[2];
    ASSERT_EQ(::pipe(waits), 0);
    const pid_t child = ::fork();
    if (child == 0) {
        DorComm waiter;
        waiter.setCallbackFunction([](Callback&) { return ::write(waits[1], "", 1) != 1; });
        ::_exit(open(waiter) ? 0 : 1);
    }
    ::close(waits[1]);
    char byte = 0;
    EXPECT_EQ(::read(waits[0], &byte, 1), 1);
    EXPECT_TRUE(holder.unlock());
    int status = -1;
    ::waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    ::close(waits[0]);
}

TEST(DorComm, SaysAtOnceWhenTheSystemHasNoLock) {
    const SimulatedCables cables({"usb"});
    const Port::TestMessages messages;
    DorComm cable;
    const platform::FullDisk full(0);
    EXPECT_FALSE(open(cable) || cable.isAlreadyLocked());
    EXPECT_EQ(cable.getLastError(), kNoLock);
    EXPECT_EQ(messages.text(), " The lock of the cable can't be made in /dev/shm: File too large.\n");
}

TEST(DorComm, CanBeToldToThrowForALockOrToIgnoreItButNotToBreakIt) {
    const SimulatedCables cables({"usb"});
    DorComm holder;
    ASSERT_TRUE(open(holder) && holder.lock(0));
    {
        const TestSettings settings({{"DOR_TAMBOR_EXIT_ON_CABLE_LOCK", "true"}});
        DorComm thrower;
        thrower.setCallbackFunction(noteStatus);
        EXPECT_THROW(open(thrower), CableOperationErrorException);
    }
    {
        const TestSettings settings({{"DOR_TAMBOR_ENV_USE_CABLE_LOCK", "false"}});
        DorComm intruder;
        EXPECT_TRUE(open(intruder) && intruder.lock(0) && intruder.unlock());
    }
    DorComm cleaner;
    EXPECT_TRUE(cleaner.setCableOption("clean_cable_lock", "") && !open(cleaner));
    EXPECT_TRUE(holder.waitTime(0, true) && holder.unlock() && open(cleaner));
}

TEST(DorComm, LocksTheCableThatASerialNumberHasChosen) {
    const SimulatedCables cables({"usb", "usb"});
    DorComm cable;
    cable.setCableOption("electronic_sn", "00000012345602");
    ASSERT_TRUE(open(cable) && cable.lock(0));
    const auto isFree = [](int port) {
        return Access(Access::generatePortId("USB2", port, Access::SHARE), Access::SHARE).lock();
    };
    EXPECT_TRUE(isFree(0));
    EXPECT_FALSE(isFree(1));
}

TEST(DorComm, GivesBackExactlyTheClientCountThatItTook) {
    SimulatedCables cables({"usb"});
    Access clients(Access::generatePortId("USB2", 0, Access::COUNT), Access::COUNT);
    std::list<DorComm> five(5);
    for (DorComm& cable : five) EXPECT_TRUE(open(cable) && open(cable));
    DorComm sixth;
    EXPECT_TRUE(open(sixth));
    sixth.close(true);
    EXPECT_EQ(clients.getNormalizedCount(), 5);
    five.front().close(true);
    five.resize(3);
    cables.change("no-voltage");
    EXPECT_FALSE(open(sixth));
    sixth.close(true);
    EXPECT_EQ(clients.getNormalizedCount(), 2);
    EXPECT_EQ(getCommProxy(), &sixth);
}

TEST(DorComm, SaysWhatIsMissingWhileNothingIsOpen) {
    DorComm cable;
    const Port::TestMessages messages;
    CableInfo info;
    EXPECT_FALSE(open(cable, "COM") || cable.runDiagnostics() || cable.isConnected(true) ||
                 cable.navigateTAP(0, 1));
    EXPECT_TRUE(cable.getInfo(info));
    EXPECT_STREQ(info.getPortName(), "NONE");
    EXPECT_THAT(messages.text(), HasSubstr("Cable output is not selected."));
}

class NullCableLog : public testing::Test {
protected:
    NullCableLog() { std::filesystem::current_path(folder.path()); }
    ~NullCableLog() override { std::filesystem::current_path(before_); }

    const platform::TestFolder folder;

private:
    const std::filesystem::path before_ = std::filesystem::current_path();
};

TEST_F(NullCableLog, TellsEveryOperationWithTheBitsAsACableGetsThem) {
    const TestSettings settings({{"TAMBOR_ENV_NULL_CABLE_WRITE_COUNT", "-1"}});
    DorComm cable;
    ASSERT_TRUE(open(cable, "NULL", MODE_SS));
    std::uint8_t bytes[17] = {0x01, 0x02};
    cable.write(BS_START_IR_SCAN, bytes, 12, bytes, bytes, 12, nullptr);
    cable.write(SS_DOWNLOAD, bytes, 8 * 17, nullptr, nullptr, 0, nullptr);
    cable.write(SM_WRITE_BYTES, bytes, 1, nullptr, nullptr, 0, nullptr);
    cable.read(BS_READ_TDO, bytes, 0);
    cable.read(SM_READ, bytes, 8);
    EXPECT_EQ(bytes[0], 0x80);
    cable.navigateTAP(1, 11);
    cable.waitTime(5, true);
    cable.setCableOption("exit_rti", "true");
    cable.waitTime(STATE_PAUSE_DR, 6, true);
    cable.waitTck(7);
    cable.writeComment("%s and more", 3);
    cable.close(false);
    EXPECT_EQ(
        folder.read("NULL_SS"),
        "Opening Null Cable.\n"
        "Write -> Mode = 10.\nTDIDATA -> BitLength = 12.\n01 02 \nTDIMASK -> BitLength = 12.\n01 02 \n"
        "TDODATA -> BitLength = 12.\n\n"
        "Write -> Mode = C0.\nTDIDATA -> BitLength = 136.\n80 40 00 00 00 00 00 00 00 00 00 00 00 00 00 00 "
        "\n00 \n"
        "Write -> Mode = D8.\nTDIDATA -> BitLength = 1.\n01 \n"
        "Read. Mode = E0h Size = 0 bits.\nRead. Mode = E2h Size = 8 bits.\n01 \n"
        "Navigate TAP : Start state = 0x01, End state = 0x0B\n"
        "WaitTime = 5 microseconds\nsetCableOption : option = exit_rti > value = true\nClockRepeat = 6\n"
        "Pulse Pin 12, Count = 7\n%s Closing Null Cable.\n");
}

TEST_F(NullCableLog, ListensBesideACableWhichKeepsItsLock) {
    SimulatedCables cables({"usb"});
    const TestSettings settings({{"DOR_TAMBOR_REVERSE_BITS", "on"}});
    DorComm cable, other;
    ASSERT_TRUE(open(cable) && open(other) && open(cable, "NULL") && cable.lock(0));
    EXPECT_FALSE(other.lock(0));
    const std::uint8_t tdi = 0x01;
    cables.counts();
    EXPECT_TRUE(cable.write(BS_EXIT_SCAN, &tdi, 8, nullptr, nullptr, 0, nullptr) && cable.waitTime(0, true));
    EXPECT_EQ(cables.counts().bytesWritten, 4u);
    EXPECT_THAT(folder.read("NULL_BS"), HasSubstr("BitLength = 8.\n80 \n"));
    cables.change("unplug-after=0");
    EXPECT_FALSE(cable.navigateTAP(0, 1) && cable.waitTime(0, true));
}

TEST_F(NullCableLog, FailsTheCallThatMeetsAFullDisk) {
    const Port::TestMessages messages;
    DorComm cable;
    ASSERT_TRUE(open(cable, "NULL") && cable.navigateTAP(0, 1));
    const platform::FullDisk full(folder.read("NULL_BS").size() + 10);
    EXPECT_FALSE(cable.navigateTAP(0, 1));
    EXPECT_THAT(messages.text(), HasSubstr("The file is incomplete."));
}

TEST_F(NullCableLog, FollowsNoLink) {
    std::filesystem::create_symlink(folder.write("precious", "kept"), "NULL_BS");
    DorComm cable;
    EXPECT_FALSE(open(cable, "NULL"));
    EXPECT_EQ(folder.read("precious"), "kept");
}

}  // namespace
}  // namespace DorCommNS
