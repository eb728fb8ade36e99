#include <gmock/gmock.h>

#include "cable/support/ProgressInterfaceClass.h"
#include "cable/support/translator/Svf2Dsvf.h"
#include "tests/cables/testing/OpenedCable.h"
#include "tests/support/TestFolder.h"
#include "tests/support/cables/CableSession.h"

namespace DorCommNS {
namespace {

using board::UsbFirmware;
using ::testing::HasSubstr;
using Codes = std::set<std::uint8_t>;

// In front of the installation, whose folders the libraries look up once.
const platform::TestFolder localFolder;
const TestSettings kInstallation{
    {"DORVEL", (localFolder.path() + ';' + orEmpty(std::getenv("DORVEL"))).c_str()}};

class Updates : public testing::Test {
protected:
    void TearDown() override { std::filesystem::remove_all(localFolder / "base"); }

    // A design of version 12. It first expects a byte back through BYPASS, so a road that can't read fails.
    static void ship(const std::string& name, const std::string& before = "") {
        const std::string svf = localFolder.write(
            "base/data/design.svf",
            "STATE RESET; SDR 9 TDI (0A5) TDO (14A); RUNTEST 300 TCK;" + before + "SDR 32 TDI (C0DE000C);");
        const std::string path = localFolder / ("base/data/" + name);
        const char* const words[] = {"svf2dsvf", "-d",   "-r", "0",         "-dprintsrc", "1",
                                     "-ver",     "0012", "-i", svf.c_str(), "-o",         path.c_str()};
        svf2DsvfInterface(std::size(words), words);
    }
    static void shipAll() {
        for (const char* name : {"vantorusb", "vantorusb2", "vantorusb2fpga", "vantorusb6", "vantorusb605"})
            ship(name + std::string(".dsvf"));
        ship("sorrel.fmwr");
    }

    // The target has seen no clock so far, and gets those that are meant for it.
    static void expectWorking(OpenedCable& cable) {
        EXPECT_EQ(cable.clocks().tms, "");
        EXPECT_TRUE(cable->setCableOption("power", "true") && cable->navigateTAP(0, 4));
        EXPECT_EQ(cable.clocks().tms, "0100");
    }
    static int logicOf(OpenedCable& cable) {
        return cable.cables.withCable([](UsbFirmware& firmware) { return firmware.options.logicVersion; });
    }

