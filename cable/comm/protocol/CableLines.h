#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "cable/comm/CommIo.h"
#include "cable/ports/JtpPeripheral.h"
#include "platform/Export.h"

namespace DorCommNS {

struct CableVersion {
    int type;
    int revision;
};

// The wires of a cable that has a controller of its own: its peripheral, and the levels that it was last told
// to drive. A cable has this for as long as it is open.
class DORVEL_API CableLines {
public:
    // Makes the peripheral with a port of this type, one of those that JtpAPI::CreatePort() knows. The port
    // is still closed. Null, with a message, when either can't be made.
    static std::unique_ptr<CableLines> create(const char* portType, TamborNS::MODE_TYPE mode);
    CableLines(std::unique_ptr<JtpPeripheral> peripheral, TamborNS::MODE_TYPE mode)
        : peripheral_(std::move(peripheral)), mode_(mode) {}

    JtpPeripheral& peripheral() { return *peripheral_; }

    // Asks the cable, and shows the answer in a status message. Nothing when the cable doesn't answer.
    std::optional<CableVersion> readVersion();

    // These do what Communications says of them; in MODE_SM they go to the wide port.
    bool setPin(int pin, int value);
    std::uint8_t readPin(int pin);
    // Sets and clears the pin so many times.
    bool togglePin(int pin, int count);
    bool updatePins(TamborNS::MODE_TYPE mode, bool flag);
    bool navigate(std::uint8_t from, std::uint8_t to);

    // Does what StreamCable::shiftBits() promises.
    bool shift(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType, bool exits);
    // Drives the levels again that the cable may have lost, with TCK low.
    bool restore();
    // Sends the data of a serial configuration and reports the progress to `cable`. If the progress function
    // answers true, the download stops and fails.
    bool serialDownload(const std::uint8_t* data, int bits, CommIo& cable);

    // The levels that waits and runs of clocks keep: bit 0 is TDI and bit 1 TMS.
    std::uint8_t levels() const { return lines_; }
    bool tms() const;
    // These note what the cable drives; they send nothing.
    void noteTms(bool level);
    void noteAllLow() { lines_ = 0; }
    void noteControl(std::uint8_t control) { control_ = control; }

    // Whether the target has its reference voltage. Nothing when the cable doesn't answer.
    std::optional<bool> readTargetVoltage();
    // The same as a condition: without the voltage an error message names the cable's LED, and the ErrorCode
    // is set.
    bool hasTargetVoltage(const char* cableName);
    // Needs the board that leads the cable's outputs back to TDO.
    bool runDiagnostics();

private:
    bool loopsLinesBack();
    bool loopsDataBack();

    std::unique_ptr<JtpPeripheral> peripheral_;
    TamborNS::MODE_TYPE mode_;
    std::uint8_t lines_ = 0x80;
    std::uint8_t control_ = 0x80;
};

// Ends an open() by telling the user how it went, and answers `isOpen`. A failure without an ErrorCode gets
// kConnectionFailed.
bool reportConnection(bool isOpen);

}  // namespace DorCommNS
