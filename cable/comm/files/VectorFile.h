#pragma once

#include "cable/comm/CommIo.h"

namespace DorCommNS {

// A file in place of a cable: what is written goes into it, and nothing ever comes back.
//
// It is opened with its path as the port's name and the number TamborNS::kNewFile or kAppendedFile. An
// operation whose text doesn't reach the file fails with an error message and the ErrorCode kTransferFailed,
// as do all later ones; close() can tell it only in these two ways.
class DORVEL_API VectorFile : public CommIo {
public:
    bool read(std::uint8_t, std::uint8_t*, int) override { return true; }
    bool getInfo(CableInfo& info) override { return describe(info); }
    bool setPin(int, int) override { return true; }
    std::uint8_t readPin(int) override { return 0; }
    bool pulsePin(int, int) override { return false; }
    bool updatePins(TamborNS::MODE_TYPE, bool) override { return false; }
    void setWaitTimeAndRetries(std::uint32_t, std::uint8_t) override {}
    bool startOperation(int) override { return true; }

protected:
    static bool isFileNumber(int portNumber) {
        return portNumber == TamborNS::kNewFile || portNumber == TamborNS::kAppendedFile;
    }
    // Sets what getInfo() tells.
    void remember(const std::string& path, int portNumber, int speed) {
        cableName_ = portName_ = path;
        portNumber_ = portNumber;
        speed_ = speed;
    }
};

}  // namespace DorCommNS