    const TestSettings settings_{{"DOR_TAMBOR_ENV_OWN_UPDATE_FILES", "true"}};
};

TEST_F(Updates, RaiseTheVersionOfEveryUsbCableByItsOwnRoad) {
    const struct {
        const char* cable;
        Codes road;  // beside the commands that enter and leave it
    } kCases[] = {
        {"usb,type=0004", {0x30, 0x52, 0x68, 0x78, 0x7A, 0x7C, 0x9A}},
        {"usb,type=0004,logic=FFFF", {0x30, 0x52, 0x68, 0x78, 0x7A, 0x7C, 0x9A}},
        {"usb,type=0006,packets=64", {0x52, 0x56, 0x58}},
        {"usb,type=0605", {0x30, 0x38, 0x52}},
        {"usb,type=0005", {0x62, 0xA6}},
        {"usb,type=0007,logic=FFFF", {0x62, 0xA6}},
        {"usb,done-low,logic=20", {0x52, 0x56, 0x58, 0x62, 0xA6}},
        {"serial,type=0006", {0x52, 0x56, 0x58}},
    };
    shipAll();
    for (const auto& [kind, road] : kCases) {
        OpenedCable cable(kind);
        ASSERT_TRUE(cable.open(750'000));
        expectWorking(cable);
        EXPECT_EQ(logicOf(cable), 12) << kind << cable.told();
        EXPECT_EQ(cable.cables.withCable([](UsbFirmware& firmware) { return firmware.ownChainCommands; }),
                  road)
            << kind;
        EXPECT_THAT(cable.told(), HasSubstr("Firmware update completed successfully."));
    }
}

TEST_F(Updates, StayInTheirOwnCableWhenAnotherIsOpenedMeanwhile) {
    shipAll();
    SimulatedCables cables({"usb,type=0004", "usb,logic=C"},
                           {.devices = {*board::findDeviceType("4tlx25")}, .records = true});
    static DorComm* other;
    DorComm first, second;
    other = &second;
    ProgressInterfaceClass::setCallbackFunction([](Callback&) {
        if (!other->isOpen()) {
            EXPECT_TRUE(other->setCable("USB2", 1, 750'000, TamborNS::MODE_BS, false, nullptr, false) &&
                        other->setCableOption("power", "true"));
        }
        return false;
    });
    EXPECT_TRUE(first.setCable("USB2", 0, 750'000, TamborNS::MODE_BS, false, nullptr, false));
    ProgressInterfaceClass::setCallbackFunction(nullptr);
    EXPECT_TRUE(second.isOpen());
    EXPECT_EQ(cables.withOptions([](const board::CableOptions& options) { return options.logicVersion; }),
              12);
    EXPECT_EQ(cables.withBoard([](board::Board& board) { return board.recording().tms; }), "");
}

TEST_F(Updates, FailTheOpenInWhichTheCableDies) {
    shipAll();
    static SimulatedCables* cables;
    for (const char* const kind : {"usb,type=0004", "usb,type=0006", "usb", "serial,type=0006"}) {
        OpenedCable cable(kind);
        cables = &cable.cables;
        ProgressInterfaceClass::setCallbackFunction([](Callback&) {
            if (cables) std::exchange(cables, nullptr)->change("unplug-after=5");
            return false;
        });
        EXPECT_FALSE(cable.open()) << kind << cable.told();
        EXPECT_EQ(cable->getLastError(), kTransferFailed) << kind;
        ProgressInterfaceClass::setCallbackFunction(nullptr);
        EXPECT_TRUE(cable.open()) << kind << cable.told();
    }
}

TEST_F(Updates, RaiseTheFirmwareUnlessItsFileIsDamaged) {
    for (const auto& [record, version] : {std::pair(":0219B900000725", 7), std::pair(":0219B900000700", 1)}) {
        localFolder.write("base/data/vantorusb2.hex",
                          ":0100000002FD\n" + std::string(record) + "\n:00000001FF\n");
        for (const char* kind : {"usb", "serial"}) {
            OpenedCable cable(kind);
            ASSERT_TRUE(cable.open());
            cable.cables.withCable([&](UsbFirmware& firmware) {
                EXPECT_EQ(firmware.options.firmwareVersion, version) << kind << cable.told();
                EXPECT_EQ(firmware.memory[0], version == 7 ? 2 : 0);
            });
            expectWorking(cable);
        }
    }
}

TEST_F(Updates, RaiseTheRevisionOfASorrelWithProgress) {
    shipAll();
    static std::vector<Callback> reports;
    ProgressInterfaceClass::setCallbackFunction([](Callback& record) {
        reports.push_back(record);
        return false;
    });
    OpenedCable cable("sorrel");
    ASSERT_TRUE(cable.open());
    ProgressInterfaceClass::setCallbackFunction(nullptr);
    EXPECT_EQ(cable.name(), "Sorrel");
    EXPECT_STREQ(cable->getCableOption("cable_revision"), "12") << cable.told();
    ASSERT_FALSE(reports.empty());
    EXPECT_EQ(reports.front().getProgressStatus(), Callback::kStart);
    EXPECT_EQ(reports.back().getProgressStatus(), Callback::kEnd);
    EXPECT_STREQ(reports.back().getCallbackText(), "Updating Sorrel cable Firmware.\n");
    expectWorking(cable);
}

TEST_F(Updates, EndWhenTheyDoNoGood) {
    const struct {
        const char *cable, *message;
        unsigned promPasses;
    } kCases[] = {
        {"usb,stays-old", "PROM version = 0001h.\nError updating cable firmware.", 3},
        {"usb,stays-old,done-low", "retry count = 3.\nError updating cable firmware.", 0},
    };
    shipAll();
    for (const auto& [kind, message, promPasses] : kCases) {
        OpenedCable cable(kind);
        ASSERT_TRUE(cable.open());
        EXPECT_THAT(cable.told(), HasSubstr(message));
        EXPECT_EQ(cable.cables.withCable([](UsbFirmware& firmware) { return firmware.promPasses; }),
                  promPasses);
        expectWorking(cable);
    }
}

TEST_F(Updates, LeaveAWorkingCableWhenTheirFileIsMissingOrFails) {
    const struct {
        const char *cable, *file, *whenMissing, *whenFailing;
    } kCases[] = {
        {"usb,type=0004", "vantorusb.dsvf", "update file vantorusb.dsvf is not available.",
         "Firmware update failed."},
        {"usb,type=0006", "vantorusb6.dsvf", "update file vantorusb6.dsvf is not available.",
         "Firmware update failed."},
        {"sorrel", "sorrel.fmwr", "Firmware update Check will be skipped.", "Sorrel cable update Failed."},
    };
    for (const auto& [kind, file, whenMissing, whenFailing] : kCases) {
        for (const char* message : {whenMissing, whenFailing}) {
            if (message == whenFailing) ship(file, "SDR 1 TDI (0) TDO (1);");
            OpenedCable cable(kind);
            ASSERT_TRUE(cable.open());
            EXPECT_THAT(cable.told(), HasSubstr(message));
            expectWorking(cable);
        }
    }
}

TEST_F(Updates, HappenOnlyWhenNeededOrForcedAndNotForbidden) {
    const struct {
        const char *cable, *variable;
        bool isForbidden, happens;
    } kCases[] = {
        {"usb,type=0004,logic=C", "", false, false},
        {"usb,type=0004,logic=C", "DOR_TAMBOR_ENV_USB2_FORCE_CPLD_UPDATE", false, true},
        {"usb,logic=C", "DOR_TAMBOR_ENV_USB2_FORCE_CPLD_UPDATE", false, true},
        {"usb,type=0004", "", true, false},
        {"sorrel", "", true, false},
    };
    shipAll();
    for (const auto& [kind, variable, isForbidden, happens] : kCases) {
        const TestSettings settings{{variable, "1"}};
        OpenedCable cable(kind);
        cable->setCableOption("skip_cable_update", textOf(isForbidden));
        CableInfo info;
        ASSERT_TRUE(cable.open() && cable->getInfo(info));
        EXPECT_EQ(cable.told().find("do not stop the process") != std::string::npos, happens)
            << kind << cable.told();
        EXPECT_EQ((info.getFlags() & CableInfo::kNeedsUpdate) != 0, isForbidden) << kind;
    }
}

TEST_F(Updates, AreForbiddenByEachWordThatMeansTrue) {
    shipAll();
    for (const char* const word : {"TRUE", "yes", "On", "1"}) {
        SimulatedCables cables({"usb"});
        CableSession session;
        const std::string argument = std::string("avoid_firmware_update=") + word;
        EXPECT_EQ(session.open("dorvel_vantorusb", {"port=USB21", "frequency=6000000", argument.c_str()}),
                  0u);
        EXPECT_EQ(cables.withOptions([](const board::CableOptions& cable) { return cable.logicVersion; }), 1)
            << word;
        std::uint32_t status = 0;
        PelJtag_target_getLockStatus(session, &status);
        EXPECT_EQ(status, PELJTAG_NOTARGET) << word;
    }
}

}  // namespace
}  // namespace DorCommNS
