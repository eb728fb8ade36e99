/*
 * Drives the cable API against simulated cables and boards and checks the bits on the wires, the
 * number of transfers and what happens when one fails. A Bench pairs a cable with a board, and its
 * start() opens and locks the session. wires() and counts() hand over what has gathered since they
 * were last asked, so tests call them beforehand to discard earlier traffic. Failures are provoked
 * through the cable's options, often while a session is open, and messages gather in static texts
 * of CableSession.
 */
#include <gmock/gmock.h>

#include <cstring>
#include <random>

#include "engine/api/PelFpga.h"
#include "engine/api/PelKnob.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/cables/testing/UsbBench.h"
#include "tests/support/TestFolder.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;
using namespace usb_bench;

// Gives one character for each bit, so that a buffer can be compared directly with the recorded
// TDI and TDO. Padding in the last byte is left out.
std::string digitsOf(const Bytes& bytes, std::uint32_t bits) {
    std::string digits;
    for (std::uint32_t bit = 0; bit < bits; ++bit) digits += board::bitOf(bytes.data(), bit) ? '1' : '0';
    return digits;
}

// Filled by noteReport, whose return value of 1 lets the operation go on, where 0 would ask it to
// stop. The vector outlives a test, so a test that compares it has to clear it first.
std::vector<std::array<std::uint32_t, 3>> reports;  // total, current, phase

std::uint32_t noteReport(std::uint32_t, std::uint32_t total, std::uint32_t current, std::uint32_t phase) {
    reports.push_back({total, current, phase});
    return 1;
}

class UsbTargetOnEveryRoad : public testing::TestWithParam<Road> {};
INSTANTIATE_TEST_SUITE_P(UsbTarget, UsbTargetOnEveryRoad, testing::ValuesIn(kRoads),
                         [](const auto& road) { return road.param.name; });

// The design goes to the middle one of three devices, so that both the load and the read-back have
// to pass a neighbour on either side. The read starts at frame 7 and fetches 9840 bytes.
TEST_P(UsbTargetOnEveryRoad, ConfiguresADeviceAndReadsItsFramesBack) {
    constexpr std::uint32_t kFrames = 900, kRead = 60, kFrameWords = 41;
    Bench bench(GetParam(),
                {.devices = {*board::findDeviceType("6tlx240t"), kFpga, *board::findDeviceType("5tlx50")}});
    ASSERT_TRUE(bench.start());
    const Bytes design = board::sampleBitFile(kFpga, kFrames);
    std::uint32_t result = 0;
    reports.clear();
    ASSERT_EQ(PelFpga_configureDevice(bench.session, 1, "bit",
                                      PELFPGA_PROGRAM | PELFPGA_CHECK_INSTRUCTION_DONE, design.data(),
                                      static_cast<std::uint32_t>(design.size()), &result, noteReport),
              0);
    EXPECT_TRUE(result & PELFPGA_INSTRUCTION_DONE);
    EXPECT_THAT(reports.size(), AllOf(testing::Gt(40u), testing::Lt(60u)));

    Bytes frames(kRead * kFrameWords * 4);
    ASSERT_EQ(PelFpga_getConfigFrame(bench.session, 1, 0, 7, frames.data(),
                                     static_cast<std::uint32_t>(frames.size()), nullptr),
              0);
    for (std::uint32_t i = 0; i < kRead * kFrameWords; ++i) {
        const std::uint32_t word =
            frames[4 * i] << 24 | frames[4 * i + 1] << 16 | frames[4 * i + 2] << 8 | frames[4 * i + 3];
        ASSERT_EQ(word, board::sampleWord(7 + i / kFrameWords, i % kFrameWords)) << i;
    }
    EXPECT_EQ(CableSession::problems, "");
}

// The lengths are those at which an answer ends a word of the cable, a packet or a block, or misses that by
// one.
TEST_P(UsbTargetOnEveryRoad, ShiftsExactlyItsBitsAndGivesWhatTheWiresHad) {
    Bench bench(GetParam());
    ASSERT_TRUE(bench.start());
    std::minstd_rand random;
    for (const std::uint32_t bits :
         {1, 7, 15, 16, 17, 31, 32, 33, 47, 49, 256, 257, 1025, 2049, 8192, 8193}) {
        for (const std::uint32_t mode : {PELJTAG_SHIFT_WRITE, PELJTAG_SHIFT_READWRITE, PELJTAG_SHIFT_READ}) {
            SCOPED_TRACE(testing::Message() << bits << " bits in mode " << mode);
            Bytes data((bits + 7) / 8);
            if (mode != PELJTAG_SHIFT_READ)
                std::ranges::generate(data, [&] { return static_cast<std::uint8_t>(random() >> 8); });
            const std::string sent = digitsOf(data, bits);
            bench.wires();
            ASSERT_EQ(bench.shift(mode, bits, data), 0u);
            const board::Recording wires = bench.wires();
            // From Run-Test/Idle, 100 leads through Select-DR-Scan and Capture-DR into Shift-DR.
            // The last bit is clocked with TMS high, which leaves the state at the same time, so
            // just bits - 1 zeros lie between. The final 10 passes Update-DR on the way back to
            // idle. A shift of one bit gives 100110.
            ASSERT_EQ(wires.tms, std::string("100").append(bits - 1, '0').append("110"));
            ASSERT_EQ(wires.tdi.substr(3, bits), sent);
            // A pure write must not touch the caller's buffer. The reading modes overwrite it with
            // TDO from the same clocks on which TDI was driven, hence the same offset of 3.
            ASSERT_EQ(digitsOf(data, bits), mode == PELJTAG_SHIFT_WRITE ? sent : wires.tdo.substr(3, bits));
        }
    }
}

