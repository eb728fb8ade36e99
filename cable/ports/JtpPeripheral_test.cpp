/*
 * Checks the bytes that a peripheral puts on the wire, and the packing of slots beneath it,
 * without a real cable. A recording port turns each call into text, and tables pair an operation
 * with the text it has to produce, sent directly or collected, with and without a time-out. The
 * same port can be told to fail, which shows where errors surface. The last tests compare two ways
 * of packing the same slots and follow the arbiter's lock from one peripheral to another.
 */
#include "cable/ports/JtpPeripheral.h"

#include <gmock/gmock.h>

#include "cable/ports/JtpAPI.h"
#include "cable/support/ErrorCode.h"
#include "foundation/portstd/Port_Printf.h"
#include "tests/support/TestMessages.h"
#include "tests/support/cables/SimulatedCables.h"

namespace DorCommNS {
namespace {

using namespace Jtp;

// Writes down what goes over it: commands, (data), <reads of so many bytes> and [streams]. Every byte that is
// read is the last command, as a completion byte is.
class RecordingPort : public JtpPort {
public:
    std::string record;
    // While it is set the calls are still recorded, but report a failure.
    bool fails = false;

    bool open(const char*, int, bool) override { return true; }
    bool close(bool) override { return true; }
    bool reset() override { return false; }
    // Short enough that a shift of 520 bits has to be split, into 512 and 8.
    int getShiftBitCount(int) override { return 512; }
    bool read(int, const std::uint8_t*, std::uint8_t*) override { return false; }
    bool write(int, const std::uint8_t*, const std::uint8_t*) override { return false; }

    bool read(std::uint8_t* buffer, int length, bool) override {
        std::fill_n(buffer, length, command_);
        return note(Port::formatted("<%d>", length));
    }
    bool write(const std::uint8_t* tdi, std::uint8_t* tdo, int bits) override {
        return (!tdi || write(tdi, byteCount(bits), true)) && read(tdo, byteCount(bits), true);
    }
    bool write(std::uint8_t command, int count, const std::uint8_t* arguments) override {
        command_ = command;
        return note(digitsOf(&command, 1) + digitsOf(arguments, count));
    }
    bool write(const std::uint8_t* buffer, int length, bool isData) override {
        // A write that isn't data is a command without arguments. Passing it on to the overload
        // for commands makes its byte the one that later reads return.
        return isData ? note(Port::formatted("(%d)", length)) : write(*buffer, 0, nullptr);
    }
    bool runCableCommand(std::uint8_t command, int count, std::uint8_t* stream, int captures,
                         std::uint8_t* captured, int, int, const std::uint8_t*) override {
        // The usual stream has two bytes for each group of four slots that is begun: 3 slots take
        // 2 bytes and 5 take 4. In an update stream the count is already one of bytes.
        const int length = command == kStream ? (count + 3) / 4 * 2 : count;
        std::fill_n(captured, captures + 2, 0);
        // Streams of more than 16 bytes are recorded by their count alone, as in A6[983040:].
        return note(
            Port::formatted("%02X[%d:%s]", command, count, length <= 16 ? digitsOf(stream, length) : ""));
    }

private:
    static std::string digitsOf(const std::uint8_t* bytes, int count) {
        std::string digits;
        for (int i = 0; i < count; ++i) digits += Port::formatted("%02X", bytes[i]);
        return digits;
    }
    bool note(const std::string& what) {
        record.append(record.empty() ? "" : " ").append(what);
        return !fails;
    }

