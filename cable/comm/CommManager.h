#pragma once

#include <array>
#include <vector>

#include "cable/comm/CableManager.h"
#include "cable/comm/Communications.h"
#include "cable/comm/files/FileManager.h"
#include "platform/Export.h"

namespace DorCommNS {

// Takes every operation to the cable or the vector file that is open, with the bits of each byte in the order
// that the scan mode has there. If the environment variable DOR_TAMBOR_SHOWSVFINLOG is set, it also writes
// the scans of a cable into the file "TEMP_SVF.svf". DorComm uses one for the cables of its own machine, and
// adds the locks.
class DORVEL_API CommManager : public Communications {
public:
    CommManager();
    ~CommManager() override { CommManager::close(false); }

    // Also loads newer logic into the cable if the installation has some, unless the option
    // "skip_cable_update" forbids it.
    bool setCable(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
                  const char* serverName, bool flag) override;
    void close(bool appExit) override;
    bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) override;
    bool getInfo(CableInfo& info) override;
    bool setPin(int pin, int value) override;
    std::uint8_t readPin(int pin) override { return cableSide_.readPin(pin); }
    bool updatePins(TamborNS::MODE_TYPE mode, bool flag) override {
        return cableSide_.updatePins(mode, flag);
    }
    bool pulsePin(int pin, int count) override;
    bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool flag) override;
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) override;
    void writeComment(const char* text, int length) override;
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;
    bool writeHeader(const char* text, int length) override;
    bool startOperation(int retry) override { return side().startOperation(retry); }
    bool setCallbackFunction(ProgressFunction function) override;
    bool scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) override;
    bool isFileOutput() override { return state_ == State::File; }
    bool setCableOption(const char* key, const char* value) override;
    const char* getCableOption(const char* key) override;
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override;
    bool isConnected(bool report) override;
    bool runDiagnostics() override;
    bool gotoState(TamborNS::TAP_STATE state) override { return side().gotoState(state); }
    int setCableSpeed(int speed) override { return hasCable() ? cableSide_.setCableSpeed(speed) : 0; }
    bool getPortResources(const char* kind, std::list<PortResource*>& ports) override;
    bool deletePortResources(std::list<PortResource*>& ports) override;
    bool getSpeedTable(std::list<int>& speeds, int maxSpeed) override {
        return hasCable() && cableSide_.getSpeedTable(speeds, maxSpeed);
    }
    bool runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                         std::uint8_t* readData, int acknowledge, int extraCount,
                         const std::uint8_t* extra) override;

    // Brings the open cable into step after another program may have used it, as CommIo::resume() does.
    bool resume() { return !hasCable() || cableSide_.resume(); }

    // Gives the target so many clocks. Only a vector file has the TAP controller go to the state first.
    bool waitTck(TamborNS::TAP_STATE state, std::uint32_t count);
    bool waitTck(std::uint32_t count);

private:
    enum class State { Closed, Cable, File };

    bool hasCable() const { return state_ == State::Cable; }
    CommIo& side() { return hasCable() ? static_cast<CommIo&>(cableSide_) : fileSide_; }
    template <class Operation>
    bool mirrored(Operation operation);
    bool pulseTck(std::uint32_t count);

    CableManager cableSide_{*this};
    FileManager fileSide_{*this};
    State state_ = State::Closed;
    bool reversesBits_;
    bool mirrors_;
    std::array<std::vector<std::uint8_t>, 4> reversed_;
};

}  // namespace DorCommNS
