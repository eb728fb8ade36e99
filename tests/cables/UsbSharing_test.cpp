// What keeps one client of a USB cable from disturbing the others, or from holding them up.
#include <gmock/gmock.h>

#include <functional>

#include "foundation/thread/WorkLimit.h"
#include "tests/cables/testing/UsbBench.h"

namespace {

using testing::HasSubstr;
using namespace usb_bench;

struct Call {
    const char* name;
    std::function<std::uint32_t(Bench& bench)> run;
};
void PrintTo(const Call& call, std::ostream* out) { *out << call.name; }
const auto kNameOfCall = [](const auto& info) { return info.param.name; };

// A count of bits, TDI and its mask.
constexpr std::uint8_t kProgrammedByte[] = {8, 0, 0, 0, 0x5A, 0xFF};

TEST(UsbTarget, IsLockedAgainstAnotherSession) {
    Bench bench;
    const TestSettings settings({{"DOR_TAMBOR_EXIT_ON_CABLE_LOCK", "true"}});
    CableSession other;
    ASSERT_TRUE(other.open() == 0 && bench.start());
    bench.wires();
    EXPECT_EQ(PelJtag_target_lock(other, 0, nullptr), PELJTAG_FAILURE | 8);
    EXPECT_THAT(CableSession::problems, HasSubstr("Another program has locked the cable."));
    {
        const Port::WorkLimit limit;  // of a program that serves both sessions in turn
        constexpr std::uint32_t kForEver = 0xFFFFFFFF;
        EXPECT_EQ(PelJtag_target_lock(other, kForEver, nullptr), PELJTAG_FAILURE | 8);
    }
    EXPECT_EQ(PelJtag_target_close(other), 0u);
    EXPECT_EQ(PelJtag_tap_navigate(bench.session, kIdle, 1, 0), 0u);
    EXPECT_EQ(bench.wires().tms, "0");
}

class UsbCallWithoutLock : public testing::TestWithParam<Call> {};

const Call kCallsThatNeedNoLock[] = {
    {"SetPin", [](Bench& bench) { return PelJtag_target_setPin(bench.session, PELJTAG_TMS, 1); }},
    {"GetPin",
     [](Bench& bench) {
         std::uint32_t level = 0;
         return PelJtag_target_getPin(bench.session, PELJTAG_TDO, &level);
     }},
    {"PulsePin", [](Bench& bench) { return PelJtag_target_pulsePin(bench.session, PELJTAG_TCK, 3); }},
    {"Wait", [](Bench& bench) { return PelJtag_target_waitTime(bench.session, 10); }},
    {"Command", [](Bench& bench) { return bench.command("BS_START_Fenwick_PROGRAM", kProgrammedByte); }},
    {"Option", [](Bench& bench) { return PelJtag_target_setOption(bench.session, "power", "false"); }},
};
INSTANTIATE_TEST_SUITE_P(UsbTarget, UsbCallWithoutLock, testing::ValuesIn(kCallsThatNeedNoLock), kNameOfCall);

TEST_P(UsbCallWithoutLock, ReachesTheCableOnlyWhileNobodyElseHasIt) {
    Bench bench;
    CableSession holder;
    ASSERT_TRUE(bench.session.open() == 0 && holder.open() == 0 && holder.lockAndScan());
    bench.cables.counts();
    EXPECT_EQ(GetParam().run(bench), PELJTAG_FAILURE | 8);
    EXPECT_EQ(PelJtag_target_flush(bench.session), 0u);
    EXPECT_EQ(bench.cables.counts().transfers(), 0u);

    ASSERT_EQ(PelJtag_target_unlock(holder), 0u);
    bench.cables.counts();
    EXPECT_EQ(GetParam().run(bench), 0u);
    EXPECT_GT(bench.cables.counts().transfers(), 0u);
    EXPECT_EQ(PelJtag_target_lock(holder, 0, nullptr), 0u);
}

class LongUsbCall : public testing::TestWithParam<Call> {};

constexpr std::uint32_t kMany = 10'000'000;  // clocks or microseconds
constexpr std::uint32_t kWhereItIs = 0xFFFFFFFF;
const Call kLongCalls[] = {
    {"Clocks", [](Bench& bench) { return PelJtag_tap_navigate(bench.session, kIdle, kMany, 0); }},
    {"ClocksInNoState",
     [](Bench& bench) { return PelJtag_tap_navigate(bench.session, kWhereItIs, kMany, kWhereItIs); }},
    {"ClockPulses", [](Bench& bench) { return PelJtag_target_pulsePin(bench.session, PELJTAG_TCK, kMany); }},
    {"DataPulses",
     [](Bench& bench) {
         PelJtag_target_setOption(bench.session, "buffered_mode", "false");
         return PelJtag_target_pulsePin(bench.session, PELJTAG_TDI, 20'000);
     }},
    {"Wait", [](Bench& bench) { return PelJtag_target_waitTime(bench.session, kMany); }},
    {"WaitWithClocks",
     [](Bench& bench) {
         PelJtag_target_setOption(bench.session, "exit_rti", "true");
         return PelJtag_target_waitTime(bench.session, kMany);
     }},
    {"ClocksOfACommand",
     [](Bench& bench) {
         constexpr std::uint8_t kStateClocksAndTime[] = {kIdle, 0, 0, 0, 0, 0, 0x80, 0, 0, 0, 0, 0};
         return bench.command("file_gotostate_and_wait", kStateClocksAndTime);
     }},
    {"WaitOfProgramming",
     [](Bench& bench) {
         PelJtag_target_setWaitTimeAndRetries(bench.session, kMany, 0);
         return bench.command("BS_START_Fenwick_PROGRAM", kProgrammedByte);
     }},
};
INSTANTIATE_TEST_SUITE_P(UsbTarget, LongUsbCall, testing::ValuesIn(kLongCalls), kNameOfCall);

TEST_P(LongUsbCall, EndsWhenTheWorkIsNoLongerWanted) {
    Bench bench;
    ASSERT_TRUE(bench.start() && PelJtag_tap_navigate(bench.session, kIdle, 0, 0) == 0);
    bench.wires();
    bench.cables.counts();
    {
        int questions = 0;
        const Port::WorkLimit limit([&] { return ++questions < 2; });
        EXPECT_TRUE(PELJTAG_FAILED(GetParam().run(bench)));
        EXPECT_EQ(questions, 2);
    }
    EXPECT_EQ(CableSession::problems, "The operation was given up before its end.\n");
    const board::UsbFirmware::Counts counts = bench.cables.counts();
    EXPECT_LT(counts.transfers(), 5000u);
    EXPECT_LT(counts.bytesWritten, kMany / 2);
    EXPECT_EQ(PelJtag_tap_autodetectChain(bench.session, PELJTAG_SCAN_DEFAULT), 0u);
    EXPECT_LT(bench.wires().tms.size(), kMany / 10);
}

}  // namespace
