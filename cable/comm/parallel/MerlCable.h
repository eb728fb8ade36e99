#pragma once

#include <memory>

#include "cable/comm/parallel/LptCable.h"
#include "cable/comm/protocol/CableClock.h"
#include "cable/comm/protocol/CableLines.h"
#include "platform/Export.h"

namespace DorCommNS {

// The parallel cables with a controller of their own, on a port in ECP mode: "Merl", and "Sorrel", which has
// a wide port (MODE_SM) and a socket for a device (MODE_ADAPTER) as well.
class DORVEL_API MerlCable final : public LptCable {
public:
    static constexpr char kMerl[] = "Merl", kSorrel[] = "Sorrel";

    explicit MerlCable(CommIo* parent);
    ~MerlCable() override { close(false); }

    // TamborNS::kDefaultSpeed stands for the highest speed of the cable.
    bool open(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool appExit) override;
    bool resume(bool isPowered) override;
    bool setPin(int pin, int value) override { return lines_ && lines_->setPin(pin, value); }
    std::uint8_t readPin(int pin) override;
    bool pulsePin(int pin, int count) override;
    bool updatePins(TamborNS::MODE_TYPE mode, bool flag) override {
        return lines_ && lines_->updatePins(mode, flag);
    }
    using LptCable::waitTime;
    // The cable waits, not the host.
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    // Fails for options that it doesn't know.
    bool setCableOption(const char* key, const char* value) override;
    const char* getCableOption(const char* key) override;
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override {
        translator_.noteMove(from, to);
        return lines_ && lines_->navigate(from, to);
    }
    bool isConnected(bool) override { return lines_ && peripheral().isConnected(); }
    // A Sorrel of the first revisions can't see the power.
    bool hasPoweredTarget() override;
    bool runDiagnostics() override { return lines_ && lines_->runDiagnostics(); }
    int setCableSpeed(int speed) override;
    bool getSpeedTable(std::list<int>& speeds, int maxSpeed) override {
        return clock_.list(speeds, maxSpeed);
    }
    // Only an LptCable that is open for ProgramCable can carry out the update.
    bool needsUpdate(int) override;

private:
    bool shiftBits(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType, bool exits) override;
    bool serialDownload(const std::uint8_t* data, int bits) override {
        return lines_ && lines_->serialDownload(data, bits, *this);
    }
    bool smapWrite(std::uint8_t scanMode, const std::uint8_t* data, int bytes) override;
    bool smapRead(std::uint8_t* data, int bytes) override;
    bool shiftWideport(std::uint8_t* data, int bytes, int shiftType);

    JtpPeripheral& peripheral() { return lines_->peripheral(); }
    bool connect(int speed, bool exclusive);
    bool loadSpeedTable(int type);
    bool setUpMode();
    bool setUpWideport();
    bool changeSpeed(int speed);
    bool waitStep(std::uint32_t microseconds, bool last);
    bool confirmed(int (JtpPeripheral::*run)(int, bool), int count, bool last);
    bool powerOn();
    bool turnOutputsOn();
    bool powerOff();
    bool statusCheck();
    bool checkSorrelStatus();
    std::optional<std::uint8_t> readSorrelStatus();
    void useShiftRead(bool isWanted);
    const char* adapterId();

    std::unique_ptr<CableLines> lines_;  // null while it is closed
    CableClock clock_{"DOR_TAMBOR_ENV_LPT_SETCLOCK_VALUE"};
    TamborNS::MODE_TYPE mode_ = TamborNS::MODE_BS;
    bool isSorrel_ = false;
    int revision_ = 0;
    bool exitsAtWait_ = false;  // a wait is clocks, and the last one leaves Run-Test/Idle
    bool skipsStatusCheck_ = false;
    bool forcesUpdate_;
    bool allowsShiftRead_;
};

}  // namespace DorCommNS
