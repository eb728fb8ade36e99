/*
 * Drives the cable classes through their common facade against a simulated parallel port, and
 * checks both what the caller is told and what reaches the port or the target. An OpenedCable
 * joins the two sides: a test names a kind of cable with its defects, opens it, acts on the
 * facade, then looks at the recorded clocks, messages and firmware codes. Defects can also be
 * switched on after opening, through withParallelCable. Which cable answers is not fixed by the
 * kind asked for, since settings, defects and speed can each replace it with another, so several
 * tests check the name.
 */
#include <gmock/gmock.h>

#include "cable/support/ErrorCode.h"
#include "tests/cables/testing/OpenedCable.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;
using board::ParallelCable;
using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using Bytes = std::vector<std::uint8_t>;

// What the action makes the cable count.
template <class Count>
std::uint64_t counted(OpenedCable& cable, Count count, auto action) {
    // Only the difference is returned, so whatever opening the cable has already counted does not
    // matter.
    const std::uint64_t before = cable.cables.withParallelCable(count);
    action();
    return cable.cables.withParallelCable(count) - before;
}

TEST(ParallelCable, BecomesTheBestThatPortAndCableAllow) {
    // An empty name means that opening must fail; otherwise it is the cable that results, which
    // may be a lesser one than was asked for. For example "merl,no-voltage" ends as "Tarn", but
    // stays "Merl" when the check of the cable status is turned off.
    const struct {
        const char *cable, *variable, *value, *name, *message;
    } kCases[] = {
        {"tarn", "", "", "Tarn",
         " LPT base address = 0378h.\n ECP base address = 0778h.\nCable connection established."},
        {"tarn,no-ecp", "DOR_TAMBOR_ENV_LPT_BASE_ADDRESS", "0378", "Tarn",
         " Base Address set from env variable = 378."},
        {"merl", "DOR_TAMBOR_ENV_LPT_ECP_ADDRESS", "0678", "Merl",
         " LPT1 Ecp Address set from env variable = 778."},
        {"merl", "DOR_TAMBOR_ENV_LPT2_BASE_ADDRESS", "0278", "Merl", " Setting cable speed to 5 MHz."},
        {"merl", "DOR_TAMBOR_ENV_LPT_SETCLOCK_VALUE", "3", "Merl", " Setting cable speed to 625 KHz."},
        {"merl", "DOR_TAMBOR_ENV_LPT1_ECP_ADDRESS", nullptr, "Tarn",
         "ECP mode needs DOR_TAMBOR_ENV_LPT_ECP_ADDRESS"},
        {"merl", "DOR_TAMBOR_ENV_LPT_COMPATIBILITY_MODE", "TRUE", "Tarn", "established"},
        {"merl,no-ecp", "DOR_TAMBOR_ENV_LPT_BASE_ADDRESS", "0378", "Tarn",
         "Unable to detect the ECP hardware."},
        {"merl,wrong-loopback", "", "", "Tarn", "not set to ECP mode.\nCable connection failed."},
        {"merl,version=63", "", "", "Tarn", "Invalid cable type."},
        {"merl,fifo-stuck", "", "", "Tarn",
         "ECP port test failed. Using download cable in compatibility mode."},
        {"merl,no-voltage", "", "", "Tarn", "The status LED on Merl will be GREEN"},
        {"merl,no-voltage", "DOR_TAMBOR_ENV_CHECK_CABLE_STATUS", "false", "Merl",
         " Cable Type = 1, Revision = 3."},
        {"sorrel,no-voltage", "", "", "Sorrel", " Cable Type = 2, Revision = 4."},
        {"sorrel,version=C2,no-voltage", "", "", "Tarn", "The JTAG status LED on Sorrel will be GREEN"},
        {"sorrel,version=E2", "DOR_TAMBOR_ENV_CABLE_DEBUG", "true", "Sorrel", " Status Register = 001Ch."},
        {"sorrel,version=E2", "", "", "Sorrel",
         "Revision = 8.\nWARNING:Pel - A newer cable firmware revision"},
        {"merl", "DOR_TAMBOR_ENV_LPT_FORCE_HQ318", "true", "Sorrel", " Cable Type = 1"},
        {"tarn,absent", "", "", "", "Cable connection failed."},
        {"merl,absent", "", "", "", "Cable connection failed."},
        {"tarn,no-permission", "", "", "",
         "Cannot open /dev/parport0: Permission denied. It takes the kernel module"},
        {"merl,no-permission", "", "", "", "Cannot open /dev/port: Permission denied."},
    };
    for (const auto& [kind, variable, value, name, message] : kCases) {
        OpenedCable cable(kind);
        // The setting has to be in place before open(), which chooses the cable; creating the
        // OpenedCable earlier does no harm.
        const TestSettings settings{{variable, value}};
        EXPECT_EQ(cable.open(), *name != 0) << kind << cable.told();
        EXPECT_EQ(cable->getLastError(), *name ? kNoError : kConnectionFailed) << kind;
        EXPECT_EQ(cable.name(), name) << kind << ' ' << variable;
        EXPECT_THAT(cable.told(), HasSubstr(message));
        // Finding out what the cable is must not move the target's TAP, whichever way opening
        // ends.
        EXPECT_EQ(cable.clocks().tms, "") << kind;
    }
}

