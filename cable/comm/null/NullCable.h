#pragma once

#include <optional>
#include <string_view>

#include "cable/comm/CommIo.h"
#include "cable/comm/files/ReportedFile.h"
#include "platform/Export.h"

namespace DorCommNS {

// A cable without wires. It writes down what it is asked, in a file of the working directory that is named
// after port and mode: "NULL_BS". A symbolic link of that name is refused. Reads leave their buffer as it is.
class DORVEL_API NullCable : public CommIo {
public:
    using CommIo::CommIo;

    bool open(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool appExit) override;
    bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) override;
    bool getInfo(CableInfo& info) override { return describe(info); }
    bool setPin(int pin, int value) override { return log("Set Pin %d to %d.\n", pin, value); }
    std::uint8_t readPin(int pin) override;
    // Notes the pulses, and yet always answers false.
    bool pulsePin(int pin, int count) override;
    bool updatePins(TamborNS::MODE_TYPE, bool) override { return false; }
    bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool flag) override;
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) override;
    void writeComment(const char* text, int length) override;
    bool writeHeader(const char* text, int length) override;
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;
    bool startOperation(int retry) override;
    bool scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) override;
    bool setCableOption(const char* key, const char* value) override;
    const char* getCableOption(const char* key) override;
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override;

private:
    // Without a file nothing fails.
    bool put(std::string_view text);
    bool log(const char* format, const auto&... values) { return put(Port::formatted(format, values...)); }
    bool logBytes(const std::uint8_t* data, int count);
    int shownBytes(int bits, const char* limitSetting, const char* traceFormat) const;

    ReportedFile file_;
    bool exitsAtWait_ = false;
    bool hasOverCurrent_ = false;
    bool hasPullDown_ = false;
};

}  // namespace DorCommNS