TEST_P(UsbTargetOnEveryRoad, MovesTheTapAsItIsAsked) {
    Bench bench(GetParam());
    ASSERT_EQ(bench.session.open(), 0u);
    // Returns the TMS bits that the call has caused. A refused call gives its bits after the word,
    // so a bare "refused" also proves that nothing has moved on the wires.
    const auto navigate = [&](std::uint32_t state, std::uint32_t clocks, std::uint32_t time = 0) {
        return PelJtag_tap_navigate(bench.session, state, clocks, time) == 0 ? bench.wires().tms
                                                                             : "refused" + bench.wires().tms;
    };
    const auto shift = [&](bool isInstruction, std::uint32_t exitState) {
        const std::uint8_t ones = 0xFF;
        const auto function = isInstruction ? PelJtag_tap_shiftChainIR : PelJtag_tap_shiftChainDR;
        const std::uint32_t status = function(bench.session, PELJTAG_SHIFT_WRITE, exitState, nullptr, 2,
                                              &ones, nullptr, nullptr, nullptr);
        return status == 0 ? bench.wires().tms : "refused" + bench.wires().tms;
    };
    EXPECT_EQ(shift(false, PELJTAG_SHIFT_DR), "refused");
    ASSERT_EQ(PelJtag_target_lock(bench.session, 1000, nullptr), 0u);
    EXPECT_EQ(bench.wires().tms, "111110");
    EXPECT_EQ(navigate(PELJTAG_TEST_LOGIC_RESET, 3), "11111111");
    // Five clocks lead from reset to Pause-DR (0 idle, 1 select, 0 capture, 1 exit, 0 pause), and
    // the two that were asked for are spent there.
    EXPECT_EQ(navigate(PELJTAG_PAUSE_DR, 2), "0101000");
    // A time without clocks puts nothing on the wires and leaves the TAP in Pause-DR, as the 110
    // shows with which the next accepted shift begins. The state 0xFFFFFFFF also keeps the current
    // one. As a time it doesn't clash with clocks, whereas 10 clocks together with a time of 100
    // are refused.
    EXPECT_EQ(navigate(kIdle, 0, 100), "");
    EXPECT_EQ(navigate(0xFFFFFFFF, 2, 0xFFFFFFFF), "00");
    EXPECT_EQ(navigate(kIdle, 10, 100), "refused");
    EXPECT_EQ(navigate(PELJTAG_SELECT_DR_SCAN, 3), "refused");
    EXPECT_EQ(navigate(16, 0), "refused");
    EXPECT_EQ(shift(false, 16), "refused");

    // The shortest way from Select-DR-Scan to Run-Test/Idle is a reset, which would unload the instructions.
    EXPECT_EQ(shift(false, PELJTAG_SELECT_DR_SCAN),
              "110"
              "100"
              "01"
              "11");
    EXPECT_EQ(shift(false, PELJTAG_SELECT_DR_SCAN),
              "00"
              "01"
              "11");
    // Three clocks, 110, would get there through Test-Logic-Reset. The four taken go through
    // Capture-DR, Exit1-DR and Update-DR instead.
    EXPECT_EQ(navigate(kIdle, 0), "0110");

    // An exit state of Shift-DR keeps TMS low on the last bit too, so the next shift goes on with
    // its two bits alone, without a move.
    EXPECT_EQ(shift(false, PELJTAG_SHIFT_DR),
              "100"
              "00");
    EXPECT_EQ(shift(false, PELJTAG_SHIFT_DR), "00");
    EXPECT_EQ(shift(true, PELJTAG_PAUSE_IR),
              "110"
              "1100"
              "01"
              "0");
    // With the option set, two clocks lead from Pause-IR through Exit2-IR back into Shift-IR.
    // Without it, the shift that began in Pause-DR went through Run-Test/Idle first.
    PelJtag_target_setOption(bench.session, "skip_rti_on_shift", "true");
    EXPECT_EQ(shift(true, PELJTAG_EXIT1_IR),
              "10"
              "01");
    EXPECT_EQ(navigate(kIdle, 400'001), std::string("10").append(400'001, '0'));
    EXPECT_EQ(PelJtag_target_close(bench.session), 0u);
    EXPECT_FALSE(bench.cables.withCable([](auto& cable) { return cable.controller.wires.areOutputsOn; }));
}