TEST(ParallelCable, GivesNoClockToTheTargetOfASorrelThatIsProgrammed) {
    const TestSettings settings{{"DOR_TAMBOR_ENV_LPT_PROGRAM_CABLE", "true"}};
    OpenedCable cable("sorrel");
    // Locking and navigating still report success, so the missing clocks below are the only sign
    // that the target was left alone.
    ASSERT_TRUE(cable.open() && cable->lock(0) && cable->navigateTAP(0, 4));
    EXPECT_EQ(cable.clocks().tms, "");
}

TEST(ParallelCable, TakesFewPortOperationsForABit) {
    const struct {
        const char* cable;
        bool reads;
        // Sixteen bytes are 128 bits. Tarn needs three operations for each bit and a fourth to
        // read it back. Merl needs 17 for the 16 bytes when it only writes, and eleven for each
        // byte when it also reads.
        std::uint64_t operationsOf16Bytes;
    } kCases[] = {
        {"tarn", false, 3 * 128}, {"tarn", true, 4 * 128}, {"merl", false, 17}, {"merl", true, 11 * 16}};
    const Bytes tdi(80, 0x5A);
    for (const auto& [kind, reads, operations] : kCases) {
        OpenedCable cable(kind);
        ASSERT_TRUE(cable.openAndPower());
        const auto costOf = [&](int bytes) {
            return counted(
                cable, [](ParallelCable& port) { return port.operations; },
                [&] {
                    EXPECT_TRUE(cable->write(BS_CONTINUE_SCAN, tdi.data(), 8 * bytes, nullptr, nullptr,
                                             reads ? 8 * bytes : 0, nullptr));
                });
        };
        // Subtracting the shorter write removes the fixed cost of starting and ending one, which
        // leaves the price of the 16 bytes between them.
        EXPECT_EQ(costOf(80) - costOf(64), operations) << kind << reads;
    }
}

TEST(ParallelCable, NoticesThatItIsPulled) {
    for (const char* kind : {"tarn", "merl"}) {
        OpenedCable cable(kind);
        ASSERT_TRUE(cable.openAndPower());
        EXPECT_TRUE(cable->isConnected(false));
        // The cable disappears only after it was opened and found, so a remembered answer would be
        // wrong here.
        cable.cables.withParallelCable([](ParallelCable& port) { port.options.isAbsent = true; });
        EXPECT_FALSE(cable->isConnected(false)) << kind;
    }
}

TEST(ParallelCable, DownloadsSeriallyWithTheHighestBitFirst) {
    for (const char* kind : {"tarn", "merl"}) {
        OpenedCable cable(kind);
        // The callback captures nothing, so it can reach the list only because that is static. For
        // the same reason the list must be cleared for each kind.
        static std::vector<int> steps;
        steps.clear();
        cable->setCallbackFunction([](Callback& record) {
            steps.push_back(record.getProgressStatus());
            return false;
        });
        ASSERT_TRUE(cable.open(kDefaultSpeed, MODE_SS) && cable->setCableOption("power", "true"));
        const std::uint8_t bytes[] = {0xC1, 0x08};
        EXPECT_TRUE(cable->write(SS_DOWNLOAD, bytes, 16, nullptr, nullptr, 0, nullptr));
        // 0xC1 is 11000001 and 0x08 is 00001000, each sent from its highest bit down.
        EXPECT_EQ(cable.clocks().tdi, "1100000100001000") << kind;
        // Each of the three must occur at least once; further reports and their order are left
        // open.
        EXPECT_THAT(steps, testing::IsSupersetOf({Callback::kStart, Callback::kStep, Callback::kEnd}));
    }
}

