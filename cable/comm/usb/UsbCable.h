#pragma once

#include <memory>
#include <optional>

#include "cable/comm/protocol/CableClock.h"
#include "cable/comm/protocol/CableLines.h"
#include "cable/comm/stream/StreamCable.h"
#include "cable/support/CableData.h"
#include "platform/Export.h"

namespace DorCommNS {

// The cables "Vantor USB" and "Vantor USB II", over libusb or, with DOR_TAMBOR_USE_CLASS_DRIVER, as a serial
// port. For boundary scan it collects what it can and sends it in large transfers, so a failure may show only
// in a later operation; a wait of 0 sends everything.
//
// Options beside those of Communications, most of them "true" or not:
//   "blink_led"              the cable's LED blinks
//   "buffered_mode"          operations are collected; for boundary scan on at first
//   "nav_before_shift"       a scan goes from Run-Test/Idle to its Shift state by itself; on at first
//   "alias"                  the name that getInfo() tells
// and those for the supplies and the ground that some of these cables have for the target:
//   "vfs", "vpp"             all supplies, or only the one for programming
//   "vfs_level"              "1.8", "2.5" or "3.3", in volts
//   "vfs_pd_resistor_check"  the cable checks the pull-down resistor
//   "use_pgnd"               "power" also switches the programmable ground; on at first
//   "set_pgnd_level"         "high" or not
// It tells "electronic_sn" and "cpld_version", and whether there is a "vfs_over-current_fault" or a
// "vpp_over-current_fault".
class DORVEL_API UsbCable : public StreamCable {
public:
    explicit UsbCable(CommIo* parent);
    ~UsbCable() override;

    bool open(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool appExit) override;
    bool resume(bool isPowered) override;
    bool getInfo(CableInfo& info) override;
    bool setPin(int pin, int value) override;
    std::uint8_t readPin(int pin) override;
    bool pulsePin(int pin, int count) override;
    bool updatePins(TamborNS::MODE_TYPE mode, bool flag) override;
    using StreamCable::waitTime;
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    bool setCableOption(const char* key, const char* value) override;
    const char* getCableOption(const char* key) override;
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override;
    bool isConnected(bool report) override;
    bool hasPoweredTarget() override { return lines_ && lines_->readTargetVoltage().value_or(false); }
    bool runDiagnostics() override;
    int setCableSpeed(int speed) override;
    bool getSpeedTable(std::list<int>& speeds, int maxSpeed) override {
        return clock_.list(speeds, maxSpeed);
    }
    // Programs the cable's logic. The target gets no clock meanwhile.
    bool updateCable(int) override;
    // Answers whether the installation has newer logic. If it has newer firmware for the cable's
    // microcontroller, this call loads that at once.
    bool needsUpdate(int) override;
    bool runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                         std::uint8_t* readData, int acknowledge, int extraCount,
                         const std::uint8_t* extra) override;

private:
    enum Type : unsigned {
        kFirstGeneration = 4,
        kSecondGeneration = 5,
        kEmbedded = 6,
        kSecondGenerationEmbedded = 7,  // counts as kSecondGeneration
        kWithoutSerialNumber = 0x0605,
    };
    // Words of a second-generation cable.
    enum WordOption : std::uint8_t {
        kControlWord = 0x20,
        kLedWord = 0x21,
        kDoneWord = 0x80,
        kStatusWord = 0xA0,
    };
    // The version of logic that was never programmed.
    static constexpr int kErased = 0xFFFF;
    struct Option;

    bool shiftBits(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType, bool exits) override;
    bool serialDownload(const std::uint8_t* data, int bits) override;

    JtpPeripheral& peripheral() { return lines_->peripheral(); }
    bool connect(int speed);
    bool identify(int speed);
    bool setUpLines();
    bool renumerate();
    bool statusCheck();
    bool changeSpeed(int speed);

    bool isBuffered() { return isTrue(peripheral().getOption("buffered_mode")); }
    bool setBuffered(bool isOn) { return peripheral().setOption("buffered_mode", textOf(isOn)); }
    // As the mode and the environment want it.
    bool restoreBuffering();
    template <class Operation>
    bool unbuffered(Operation operation);
    bool flush() { return peripheral().timeWait(0, false) == 0; }
    void keepLevels();
    bool waitStep(std::uint32_t microseconds, bool last);
    bool shiftThroughPins(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, bool exits);

    bool powerOn();
    bool powerOff();
    bool changeControlWord(unsigned clear, unsigned set);
    bool writeWordOption(std::uint8_t option, unsigned value);
    std::optional<unsigned> readWord(std::uint8_t command, std::uint8_t option);
    std::optional<unsigned> readWordOption(WordOption option);
    bool readSystemStatus();

    void updateFirmware(const CableFiles& files);
    std::optional<int> readVersionRegister(int number);
    std::optional<int> readLogicVersion();
    static int logicFileVersion(const std::string& path);
    bool isDone();

    bool updateProm();
    bool isPromCurrent(const std::string& file, bool hasLoadedFpga);
    bool programCableFirmware(bool isFpga);
    bool playIntoOwnChain(const std::string& file);
    bool playIntoProm(const std::string& file);

    std::unique_ptr<CableLines> lines_;  // null while it is closed
    CableClock clock_{"DOR_TAMBOR_ENV_USB2_SETCLOCK_VALUE"};
    TamborNS::MODE_TYPE mode_ = TamborNS::MODE_BS;
    bool isExclusive_ = false;
    unsigned type_ = 0;
    unsigned controlWord_ = 0;
    unsigned systemStatus_ = 0;
    int logicVersion_ = 0;

    bool exitsAtWait_ = false;  // a wait is clocks, and the last one leaves Run-Test/Idle
    bool skipsStatusCheck_ = false;
    bool usesProgrammableGround_;
    bool forcesLogicUpdate_;
    bool usesClassDriver_;

    // The roads to the cable's own chain during an update: edge by edge, or in the update stream.
    bool isPinLevel_ = false;
    bool isUpdatingCpld_ = false;
};

}  // namespace DorCommNS