TEST(UsbTarget, ReadsTdoFromItsPinAsAShiftWould) {
    Bench bench;
    ASSERT_TRUE(bench.start());
    PelJtag_tap_navigate(bench.session, PELJTAG_SHIFT_DR, 0, 0);
    bench.wires();
    std::string levels;
    for (std::uint32_t clock = 0, level = 0; clock < 40; ++clock) {
        EXPECT_EQ(PelJtag_target_getPin(bench.session, PELJTAG_TDO, &level) |
                      PelJtag_target_pulsePin(bench.session, PELJTAG_TCK, 1),
                  0u);
        levels += std::to_string(level);
    }
    EXPECT_EQ(levels, bench.wires().tdo);
    EXPECT_TRUE(PELJTAG_FAILED(PelJtag_target_setPin(bench.session, 4, 1)));
}

TEST(UsbTarget, SendsAnInstructionInPieces) {
    Bench bench;
    ASSERT_TRUE(bench.start());
    bench.wires();
    const std::uint8_t zeros = 0;
    // The first two pieces stay in Shift-IR and the third leaves it. The ones around them must
    // come once, ten before the first piece and four after the last; repeated for each piece, they
    // would break up the six zeros.
    for (const std::uint32_t exitState : {+PELJTAG_SHIFT_IR, +PELJTAG_SHIFT_IR, +PELJTAG_EXIT1_IR}) {
        PelJtag_tap_shiftDeviceIR(bench.session, 0, PELJTAG_SHIFT_WRITE, exitState, nullptr, 2, &zeros,
                                  nullptr, nullptr, nullptr);
    }
    EXPECT_EQ(bench.wires().tdi.substr(4),
              "1111111111"
              "0000001111");
}

// The chain scan leaves its own scan by a move, without a last bit.
TEST(UsbTarget, PutsHeaderAndTrailerAroundTheScanAfterAChainScan) {
    Bench bench;
    ASSERT_TRUE(bench.start());
    // Four bytes hold the bit count, lowest byte first, and the bits follow: 3 and 0x07 make three
    // ones. The wires then show 111, the two zeros of the instruction and 111 again.
    const std::uint8_t threeOnes[] = {3, 0, 0, 0, 0x07}, zeros = 0;
    for (const char* const command : {"BS_HIR_SCAN", "BS_TIR_SCAN"}) {
        ASSERT_EQ(bench.command(command, threeOnes), 0u);
    }
    ASSERT_EQ(PelJtag_tap_navigate(bench.session, kIdle, 0, 0), 0u);
    bench.wires();
    ASSERT_EQ(PelJtag_tap_shiftChainIR(bench.session, PELJTAG_SHIFT_WRITE, PELJTAG_EXIT1_IR, nullptr, 2,
                                       &zeros, nullptr, nullptr, nullptr),
              0u);
    EXPECT_EQ(bench.wires().tdi.substr(4), "11100111");
}

