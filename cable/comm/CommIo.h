#pragma once

#include <cstdint>
#include <list>
#include <string>
#include <string_view>

#include "cable/support/CableInfo.h"
#include "cable/support/Callback.h"
#include "cable/support/DebugTrace.h"
#include "cable/support/TamborNS.h"
#include "platform/Export.h"

namespace DorCommNS {

// Whether the object of a cable knows this option by itself, be it set or asked for. Any other reaches the
// cable, for which its lock is needed.
DORVEL_API bool isKeptOption(std::string_view key);

// One cable or one output file. Communications.h tells what the operations mean; those with a body here are
// the ones that an object may have no use for.
class DORVEL_API CommIo {
public:
    // The parent, which may be null, passes the progress on to the user.
    explicit CommIo(CommIo* parent = nullptr) : parent_(parent) {}
    CommIo(const CommIo&) = delete;
    CommIo& operator=(const CommIo&) = delete;

    virtual bool open(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode,
                      bool exclusive, bool flag) = 0;
    virtual void close(bool appExit) = 0;
    // Another program may have used the cable since, or have been killed in the middle of a transfer. This
    // gives the cable the settings back that it has by this object's account, and turns its outputs on if
    // `isPowered`. The target gets no clock.
    virtual bool resume(bool /*isPowered*/) { return true; }
    virtual bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) = 0;
    virtual bool getInfo(CableInfo& info) = 0;
    virtual bool setPin(int pin, int value) = 0;
    virtual std::uint8_t readPin(int pin) = 0;
    virtual bool pulsePin(int pin, int count) = 0;
    virtual bool updatePins(TamborNS::MODE_TYPE mode, bool flag) = 0;
    virtual bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool flag) = 0;
    virtual bool waitTime(std::uint32_t microseconds, bool flag) = 0;
    virtual void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) = 0;
    virtual void writeComment(const char* /*text*/, int /*length*/) {}
    virtual bool writeHeader(const char* /*text*/, int /*length*/) { return true; }
    virtual ~CommIo();
    virtual bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
                       const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) = 0;
    virtual bool startOperation(int retry) = 0;
    virtual bool callCallbackFunction(Callback& record) {
        return parent_ && parent_->callCallbackFunction(record);
    }
    virtual bool scanEndState(TamborNS::SCAN_MODE, TamborNS::TAP_STATE) { return true; }
    virtual bool setCableOption(const char* /*key*/, const char* /*value*/) { return true; }
    virtual const char* getCableOption(const char* /*key*/) { return kNotSupported; }
    virtual bool navigateTAP(std::uint8_t /*from*/, std::uint8_t /*to*/) { return true; }
    // Whether the cable answers, which is all that a transfer needs.
    virtual bool isConnected(bool /*report*/) { return true; }
    // False when the cable sees that its target has no power.
    virtual bool hasPoweredTarget() { return true; }
    virtual bool runDiagnostics() { return true; }
    virtual bool gotoState(TamborNS::TAP_STATE) { return true; }
    virtual int setCableSpeed(int /*speed*/) { return 0; }
    virtual bool waitTck(TamborNS::TAP_STATE, std::uint32_t /*count*/) { return true; }
    virtual bool waitTck(std::uint32_t /*count*/) { return true; }
    virtual bool getSpeedTable(std::list<int>& /*speeds*/, int /*maxSpeed*/) { return false; }
    // needsUpdate() answers whether the installation has newer logic for the cable, which updateCable() loads
    // into it. Their arguments have no effect.
    virtual bool updateCable(int) { return true; }
    virtual bool needsUpdate(int) { return false; }
    virtual bool runCableCommand(std::uint8_t /*command*/, int /*bits*/, std::uint8_t* /*data*/,
                                 int /*readBits*/, std::uint8_t* /*readData*/, int /*acknowledge*/,
                                 int /*extraCount*/, const std::uint8_t* /*extra*/) {
        return false;
    }
    // Whether open() leaves out the tests that take time.
    virtual bool getFastOpenFlag() { return isFastOpen_; }
    // Plays a DSVF file with which a cable programs its own logic.
    virtual bool playUpdate(const std::string& path, bool printsComments) {
        return parent_ && parent_->playUpdate(path, printsComments);
    }

protected:
    // Fills the record with the members from portName_ to serverName_.
    bool describe(CableInfo& info) const;
    // What getCableOption() returns for this value, whose text has to outlive the call.
    const char* reply(std::string value) { return (optionReply_ = std::move(value)).c_str(); }

    CommIo* parent_;
    DebugTrace trace_;
    std::string optionReply_;
    bool isFastOpen_ = false;

    std::string portName_;
    int portNumber_ = 0;
    int speed_ = 0;
    std::string cableName_, serialNumber_, alias_, serverName_;
};

}  // namespace DorCommNS