TEST(MerlCable, CountsWaitsInCyclesOfAClockThatIsSlowEnough) {
    // The wait is 40,000 microseconds. At 625 kHz that makes 25,000 cycles. At 5 MHz it would be
    // 200,000, but 100,000 are expected, which is the count for a clock lowered to 2.5 MHz.
    const struct {
        int speed;
        std::uint64_t cycles, steps;
    } kCases[] = {{625'000, 25'000, 3}, {5'000'000, 100'000, 3}};
    for (const auto& [speed, cycles, steps] : kCases) {
        OpenedCable cable("merl");
        ASSERT_TRUE(cable.openAndPower(speed));
        const auto clock = [&] {
            return cable.cables.withParallelCable(
                [](ParallelCable& port) { return port.firmware.controller.speedCode; });
        };
        // Kept for comparison at the end: a clock lowered for the wait must be put back
        // afterwards.
        const auto before = clock();
        EXPECT_TRUE(cable->waitTime(40'000, true));
        cable.cables.withParallelCable([&](ParallelCable& port) {
            EXPECT_EQ(port.firmware.controller.waited, cycles);
            EXPECT_THAT(port.firmware.codes, Contains(0x75).Times(static_cast<int>(steps)));
        });
        EXPECT_EQ(clock(), before);
    }
    OpenedCable cable("merl");
    ASSERT_TRUE(cable.openAndPower(625'000) && cable->setCableOption("exit_rti", "true") &&
                cable->waitTime(15'008, true));
    // 15,008 microseconds at 625 kHz are 9,380 cycles. With exit_rti the last of them already
    // carries TMS high, which leaves 9,379 zeros before the one.
    EXPECT_EQ(cable.clocks().tms, std::string(9379, '0') + '1');
}

TEST(MerlCable, FailsOnAWrongCompletionByteOrAStuckFifoUntilItIsOpenedAnew) {
    for (bool board::CableOptions::*const fault :
         {&board::CableOptions::completesWrongly, &board::CableOptions::fifoNeverEmpties}) {
        OpenedCable cable("merl");
        ASSERT_TRUE(cable.openAndPower(2'500'000));
        // The second round has no defect any more, yet the pulse must still fail: one broken
        // transfer spoils the cable until it is opened again.
        for (const bool isFaulty : {true, false}) {
            cable.cables.withParallelCable([&](ParallelCable& port) { port.options.*fault = isFaulty; });
            EXPECT_FALSE(cable->pulsePin(CABLE_PIN_TCK, 70'000));
            EXPECT_EQ(cable->getLastError(), kTransferFailed);
        }
        EXPECT_TRUE(cable.openAndPower(2'500'000) && cable->pulsePin(CABLE_PIN_TCK, 70'000));
    }
}

TEST(MerlCable, ChangesItsSpeedAndWithItItsKind) {
    OpenedCable cable("merl");
    ASSERT_TRUE(cable.openAndPower());
    std::list<int> speeds;
    EXPECT_TRUE(cable->getSpeedTable(speeds, 1'250'000));
    EXPECT_THAT(speeds, ElementsAre(200'000, 625'000, 1'250'000));
    // A refusal returns 5,000,000, the speed the cable still has, while a change that succeeds
    // returns 0, as the loop below expects.
    EXPECT_EQ(cable->setCableSpeed(2'000'000), 5'000'000);
    EXPECT_EQ(cable->getLastError(), kSpeedRefused);
    // The same 2 MHz is accepted through adjust_speed, which settles on 1,250,000, the next lower
    // speed, instead of refusing.
    EXPECT_TRUE(cable->setCableOption("adjust_speed", "2000000"));
    EXPECT_STREQ(cable->getCableOption("current_speed"), "1250000");

    // At 200 kHz the work passes to a Tarn, and at 625 kHz it comes back to a Merl.
    for (const auto& [speed, name] : {std::pair(200'000, "Tarn"), std::pair(625'000, "Merl")}) {
        EXPECT_EQ(cable->setCableSpeed(speed), 0);
        EXPECT_EQ(cable.name(), name);
        EXPECT_TRUE(cable->waitTck(3));
    }
    // Three clocks from each of the two cables: the count runs on across the exchange, and neither
    // adds clocks of its own.
    EXPECT_EQ(cable.clocks().tms.size(), 6u);
    cable->close(true);
    // Closing must also take the port out of the state in which it accepts commands.
    EXPECT_FALSE(cable.cables.withParallelCable([](ParallelCable& port) { return port.takesCommands(); }));
}

// At that speed it would be replaced by another cable, in the middle of its own work.
TEST(MerlCable, OutlivesAProgressFunctionThatChangesItsSpeed) {
    OpenedCable cable("merl");
    // The callback cannot capture the cable, so it finds the facade through a static pointer,
    // which is set again before the callback is installed.
    static DorComm* facade;
    facade = &cable.facade;
    cable->setCallbackFunction([](Callback&) { return facade->setCableSpeed(200'000) != 0; });
    ASSERT_TRUE(cable.open(kDefaultSpeed, MODE_SS) && cable->setCableOption("power", "true"));
    const std::uint8_t byte = 0xC1;
    EXPECT_TRUE(cable->write(SS_DOWNLOAD, &byte, 8, nullptr, nullptr, 0, nullptr));
    EXPECT_EQ(cable.clocks().tdi, "11000001");
    EXPECT_EQ(cable.name(), "Merl");
}

TEST(MerlCable, ChecksItsVoltageAndItsLoopbackBoard) {
    OpenedCable cable("merl,loopback-board");
    ASSERT_TRUE(cable.open());
    EXPECT_TRUE(cable->runDiagnostics());
    cable.cables.withParallelCable([](ParallelCable& port) { port.options.hasNoVoltage = true; });
    cable->setCableOption("skip_cable_status_check", "true");
    // Skipping holds for one check only. The first attempt passes although the voltage is gone,
    // and the second looks again and fails.
    EXPECT_TRUE(cable->setCableOption("power", "true"));
    EXPECT_FALSE(cable->setCableOption("power", "true"));
    EXPECT_EQ(cable->getLastError(), kNoTargetPower);
}

TEST(SorrelCable, ReadsWithoutSendingFromItsSixthRevisionOn) {
    for (const auto& [kind, readsOnly] :
         {std::pair("sorrel,version=A2", false), std::pair("sorrel,version=C2", true)}) {
        OpenedCable cable(kind);
        ASSERT_TRUE(cable.openAndPower());
        EXPECT_STREQ(cable->getCableOption("adapter_id"), "\x2A");
        cable->setCableOption("use_shift_read", "true");
        // After a reset the data register selected is the one with the IDCODE, so the scan below
        // needs no instruction first.
        cable->navigateTAP(STATE_TEST_LOGIC_RESET, STATE_RUN_TEST_IDLE);
        std::uint32_t code = 0;
        auto* const bytes = reinterpret_cast<std::uint8_t*>(&code);
        // 27 bits are three bytes and three bits, so the read does not end on a byte boundary. The
        // mask 0x7FFFFFF keeps the same 27 bits of the expected code.
        EXPECT_TRUE(cable->write(BS_ATOMIC_DR_SCAN, bytes, 27, nullptr, nullptr, 27, nullptr) &&
                    cable->read(BS_READ_TDO, bytes, 27));
        EXPECT_EQ(code, board::findDeviceType("4tlx25")->idcode & 0x7FFFFFF);
        // The last one asks whether the cable is still there.
        EXPECT_EQ(cable.cables.withParallelCable(
                      [](ParallelCable& port) { return *(port.firmware.codes.rbegin() + 1); }),
                  readsOnly ? 0x86 : 0x9A);
    }
}

TEST(SorrelCable, MovesBytesThroughItsWidePort) {
    for (const char* kind : {"sorrel", "sorrel,version=A2"}) {
        OpenedCable cable(kind);
        ASSERT_TRUE(cable.open(kDefaultSpeed, MODE_SM) && cable->setCableOption("power", "true"))
            << cable.told();
        const Bytes block(300, 0x01), single{0x02};
        EXPECT_TRUE(cable->write(SM_WRITE_BYTES, single.data(), 1, nullptr, nullptr, 0, nullptr));
        EXPECT_TRUE(cable->write(SM_WRITE, block.data(), 8 * 300, nullptr, nullptr, 0, nullptr));
        // 0x02 goes out as it is and is turned once on its way back: 00000010 becomes 01000000, or
        // 0x40. The 0x01 of the block is turned both ways, to 0x80 and back, and so returns
        // unchanged.
        Bytes read(301), expected(301, 0x01);
        expected[0] = 0x40;  // only whole blocks are turned on their way out, but all on their way back
        EXPECT_TRUE(cable->read(SM_READ, read.data(), 8 * 301));
        EXPECT_EQ(read, expected) << kind;
    }
    for (const auto& [kind, mode] :
         {std::pair("tarn", MODE_SM), std::pair("merl", MODE_SM), std::pair("merl", MODE_ADAPTER)}) {
        OpenedCable cable(kind);
        // Cables without the wide port must refuse these modes when opened, and not at the first
        // transfer.
        EXPECT_FALSE(cable.open(kDefaultSpeed, mode));
        EXPECT_THAT(cable.told(), HasSubstr("Configuration mode not supported"));
    }
}

}  // namespace
}  // namespace DorCommNS
