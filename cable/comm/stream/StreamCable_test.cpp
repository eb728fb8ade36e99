/*
 * Checks what StreamCable makes of scans, programming, verifying and raw record streams, with no
 * hardware behind it. RecordingCable overrides the lowest operations and writes pins, moves, waits
 * and shifts into one text log, so a test compares their order as a string. What the target would
 * send back comes from a queue of bytes, filled before the scans that read. Taking the log empties
 * it, so a comparison covers only what has happened since the one before.
 */
#include "cable/comm/stream/StreamCable.h"

#include <gmock/gmock.h>

#include <deque>

namespace DorCommNS {
namespace {

using namespace TamborNS;
using Bytes = std::vector<std::uint8_t>;

// Writes down its moves "1>4", waits "~10" and shifts: "w", "x" (both) or "r", the bits, their first byte,
// and
// "!" for an exit.
class RecordingCable : public StreamCable {
public:
    RecordingCable() : StreamCable("RecordingCable", nullptr) {}
    using StreamCable::navigatesBeforeShift_;
    using StreamCable::translator_;

    std::string take() { return std::exchange(record_, {}); }
    // Points at single bytes, so a scan that shifts may have 8 bits at most. Of expectedAndMask
    // the first byte is the expected TDO and the second its mask; left empty, the write gets null
    // pointers and no TDO bits.
    bool scan(std::uint8_t mode, std::uint8_t tdi, int bits = 8, const Bytes& expectedAndMask = {}) {
        const bool expects = !expectedAndMask.empty();
        return write(mode, &tdi, bits, nullptr, expects ? &expectedAndMask[0] : nullptr, expects ? bits : 0,
                     expects ? &expectedAndMask[1] : nullptr);
    }
    std::deque<std::uint8_t> answers;  // a byte for each shift that reads

    bool open(const char*, int, int, MODE_TYPE, bool, bool) override { return true; }
    void close(bool) override {}
    bool updatePins(MODE_TYPE, bool) override { return false; }
    bool setPin(int pin, int value) override { return note("%d=%d", pin, value); }
    std::uint8_t readPin(int) override { return 1; }
    bool pulsePin(int pin, int) override { return note("%d^", pin); }
    bool waitTime(std::uint32_t microseconds, bool) override { return note("~%u", microseconds); }
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override { return note("%d>%d", from, to); }

private:
    // A shift that reads gets one byte, whatever its number of bits, and 0 once the queue is
    // empty. The type is the index of the letter: 1 gives w, 2 gives x, 3 gives r. A null tdi is
    // logged as 00.
    bool shiftBits(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int type, bool exits) override {
        if (tdo) *tdo = answers.empty() ? 0 : answers.front();
        if (tdo && !answers.empty()) answers.pop_front();
        return note("%c%d:%02X%s", "?wxr"[type], bits, tdi ? *tdi : 0, exits ? "!" : "");
    }
    bool serialDownload(const std::uint8_t*, int) override { return false; }
    bool note(const char* format, auto... values) {
        record_.append(record_.empty() ? "" : " ").append(Port::formatted(format, values...));
        return true;
    }

