#pragma once

#include <string>

#include "cable/comm/Communications.h"
#include "cable/comm/server/ServerLink.h"

namespace DorCommNS {

// A cable that a cable server holds: each operation is a request to it. Servers know MODE_BS only. An
// operation whose reply doesn't come, or makes no sense, fails with the ErrorCode kTransferFailed, and so
// does a move, clock, wait, plain scan or read that the server refuses.
class DORVEL_API CableServerClient final : public Communications {
public:
    // Connects to nobody yet. With `usesPipe` most requests go through the local socket "tambor0" from the
    // moment that a cable is open, if the server has one.
    CableServerClient(const std::string& host, int port, bool usesPipe,
                      const ServerLink::Patience& patience = {});

    bool connect() { return link_.connect(); }
    // Connects, and asks whether it is ready; a message tells when nobody is there.
    bool checkServer();

    // Whether the last request had a whole reply, so that a false was the server's own.
    bool hasAnswered() const { return link_.isGood(); }

    // Asks once for the cable's lock, without waiting for it.
    bool lock();
    bool unlock();
    // Gives the cable its speed back, and its outputs if they were on, after another client may have used it.
    bool resume();
    bool waitTck(std::uint32_t count);

    bool setCable(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
                  const char* serverName, bool flag) override;
    void close(bool appExit) override;
    bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) override;
    bool getInfo(CableInfo& info) override;
    bool setPin(int pin, int value) override;
    std::uint8_t readPin(int pin) override;
    bool updatePins(TamborNS::MODE_TYPE mode, bool flag) override;
    bool pulsePin(int pin, int count) override;
    bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool flag) override;
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) override;
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;
    bool startOperation(int retry) override;
    bool setCableOption(const char* key, const char* value) override;
    // The text has 31 characters at most. For "power" the server isn't asked: the answer is what was set
    // here.
    const char* getCableOption(const char* key) override;
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override;
    bool isConnected(bool report) override;
    bool runDiagnostics() override;
    bool gotoState(TamborNS::TAP_STATE state) override;
    int setCableSpeed(int speed) override;
    bool getPortResources(const char* kind, std::list<PortResource*>& ports) override;
    bool deletePortResources(std::list<PortResource*>& ports) override;
    bool getSpeedTable(std::list<int>& speeds, int maxSpeed) override;
    // `data` has two bytes for every eight bits; the extra bytes aren't sent.
    bool runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                         std::uint8_t* readData, int acknowledge, int extraCount,
                         const std::uint8_t* extra) override;

    // Of these the server hears nothing.
    void writeComment(const char*, int) override {}
    bool writeHeader(const char*, int) override { return true; }
    bool scanEndState(TamborNS::SCAN_MODE, TamborNS::TAP_STATE) override { return true; }
    bool isFileOutput() override { return false; }
    bool setCallbackFunction(ProgressFunction) override { return false; }

private:
    bool readStatusAndBits(ServerLink& reply, std::uint8_t* data, int bits);

    ServerLink link_;
    std::string host_;
    bool usesPipe_;
    // For resume(). CableManager has this for a cable of this machine, which it may also have to open anew.
    bool isPowered_ = false;
    int speed_ = 0;  // not above 0 for the cable's default
    std::string optionReply_;
    platform::Timeout programmingTime_{};  // that a scan may spend on waits and retries
};

}  // namespace DorCommNS
