#include <gmock/gmock.h>

#include "cable/comm/DorComm.h"
#include "tests/support/TestMessages.h"
#include "tests/support/cables/SimulatedCables.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;
using board::UsbFirmware;
using testing::HasSubstr;

// A simulated cable with a facade on it.
struct Opened : SimulatedCables {
    explicit Opened(const std::string& kind = "usb", int speed = kDefaultSpeed, MODE_TYPE mode = MODE_BS)
        : SimulatedCables({kind}, {.devices = {*board::findDeviceType("4tlx25")}, .records = true}),
          isOpen(cable.setCable("USB2", 0, speed, mode, false, nullptr, false)) {}

    template <class Value>
    Value get(Value UsbFirmware::*member) {
        return withCable([&](UsbFirmware& firmware) { return firmware.*member; });
    }
    int speedCode() {
        return withCable([](UsbFirmware& firmware) { return firmware.controller.speedCode.value_or(0); });
    }
    board::Recording wires() {
        EXPECT_TRUE(cable.waitTime(0, true));
        return withBoard([](board::Board& board) { return board.recording(); });
    }

    const Port::TestMessages messages;
    DorComm cable;
    bool isOpen;
};

TEST(UsbCable, OpensEveryTypeAndTellsWhatItIs) {
    const struct {
        const char *kind, *name;
        unsigned flags, controlWord;
    } kCases[] = {
        {"usb", "Vantor USB II", 9, 0x80},       {"usb,type=7,packets=64", "Vantor USB II", 8, 0x80},
        {"usb,type=6", "Vantor USB", 5, 0x80},   {"usb,type=4,version=03", "Vantor USB", 1, 0},
        {"serial,type=605", "Vantor USB", 1, 0},
    };
    for (const auto& [kind, name, flags, controlWord] : kCases) {
        Opened usb(kind);
        CableInfo info;
        ASSERT_TRUE(usb.isOpen && usb.cable.getInfo(info)) << kind;
        EXPECT_STREQ(info.getCableName(), name);
        EXPECT_EQ(info.getFlags(), flags) << kind;
        EXPECT_EQ(usb.get(&UsbFirmware::controlWord), controlWord) << kind;
        EXPECT_STREQ(usb.cable.getCableOption("cpld_version"), "1");
        EXPECT_THAT(usb.messages.text(),
                    AllOf(HasSubstr(" Setting cable speed to 6 MHz.\nCable connection established.\n"),
                          HasSubstr("is not available. Update will be skipped.")));
    }
}

TEST(UsbCable, OpensOnlyForWhatItCanDo) {
    const struct {
        const char* kind;
        int speed;
        MODE_TYPE mode;
        unsigned error;
        const char* message;
    } kCases[] = {
        {"usb", 24'000'000, MODE_BS, 0,
         " Converting cable speed to 12 MHz.\n Setting cable speed to 12 MHz."},
        {"usb,version=E4", kDefaultSpeed, MODE_BS, 0,
         "Revision = 8.\nA newer cable hardware revision has been detected."},
        {"usb,version=05", kDefaultSpeed, MODE_BS, 10, "Invalid cable type.\nCable connection failed."},
        {"usb", 5'000'000, MODE_BS, 17,
         "The specified speed, 5000000, is not supported by the Vantor USB II cable."},
        {"usb", kDefaultSpeed, MODE_SM, 10, "Configuration mode not supported for this cable."},
    };
    for (const auto& [kind, speed, mode, error, message] : kCases) {
        Opened usb(kind, speed, mode);
        EXPECT_EQ(usb.isOpen, error == 0) << message;
        EXPECT_EQ(usb.cable.getLastError(), error);
        EXPECT_THAT(usb.messages.text(), HasSubstr(message));
    }
}

TEST(UsbCable, CanBeSentOffTheBusByAnOpen) {
    const TestSettings settings({{"DOR_TAMBOR_ENV_USB2_FORCE_RENUMERATE", ""}});
    Opened usb;
    EXPECT_FALSE(usb.isOpen);
    EXPECT_THAT(usb.messages.text(), testing::EndsWith("established.\nRenumerating cable.\n"));
    EXPECT_EQ(usb.get(&UsbFirmware::options).unplugsAfter, 0u);
}

