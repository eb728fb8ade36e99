/*
 * Runs the shared base class of the cable plug-ins against a simulated board and checks both what
 * callers get back and which bits go out at the pins. A small concrete plug-in supplies the
 * required steps: a public call passes through the base class, which checks it and adds the
 * padding, and then reaches steps that clock the board bit by bit. The base class and those steps
 * share the TAP state in `m_tap`, which has to match the board's own state after every step. The
 * last tests exercise the path table and the bit copy on which these steps rely.
 */
#include "cable/plugins/base/PelPluginBase.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <numeric>

#include "platform/bytes/BitCopy.h"
#include "tests/board/Board.h"
#include "tests/support/PluginLog.h"

namespace PelPluginInterface {
namespace {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::Pair;
using Bytes = std::vector<std::uint8_t>;

// A target with the board's chain at its pins, without a cable in between.
class BoardPlugin : public PelPluginBase {
public:
    explicit BoardPlugin(std::vector<board::DeviceType> devices) : board({.devices = std::move(devices)}) {}

    board::Board board;
    // Tests set these two to make a step report a failure. The step still does its work, and only
    // the returned status changes.
    std::uint32_t openStatus = PELJTAG_SUCCESS;
    std::uint32_t navigationStatus = PELJTAG_SUCCESS;
    // Holds the padded bits as they go into the chain, first bit in bit 0 of byte 0. A test that
    // clears it and finds it still empty knows that the call was refused before any shift.
    Bytes sent;  // by the last shift through the chain
    std::uint32_t sentBits = 0;