TEST(UsbTarget, ReportsBlocksAndStopsBetweenThem) {
    Bench bench;
    ASSERT_TRUE(bench.start());
    Bytes data;
    reports.clear();
    EXPECT_EQ(bench.shift(PELJTAG_SHIFT_WRITE, 20'000, data, kIdle, noteReport), 0u);
    // The blocks hold 8192 bits, so the last one has the remaining 3616. The third number is 0 in
    // the opening report and 1 after a block.
    EXPECT_EQ(reports, (decltype(reports){
                           {20'000, 0, 0}, {20'000, 8192, 1}, {20'000, 16384, 1}, {20'000, 20'000, 1}}));

    // The size is in bytes and 1024 is still too small. With 1025 a block holds 8200 bits, which
    // is the run of zeros expected below.
    EXPECT_EQ(PelJtag_target_setOption(bench.session, "shift_blocksize", "1024"), PELJTAG_FAILURE);
    EXPECT_EQ(PelJtag_target_setOption(bench.session, "shift_blocksize", "1025"), 0u);
    const auto stop = [](std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t) { return 0u; };
    for (const std::uint32_t mode : {PELJTAG_SHIFT_WRITE, PELJTAG_SHIFT_READWRITE}) {
        bench.wires();
        // A stopped write is no failure, but a stopped read is, since the caller's buffer would
        // lack bits.
        EXPECT_EQ(PELJTAG_FAILED(bench.shift(mode, 20'000, data, kIdle, stop)), mode != PELJTAG_SHIFT_WRITE);
        EXPECT_EQ(bench.wires().tms, std::string("100").append(8200, '0').append("110"));
    }
    EXPECT_THAT(CableSession::problems, HasSubstr("stopped before all bits were read"));
    constexpr std::uint32_t kFastReadBlock = 1 << 20;
    data.clear();  // TDI low
    // One bit more than a fast read block makes a second block necessary, and the stop comes
    // between the two. The block size set above has no bearing here: 1'048'576 clocks pass, with
    // three to get in and three to get out.
    EXPECT_TRUE(PELJTAG_FAILED(bench.shift(PELJTAG_SHIFT_READ, kFastReadBlock + 1, data, kIdle, stop)));
    EXPECT_EQ(bench.wires().tms.size(), 3 + kFastReadBlock + 3);
}

TEST(UsbTarget, TakesFewTransfers) {
    Bench bench(kRoads[0], {.devices = {kFpga}});
    ASSERT_EQ(bench.session.open(), 0u);
    // Asking for the counts starts them anew, so the opening's are kept in a variable, and the 5
    // transfers below belong to the lock and unlock alone. The loopbacks are part of transfers(),
    // which leaves 16 for everything else.
    const board::UsbFirmware::Counts opening = bench.cables.counts();
    EXPECT_EQ(opening.loopbacks, 256u);
    EXPECT_LE(opening.transfers(), 256u + 16);
    EXPECT_EQ(PelJtag_target_lock(bench.session, 1000, nullptr) | PelJtag_target_unlock(bench.session), 0u);
    EXPECT_EQ(bench.cables.counts().transfers(), 5u);

    ASSERT_TRUE(bench.session.lockAndScan());
    // A write of 1'040'384 bits (127 * 8192) fits one block at two transfers, while 128 * 8192
    // bits need a second block and so four. Blocks that read are smaller: 8192 bits at three
    // transfers when data is written too, 65'536 bits at two for a plain read.
    EXPECT_EQ(bench.transfersOf(PELJTAG_SHIFT_WRITE, 3 * 1'040'384), 3 * 2u);
    EXPECT_EQ(bench.transfersOf(PELJTAG_SHIFT_WRITE, 1'048'576), 2 * 2u);
    EXPECT_EQ(bench.transfersOf(PELJTAG_SHIFT_READWRITE, 4 * 8192), 4 * 3u);
    EXPECT_EQ(bench.transfersOf(PELJTAG_SHIFT_READ, 4 * 65536), 4 * 2u);
    Bytes data;
    EXPECT_EQ(bench.shift(PELJTAG_SHIFT_WRITE, 80'000, data, PELJTAG_SHIFT_DR) |
                  PelJtag_target_flush(bench.session),
              0u);
    // Two bits travel in each byte to the cable, so the 10'000 bytes that hold 80'000 bits become
    // 40'000.
    EXPECT_EQ(bench.cables.counts().bytesWritten, 40'000u);
}

TEST(UsbTarget, TakesAsManyMoreTransfersAsItsPacketsAreSmaller) {
    {
        Bench bench({"", "usb,packets=64"});
        ASSERT_TRUE(bench.start());
        EXPECT_EQ(bench.transfersOf(PELJTAG_SHIFT_READWRITE, 8192), 8 * 3u);
    }
    Bench bench({"", "serial"});
    ASSERT_TRUE(bench.start());
    bench.transfersOf(PELJTAG_SHIFT_WRITE, 1);  // into Shift-DR
    EXPECT_EQ(bench.transfersOf(PELJTAG_SHIFT_READ, 8192), 4 * 2 + 1u)
        << "a flush asks the cable for an answer";
}

TEST(UsbTarget, FailsToOpenABadCableAndOpensAGoodOneNext) {
    const struct {
        const char* cable;
        std::uint32_t code;
        const char* advice;
    } kCases[] = {
        {"usb,no-voltage", 9, "Check that power is applied to the target system"},
        {"serial,no-voltage", 9, "Check that power is applied to the target system"},
        {"usb,wrong-loopback", 10, "Sent character = A5, Received character = 25."},
        {"usb,no-permission", 10, "SUBSYSTEM==\"usb\", ATTR{idVendor}==\"d0e1\", ATTR{idProduct}==\"0c01\""},
        {"usb,unplug-after=100", 7, "Check that the cable is plugged in"},
        {"serial,unplug-after=100", 7, "Check that the cable is plugged in"},
        {"usb,timeout-after=0", 7, "write cmdbuffer failed 20000015."},
    };
    // The named type and "auto" must give the same code, and the same bench must open once the
    // cable is whole. On USB, a strike at 100 falls among the 256 loopbacks of the opening.
    for (const auto& [cable, code, advice] : kCases) {
        for (const char* const type : {"dorvel_vantorusb", "auto"}) {
            Bench bench({"", cable});
            EXPECT_EQ(bench.session.open(type), PELJTAG_FAILURE | code) << cable << ' ' << type;
            EXPECT_THAT(CableSession::told, HasSubstr(advice));
            EXPECT_NE(CableSession::problems, "");
            bench.cables.withCable([](auto& firmware) { firmware.options = {.serialNumber = 1}; });
            EXPECT_TRUE(bench.start()) << cable;
        }
    }
}

// Whichever transfer of a session fails, some call says so, no call gives wrong bits, and the lock is free
// again.
void strikeEveryTransfer(const Road& road, const std::string& fault, int first = 0, int last = 1000) {
    Bench bench(road, {.devices = {kFpga}});
    // Each pass opens the target afresh and lets a later transfer fail, 0 being the first after
    // the opening. The loop ends early at the first number that the session doesn't reach, for by
    // then the transfers before it have had their turn.
    for (int transfer = first; transfer <= last; ++transfer) {
        SCOPED_TRACE(testing::Message() << road.name << ", " << fault << transfer);
        ASSERT_EQ(
            bench.session.open("dorvel_vantorusb", {"port=USB21", "frequency=6000000", "fast_open=true"}),
            0u);
        bench.cables.change((fault + std::to_string(transfer)).c_str());
        CableSession::problems.clear();
        // Keeps the first failure but goes on calling, since later calls on the broken session
        // must not hand out wrong bits either.
        std::uint32_t status = PelJtag_target_lock(bench.session, 1000, nullptr);
        for (const std::uint32_t mode : {PELJTAG_SHIFT_READWRITE, PELJTAG_SHIFT_READ, PELJTAG_SHIFT_WRITE}) {
            Bytes code(4);
            const std::uint32_t shifted = bench.shift(mode, 32, code);
            // The lock has reset the TAP, which selects the ID code register, so a 32-bit read
            // that succeeds must give the device's ID code. A write has nothing to compare and may
            // return 0 before its bits are lost; then unlock has to report it.
            ASSERT_TRUE(PELJTAG_FAILED(shifted) || mode == PELJTAG_SHIFT_WRITE ||
                        std::memcmp(code.data(), &kFpga.idcode, 4) == 0);
            if (status == 0) status = shifted;
        }
        const std::uint32_t unlocked = PelJtag_target_unlock(bench.session);
        // A fault that has struck is gone from the options, so one that is still there was never
        // reached. The exchange also mends the cable for the rest of the pass.
        const bool hasStruck = bench.cables.withCable([](auto& cable) {
            const board::CableOptions before = std::exchange(cable.options, {.serialNumber = 1});
            return !before.unplugsAfter && !before.timesOutAfter && !before.readsShortAfter;
        });
        ASSERT_EQ(status != 0 ? status : unlocked, hasStruck ? kTransferFailed : 0);
        if (!hasStruck) {
            EXPECT_GT(transfer, first + 1);
            return;
        }
        EXPECT_THAT(CableSession::problems, HasSubstr("open the target again"));
        // The cable is whole again by now, yet the session stays unusable until it has been closed
        // and opened.
        EXPECT_TRUE(PELJTAG_FAILED(PelJtag_target_lock(bench.session, 1000, nullptr)));
        EXPECT_EQ(PelJtag_target_close(bench.session), 0u);
    }
    // Reached when the last pass has struck too, as with a range of a single transfer. That the
    // target starts again here shows that the lock was given back.
    ASSERT_TRUE(bench.start());
}

TEST(UsbTarget, NeverHidesAFailedTransfer) {
    for (const char* const fault : {"unplug-after=", "timeout-after=", "short-after="}) {
        strikeEveryTransfer(kRoads[0], fault);
        strikeEveryTransfer(kRoads[1], fault);
    }
    // Timeouts and short replies cost three seconds each on the serial port, so they don't run
    // through every transfer; two tests further down strike one transfer each.
    strikeEveryTransfer({"Serial", "serial"}, "unplug-after=");
}

TEST(UsbTarget, FailsACallThatOnlyWritesWhenItsBitsAreLost) {
    Bench bench(kRoads[0], {.devices = {*board::findDeviceType("6tlx240t")}});
    ASSERT_TRUE(bench.start() && PelJtag_target_unlock(bench.session) == 0);
    bench.cables.counts();
    ASSERT_EQ(PelFpga_setSysMonReg(bench.session, 0, 0x48, 1), 0);
    // The call before has measured how many transfers such a write takes. If it took 6, five are
    // let through and the sixth fails, the last one in which the call can notice the loss.
    bench.cables.change(("unplug-after=" + std::to_string(bench.cables.counts().transfers() - 1)).c_str());
    EXPECT_NE(PelFpga_setSysMonReg(bench.session, 0, 0x48, 2), 0);
}

TEST(UsbTarget, FailsAWriteToADebugCoreThatIsLost) {
    Bench bench(kRoads[0], {.devices = {kFpga}, .areConfigured = true});
    const PEL_CORE_REF core{0, 1, 1};
    PEL_CSTR_HASH_MAP values = PelContainer_hashmapCStr_new();
    PelContainer_hashmapCStr_setCStr(values, "async_out_data", "3F");
    bool hasStruck = true;
    // The timeout moves one transfer further with each pass until the write finishes without
    // meeting it. A failure must be reported exactly when one has struck.
    for (int transfer = 0; hasStruck; ++transfer) {
        SCOPED_TRACE(transfer);
        ASSERT_TRUE(bench.start() && PelKnob_initCore(bench.session, &core) == 0);
        bench.cables.change(("timeout-after=" + std::to_string(transfer)).c_str());
        const std::int32_t status = PelKnob_writeValues(bench.session, &core, &values);
        hasStruck = bench.cables.withCable(
            [](auto& cable) { return !std::exchange(cable.options, {.serialNumber = 1}).timesOutAfter; });
        ASSERT_EQ(status != 0, hasStruck);
        PelJtag_target_close(bench.session);
    }
    PelContainer_hashmapCStr_delete(values);
}

TEST(UsbTarget, FailsACloseThatLosesTheLastWrite) {
    Bench bench;
    Bytes data;
    ASSERT_TRUE(bench.start() && bench.shift(PELJTAG_SHIFT_WRITE, 8, data) == 0);
    // The write has already returned 0, so it is left to the close to report that its bits were
    // lost.
    bench.cables.change("unplug-after=0");
    EXPECT_EQ(PelJtag_target_close(bench.session), kTransferFailed);
    EXPECT_TRUE(bench.start());
}

// The moves that were lost with the stream have left the TAP controller elsewhere.
TEST(UsbTarget, ShiftsNothingMoreAfterARefusedStream) {
    Bench bench;
    Bytes data;
    ASSERT_TRUE(bench.start());
    bench.cables.change("stall-after=0");
    EXPECT_EQ(bench.shift(PELJTAG_SHIFT_READWRITE, 32, data), kTransferFailed);
    // The stall hits a single transfer, so the cable would take this one. The call fails all the
    // same, because bits shifted from an unknown state could land anywhere.
    EXPECT_EQ(bench.shift(PELJTAG_SHIFT_READWRITE, 32, data), kTransferFailed);
}

TEST(UsbTarget, RepeatsARefusedQuestion) {
    Bench bench({"", "usb,stall-after=0"});
    EXPECT_TRUE(bench.start());
    EXPECT_THAT(CableSession::told, HasSubstr(" Retrying transfer, retry count = 1.\n"));
}

// Each of these takes the three seconds for which a serial port waits.
TEST(UsbTarget, GivesUpOnASilentSerialCable) {
    strikeEveryTransfer({"Serial", "serial"}, "timeout-after=", 3, 3);
}
TEST(UsbTarget, GivesUpOnAShortSerialReply) {
    strikeEveryTransfer({"Serial", "serial"}, "short-after=", 0, 0);
}

TEST(UsbTarget, DescribesItsCable) {
    Bench bench;
    reports.clear();
    ASSERT_EQ(bench.session.open("auto", {}, noteReport), 0u);
    EXPECT_EQ(reports, (decltype(reports){{5, 0, 0}, {5, 1, 1}, {5, 5, 2}}));
    const PelJtagTargetInfo& info = bench.session.info;
    EXPECT_STREQ(info.rawinfo,
                 "Cable: Vantor USB II,PortName: USB2,PortNumber: 0,PortSpeed: 6000000,ServerName: ,Alias: ");
    EXPECT_EQ(std::vector<std::string>(
                  {info.plugin_name, info.frequency, info.port, info.full_name, info.target_uid}),
              std::vector<std::string>(
                  {"libPelDorCommPlugin", "6 MHz", "USB21", "Vantor USB II", "00000012345601"}));
    EXPECT_EQ(info.target_flags, 0b1010u);

    PelJtag_target_close(bench.session);
    bench.cables.change("bad-esn");
    ASSERT_EQ(bench.session.open(), 0u);
    EXPECT_STREQ(info.target_uid, "00000000000000");
    EXPECT_THAT(CableSession::told, HasSubstr(" Invalid ESN.\n"));
}

TEST(UsbTarget, IsChosenByItsArguments) {
    // The number after USB2 runs from 1 to 256. USB20 and USB2257 lie outside, and USB21O ends in
    // a letter; USB2256 is well formed and fails later, for want of a cable.
    constexpr char kUsbPorts[] = "Please select a value between USB21 and USB2256\n";
    const SimulatedCables cables({"usb", "usb"});
    // An ESN outranks a port: the one ending in 02 opens USB22 although USB21 is named. 5 MHz
    // falls back to 6 MHz with a message, while 24 MHz fails. The ESN %s must come back literally
    // instead of acting as a format.
    const struct {
        std::vector<const char*> arguments;
        const char* opened;  // null: it fails
        const char* problem;
    } kCases[] = {
        {{"port=usb2", "frequency=3000000"}, "USB21 3 MHz", ""},
        {{"port=USB22", "frequency=750000"}, "USB22 750 KHz", ""},
        {{"port=auto", "frequency=6000000"}, "USB21 6 MHz", ""},
        {{"esn=00000012345602", "port=USB21", "frequency=12000000"}, "USB22 12 MHz", ""},
        {{"esn=00000012345602", "port=AUTO", "frequency=6000000"}, "USB22 6 MHz", ""},
        {{"esn=00000012345601", "frequency=5000000"},
         "USB21 6 MHz",
         "Unsupported frequency.  Using default frequency: 6 MHz.\n"},
        {{"port=USB21", "frequency=6000000", "server=lab7", "PASSWORD=sesame", "datadir=/data",
          "suppress_port_msgman=1", "unloadtargetsondestroy=false"},
         "USB21 6 MHz",
         ""},
        {{"-server", "lab7", "-PORT", "50001", "port=USB22", "frequency=6000000"}, "USB22 6 MHz", ""},
        {{"port=USB21", "frequency=24000000"}, nullptr, "24 MHz is not supported."},
        {{"port=USB20"}, nullptr, kUsbPorts},
        {{"port=USB2257"}, nullptr, kUsbPorts},
        {{"port=2"}, nullptr, kUsbPorts},
        {{"port=USB"}, nullptr, kUsbPorts},
        {{"port=UBS22"}, nullptr, kUsbPorts},
        {{"port=USB21O"}, nullptr, kUsbPorts},
        {{"port=LPT1"}, nullptr, kUsbPorts},
        {{"port=USB2256"}, nullptr, "No working cable was found."},
        {{"port=USB21", "frequency=6000000", "avoid_firmware_updtae=true"},
         nullptr,
         "No target takes the argument avoid_firmware_updtae=true.\n"},
        {{"port=USB21", "frequency=6000000", "avoid_firmware_update"},
         nullptr,
         "No target takes the argument avoid_firmware_update.\n"},
        {{"port=USB21", "frequency=6000000", "-port", "USB22"},
         nullptr,
         "No target takes the argument -port.\n"},
        {{"esn=%s"}, nullptr, "Cable not found, ESN: %s\n"},
        {{"esn=", "port=USB21"}, nullptr, "The cable needs an argument"},
        {{}, nullptr, "The cable needs an argument"},
    };
    for (const auto& [arguments, opened, problem] : kCases) {
        CableSession session;
        ASSERT_EQ(session.open("dorvel_vantorusb", arguments) == 0, opened != nullptr) << problem;
        EXPECT_THAT(CableSession::problems, HasSubstr(problem));
        if (!opened) continue;
        EXPECT_EQ(std::string(session.info.port) + ' ' + session.info.frequency, opened);
        // The last of the ESN's 14 digits and the digit after USB2 both number the simulated
        // cable, so they have to agree.
        EXPECT_EQ(session.info.target_uid[13], session.info.port[4]);
    }
    {
        CableSession session;
        EXPECT_EQ(session.open("auto", {"esn=00000012345602"}), 0u);
        EXPECT_STREQ(session.info.port, "USB22");
        EXPECT_NE(CableSession().open("auto", {"port=USB22"}), 0u);
    }
    for (const char* const port : {"port=LPT", "port=1", "port=LTP1", "port=parport", "port=USB21"}) {
        CableSession session;
        EXPECT_TRUE(PELJTAG_FAILED(session.open("dorvel_parallel", {port})));
        EXPECT_THAT(CableSession::problems, HasSubstr("The cable needs an argument")) << port;
    }
}

// Buffers have exactly the size that is named, so that a sanitizer sees a step beyond them.
TEST(UsbTarget, KeepsOptionsAndCommandsWithinTheirBuffers) {
    const SimulatedCables cables({"usb", "usb"});
    CableSession session;
    ASSERT_EQ(session.open(), 0u);
    // The vector has exactly the room that the call is told of. Six bytes cut the list after
    // USB21, leaving one for the terminating zero. An unknown key is answered with a text, not
    // with a failure.
    const auto option = [&](const char* key, std::uint32_t room) {
        std::vector<char> value(room);
        return PelJtag_target_getOption(session, key, value.data(), &room) == 0 ? std::string(value.data())
                                                                                : "refused";
    };
    EXPECT_EQ(option("port_esn_list", 100), "USB21=00000012345601,USB22=00000012345602");
    EXPECT_EQ(option("port_esn_list", 6), "USB21");
    EXPECT_EQ(option("electronic_sn", 32), "00000012345601");
    EXPECT_EQ(option("cable_type", 6), "usb20");
    const std::string longText(5000, 'x');
    EXPECT_EQ(option(longText.c_str(), 20), "not_supported");
    for (const char* const key : {"alias", "server_name", "electronic_sn"}) {
        EXPECT_EQ(PelJtag_target_setOption(session, key, longText.c_str()), 0u);
    }
    EXPECT_EQ(PelJtag_target_getInfo(session, &session.info), 0u);
    // The overlong texts were accepted, and the raw text that names them is cut so that it fits
    // 1024 bytes with its terminating zero.
    EXPECT_EQ(std::strlen(session.info.rawinfo), 1023u);

    using namespace std::string_literals;
    // The s suffix keeps embedded zeros, at which a plain literal would end. Scan commands begin
    // with a bit count, lowest byte first: 0x10 is 16 bits and takes two bytes of data, or four
    // for the program command. A count of 0xFFFFFFFF would come to zero bytes if 7 were added in
    // 32 bits. The speed list needs 15 bytes, 14 characters and a zero.
    const struct {
        const char* command;
        std::string in;
        std::uint32_t room;
        const char* answer;  // null: it is refused
    } kCases[] = {
        {"get_speed_list", "1500000", 15, "750000,1500000"},
        {"get_speed_list", "1500000", 14, nullptr},
        {"get_speed_list", "", 100, nullptr},
        {"FREQUENCY", "3000000", 8, "6000000"},
        {"frequency", "3000000", 7, nullptr},
        {"get_comm_proxy_ptr", "", 7, nullptr},
        {"skip_rti_on_shift", "", 0, nullptr},
        {"set_tap_state", "\x10", 0, nullptr},
        {"set_tap_state", "\x01", 0, ""},
        {"scan_end_state", "\0\0\0\0\1\0\0"s, 0, nullptr},
        {"scan_end_state", "\0\0\0\0\1\0\0\0"s, 0, ""},
        {"file_gotostate_and_wait", "\1\0\0\0\1\0\0\0"s, 0, nullptr},
        {"file_gotostate_and_wait", "\1\0\0\0\1\0\0\0\1\0\0\0"s, 0, nullptr},
        {"file_gotostate_and_wait", "\x10\0\0\0\1\0\0\0\0\0\0\0"s, 0, nullptr},
        {"file_gotostate_and_wait", "\1\0\0\0\0\0\0\0\1\0\0\0"s, 0, ""},
        {"BS_HDR_SCAN", "\0\0\0"s, 0, nullptr},
        {"BS_HDR_SCAN", "\xFF\xFF\xFF\xFFx", 0, nullptr},
        {"BS_HDR_SCAN", "\x10\0\0\0x"s, 0, nullptr},
        {"BS_TIR_SCAN", "\x10\0\0\0xyz"s, 0, ""},
        {"BS_START_Fenwick_PROGRAM", "\x10\0\0\0abc"s, 0, nullptr},
        {"BS_START_Fenwick_PROGRAM", "\x10\0\0\0abcd"s, 0, ""},
        {"BS_ATOMIC_Fenwick_VERIFY", "\x10\0\0\0abcde"s, 0, nullptr},
        {"BS_ATOMIC_Fenwick_VERIFY", "\x10\0\0\0abcdefg"s, 0, nullptr},
        {"BS_ATOMIC_Fenwick_VERIFY", "\x10\0\0\0abcdef\0\0"s, 0, ""},
        {"%n", "", 0, nullptr},
    };
    // An unlocked session refuses shifts, so the lock is taken first to let the refusals below
    // speak for the arguments.
    ASSERT_EQ(PelJtag_target_lock(session, 1000, nullptr), 0u);
    for (const auto& [command, text, room, answer] : kCases) {
        const std::vector<char> in(text.begin(), text.end());
        std::vector<char> out(room);
        std::uint32_t length = room;
        const std::uint32_t status = PelJtag_target_sendCommand(
            session, command, in.data(), static_cast<std::uint32_t>(in.size()), out.data(), &length, nullptr);
        ASSERT_EQ(status == 0, answer != nullptr) << command << " with " << in.size() << " bytes";
        EXPECT_TRUE(!answer || room == 0 || std::string(out.data(), length - 1) == answer) << command;
    }
    char before[8];
    std::uint32_t length = sizeof before;
    EXPECT_EQ(PelJtag_target_sendCommand(session, "frequency", "750000", 0, before, &length, nullptr), 0u);
    EXPECT_STREQ(before, "3000000") << "a text needs no length";
}

TEST(NullTarget, LogsTheScansOfASession) {
    const platform::TestFolder folder;
    const std::filesystem::path before = std::filesystem::current_path();
    // The log goes into the current directory, so that is switched for the opening alone and put
    // back before the first assertion, which could otherwise leave the process there.
    std::filesystem::current_path(folder.path());
    CableSession session;
    const std::uint32_t status = session.open("dorvel_file", {"file=null"});
    std::filesystem::current_path(before);
    ASSERT_EQ(status, 0u);
    EXPECT_STREQ(session.info.target_uid, "00000000000000");
    const std::uint8_t tdi = 0x5A;
    EXPECT_EQ(PelJtag_target_lock(session, 0, nullptr), 0u);
    EXPECT_EQ(PelJtag_tap_shiftChainIR(session, PELJTAG_SHIFT_WRITE, kIdle, nullptr, 8, &tdi, nullptr,
                                       nullptr, nullptr),
              0u);
    EXPECT_EQ(PelJtag_tap_navigate(session, kIdle, 300'000, 0), 0u);
    EXPECT_EQ(PelJtag_target_close(session), 0u);
    // Read after the close, whose line must be the last. The five pulses with pin 13 high are the
    // reset by the lock, and 300'000 idle clocks take one line with a count.
    EXPECT_THAT(folder.read("null_BS"),
                AllOf(HasSubstr("Set Pin 13 to 1.\nPulse Pin 12, Count = 5\n"),
                      HasSubstr("value = shift_ir\nWrite -> Mode = 30.\nTDIDATA -> BitLength = 8.\n5A \n"
                                "Navigate TAP : Start state = 0x0C, End state = 0x01\nSet Pin 13 to "
                                "0.\nPulse Pin 12, Count = 300000\n"),
                      testing::EndsWith("Closing Null Cable.\n")));
}

}  // namespace