TEST(UsbCable, ChangesItsSpeedWithinItsList) {
    Opened usb;
    std::list<int> speeds;
    EXPECT_TRUE(usb.cable.getSpeedTable(speeds, 3'000'000));
    EXPECT_THAT(speeds, testing::ElementsAre(750'000, 1'500'000, 3'000'000));
    EXPECT_EQ(usb.cable.setCableSpeed(2'000'000), 6'000'000);
    EXPECT_EQ(usb.cable.getLastError(), 17u);
    EXPECT_EQ(usb.speedCode(), 17);
    for (const auto& [asked, speed] :
         {std::pair("2000000", "1500000"), {"1", "750000"}, {"99000000", "12000000"}}) {
        EXPECT_TRUE(usb.cable.setCableOption("adjust_speed", asked));
        EXPECT_STREQ(usb.cable.getCableOption("current_speed"), speed);
    }
    for (const auto& [forced, code] : {std::pair("20", 20), {"99", 18}}) {
        const TestSettings settings({{"DOR_TAMBOR_ENV_USB2_SETCLOCK_VALUE", forced}});
        usb.cable.setCableSpeed(3'000'000);
        EXPECT_EQ(usb.speedCode(), code);
    }
}

TEST(UsbCable, KeepsItsControlWordAndReadsItsStatus) {
    const struct {
        const char *key, *value;
        unsigned word;
    } kSteps[] = {
        {"vfs_level", "2.5", 0x88}, {"VFS", "true", 0x8F},      {"vfs_pd_resistor_check", "true", 0x8F},
        {"vpp", "true", 0xAA},      {"vfs_level", "1.8", 0xB2}, {"set_pgnd_level", "low", 0x32},
        {"power", "true", 0x00},    {"power", "false", 0x80},   {"use_pgnd", "false", 0x80},
        {"power", "true", 0x80}};
    for (const char* const kind : {"usb", "usb,type=6"}) {
        Opened usb(kind);
        for (const auto& [key, value, word] : kSteps) {
            EXPECT_TRUE(usb.cable.setCableOption(key, value));
            EXPECT_EQ(usb.get(&UsbFirmware::controlWord), word) << key;
        }
        EXPECT_FALSE(usb.cable.setCableOption("colour", "red"));
        usb.withCable([](UsbFirmware& firmware) { firmware.systemStatus = 0x0106; });
        EXPECT_STREQ(usb.cable.getCableOption("vfs_over-current_fault"), "true");
        EXPECT_STREQ(usb.cable.getCableOption("vpp_over-current_fault"), "false");
        EXPECT_STREQ(usb.cable.getCableOption("check_pd_resistor"), "false");

        usb.change("no-voltage");
        usb.cable.setCableOption("skip_cable_status_check", "true");
        EXPECT_TRUE(usb.cable.setCableOption("power", "true"));
        EXPECT_FALSE(usb.cable.setCableOption("power", "true"));
        EXPECT_EQ(usb.cable.getLastError(), 9u);
        EXPECT_TRUE(usb.cable.setCableOption("power", "false"));
        EXPECT_THAT(usb.messages.text(), HasSubstr("VREF was lost during the current operation."));
    }
}

TEST(UsbCable, WaitsInSlotsOfItsSpeedOrInClocks) {
    Opened usb("usb", 3'000'000);
    usb.cable.setCableOption("power", "true");
    const auto slotsOf = [&](std::uint32_t microseconds) {
        usb.withCable([](UsbFirmware& firmware) { firmware.controller.waited = 0; });
        EXPECT_TRUE(usb.cable.waitTime(microseconds, true) && usb.cable.waitTime(0, true));
        return usb.withCable([](UsbFirmware& firmware) { return firmware.controller.waited; });
    };
    EXPECT_EQ(slotsOf(1000), 1938u);
    EXPECT_EQ(slotsOf(120'000), 2 * 96946u + 38778);
    usb.cable.setCableOption("buffered_mode", "false");
    EXPECT_EQ(slotsOf(1000), 750u);
    usb.cable.setCableOption("buffered_mode", "true");
    usb.cable.setCableOption("exit_rti", "true");
    usb.cable.navigateTAP(STATE_TEST_LOGIC_RESET, STATE_RUN_TEST_IDLE);
    EXPECT_EQ(slotsOf(8), 0u);
    EXPECT_EQ(usb.wires().tms, "0000001");
}

TEST(UsbCable, DownloadsSeriallyWithTheHighestBitFirstUntilItIsStopped) {
    Opened usb("usb", kDefaultSpeed, MODE_SS);
    usb.cable.setCableOption("power", "true");
    const std::vector<std::uint8_t> data(40'000, 0xC1);
    EXPECT_TRUE(usb.cable.write(SS_DOWNLOAD, data.data(), 16, nullptr, nullptr, 0, nullptr));
    EXPECT_EQ(usb.wires().tdi, "1100000111000001");
    usb.counts();
    usb.cable.setCallbackFunction(
        [](Callback& record) { return record.getProgressStatus() == Callback::kStep; });
    EXPECT_FALSE(usb.cable.write(SS_DOWNLOAD, data.data(), 8 * 40'000, nullptr, nullptr, 0, nullptr));
    EXPECT_EQ(usb.counts().bytesWritten, 16384u);
}

TEST(UsbCable, PassesItsDiagnosticsOnlyWithTheLoopbackBoard) {
    EXPECT_TRUE(Opened("usb,loopback-board").cable.runDiagnostics());
    Opened usb;
    EXPECT_FALSE(usb.cable.runDiagnostics());
    EXPECT_THAT(usb.messages.text(), HasSubstr("Cable diagnostics failed.\n"));
}

}  // namespace
}  // namespace DorCommNS
