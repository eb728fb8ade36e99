#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "cable/comm/DorComm.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestMessages.h"
#include "tests/support/cables/SimulatedCables.h"

// The cable library's facade before one simulated cable, whose board keeps a record of its clocks.
class OpenedCable {
public:
    using Mode = DorCommNS::TamborNS::MODE_TYPE;

    // A cable as `simboard --cable` takes it. It is still to be opened.
    explicit OpenedCable(const std::string& cable)
        : cables({cable}, {.devices = {*board::findDeviceType("4tlx25")}, .records = true}),
          port_(cable.starts_with("usb") || cable.starts_with("serial") || cable.starts_with("server")
                    ? "USB2"
                    : "LPT") {
        Port_MsgDispatcher::removeMsgMan(Port_MsgDispatcher::getDefaultMsgMan());
    }

    bool open(int speed = DorCommNS::TamborNS::kDefaultSpeed, Mode mode = DorCommNS::TamborNS::MODE_BS) {
        return facade.setCable(port_, 0, speed, mode, false, nullptr, false);
    }
    // Ready to clock the board.
    bool openAndPower(int speed = DorCommNS::TamborNS::kDefaultSpeed) {
        return open(speed) && facade.lock(10) && facade.setCableOption("power", "true");
    }
    DorCommNS::DorComm* operator->() { return &facade; }

    std::string name() {
        DorCommNS::CableInfo info;
        return facade.getInfo(info) && info.getCableName() ? info.getCableName() : "";
    }
    board::Recording clocks() {
        facade.readPin(DorCommNS::TamborNS::CABLE_PIN_RD_TDO);  // comes behind all that is on its way
        return cables.withBoard([](board::Board& board) { return board.recording(); });
    }
    const std::string& told() const { return messages_.text(); }

private:
    const TestConsole console_;
    const Port::TestMessages messages_;

public:
    SimulatedCables cables;
    DorCommNS::DorComm facade;

private:
    const char* port_;
};
