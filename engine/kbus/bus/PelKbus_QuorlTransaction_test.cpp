/*
 * Checks the master at two levels. ScriptedMaster replaces runCommand, so the first tests see the
 * exact commands, bit counts and data of each operation, while the later ones go through the
 * PelKbus calls down to the recorded cable. Reading the command log also empties it, so an
 * expectation covers just what ran since the last one. The fixture has to open and lock the target
 * and detect the chain before a test uses the bus.
 */
#include "engine/kbus/bus/PelKbus_QuorlTransaction.h"

#include <gmock/gmock.h>

#include <map>
#include <memory>

#include "engine/api/PelKbus.h"
#include "engine/kbus/bus/PelKbus_BusList.h"
#include "engine/kbus/registers/PelKbus_RegisterHandler.h"
#include "engine/util/Pel_Exception.h"
#include "tests/support/recorder/EngineTest.h"

namespace PelRT {
namespace {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::EndsWith;
using ::testing::HasSubstr;
using ::testing::Not;
using ::testing::StrEq;
using ::testing::ThrowsMessage;

constexpr PEL_CORE_REF kCore{0, 1, 0};
constexpr PEL_SLAVE_REF slave(std::uint32_t index) { return {0, 1, index}; }

// A master whose core answers as the test says.
class ScriptedMaster : public PelKbus_QuorlTransaction {
public:
    explicit ScriptedMaster(std::uint32_t slaves) : PelKbus_QuorlTransaction(kCore, slaves) {}

    // With "1", resetBus first strobes the clock by command 7 and waits for it.
    TextMap getBusInfo(std::uint32_t) override { return {{"dclk_has_reset", clockHasReset ? "1" : "0"}}; }

    // Since the last time: "COMMAND:BITS=DATA " for what was written, "COMMAND:BITS? " for what was read.
    std::string commands() { return std::exchange(commands_, ""); }

    bool clockHasReset = false;
    std::map<std::uint32_t, std::uint32_t> answers = {{2, 0b10}, {7, 0b010}};  // by command

private:
    // The data has to be logged before init wipes it. The answer fills the buffer after a write
    // too, and a command without an entry answers 0, because operator[] adds one.
    void runCommand(std::uint32_t, std::uint32_t command, bool isRead, Pel_ByteBuffer& data,
                    std::uint32_t bitCount) override {
        commands_ += std::to_string(command) + ':' + std::to_string(bitCount);
        commands_ += isRead ? "? " : '=' + std::string(data.bin2HexString(0, bitCount).ptr()) + ' ';
        data.init((bitCount + 7) / 8, 0, 0);
        data.setBits(0, bitCount, answers[command]);
    }

    std::string commands_;
};

std::string times(int count, const std::string& text) {
    return count == 0 ? "" : text + times(count - 1, text);
}

class BusMaster : public EngineTest {
protected:
    BusMaster() {
        writeDevices("XXXX_0001011_000011001_001100100001 10 11 0 4tlx25\n");
        cable_.idcodes = {0x21619321};
        session_ = createSession();
        EXPECT_EQ(openTarget(session_), 0u);
        EXPECT_EQ(PelJtag_target_lock(session_, 0, nullptr), 0u);
        EXPECT_EQ(PelJtag_tap_autodetectChain(session_, PELJTAG_SCAN_DEFAULT), 0u);
        // Drops the calls of the setup, so that tests which compare cable calls see only their
        // own.
        cable_.calls.clear();
    }

    // The cable plays a hub whose core 1 is the master of 3 slaves. It never finishes a reset.
    void playStuckMaster() {
        // The lambda is mutable because it remembers the chosen core from one shift to the next. A
        // 17-bit shift that wants no answer chooses it by the upper half of its second byte: 0x10
        // there means core 1.
        cable_.onShift = [core = 0u](const RecordedShift& shift) mutable {
            if (!shift.tdo) {
                if (shift.bitCount == 17) core = shift.tdi[1] >> 4;
                return;
            }
            if (shift.isIR()) return std::fill_n(shift.tdo, (shift.bitCount + 7) / 8, 0x01), void();
            Pel_ByteBuffer answer(200, 0, 0);
            constexpr std::size_t kDelay = 11;
            if (shift.operation == "shiftChainDR" && shift.bitCount > 64) {
                // The 64 bits of status come 11 bits late. Other data reads get zeros, so the bit
                // that ends a reset never shows.
                answer.setBitsLL(kDelay, 64,
                                 core == 15  ? 0x20000000'A0001201
                                 : core == 1 ? 0x30000000'000E0101
                                             : 0);
            }
            std::copy_n(answer.uPtr(), (shift.bitCount + 7) / 8, shift.tdo);
        };
    }

