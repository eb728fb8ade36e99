/*
 * Runs the USB and serial cable ports against simulated cables, from choosing a cable to loading
 * firmware. The simulated cables are set up before a port opens, and the port is then judged by
 * its return values, the messages it issued and what the cable counted or holds in memory.
 * Settings and message capture are scoped objects, so their place in a test decides which opens
 * they cover.
 */
#include "cable/ports/usb/JtpPortUsb.h"

#include <gmock/gmock.h>

#include "cable/ports/Commands.h"
#include "cable/ports/JtpAPI.h"
#include "cable/support/Access.h"
#include "cable/support/ErrorCode.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"
#include "tests/support/cables/SimulatedCables.h"

namespace DorCommNS {
namespace {

using testing::HasSubstr;

// Any name but "serial" gives the plain USB port, so one test body can run against both kinds
// through the base class.
std::unique_ptr<JtpPort> portFor(std::string_view cable) {
    return std::unique_ptr<JtpPort>(JtpAPI::CreatePort(cable == "serial" ? "JtpPortVcommUsb" : "JtpPortUsb"));
}

// Of the cable that an open finds; "none" when it fails.
std::string serialNumberAt(int portNumber, const char* wanted = "") {
    // A new port for each call keeps state from leaking between opens. The answer is copied into
    // the returned string before the port is destroyed.
    JtpPortUsb port;
    port.setOption("electronic_sn", wanted);
    return port.open("USB2", portNumber, false) ? port.getOption("electronic_sn") : "none";
}

TEST(JtpPortUsb, ChoosesACableByItsPlaceOrItsSerialNumber) {
    SimulatedCables cables({"usb", "usb,type=0605", "usb,esn=ABCDEF"});
    const Port::TestMessages messages;
    EXPECT_EQ(serialNumberAt(0), "00000012345601");
    EXPECT_EQ(serialNumberAt(1), "");
    EXPECT_THAT(messages.text(), HasSubstr("ESN not available for this cable.\n"));
    EXPECT_EQ(serialNumberAt(3), "none");
    EXPECT_EQ(serialNumberAt(-1), "none");
    // The serial number wins over the place: number 0 is asked for, yet the third cable answers,
    // and the case of the letters does not matter.
    EXPECT_EQ(serialNumberAt(0, "00000000abcdef"), "00000000ABCDEF");
    // An overlong number must match nothing, and must not fall back to cable 0.
    EXPECT_EQ(serialNumberAt(0, std::string(500, '1').c_str()), "none");

    Access third(Access::generatePortId("USB2", 2, Access::SHARE), Access::SHARE);
    third.lock();
    // Discards what the earlier searches counted, so that the zero below covers only the attempt
    // on the locked cable.
    cables.counts(2);
    EXPECT_EQ(serialNumberAt(0, "00000000abcdef"), "none");
    EXPECT_THAT(messages.text(), HasSubstr(" usb22 is locked.\n"));
    EXPECT_EQ(cables.counts(2).transfers(), 0u);

    // With this setting off, the wanted serial number is ignored and cable 0 opens, while number 2
    // is refused although three cables are there.
    const TestSettings settings({{"DOR_TAMBOR_MULTIPLE_CABLE_SUPPORT", "false"}});
    EXPECT_EQ(serialNumberAt(0, "00000000abcdef"), "00000012345601");
    EXPECT_EQ(serialNumberAt(2), "none");
}

TEST(JtpPortUsb, TakesOnlyAListOfIds) {
    const SimulatedCables cables({"usb"});
    // Copied into a string because the loop below replaces the variable.
    const std::string ids = std::getenv("DOR_TAMBOR_ENV_USB2_IDS");
    // Further ids and a trailing comma are fine. A trailing space, an id of five hexadecimal
    // digits, which exceeds 16 bits, and a list cut off after four characters are not.
    const std::pair<std::string, bool> kCases[] = {{"1:2," + ids, true}, {ids + ",", true},
                                                   {"", false},          {ids + " ", false},
                                                   {"10000:1", false},   {ids.substr(0, 4), false}};
    for (const auto& [text, isList] : kCases) {
        const TestSettings settings({{"DOR_TAMBOR_ENV_USB2_IDS", text.c_str()}});
        const Port::TestMessages messages;
        EXPECT_EQ(serialNumberAt(0) != "none", isList) << text;
        EXPECT_EQ(messages.text().find("as lsusb shows them") == std::string::npos, isList) << text;
    }
}

TEST(JtpPortUsb, ServesAnAnswerInPiecesButNotMoreThanItHas) {
    const SimulatedCables cables({"usb,esn=12345602,packets=64"});
    JtpPortUsb port;
    ASSERT_TRUE(port.open("USB2", 0, false));
    EXPECT_FALSE(port.open("USB2", 0, false));
    EXPECT_STREQ(port.getOption("max_power"), "300");
    EXPECT_EQ(port.getShiftBitCount(2), 1024);
    // The option takes effect on an open port: the same shift type drops from 1024 bits to 128.
    port.setOption("update_cpld", "true");
    EXPECT_EQ(port.getShiftBitCount(2), 128);

    std::uint8_t bytes[8] = {};
    // Two reads share one answer, the second going on where the first stopped. The number 12345602
    // arrives low byte first, as 02 56 34 12.
    EXPECT_TRUE(port.write(Jtp::kGetSerialNumber, 0, nullptr) && port.read(bytes, 3, true) &&
                port.read(bytes + 3, 5, true));
    EXPECT_THAT(bytes, testing::ElementsAre(0x02, 0x56, 0x34, 0x12, 0, 0, 0, 0x42));
    EXPECT_TRUE(port.write(Jtp::kGetVersion, 0, nullptr));
    // Asking for more than the answer holds fails the read and leaves error 7.
    EXPECT_FALSE(port.read(bytes, 3, true));
    EXPECT_EQ(takeLastError(), 7u);
}

TEST(JtpPortUsb, LoadsSoundFirmwareAndSendsNothingOfOther) {
    const std::string kEnd = ":00000001FF\n";
    std::string zeros;  // 96 bytes in a row, more than a request carries
    // Each record puts 31 zeros and a 1 at 0x100, 0x120 or 0x140. The checksum makes all bytes add
    // up to zero: 20 + 01 + 00 + 00 + 01 is 22, hence DE for the first.
    for (const char* const start : {":20010000", ":20012000", ":20014000"}) {
        zeros += start + std::string(62, '0') + "01" +
                 (start[5] == '0'   ? "DE\n"
                  : start[5] == '2' ? "BE\n"
                                    : "9E\n");
    }
    const platform::TestFolder folder;
    for (const char* const kind : {"usb", "serial"}) {
        SimulatedCables cables({kind});
        const auto port = portFor(kind);
        ASSERT_TRUE(port->open("USB2", 0, false));
        const auto load = [&](const std::string& text) {
            return port->downloadFirmware(folder.write("cable.hex", text).c_str());
        };
        cables.counts();
        // Sound records, but no end record.
        EXPECT_FALSE(load(zeros + ":0219B900010229\n"));
        // The checksum is one too low: 29 would be right.
        EXPECT_FALSE(load(zeros + ":0219B900010228\n" + kEnd));
        EXPECT_FALSE(port->downloadFirmware((folder / "missing.hex").c_str()));
        // The second byte would lie at 0x2000, just past the first 8 KB. The serial port is left
        // out before load runs, since a load that went through would spoil the count below.
        EXPECT_TRUE(kind == std::string("serial") || !load(zeros + ":021FFF000000E0\n" + kEnd));
        EXPECT_EQ(cables.counts().transfers(), 0u);

        EXPECT_TRUE(load(zeros + ":0219B900010229\n" + kEnd));
        const std::uint8_t firmwareRegister = 0;
        std::uint8_t version[2] = {};
        EXPECT_TRUE(port->write(Jtp::kReadRegister, 1, &firmwareRegister) && port->read(version, 2, true));
        // The file puts 01 02 at 0x19B9, and the register gives them in reverse order.
        EXPECT_THAT(version, testing::ElementsAre(2, 1));
        cables.withCable([](board::UsbFirmware& cable) {
            EXPECT_EQ(cable.memory[0x11F] + cable.memory[0x13F] + cable.memory[0x15F], 3);
            // Five bytes differ from zero: the three ones summed above and the two of the version.
            // A stray write anywhere else would change this count.
            EXPECT_EQ(std::ranges::count(cable.memory, 0), 0x10000 - 5);
        });
    }
}

TEST(JtpPortUsb, KeepsItsFirmwareWhenTheInstallationHasNone) {
    const SimulatedCables cables({"usb,type=4,firmware=20"});
    // Even a forced update must leave the cable usable when there is no file to load. The
    // simulated revision 20 is hexadecimal, hence the 32 in the message.
    const TestSettings settings({{"DOR_TAMBOR_ENV_USB2_FORCE_FW_UPDATE", "true"}});
    JtpPortUsb port;
    const Port::TestMessages messages;
    EXPECT_TRUE(port.open("USB2", 0, false) && port.checkElectronicSignature());
    EXPECT_THAT(messages.text(),
                AllOf(HasSubstr("Type = 0x0004.\nFW Revision = 32.\n"),
                      HasSubstr("vantorusb.hex is not available"), Not(HasSubstr("Downloading"))));
}

TEST(JtpPortVcommUsb, IsPortZeroOfItsSettingOnly) {
    const SimulatedCables cables({"serial"});
    EXPECT_FALSE(portFor("serial")->open("USB2", 1, false));
    const platform::TestFolder folder;
    const std::string file = folder.write("file", "kept");
    // Neither a missing setting nor an ordinary file may pass as a serial port, and the file must
    // come out unchanged.
    for (const char* const path : {static_cast<const char*>(nullptr), file.c_str()}) {
        const TestSettings settings({{"DOR_TAMBOR_ENV_USB2_COMM_PORT", path}});
        const Port::TestMessages messages;
        EXPECT_FALSE(portFor("serial")->open("USB2", 0, false));
        EXPECT_THAT(messages.text(),
                    AllOf(HasSubstr("Open error -> "), HasSubstr("DOR_TAMBOR_ENV_USB2_COMM_PORT must name")));
    }
    EXPECT_EQ(folder.read("file"), "kept");
}

}  // namespace
}  // namespace DorCommNS