    using PelPluginBase::findKey;
    using PelPluginBase::getDRHeadingPadBits;
    using PelPluginBase::getDRTrailingPadBits;
    using PelPluginBase::getIRHeadingPadBits;
    using PelPluginBase::getIRTrailingPadBits;
    using PelPluginBase::m_tap;

protected:
    std::uint32_t openTargetImpl(std::uint32_t, const char* const*, const PelPluginProgress*) override {
        return openStatus;
    }
    std::uint32_t closeTargetImpl() override { return PELJTAG_SUCCESS; }
    std::uint32_t gotoTLR() override { return navigateTAPImpl(PELJTAG_TEST_LOGIC_RESET, 0); }
    // Bit i of `path.tms` is the TMS level of clock i. The extra clocks have TMS 0, which keeps
    // the TAP in Run-Test/Idle, Shift and Pause but would move it out of Test-Logic-Reset;
    // gotoTLR() passes 0 clocks.
    std::uint32_t navigateTAPImpl(std::uint32_t state, std::uint32_t clocks) override {
        const TapPath path = tapPath(m_tap.state(), state);
        board.shift(std::uint64_t{path.tms}, 0, path.clocks);
        for (; clocks > 0; --clocks) board.shift(std::uint64_t{0}, 0, 1);
        m_tap.setState(state);
        return navigationStatus;
    }
    std::uint32_t shiftChainIRImpl(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t*,
                                   const std::uint8_t*, std::uint32_t bits, std::uint32_t exitState,
                                   const PelPluginProgress*) override {
        return shift(tdi, tdo, bits, exitState, PELJTAG_SHIFT_IR, PELJTAG_EXIT1_IR);
    }
    std::uint32_t shiftChainDRImpl(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t*,
                                   const std::uint8_t*, std::uint32_t bits, std::uint32_t exitState,
                                   const PelPluginProgress*) override {
        return shift(tdi, tdo, bits, exitState, PELJTAG_SHIFT_DR, PELJTAG_EXIT1_DR);
    }

private:
    // Serves both registers: the caller passes the Shift and Exit1 states of the one it means.
    // Ending in `shiftState` leaves the scan open for the next call, while another exit state
    // closes it with the last bit.
    std::uint32_t shift(const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t bits,
                        std::uint32_t exitState, std::uint32_t shiftState, std::uint32_t exit1State) {
        // Navigates only when the scan isn't open yet. A path from a Shift state to itself passes
        // through Capture, so without this test a continued scan would load the register anew and
        // lose its place.
        if (m_tap.state() != shiftState) navigateTAPImpl(shiftState, 0);
        // The bits are copied before the first answer is stored, because `tdi` and `tdo` may be
        // the same buffer.
        sent.assign(tdi, tdi + platform::bytesOfBits(bits));
        sentBits = bits;
        for (std::uint32_t i = 0; i < bits; ++i) {
            // TMS rises together with the last data bit, since the clock that leaves the Shift
            // state still shifts. With 8 bits, that is i = 7.
            const bool leaves = exitState != shiftState && i + 1 == bits;
            const std::uint64_t out = board.shift(std::uint64_t{leaves}, sent[i / 8] >> (i % 8) & 1u, 1);
            if (tdo) platform::copyBits(tdo, i, reinterpret_cast<const std::uint8_t*>(&out), 0, 1);
        }
        if (exitState == shiftState) return PELJTAG_SUCCESS;
        // The last clock has already moved the board to Exit1, so this must be recorded before
        // navigating, or the path would start from the wrong state.
        m_tap.setState(exit1State);
        return navigateTAPImpl(exitState, 0);
    }
};

const board::DeviceType kTornel4 = *board::findDeviceType("4tlx25");
const board::DeviceType kTornel6 = *board::findDeviceType("6tlx240t");
const board::DeviceType kWithoutCode = *board::findDeviceType("plain");

constexpr std::uint32_t kIdle = PELJTAG_RUN_TEST_IDLE;

TEST(PelPlugin, GoesThroughItsLife) {
    tests::PluginLog log;
    BoardPlugin plugin({kTornel4});
    const char* const arguments[] = {"fname=x", "TYPE=dorvel_test"};

    // Closing comes first here, while nothing is open, so that the message below is the only one
    // in the log.
    EXPECT_EQ(plugin.closeTarget(), PELJTAG_FAILURE);
    EXPECT_THAT(log.messages,
                ElementsAre(Pair(256, "<PelPlugin> closeTarget() called but target was not opened!\n")));
    // The upper-case TYPE is found as well, and its value becomes the target name checked below.
    EXPECT_EQ(plugin.openTarget(2, arguments, nullptr), PELJTAG_SUCCESS);
    EXPECT_TRUE(plugin.isOpened());
    PelJtagTargetInfo info;
    EXPECT_EQ(plugin.getTargetInfo(&info), PELJTAG_SUCCESS);
    EXPECT_STREQ(info.target_name, "dorvel_test");
    EXPECT_STREQ(info.full_name, "PEL Plug-in");

    EXPECT_EQ(plugin.navigateTAP(PELJTAG_PAUSE_DR, 0), PELJTAG_FAILURE) << "without the lock";
    EXPECT_EQ(plugin.scanJTAGChain(), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.lockTarget(0), PELJTAG_SUCCESS);
    // Taking the lock also brings the TAP to a known state: Run-Test/Idle, where a new plug-in
    // reports Test-Logic-Reset.
    EXPECT_EQ(plugin.getTAPState(), kIdle);
    EXPECT_EQ(plugin.lockTarget(0), PELJTAG_FAILURE) << "twice";
    EXPECT_EQ(plugin.navigateTAP(PELJTAG_PAUSE_DR, 0), PELJTAG_SUCCESS);

    EXPECT_EQ(plugin.openTarget(2, arguments, nullptr), PELJTAG_SUCCESS) << "closes and unlocks first";
    EXPECT_THAT(log.lines, Contains("2 Closing previously opened connection\n"));
    // The TAP was in Pause-DR before the second opening, so idle here shows that the implied close
    // brought it back. The refused unlock that follows shows that the lock went too.
    EXPECT_EQ(plugin.getTAPState(), kIdle);
    EXPECT_EQ(plugin.unlockTarget(), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.closeTarget(), PELJTAG_SUCCESS);
    EXPECT_FALSE(plugin.isOpened());
}

TEST(PelPlugin, ReportsHowEachOperationWent) {
    tests::PluginLog log;
    BoardPlugin plugin({kTornel4});
    // The trace prints this status as "AB", without the leading 8 and the zeros.
    plugin.openStatus = 0x800000AB;
    plugin.openTarget(0, nullptr, nullptr);
    plugin.flush();
    plugin.setDeviceCount(3);
    plugin.getDeviceCount();
    plugin.getTAPState();
    // The first argument has no '=', so looking for its name gives null; the second is found
    // although the case differs.
    const char* const arguments[] = {"type", "port=1"};
    EXPECT_EQ(plugin.findKey(2, arguments, "type"), nullptr);
    EXPECT_STREQ(plugin.findKey(2, arguments, "PORT"), "1");
    for (const auto& call : {std::pair<std::string, std::string>{"openTarget", "PEL_FAILURE, ERROR CODE: AB"},
                             {"flush", "PEL_FAILURE, ERROR CODE: 0"},
                             {"setDeviceCount", "PEL_SUCCESS"},
                             {"getDeviceCount", "3"},
                             {"getTAPState", "PELJTAG_TEST_LOGIC_RESET"},
                             {"findKey", "0 (NULL)"},
                             {"findKey", "1"}}) {
        EXPECT_THAT(log.calls, Contains(Pair("PelPlugin::" + call.first, call.second)));
    }
    EXPECT_THAT(log.lines, Contains("2 PelPlugin::flushImpl() is not implemented for this Target\n"));
}

// Locking navigates the TAP, so a failed navigation makes the lock fail. The flag must then be
// cleared again, or the second attempt would be refused as a lock taken twice.
TEST(PelPlugin, CanBeLockedAgainAfterALockThatFailed) {
    BoardPlugin plugin({kTornel4});
    plugin.navigationStatus = PELJTAG_FAILURE;
    EXPECT_EQ(plugin.lockTarget(0), PELJTAG_FAILURE);
    plugin.navigationStatus = PELJTAG_SUCCESS;
    EXPECT_EQ(plugin.lockTarget(0), PELJTAG_SUCCESS);
}

TEST(PelPlugin, KeepsTheDeviceTable) {
    BoardPlugin plugin({kTornel4});
    // The table takes at most 255 devices.
    EXPECT_EQ(plugin.setDeviceCount(256), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.setDeviceCount(255), PELJTAG_SUCCESS);
    EXPECT_EQ(plugin.setDeviceCount(3), PELJTAG_SUCCESS);
    const std::uint32_t lengths[] = {6, 8, 10};
    for (std::uint32_t i = 0; i < 3; ++i) EXPECT_EQ(plugin.setIRLength(i, lengths[i]), PELJTAG_SUCCESS);
    // Device 0 is nearest TDI. For device 1 of 6, 8 and 10 bits, the heading is therefore the 6
    // bits of device 0 and the trailing part the 10 bits of device 2. In a data scan the others
    // are in bypass and count one bit each.
    EXPECT_EQ(plugin.getIRHeadingPadBits(1), 6u);
    EXPECT_EQ(plugin.getIRTrailingPadBits(1), 10u);
    EXPECT_EQ(plugin.getDRHeadingPadBits(1), 1u);
    EXPECT_EQ(plugin.getDRTrailingPadBits(1), 1u);

    EXPECT_EQ(plugin.setDeviceCount(3), PELJTAG_SUCCESS);
    EXPECT_EQ(plugin.getIRLength(2), 10u) << "the same count changes nothing";
    EXPECT_EQ(plugin.setIRLength(3, 6), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.setDeviceID(3, 1), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.getIRLength(3), 0u);
}

// The bits that one device's shift sends through a chain with instruction registers of 6, 8 and 10 bits.
TEST(DeviceShift, PadsForTheOtherDevices) {
    BoardPlugin plugin({kTornel4});
    plugin.setDeviceCount(3);
    Bytes data{0x05, 0, 0, 0x80}, answer(4);
    EXPECT_EQ(plugin.shiftDeviceDR(1, data.data(), answer.data(), nullptr, nullptr, 32, kIdle, nullptr),
              PELJTAG_FAILURE)
        << "before the instruction registers are known";
    const std::uint32_t lengths[] = {6, 8, 10};
    for (std::uint32_t i = 0; i < 3; ++i) plugin.setIRLength(i, lengths[i]);

    EXPECT_EQ(plugin.shiftDeviceIR(1, data.data(), answer.data(), nullptr, nullptr, 8, kIdle, nullptr), 0u);
    EXPECT_EQ(plugin.sentBits, 24u);
    // The first bits sent travel furthest, so the order is 10 ones for device 2, the 8 bits of
    // 0x05, then 6 ones for device 0. Bits 10 to 17 carry the value: its set bits 0 and 2 land on
    // bits 10 and 12, which turns byte 1 from 0x03 into 0x17.
    EXPECT_EQ(plugin.sent, (Bytes{0xFF, 0x17, 0xFC}));
    EXPECT_EQ(plugin.writeDeviceIR(1, data.data(), nullptr, 4, kIdle, nullptr), 0u);
    EXPECT_EQ(plugin.sent, (Bytes{0xFF, 0xD7, 0xFF})) << "ones in the bits that aren't given";
    EXPECT_EQ(plugin.shiftDeviceDR(1, data.data(), answer.data(), nullptr, nullptr, 32, kIdle, nullptr), 0u);
    EXPECT_EQ(plugin.sentBits, 34u);
    // One 0 for device 2 goes first, so 0x80000005 moves up by one bit: 0x05 becomes 0x0A and the
    // top bit lands in the fifth byte. One 0 for device 0 follows, 34 bits in all.
    EXPECT_EQ(plugin.sent, (Bytes{0x0A, 0, 0, 0, 0x01}));
    EXPECT_EQ(plugin.writeDeviceDR(1, data.data(), nullptr, 32, kIdle, nullptr), 0u);
    // A write needs no bits for the devices nearer TDO, because no answer has to pass through
    // them. Only the bit for device 0 remains, behind the data.
    EXPECT_EQ(plugin.sentBits, 33u);
    EXPECT_EQ(plugin.sent, (Bytes{0x05, 0, 0, 0x80, 0}));

    plugin.sent.clear();
    EXPECT_EQ(plugin.shiftDeviceIR(1, data.data(), answer.data(), nullptr, nullptr, 9, kIdle, nullptr),
              PELJTAG_FAILURE);
    EXPECT_EQ(plugin.readDeviceDR(3, false, answer.data(), nullptr, 8, kIdle, nullptr), PELJTAG_FAILURE);
    EXPECT_EQ(plugin.writeDeviceDR(1, nullptr, nullptr, 8, kIdle, nullptr), PELJTAG_INVALID_ARGUMENT);
    // Two bypass bits on top of 0xFFFFFFFF make 4294967297, which would wrap to 1 in 32 bits, so
    // the sum has to be made in 64 bits.
    EXPECT_EQ(plugin.writeDeviceDR(2, data.data(), nullptr, 0xFFFFFFFF, kIdle, nullptr), PELJTAG_FAILURE);
    EXPECT_TRUE(plugin.sent.empty());
}

// A scan of one device in several shifts, between two others.
TEST(DeviceShift, GoesOnWhereTheLastOneStayed) {
    BoardPlugin plugin({kTornel6, kTornel6, kTornel6});
    plugin.lockTarget(0);
    ASSERT_EQ(plugin.scanJTAGChain(), PELJTAG_SUCCESS);
    // The scan supplies the count and the codes; the instruction lengths have to be set by the
    // caller.
    for (std::uint32_t i = 0; i < 3; ++i) plugin.setIRLength(i, 10);
    const auto write = [&](std::uint32_t device, Bytes bits, std::uint32_t count, std::uint32_t exitState) {
        return plugin.writeDeviceDR(device, bits.data(), nullptr, count, exitState, nullptr);
    };
    for (std::uint32_t device = 0; device < 3; ++device) {
        const std::uint8_t monitor[] = {0x07, 0x3E}, tooLong[] = {0xFF};
        EXPECT_EQ(plugin.writeDeviceIR(device, monitor, nullptr, 3, PELJTAG_SHIFT_IR, nullptr), 0u);
        // 3 bits are already in the 10-bit register, so 8 more would make 11. The refusal must
        // leave the open scan as it was, because the next call continues it with 6 bits: 9 in all,
        // and a one fills the last.
        EXPECT_EQ(plugin.writeDeviceIR(device, tooLong, nullptr, 8, kIdle, nullptr), PELJTAG_FAILURE);
        EXPECT_EQ(plugin.writeDeviceIR(device, monitor + 1, nullptr, 6, kIdle, nullptr), 0u);

        // The value differs for each device, so that a shift that lands in a neighbour shows up in
        // the answer.
        const std::uint8_t value = static_cast<std::uint8_t>(0x30 + device);
        // These three writes form one 32-bit word, 0x08411230 for device 0. Padding between the
        // pieces would push the later bytes out of place; it belongs behind the last piece only.
        EXPECT_EQ(write(device, {value, 0x12}, 16, PELJTAG_SHIFT_DR), 0u);
        EXPECT_EQ(write(device, {0x41}, 8, PELJTAG_SHIFT_DR), 0u);
        EXPECT_EQ(write(device, {0x08}, 8, kIdle), 0u);
        EXPECT_EQ(write(device, {0, 0, 0x41, 0x04}, 32, kIdle), 0u);
        Bytes answer(2);
        // The bits that bring the answer past the devices nearer TDO precede the first of these
        // reads only. A second set would make the second byte come from the wrong position.
        EXPECT_EQ(plugin.readDeviceDR(device, false, &answer[0], nullptr, 8, PELJTAG_SHIFT_DR, nullptr), 0u);
        EXPECT_EQ(plugin.readDeviceDR(device, false, &answer[1], nullptr, 8, kIdle, nullptr), 0u);
        EXPECT_EQ(answer, (Bytes{value, 0x12}));
    }
}

TEST(ChainScan, FindsTheDevicesAndReachesEachByItsIndex) {
    for (const std::vector<board::DeviceType>& devices :
         {std::vector{kTornel4}, {kTornel4, kTornel6}, {kTornel6, kWithoutCode, kTornel4}}) {
        BoardPlugin plugin(devices);
        plugin.lockTarget(0);
        ASSERT_EQ(plugin.scanJTAGChain(), PELJTAG_SUCCESS);
        ASSERT_EQ(plugin.getDeviceCount(), devices.size());
        for (std::uint32_t i = 0; i < devices.size(); ++i) {
            EXPECT_EQ(plugin.getDeviceID(i), devices[i].idcode);
            plugin.setIRLength(i, devices[i].instructionLength);
        }
        for (std::uint32_t i = 0; i < devices.size(); ++i) {
            // A device whose code is 0 has no code register to read back; it still takes part as
            // padding for the others.
            if (devices[i].idcode == 0) continue;
            // Only the low `instructionLength` bits are sent, so a 10-bit register receives 0x3C9.
            Bytes instruction{0xC9, 0xFF}, idcode(4);
            EXPECT_EQ(plugin.writeDeviceIR(i, instruction.data(), nullptr, devices[i].instructionLength,
                                           kIdle, nullptr),
                      0u);
            EXPECT_EQ(plugin.readDeviceDR(i, true, idcode.data(), nullptr, 32, kIdle, nullptr), 0u);
            // The code arrives with its lowest byte first. The bytes are promoted to int when
            // shifted, hence the cast on the other side.
            EXPECT_EQ(idcode[0] | idcode[1] << 8 | idcode[2] << 16 | idcode[3] << 24,
                      static_cast<int>(devices[i].idcode));
        }
        EXPECT_EQ(plugin.scanJTAGChain(), PELJTAG_SUCCESS);
        EXPECT_EQ(plugin.getIRLength(0), devices[0].instructionLength) << "kept while the chain is the same";
    }
}

// The device without a code answers with a single bit instead of 32. Device 69 comes out first, so
// after 66 codes (2112 bits) and that one bit, the codes of devices 2 to 0 start at bit 2113 and
// no longer lie on a multiple of 32.
TEST(ChainScan, ReadsCodesAcrossBlocks) {
    std::vector<board::DeviceType> devices(70, kTornel4);
    devices[3] = kWithoutCode;
    BoardPlugin plugin(devices);
    plugin.lockTarget(0);
    ASSERT_EQ(plugin.scanJTAGChain(), PELJTAG_SUCCESS);
    ASSERT_EQ(plugin.getDeviceCount(), 70u);
    for (std::uint32_t i = 0; i < 70; ++i) EXPECT_EQ(plugin.getDeviceID(i), devices[i].idcode) << i;
}

TEST(ChainScan, ReportsAChainWithoutDevices) {
    // A TDO line stuck at either level gives a constant stream, and neither level may be taken for
    // devices.
    for (const bool level : {false, true}) {
        tests::PluginLog log;
        BoardPlugin plugin({kTornel4});
        plugin.board = board::Board({.devices = {kTornel4}, .faults = {.stuckTdo = level}});
        // Fills the table beforehand, so that the count of 0 below shows that a scan without
        // devices empties it.
        plugin.setDeviceCount(2);
        plugin.lockTarget(0);
        EXPECT_EQ(plugin.scanJTAGChain(), PELJTAG_FAILURE);
        EXPECT_EQ(plugin.getDeviceCount(), 0u);
        EXPECT_THAT(log.messages,
                    ElementsAre(Pair(256, "No devices detected while scanning the JTAG chain\n")));
    }
}

// The variable belongs to the whole process and has to be removed at the end, or later scans would
// read the file too. The checks after it is set are all EXPECT, which don't leave the test early
// and so let that cleanup run.
TEST(ChainScan, TakesADescriptionInPlaceOfTheTarget) {
    const std::string path = ::testing::TempDir() + "/chain_description.txt";
    BoardPlugin plugin({kTornel4});
    plugin.lockTarget(0);
    ::setenv("DOR_PELORIN_JTAGFILE", path.c_str(), 1);
    // One hexadecimal code per line, with or without 0x. The carriage return is ignored, the empty
    // line is no device while 0 is one, and of the nine digits only the low 32 bits stay:
    // 0x23456789.
    std::ofstream(path) << "0x5A\r\n0\n\n123456789\n";
    EXPECT_EQ(plugin.scanJTAGChain(), PELJTAG_SUCCESS);
    EXPECT_EQ(plugin.getDeviceCount(), 3u);
    EXPECT_EQ(plugin.getDeviceID(0), 0x5Au);
    EXPECT_EQ(plugin.getDeviceID(2), 0x23456789u);
    ::setenv("DOR_PELORIN_JTAGFILE", "/", 1);
    // An unreadable description is a failure and not a reason to scan the target, which would find
    // one device. The table keeps its three entries.
    EXPECT_EQ(plugin.scanJTAGChain(), PELJTAG_FAILURE) << "a folder";
    EXPECT_EQ(plugin.getDeviceCount(), 3u);
    ::unsetenv("DOR_PELORIN_JTAGFILE");
    std::remove(path.c_str());
}

// Replays each path on the state machine, for every pair of states including equal ones.
TEST(TapPath, LeadsFromEveryStateToEveryState) {
    for (std::uint32_t from = 0; from < PELJTAG_STATE_SIZE; ++from) {
        for (std::uint32_t to = 0; to < PELJTAG_STATE_SIZE; ++to) {
            const TapPath path = tapPath(from, to);
            std::uint32_t state = from;
            bool resets = false, captures = false;
            for (std::uint32_t i = 0; i < path.clocks; ++i) {
                // Looks at the state before the clock, because Capture takes effect on the clock
                // that leaves it. A path that starts in Capture thus counts as well.
                captures |= state == PELJTAG_CAPTURE_DR || state == PELJTAG_CAPTURE_IR;
                state = nextTapState(state, path.tms >> i & 1);
                resets |= state == PELJTAG_TEST_LOGIC_RESET;
            }
            EXPECT_EQ(state, to) << from;
            EXPECT_EQ(path.tms >> path.clocks, 0) << "further clocks have TMS 0";
            // Passing through reset on the way elsewhere would drop the loaded instructions. For
            // reset to reset this also demands at least one clock, since the starting state itself
            // isn't counted.
            EXPECT_EQ(resets, to == PELJTAG_TEST_LOGIC_RESET) << from << " " << to;
            EXPECT_TRUE(captures || (to != PELJTAG_SHIFT_DR && to != PELJTAG_SHIFT_IR)) << from << " " << to;
        }
    }
}

TEST(CopyBits, MovesBitsBetweenAnyPositions) {
    Bytes from(64);
    std::iota(from.begin(), from.end(), std::uint8_t{0x9B});
    const auto bit = [](const Bytes& bytes, std::uint32_t i) { return bytes[i / 8] >> (i % 8) & 1; };
    // The counts lie around the byte and 64-bit borders, with two long runs. The largest needs 7 +
    // 440 = 447 bits of the 512 in `from`.
    for (std::uint32_t count : {0, 1, 7, 8, 9, 63, 64, 65, 200, 440}) {
        for (std::uint32_t position = 0; position < 64; ++position) {
            // The 64 positions stand for each pair of offsets within a byte: position 13, for
            // example, copies from bit 5 to bit 1.
            const std::uint32_t toBit = position / 8, fromBit = position % 8;
            // As small as the last bit allows, so that a sanitizer sees a read or write behind it.
            const Bytes source(from.begin(), from.begin() + static_cast<std::ptrdiff_t>(
                                                                platform::bytesOfBits(fromBit + count)));
            // The filler has both zeros and ones, so that a stray write to the bits around the
            // copied range can be noticed.
            Bytes to(platform::bytesOfBits(toBit + count), 0xA5);
            const Bytes before = to;
            platform::copyBits(to.data(), toBit, source.data(), fromBit, count);
            for (std::uint32_t i = 0; i < to.size() * 8; ++i) {
                const bool moved = i >= toBit && i < toBit + count;
                ASSERT_EQ(bit(to, i), moved ? bit(source, i - toBit + fromBit) : bit(before, i))
                    << position << " " << i;
            }
        }
    }
}

}  // namespace
}  // namespace PelPluginInterface

// A concrete plug-in has to define this function. The tests construct their plug-in directly, so
// there is nothing to create here.
PelPluginInterface::PelPlugin* PelPlugin_create() { return nullptr; }
