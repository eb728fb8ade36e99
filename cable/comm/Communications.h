#pragma once

#include <cstdint>
#include <list>

#include "cable/support/CableInfo.h"
#include "cable/support/Callback.h"
#include "cable/support/DebugTrace.h"
#include "cable/support/TamborNS.h"
#include "platform/Export.h"

namespace DorCommNS {

class PortResource;

// What a client does with a download cable, or with a vector file in its place. One thread at a time.
//
// Functions answer true for success; the ErrorCode may know more of a failure. Scan data are arrays of bits
// as in Bits.h, and absent when they are null or have no bits. Keys and values of options count in either
// case.
class DORVEL_API Communications {
public:
    Communications() = default;
    Communications(const Communications&) = delete;
    Communications& operator=(const Communications&) = delete;

    // Opens "USB2" or "LPT" with this number, from 0 on; "NULL", which only logs, beside the cable that is
    // open; or, when the number is TamborNS::kNewFile or kAppendedFile, the vector file of this name.
    //   speed       the frequency of TCK in hertz, or TamborNS::kDefaultSpeed
    //   exclusive   no other program may open the same parallel port meanwhile
    //   serverName  the cable server that has the cable; null for a cable of this machine
    //   flag        has no effect
    virtual bool setCable(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode,
                          bool exclusive, const char* serverName, bool flag) = 0;
    // With `appExit` the cable is left as it was found, since nobody else needs it any more.
    virtual void close(bool appExit) = 0;
    // Copies the first bits that the last write has captured, when the mode is TamborNS::BS_READ_TDO. With
    // SM_READ it reads from the wide port.
    virtual bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) = 0;
    virtual bool getInfo(CableInfo& info) = 0;

    // A pin is one of TamborNS::CABLE_PIN_..., and the value 1 sets it. One that can't be read gives 0.
    virtual bool setPin(int pin, int value) = 0;
    virtual std::uint8_t readPin(int pin) = 0;
    // Sets the data lines of the wide port to 0, and fails in every mode but TamborNS::MODE_SM. The cable
    // gets `flag` as the control byte of that command.
    virtual bool updatePins(TamborNS::MODE_TYPE mode, bool flag) = 0;
    // Sets and clears the pin `count` times.
    virtual bool pulsePin(int pin, int count) = 0;
    virtual ~Communications();

    // Waits where the TAP controller stands; only a vector file has it go to `state` first. A wait of 0 sends
    // what the cable still holds back. `flag` has no effect.
    virtual bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool flag) = 0;
    virtual bool waitTime(std::uint32_t microseconds, bool flag) = 0;
    // How long a cable waits after each scan that programs (BS_..._PROGRAM), and how often it repeats one
    // that has failed.
    virtual void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) = 0;
    // Writes `length` characters into a vector file. A cable ignores them.
    virtual void writeComment(const char* text, int length) = 0;

    // Shifts a scan or a part of one; the scan modes of TamborNS say which. The cable captures TDO for read()
    // if `tdoBits` isn't 0. `tdo` is never written: it is what a vector file or a verifying scan expects, and
    // the set bits of `tdoMask` are those that it compares.
    virtual bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
                       const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) = 0;
    // Writes the text into a vector file, and behind it the statements that bring the chain to Run-Test/Idle.
    virtual bool writeHeader(const char* text, int length) = 0;
    // From now on a STAPL file has a comparing scan tried up to `retry` times. Cables and other files ignore
    // it.
    virtual bool startOperation(int retry) = 0;

    // The function hears of the progress of long operations; null ends that.
    virtual bool setCallbackFunction(ProgressFunction function) = 0;
    // Calls that function and answers what it does; false without one.
    virtual bool callCallbackFunction(Callback& record) { return progress_.callFunction(record); }

    // Writes into a vector file in which state the following scans of this register end. A cable ignores it.
    virtual bool scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) = 0;
    // Whether a vector file is open, not a cable.
    virtual bool isFileOutput() = 0;
    // Options of vector files are described at their classes, further ones of USB cables at UsbCable. Cables
    // have these, where any value but "true", "yes", "on" and "1" turns off what can be on:
    //   "power"                    the cable's outputs; fails when the target has no voltage
    //   "adjust_speed"             the highest speed that isn't above this one, in hertz
    //   "set_shift_mode"           "shift_ir" when a scan that begins with BS_CONTINUE_SCAN or BS_EXIT_SCAN
    //                              is one of the instruction register
    //   "enable_pad_bits"          scans get their headers and trailers; on at first
    //   "use_shift_read"           data scans only read, with TDI low; "power" turns it off
    //   "exit_rti"                 a wait is made of clocks, and the last one leaves Run-Test/Idle
    //   "skip_cable_status_check"  the next check of the target's voltage is left out
    //   "skip_cable_update"        setCable() loads no newer logic into the cable
    //   "fast_open"                setCable() leaves out the tests that take time
    virtual bool setCableOption(const char* key, const char* value) = 0;
    // Cables tell "cable_type" and "current_speed", among others. The text is valid until the next call; it
    // is "not_supported" for a key that the cable doesn't know.
    virtual const char* getCableOption(const char* key) = 0;
    // Moves the TAP controller by the shortest way between two TamborNS::TAP_STATEs. The cable doesn't know
    // where the controller stands: `from` has to be right.
    virtual bool navigateTAP(std::uint8_t from, std::uint8_t to) = 0;
    // Whether the cable answers and, as far as it can see that, its target has power. With `report` a message
    // tells when it doesn't answer.
    virtual bool isConnected(bool report) = 0;
    // Tests a cable whose outputs a loopback board leads back to it, in place of a target.
    virtual bool runDiagnostics() = 0;
    // Writes a move to this state into a vector file. A cable does nothing: navigateTAP() moves its target.
    virtual bool gotoState(TamborNS::TAP_STATE state) = 0;
    // Changes the frequency of TCK, in hertz, and answers the one before. A speed that the cable doesn't have
    // changes nothing and sets the ErrorCode.
    virtual int setCableSpeed(int speed) = 0;

    // Appends the host's ports of a kind, "LPT", "COM", "USB" or "USB2". The second function frees them and
    // empties the list.
    virtual bool getPortResources(const char* kind, std::list<PortResource*>& ports) = 0;
    virtual bool deletePortResources(std::list<PortResource*>& ports) = 0;
    // Replaces the list by the cable's speeds up to this one, or all for 0, the lowest first.
    virtual bool getSpeedTable(std::list<int>& speeds, int maxSpeed) = 0;
    // Sends a USB cable one of its own commands. JtpPort::runCableCommand() has the same arguments in the
    // same order, and explains them.
    virtual bool runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                                 std::uint8_t* readData, int acknowledge, int extraCount,
                                 const std::uint8_t* extra) = 0;

protected:
    DebugTrace trace_;
    CallbackFunction progress_;
};

}  // namespace DorCommNS