    std::string record_;
};

// The lengths 1 to 4 differ, so the log tells which pad was shifted: w1:01 and w2:03 belong to DR
// scans, w3:07 and w4:0F to IR scans. Three bits of 0xFF show as 07.
void setPads(RecordingCable& cable) {
    cable.scan(BS_HDR_SCAN, 0xFF, 1);
    cable.scan(BS_TDR_SCAN, 0xFF, 2);
    cable.scan(BS_HIR_SCAN, 0xFF, 3);
    cable.scan(BS_TIR_SCAN, 0xFF, 4);
}

TEST(StreamCable, PutsHeadersAndTrailersAroundScans) {
    const struct {
        Bytes modes;
        const char *bare, *padded;
    } kCases[] = {
        {{0x40}, "1>4 w8:AA!", "1>4 w1:01 w8:AA w2:03!"},
        {{0x50}, "1>11 w8:AA!", "1>11 w3:07 w8:AA w4:0F!"},
        {{0x00, 0x20, 0x30}, "1>4 w8:AA w8:AA w8:AA!", "1>4 w1:01 w8:AA w8:AA w8:AA w2:03!"},
        {{0x10, 0x31}, "1>11 w8:AA w8:AA!", "1>11 w3:07 w8:AA w3:07 w8:AA w4:0F!"},
        {{0x01, 0x30}, "1>4 w8:AA w8:AA!", "1>4 w1:01 w8:AA w2:03 w8:AA!"},
        {{0x01, 0x31}, "1>4 w8:AA w8:AA!", "1>4 w1:01 w8:AA w2:03 w1:01 w8:AA w2:03!"},
        {{0x20, 0x30, 0x30}, "w8:AA w8:AA! w8:AA!", "w1:01 w8:AA w8:AA w2:03! w1:01 w8:AA w2:03!"},
        {{0x31}, "w8:AA!", "w8:AA!"},
    };
    for (const auto& [modes, bare, padded] : kCases) {
        for (const bool arePadsEnabled : {false, true}) {
            RecordingCable cable;
            // Storing the pads shifts nothing, so the log below holds the scans alone.
            setPads(cable);
            // The key must work in capitals too: pads are on unless switched off, so the bare run
            // would show them otherwise.
            cable.setCableOption("ENABLE_PAD_BITS", textOf(arePadsEnabled));
            for (const std::uint8_t mode : modes) EXPECT_TRUE(cable.scan(mode, 0xAA));
            EXPECT_EQ(cable.take(), arePadsEnabled ? padded : bare);
        }
    }
    RecordingCable cable;
    setPads(cable);
    // With no start scan before it, the exit scan takes its pads from the register chosen here.
    // The DR trailer of no bits then removes the stored one, so the data itself carries the exit,
    // as "w8:AA!".
    cable.setCableOption("set_shift_mode", "shift_ir");
    cable.scan(BS_EXIT_SCAN, 0xAA);
    cable.scan(BS_TDR_SCAN, 0, 0);
    cable.navigatesBeforeShift_ = false;
    cable.scan(BS_ATOMIC_DR_SCAN, 0xAA);
    EXPECT_EQ(cable.take(), "w3:07 w8:AA w4:0F! w1:01 w8:AA!");
}

TEST(StreamCable, GivesWhatTheLastWriteCapturedAndNothingOlder) {
    RecordingCable cable;
    setPads(cable);
    std::uint8_t tdo = 0;
    cable.answers = {0xF5, 0x77};
    EXPECT_TRUE(cable.scan(BS_ATOMIC_DR_SCAN, 0xAA, 5, {0, 0}) && cable.read(BS_READ_TDO, &tdo, 5));
    // Five bits of 0xF5 are 0x15; the upper three don't reach the reader.
    EXPECT_EQ(tdo, 0x15);
    EXPECT_FALSE(cable.read(BS_READ_TDO, &tdo, 6) || cable.read(SM_READ, &tdo, 5));
    EXPECT_TRUE(cable.write(BS_EXIT_SCAN, nullptr, 0, nullptr, nullptr, 8, nullptr) &&
                cable.read(BS_READ_TDO, &tdo, 8));
    EXPECT_EQ(tdo, 0x77);
    EXPECT_EQ(cable.take(), "1>4 w1:01 x5:AA w2:03! r8:00 w2:03!");
    // This scan reads nothing, yet it discards the 0x77 captured before.
    EXPECT_TRUE(cable.scan(BS_ATOMIC_DR_SCAN, 0xAA));
    EXPECT_FALSE(cable.read(BS_READ_TDO, &tdo, 8));
}

TEST(StreamCable, ForcesReadsOfDataOnly) {
    using enum ScanTranslator::ForcedReads;
    for (const auto& [reads, record] :
         {std::pair(All, "1>11 w8:AA r8:00 r8:00!"), {ButExits, "1>11 w8:AA r8:00 w8:AA!"}}) {
        RecordingCable cable;
        // A forced read drops TDI, so 0xAA is logged as 00. The scan that enters the IR state
        // stays a write under both settings.
        cable.translator_.setForcedReads(reads);
        for (const std::uint8_t mode : {BS_START_IR_SCAN, BS_CONTINUE_SCAN, BS_EXIT_SCAN})
            cable.scan(mode, 0xAA);
        EXPECT_EQ(cable.take(), record);
    }
}

TEST(StreamCable, ProgramsAgainAndLongerUntilItReadsWhatIsExpected) {
    RecordingCable cable;
    cable.setWaitTimeAndRetries(100, 6);
    // The expected byte and mask given here also hold for the next scan, which passes none.
    EXPECT_TRUE(cable.scan(BS_START_Fenwick_PROGRAM, 0x11, 6, {0x05, 0xCF}));
    EXPECT_EQ(cable.take(), "1>4 w6:11! 5>1 ~100");
    // Six bits of mask 0xCF leave 0x0F. The first answer gives 4 instead of 5, so the previous
    // byte 0x11 is programmed again, then 0x22, both with the wait raised from 100 to 125. The
    // 0x00 read with 0x11 doesn't end the attempt, and 0xF5 gives 5, which matches.
    cable.answers = {0x04, 0x00, 0xF5};
    EXPECT_TRUE(cable.scan(BS_ATOMIC_Fenwick_PROGRAM, 0x22, 6));
    EXPECT_EQ(cable.take(), "1>4 x6:22! 5>1 ~100 1>4 x6:11! 5>1 ~125 1>4 x6:22! 5>1 ~125");

    EXPECT_FALSE(cable.scan(BS_ATOMIC_Fenwick_PROGRAM, 0x33, 6));
    const std::string record = cable.take();
    // One wait for the first try, and two for each of the 6 retries: the previous byte, then the
    // new one.
    EXPECT_EQ(std::ranges::count(record, '~'), 7 + 6);
    // Adding a quarter five times and dropping fractions gives 125, 156, 195, 243, 303.
    EXPECT_THAT(record, testing::EndsWith("x6:33! 5>1 ~303"));
}

TEST(StreamCable, VerifiesBetweenHeaderAndTrailer) {
    RecordingCable cable;
    setPads(cable);
    // Under the mask 0x0F the first answer is the expected 5 and the second is 4, which fails.
    cable.answers = {0x15, 0x14};
    EXPECT_TRUE(cable.scan(BS_ATOMIC_Fenwick_VERIFY, 0x11, 8, {0x05, 0x0F}));
    EXPECT_EQ(cable.take(), "1>4 w1:01 x8:11 w2:03! 5>1");
    EXPECT_FALSE(cable.scan(BS_ATOMIC_Fenwick_VERIFY, 0x11, 8, {0x05, 0x0F}));
    // With nothing expected a verify passes, though the queue is empty and TDO reads as 0.
    EXPECT_TRUE(cable.scan(BS_ATOMIC_Fenwick_VERIFY, 0x11) && cable.scan(BS_START_Fenwick_VERIFY, 0x11));

    cable.take();
    // These are 65536 bits, one more than 16 bits can count.
    const Bytes tooMany(8192);
    for (const std::uint8_t mode : {BS_START_Fenwick_PROGRAM, BS_ATOMIC_Fenwick_VERIFY, SM_WRITE}) {
        EXPECT_FALSE(cable.write(mode, tooMany.data(), 65536, nullptr, nullptr, 0, nullptr));
    }
    EXPECT_FALSE(cable.scan(BS_EXIT_SCAN, 0, -1));
    EXPECT_EQ(cable.take(), "");
}

// The clock that leaves the Shift state carries a bit.
TEST(StreamCable, BeginsNoScanThatHasNoBitToEndWith) {
    RecordingCable cable;
    // Programming or verifying no bits counts as done, while a plain scan of none fails. None of
    // them may move the TAP.
    EXPECT_TRUE(cable.scan(BS_START_Fenwick_PROGRAM, 0, 0) && cable.scan(BS_ATOMIC_Fenwick_VERIFY, 0, 0));
    EXPECT_FALSE(cable.scan(BS_ATOMIC_DR_SCAN, 0, 0));
    EXPECT_EQ(cable.take(), "");
}

TEST(StreamCable, RunsRecordsUpToTheFirstBadOne) {
    const struct {
        Bytes stream;
        bool isSound;
        const char* record;
    } kCases[] = {
        {{0x04, 0x06, 9, 1, 0, 0, 0x04, 0x02, 7, 0, 0, 0, 0x04}, true, "~0 ~265 ~7 ~7"},
        {{0xA1, 0x41}, true, "13=1 11=0 12^ 13=0 11=1 12^"},
        {{0xA3, 1, 0, 0, 0x23, 1, 13, 0, 0, 0, 0x5A, 0x01}, true, "w13:5A"},
        {{0x04, 0x05, 0x04}, false, "~0"},
        {{0x23, 1, 13, 0, 0, 0, 0x5A}, false, ""},
        {{0x23, 1, 0xFF, 0xFF, 0xFF, 0xFF}, false, ""},
        {{0x02, 7}, false, ""},
    };
    // Records before the bad one have already been played, so a false result can come with a log.
    // Numbers have their low byte first: 9, 1, 0, 0 is 9 + 256 = 265. A shift of 13 bits needs two
    // bytes of data, and with one it is cut off.
    for (const auto& [stream, isSound, record] : kCases) {
        RecordingCable cable;
        EXPECT_EQ(cable.runJTAGCommands(stream), isSound) << record;
        EXPECT_EQ(cable.take(), record);
    }
}

}  // namespace
}  // namespace DorCommNS
