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
// A bool tells success; the ErrorCode may know more of a failure. Scan data are arrays of bits as in Bits.h,
// and absent when they are null or have no bits. Keys and values of options count in either case.
class DORVEL_API Communications {
public:
    Communications() = default;
    Communications(const Communications&) = delete;
    Communications& operator=(const Communications&) = delete;

    // Opens "USB2" or "LPT" with this number, from 0 on; "NULL", which only logs, beside the cable that is
    // open; or with TamborNS::kNewFile and kAppendedFile the file of this name. `speed` is in hertz.
    virtual bool setCable(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode,
                          bool exclusive, const char* serverName, bool flag) = 0;
    // `appExit`: nobody needs the cable any more.
    virtual void close(bool appExit) = 0;
    // With TamborNS::BS_READ_TDO what the last write has captured.
    virtual bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) = 0;
    virtual bool getInfo(CableInfo& info) = 0;

    // Pins are those of TamborNS. One that can't be read gives 0.
    virtual bool setPin(int pin, int value) = 0;
    virtual std::uint8_t readPin(int pin) = 0;
    // Sets the data lines of the wide port to 0.
    virtual bool updatePins(TamborNS::MODE_TYPE mode, bool flag) = 0;
    virtual bool pulsePin(int pin, int count) = 0;
    virtual ~Communications();

    // Only a file goes to the state. A wait of 0 sends what the cable still holds back.
    virtual bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool flag) = 0;
    virtual bool waitTime(std::uint32_t microseconds, bool flag) = 0;
    // For the scans that program and verify.
    virtual void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) = 0;
    virtual void writeComment(const char* text, int length) = 0;

    // A scan, or a part of one, as the scan modes of TamborNS tell. With `tdoBits` it captures; `tdo` is what
    // a file or a verifying scan expects then, and is never written.
    virtual bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
                       const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) = 0;
    virtual bool writeHeader(const char* text, int length) = 0;
    virtual bool startOperation(int retry) = 0;

    virtual bool setCallbackFunction(ProgressFunction function) = 0;
    // False without a function.
    virtual bool callCallbackFunction(Callback& record) { return progress_.callFunction(record); }

    virtual bool scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) = 0;
    virtual bool isFileOutput() = 0;
    virtual bool setCableOption(const char* key, const char* value) = 0;
    // Valid until the next call; "not_supported" for a key that the cable doesn't know.
    virtual const char* getCableOption(const char* key) = 0;
    // By the shortest way; the caller knows where the TAP controller stands.
    virtual bool navigateTAP(std::uint8_t from, std::uint8_t to) = 0;
    virtual bool isConnected(bool report) = 0;
    virtual bool runDiagnostics() = 0;
    // In a file.
    virtual bool gotoState(TamborNS::TAP_STATE state) = 0;
    // Answers the speed before. One that the cable doesn't have leaves that and sets the ErrorCode.
    virtual int setCableSpeed(int speed) = 0;

    // The host's ports of a kind, which the second function frees.
    virtual bool getPortResources(const char* kind, std::list<PortResource*>& ports) = 0;
    virtual bool deletePortResources(std::list<PortResource*>& ports) = 0;
    // The cable's speeds up to this one, or all for 0, the lowest first.
    virtual bool getSpeedTable(std::list<int>& speeds, int maxSpeed) = 0;
    // As JtpPort::runCableCommand.
    virtual bool runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                                 std::uint8_t* readData, int acknowledge, int extraCount,
                                 const std::uint8_t* extra) = 0;

protected:
    DebugTrace trace_;
    CallbackFunction progress_;
};

}  // namespace DorCommNS