    std::uint32_t session_ = 0;
    // With 4 slaves the reset and error words have 6 bits, two more than there are slaves.
    ScriptedMaster master_{4};
};

TEST_F(BusMaster, SendsKindAddressAndDataOfATransfer) {
    master_.singleSlaveRead(session_, slave(2), 0x1234, nullptr);
    EXPECT_EQ(master_.commands(), "4:29=00200000 5:19=01234 6:16? ");
    // Bit 17 of the address word marks a write, so 0x1234 becomes 0x21234. Only the low 16 bits of
    // the word are sent, in a field of 18.
    master_.singleSlaveWrite(session_, slave(2), 0x1234, 0xFFFFBEEF, nullptr);
    EXPECT_EQ(master_.commands(), "4:29=00200000 5:19=21234 6:18=0BEEF ");
    master_.broadcastSingleWrite(session_, 1, 0x35555, nullptr);
    EXPECT_EQ(master_.commands(), "4:29=00080000 5:19=20001 6:18=05555 ");

    std::vector<std::uint32_t> words{0x1111, 0x2222, 3, 4, 0x3FFFF};
    // The control word is the slave from bit 20 up, bit 17 for a burst, bit 18 for a rising
    // address, and the count: 0x300000 + 0x20000 + 0x40000 + 5. The data takes 5 * 16 + 2 = 82
    // bits, with the first word lowest.
    master_.burstSlaveWrite(session_, slave(3), 0x100, true, words, nullptr);
    EXPECT_EQ(master_.commands(), "4:29=00360005 5:19=20100 6:82=0FFFF0004000322221111 ");
    master_.burstSlaveRead(session_, slave(3), 0x100, false, words, nullptr);
    EXPECT_EQ(master_.commands(), "4:29=00320005 5:19=00100 6:80? ");
    // One burst counts up to 0x10000 words, so 0x10001 are cut in two, and the second starts at
    // address 2 + 0x10000.
    words.resize(0x10001);
    master_.burstSlaveRead(session_, slave(0), 2, true, words, nullptr);
    EXPECT_EQ(master_.commands(), "4:29=00070000 5:19=00002 6:1048576? 4:29=00060001 5:19=10002 6:16? ");
}

TEST_F(BusMaster, TellsErrorsOfTheBusAndOfEachSlave) {
    // 0x2D is 101101 in binary. Bit 0 gives every slave a 1, and bits 2 to 5 add 4 for slaves 0, 1
    // and 3. The fifth entry has no slave and keeps its 9.
    master_.answers[3] = 0x2D;
    std::vector<std::uint32_t> status(5, 9);
    master_.getBusErrorStatus(session_, status);
    EXPECT_THAT(status, ElementsAre(5, 5, 1, 5, 9));
    EXPECT_EQ(master_.commands(), "3:6? ");

    master_.singleSlaveWriteAndInspect(session_, slave(3), 0, 0, &status[0]);
    EXPECT_THAT(master_.commands(), EndsWith("6:18=00000 4:29=00300000 5:19=00000 6:16? 3:6? "));
    master_.singleSlaveReadModifyWrite(session_, slave(2), 0, 0, 0, &status[1]);
    master_.broadcastSingleWrite(session_, 0, 0, &status[2]);
    // The word read and the error status share one place; the expected 1 shows that the status is
    // stored last.
    master_.burstSlaveRead(session_, slave(2), 0, true, {&status[3], 1}, &status[3]);
    master_.burstSlaveWrite(session_, slave(1), 0, true, status, &status[4]);
    EXPECT_THAT(status, ElementsAre(5, 1, 1, 1, 5));
}

TEST_F(BusMaster, ResetsByAStrobe) {
    // Bit 0 is the strobe and slave 0 has bit 1: 3 starts the reset, 2 drops the strobe but keeps
    // the slave chosen, and 0 lets go once the poll succeeds.
    master_.resetSlave(session_, slave(0));
    EXPECT_EQ(master_.commands(), "1:6=03 1:6=02 2:4? 1:6=00 ");
    master_.resetBus(session_);
    EXPECT_EQ(master_.commands(), "1:6=3F 1:6=3E 2:4? 1:6=00 ");
    master_.clockHasReset = true;
    master_.clearBusErrorStatus(session_);
    EXPECT_EQ(master_.commands(), "7:4=1 7:4=0 7:3? 1:6=3F 1:6=3E 2:4? 1:6=00 ");

    ScriptedMaster largest(255);
    // 255 slaves need 257 bits, far more than one machine word: a leading 1, then 64 hex digits.
    largest.resetBus(session_);
    EXPECT_THAT(largest.commands(), HasSubstr("1:257=1" + times(63, "F") + "E 2:4? "));
}

TEST_F(BusMaster, GivesUpAResetAfterElevenPolls) {
    const auto failsWith = [](const std::string& text) {
        return ThrowsMessage<std::logic_error>(StrEq(text));
    };
    const auto reset = [&] { master_.resetBus(session_); };
    // All bits but bit 1 are set, so that bit alone ends the wait. The control word is cleared
    // even after a timeout.
    master_.answers[2] = 0b1101;
    EXPECT_THAT(reset, failsWith("Kbus Master timed out.\n"));
    EXPECT_EQ(master_.commands(), "1:6=3F 1:6=3E " + times(11, "2:4? ") + "1:6=00 ");

    master_.clockHasReset = true;
    const std::string notLocked = "The System Clock is not locked.\n",
                      stands = "The System Clock is not running.\n";
    // Bit 1 clear means not locked and bit 2 set means not running, so 0b100 gives both reasons.
    // The slaves' reset is then not begun.
    for (const auto& [status, reasons] :
         {std::pair{0b001, notLocked}, {0b110, stands}, {0b100, notLocked + stands}}) {
        master_.answers[7] = status;
        EXPECT_THAT(reset, failsWith("Kbus Master could not reset the System Clock.\n" + reasons));
        EXPECT_EQ(master_.commands(), "7:4=1 7:4=0 " + times(11, "7:3? "));
    }
}

TEST_F(BusMaster, IsNotKeptWhenItsFirstResetFails) {
    playStuckMaster();
    std::uint32_t count = 9;
    // The first use of a bus creates its master and resets it. When that fails, the count keeps
    // its 9 and no master stays in the list.
    EXPECT_NE(PelKbus_getSlaveCount(session_, 0, 1, &count), 0);
    EXPECT_THAT(messages, ElementsAre(SessionMessage{session_, PEL_MSG_ERROR, "Kbus Master timed out.\n"}));
    EXPECT_EQ(count, 9u);
    EXPECT_FALSE(PelKbus_BusList::findTransaction(session_, 0, 1));
}

TEST_F(BusMaster, FailsWithTheCableAndWritesNothingBack) {
    const auto ref = slave(1);
    std::uint32_t word = 0;
    cable_.statuses["shiftChainDR"] = PELJTAG_FAILURE;  // all reads of cores
    EXPECT_NE(PelKbus_getSlaveCount(session_, 0, 1, &word), 0);

    // Puts a master in the list directly, since creating one would already fail at its first read.
    PelKbus_BusList::addTransaction(session_, 0, 1, std::make_shared<PelKbus_QuorlTransaction>(kCore, 4));
    EXPECT_NE(PelKbus_singleSlaveReadModifyWrite(session_, &ref, 0, 1, 1, nullptr), 0);
    // The failed read is the last call, so no modified word follows it.
    EXPECT_THAT(cable_.calls.back(), HasSubstr("shiftChainDR"));
    const PelKbus_DefaultRegisterHandler handler(session_, folder_.write("r.csv", "\nA,0,0,0,3,,,,\n"));
    EXPECT_THROW(handler.setRegisters(session_, ref, {{"A", "1"}}), Pel_AbortException);
    EXPECT_THAT(cable_.calls, Not(Contains(HasSubstr("flush"))));

    EXPECT_NE(PelKbus_initialize(session_, &ref), 0);
    EXPECT_EQ(messages.back().text,
              "Device:0, user chain number:1, slave index:1, is not a valid PelKbus Slave core.");

    // A plain write without an error status reads nothing from the core, so it works while reads
    // fail. Its own failure shows at the flush.
    EXPECT_EQ(PelKbus_singleSlaveWrite(session_, &ref, 0, 1, nullptr), 0);
    cable_.statuses["flush"] = PELJTAG_FAILURE | 7;
    EXPECT_NE(PelKbus_singleSlaveWrite(session_, &ref, 0, 1, nullptr), 0);
}

TEST_F(BusMaster, LeavesAChainAloneThatSomebodyElseHolds) {
    // Gives up the fixture's lock, so the call has to take it itself and stops there, before any
    // shift.
    ASSERT_EQ(PelJtag_target_unlock(session_), 0u);
    cable_.statuses["lockTarget"] = PELJTAG_FAILURE;
    cable_.calls.clear();
    EXPECT_NE(PelKbus_resetBus(session_, 0, 1), 0);
    EXPECT_THAT(cable_.calls, ElementsAre("lockTarget(60000)"));
    EXPECT_THAT(messages, Contains(testing::Field(&SessionMessage::type, PEL_MSG_ERROR)).Times(1));
}

}  // namespace
}  // namespace PelRT