    std::uint8_t command_ = 0;
};

struct Recorded : JtpPeripheral {
    // The peripheral deletes its port, so the port is made with new and only referred to here. It
    // exists by the time this body runs, because members are initialized before it.
    Recorded() : JtpPeripheral(JtpAPI::NO_ARBITER) { setJtpPort(&port); }
    RecordingPort& port = *new RecordingPort;
};

// The first byte gives TDI the levels 1, 0, 1 in the first three slots. Wide reads are stored from
// data + 1 on, so that they leave this byte as it is for the tests that follow.
std::uint8_t data[70'000] = {0x05}, answer[128];

struct Case {
    int (*run)(JtpPeripheral& cable);
    const char* plain;
    const char* confirmed = nullptr;  // with a time-out
};
#define DO(call) [](JtpPeripheral& cable) { return cable.call; }

TEST(JtpPeripheral, SendsEachOperationAsItsCommand) {
    // Counts appear as count - 1 with the low byte first: a wait of 300 is 299, or 0x012B, and
    // reads 2B01. With a time-out each command is followed by one more <1>, the completion byte.
    const Case kCases[] = {
        {DO(nop()), "00", "01 <1>"},
        {DO(writeRegister(7)), "0007", "0007 <1>"},
        {DO(powerOn(false)), "10", "21 <1>"},
        {DO(powerOn(true)), "18", "29 <1>"},
        {DO(powerOnWideport(true)), "1C", "1C <1>"},
        {DO(loopback(9, answer)), "2009 <1>", "2109 <1> <1>"},
        {DO(setClock(17)), "2811", "2911 <1>"},
        {DO(writeLine(0, 3)), "3003", "4903 <1>"},
        {DO(writeLineWideport(true, 1, 2)), "360102", "370102 <1>"},
        {DO(readLine(0, answer)), "38 <1>", "41 <1> <1>"},
        {DO(readLineWideport(false, answer)), "3C <1>", "3D <1> <1>"},
        {DO(getStatus(answer)), "48 <1>", "49 <1> <1>"},
        {DO(readRegister(9, answer, nullptr)), "5009 <1>", "5009 <1> <1>"},
        {DO(readRegister(3, answer, answer)), "5003 <2>", "5003 <2> <1>"},
        {DO(selectJTAGPort(true)), "5201", "5201 <1>"},
        {DO(navigate(1)), "680203", "690203 <1>"},
        {DO(timeWait(300, false)), "742B01", "752B01 <1>"},
        {DO(timeWait(0, true)), "", ""},
        {DO(clockRepeat(0, true)), "", ""},
        {DO(clockRepeat(256, true)), "7AFF", "7BFF <1>"},
        {DO(clockRepeat(65537, true)), "7CFFFF 7A00", "7DFFFF <1> 7B00 <1>"},
        {DO(shift(0, data, nullptr, kWrite, kJtag, true)), "", ""},
        {DO(shift(257, data, nullptr, kWrite, kJtag, true)), "8E0001 (33)", "8F0001 (33) <1>"},
        {DO(shift(520, nullptr, answer, kReadWrite, kJtag, true)), "9CFF01 (64) <64> 9A07 (1) <1>",
         "9DFF01 (64) <64> <1> 9B07 (1) <1> <1>"},
        {DO(shift(513, data, nullptr, kWrite, kSerial, false)), "8EFF01 (64) 8A00 (1)",
         "8FFF01 (64) <1> 8B00 (1) <1>"},
        {DO(shift(300, nullptr, answer, kRead, kJtag, true)), "862B01 <38>", "862B01 <38> <1>"},
        {DO(shiftWideport(65537, data, kWrite)), "CCFFFF (65536) C800 (1)",
         "CDFFFF (65536) <1> C900 (1) <1>"},
        {DO(shiftWideport(300, data + 1, kRead)), "D62B01 <300>", "D72B01 <300> <1>"},
    };
    for (const auto& [run, plain, confirmed] : kCases) {
        Recorded cable;
        EXPECT_EQ(run(cable), 0) << plain;
        // The record is emptied as it is compared, so that the second run starts with a clean one.
        EXPECT_EQ(std::exchange(cable.port.record, {}), plain);
        cable.setTimeout(1);
        EXPECT_EQ(run(cable), 0) << confirmed;
        EXPECT_EQ(cable.port.record, confirmed);
        cable.port.fails = true;
        // Rows with an empty text send nothing, so they succeed even on a port that fails.
        EXPECT_EQ(run(cable) != 0, *plain != 0) << plain;
        JtpPeripheral withoutPort(JtpAPI::NO_ARBITER);
        // Without a port those rows fail too, although they have nothing to send.
        EXPECT_NE(run(withoutPort), 0) << plain;
    }
}

TEST(JtpPeripheral, CollectsSlotsUntilSomethingElseIsAskedFor) {
    // The 18 at the end is powerOn(), which forces out what was collected. In 0507 the 05 holds
    // TDI for slots 0 and 2, and the 07 three clocks. In the update stream a clocked slot is two
    // bytes, TCK low and then high, and two bytes with TCK low close the run: 3 slots make 8
    // bytes. Of 1048577 clocks 15 runs of 65536 go first, since the next one doesn't fit; that run
    // and the single clock left over make 65537.
    const Case kCases[] = {
        {DO(shift(3, data, nullptr, kWrite, kJtag, false)), "A6[3:0507] 18", "56[8:0181008001810101] 18"},
        {DO(navigate(1)), "A6[3:3007] 18", "56[8:1090109000800000] 18"},
        {DO(writeLine(0, 3)), "A6[1:1100] 18", "56[2:1111] 18"},
        {DO(timeWait(2, true)), "A6[2:2300] 18", "56[4:01011111] 18"},
        {DO(clockRepeat(2, false)), "A6[2:0303] 18", "56[6:018101810101] 18"},
        // The last captured slot ends its group; those between keep the levels of the one before.
        {DO(shift(2, data, answer, kReadWrite, kJtag, true)), "A6[4:8799] 18", "58[6:018110901010] 18"},
        {DO(clockRepeat(1'048'577, false)), "A6[983040:] A6[65537:] 18"},
    };
    for (const auto& [run, stream, updateStream] : kCases) {
        // Each row runs once for the usual stream and once for the update stream.
        for (const char* const wanted : {stream, updateStream}) {
            Recorded cable;
            const char tdiHigh = 1;
            // Has to come before "update_cpld", which reaches the buffer only once there is one.
            cable.setOption("buffered_mode", "TRUE");
            cable.setOption("pin_states", &tdiHigh);
            cable.setOption("update_cpld", textOf(wanted == updateStream));
            EXPECT_EQ(run(cable) | cable.powerOn(true), 0);
            // A row without an expected update stream still runs that way, but only its result is
            // checked.
            EXPECT_TRUE(!wanted || cable.port.record == wanted) << cable.port.record << " for " << wanted;
        }
    }
}

TEST(JtpPeripheral, FailsTheOperationWhoseFlushFails) {
    // The last row turns the answer of setOption() into a result like the others, 0 for success.
    const Case kCases[] = {
        {DO(timeWait(0, false)), "wait"},
        {DO(setClock(17)), "command"},
        {DO(shift(8, data, answer, kReadWrite, kJtag, false)), "capture"},
        {DO(clockRepeat(2'000'000, false)), "full buffer"},
        {DO(setOption("buffered_mode", "false") ? 0 : 1), "end of buffering"},
    };
    for (const Case& one : kCases) {
        Recorded cable;
        cable.setOption("buffered_mode", "true");
        cable.port.fails = true;
        // Both succeed on a failing port: the wait finds an empty buffer, and the move is only
        // collected. Its slots are what the next operation fails to send.
        EXPECT_EQ(cable.timeWait(0, false) | cable.navigate(1), 0);
        EXPECT_NE(one.run(cable), 0) << one.plain;
        EXPECT_EQ(takeLastError(), 7u);
    }
}

TEST(JtpPeripheral, TakesItsSettingsWithinReason) {
    // The settings have to be in place before the cable is made, because its constructor reads
    // them.
    const TestSettings settings({{"DOR_TAMBOR_ENV_JTP_PERIPHERAL_SHIFT_BITCOUNT", "-3"},
                                 {"DOR_TAMBOR_ENV_JTP_PERIPHERAL_USE_SLOW_NAVIGATE", "True"}});
    Recorded cable;
    cable.shift(12, data, nullptr, kWrite, kJtag, true);
    cable.navigate(1);
    EXPECT_NE(cable.navigate(16), 0);
    // The -3 is raised to 8, so 12 bits go as 8 and 4, with counts of 07 and 03, and only the
    // second has the flag for the last bit. The slow move sends its TMS byte as data, and the
    // refused move to state 16 leaves no trace.
    EXPECT_EQ(cable.port.record, "8807 (1) 8A03 (1) 6802 (1)");
}

// Slot by slot, for every place in a group at which a long write can begin and end.
TEST(JtpBitBuffer, PacksLongWritesAsSingleSlots) {
    for (int run = 0; run < 4 * 70; ++run) {
        // 280 runs give each of the 4 starting places the lengths from 1 to 70.
        const int before = run % 4, count = 1 + run / 4;
        std::vector<std::uint8_t> tdi(static_cast<std::size_t>(byteCount(count)));
        // The values lie between 5 and 255, so they fit into a byte, and each run starts from a
        // different one.
        std::ranges::generate(
            tdi, [value = run]() mutable { return static_cast<std::uint8_t>(value = value * 37 % 251 + 5); });
        JtpBitBuffer whole(10), single(10);
        whole.interleaveBits({.count = before, .tms = {true}});
        single.interleaveBits({.count = before, .tms = {true}});
        whole.interleaveBits({.count = count, .tdi = {.bits = tdi.data()}, .endsWithTms = true});
        for (int slot = 0; slot < count; ++slot) {
            single.interleaveBits({.count = 1, .tdi = {bitAt(tdi.data(), slot)}, .tms = {slot == count - 1}});
        }
        ASSERT_EQ(whole.count(), before + count);
        // The stream starts behind a header of 10 bytes, which isn't compared. For 5 slots two
        // groups are begun, so the end is at 14.
        const int end = 10 + (whole.count() + 3) / 4 * 2;
        ASSERT_TRUE(std::equal(whole.stream() + 10, whole.stream() + end, single.stream() + 10))
            << before << ' ' << count;
    }
}

TEST(JtpAPI, MakesPeripheralsAndPortsByName) {
    const Port::TestMessages messages;
    EXPECT_EQ(JtpAPI::CreatePort("JtpPortOfNobody"), nullptr);
    // An unknown port name still gives a peripheral, one without a port. Locking needs only the
    // arbiter, so it can compete for the lock all the same.
    const std::unique_ptr<JtpPeripheral> portless(
        JtpAPI::CreatePeripheral("JtpPeripheral", "JtpPortOfNobody", JtpAPI::PROCESS_ARBITER));
    std::unique_ptr<JtpPeripheral> usb(
        JtpAPI::CreatePeripheral("JtpPeripheral", "JtpPortUsb", JtpAPI::PROCESS_ARBITER));
    ASSERT_TRUE(portless && usb);
    EXPECT_STREQ(portless->getOption("bulk_header_size"), "");
    EXPECT_STREQ(usb->getOption("bulk_header_size"), "0");
    EXPECT_EQ(messages.text(), "");

    EXPECT_TRUE(usb->lock());
    // One lock serves both peripherals. While one holds it the other can neither take nor free it,
    // and even the holder can't take it twice.
    EXPECT_FALSE(portless->lock() || portless->unlock() || usb->lock());
    // The destructor gives the lock back, which lets the other peripheral take it next.
    usb.reset();
    EXPECT_TRUE(portless->lock());

    EXPECT_EQ(JtpAPI::CreatePeripheral("Other", "JtpPortUsb"), nullptr);
    EXPECT_THAT(messages.text(), testing::HasSubstr("Error creating cable peripheral."));
}

}  // namespace
}  // namespace DorCommNS
