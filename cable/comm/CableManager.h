#pragma once

#include <memory>

#include "cable/comm/CommIo.h"
#include "cable/comm/Communications.h"
#include "cable/comm/parallel/LptCable.h"
#include "platform/Export.h"

namespace DorCommNS {

// The cables of a CommManager: the one that a port's name asks for, and perhaps the null cable beside it,
// which logs the same operations. The options "fast_open" and "skip_cable_update" may be set before a cable
// is open.
class DORVEL_API CableManager : public CommIo {
public:
    explicit CableManager(Communications& owner) : owner_(owner) {}
    ~CableManager() override { CableManager::close(false); }

    bool open(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool appExit) override;
    using CommIo::resume;
    bool resume() { return !cable_ || cable_->resume(isPowered_); }
    bool isOpen() const { return cable_ || log_; }
    bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) override;
    bool getInfo(CableInfo& info) override;
    bool setPin(int pin, int value) override;
    std::uint8_t readPin(int pin) override { return cable_ ? cable_->readPin(pin) : 0; }
    bool pulsePin(int pin, int count) override;
    bool updatePins(TamborNS::MODE_TYPE mode, bool flag) override {
        return cable_ && cable_->updatePins(mode, flag);
    }
    bool waitTime(TamborNS::TAP_STATE, std::uint32_t microseconds, bool flag) override {
        return waitTime(microseconds, flag);
    }
    // A wait of 0 also finds out whether the cable is still there: not every port notices. Its target may be
    // without power.
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) override;
    void writeComment(const char* text, int length) override;
    bool writeHeader(const char* text, int length) override {
        return !log_ || log_->writeHeader(text, length);
    }
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;
    bool startOperation(int retry) override;
    bool callCallbackFunction(Callback& record) override { return owner_.callCallbackFunction(record); }
    bool scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) override;
    bool setCableOption(const char* key, const char* value) override;
    // "power" tells whether the outputs were turned on.
    const char* getCableOption(const char* key) override;
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override;
    bool isConnected(bool report) override;
    bool runDiagnostics() override;
    // A Merl cable is driven as a legacy one at the speed of that, LptCable::kSpeed, and as itself again
    // above it. The answer is 0 when this changes.
    int setCableSpeed(int speed) override;
    bool getSpeedTable(std::list<int>& speeds, int maxSpeed) override {
        return cable_ && cable_->getSpeedTable(speeds, maxSpeed);
    }
    bool updateCable(int) override;
    bool playUpdate(const std::string& path, bool printsComments) override;
    bool needsUpdate(int) override;
    bool runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                         std::uint8_t* readData, int acknowledge, int extraCount,
                         const std::uint8_t* extra) override;

private:
    // The arguments of an open.
    struct Opening {
        std::string portName;
        int portNumber = 0;
        int speed = 0;
        TamborNS::MODE_TYPE mode = TamborNS::MODE_BS;
        bool isExclusive = false;
        bool flag = false;

        bool open(CommIo& cable) const {
            return cable.open(portName.c_str(), portNumber, speed, mode, isExclusive, flag);
        }
    };

    std::unique_ptr<CommIo> openUsb(const Opening& opening);
    std::unique_ptr<CommIo> openParallel(const Opening& opening);
    std::unique_ptr<CommIo> openLegacy(const Opening& opening, LptCable::Purpose purpose);
    bool isCable(std::string_view name);
    void switchParallelCable(int speed);
    bool updateSorrel();
    bool isThere(bool report);
    template <class Operation>
    bool onBoth(Operation operation);

    Communications& owner_;
    std::unique_ptr<CommIo> cable_;
    std::unique_ptr<CommIo> log_;  // the null cable
    Opening opening_;              // of the cable
    bool isPowered_ = false;
    bool skipsUpdate_ = false;
    bool needsUpdate_ = false;
};

}  // namespace DorCommNS
