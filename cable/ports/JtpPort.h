#pragma once

#include <cstdint>
#include <string>

#include "cable/ports/JtpTimer.h"
#include "cable/support/Settings.h"
#include "cable/support/bits/Bits.h"
#include "platform/Export.h"

namespace DorCommNS {

// The physical connection to a cable, which carries the commands of a JtpPeripheral. A transfer that fails
// sets the ErrorCode. One thread at a time.
class DORVEL_API JtpPort {
public:
    // A request to the device has a command of so many bytes.
    static constexpr int kRequestBytes = 4;

    JtpPort() = default;
    JtpPort(const JtpPort&) = delete;
    JtpPort& operator=(const JtpPort&) = delete;
    virtual ~JtpPort();

    // In place of a port's number when the option "electronic_sn" chooses the cable.
    static constexpr int kAnyPort = -1;
    virtual bool open(const char* portName, int portNumber, bool exclusive) = 0;
    // `restore`: nobody else needs the cable, so it may be left as it was found.
    virtual bool close(bool restore) = 0;

    // A request that brings `count` bytes from the device.
    virtual bool read(int count, const std::uint8_t* command, std::uint8_t* data) = 0;
    // What the cable has to say after a command.
    virtual bool read(std::uint8_t* buffer, int length, bool isData) = 0;
    // A request that takes `count` bytes to the device.
    virtual bool write(int count, const std::uint8_t* command, const std::uint8_t* data) = 0;
    // The data of a shift; either buffer may be null. `tdo` has room for whole words of 16 bits.
    virtual bool write(const std::uint8_t* tdi, std::uint8_t* tdo, int bitCount) = 0;
    // A command with up to three arguments.
    virtual bool write(std::uint8_t command, int argumentCount, const std::uint8_t* arguments) = 0;
    // Data, or else the first byte as a command without arguments.
    virtual bool write(const std::uint8_t* buffer, int length, bool isData) = 0;

    // Brings an open cable into step again after another program may have used it.
    virtual bool resume() { return true; }
    virtual bool reset() = 0;
    // Whether the port's timer has run out; then the port is reset.
    virtual bool isTimeout();
    // `probe` is a command that the port may use to find out.
    virtual bool isConnected(std::uint8_t /*probe*/) { return true; }
    // The most bits of one command, by Jtp::ShiftType.
    virtual int getShiftBitCount(int shiftType) = 0;
    virtual bool downloadFirmware(const char* /*path*/) { return true; }
    virtual bool isHSPort() { return false; }

    virtual bool setOption(const char* /*name*/, const char* /*value*/) { return true; }
    // Valid until the next one is asked for.
    virtual const char* getOption(const char* /*name*/) { return kNotSupported; }

    // Sends a command with a stream of `count` slots, and takes in the TDO of `captureCount` of them. The
    // stream begins with as many spare bytes as the option "bulk_header_size" says, which are the port's.
    // `captured` has room for a byte more than there are captures, and at least for two.
    virtual bool runCableCommand(std::uint8_t /*command*/, int /*count*/, std::uint8_t* /*stream*/,
                                 int /*captureCount*/, std::uint8_t* /*captured*/, int /*checkCompletion*/,
                                 int /*extraLength*/, const std::uint8_t* /*extra*/) {
        return false;
    }
    virtual bool getFastOpenFlag() { return isFastOpen_; }

    static std::uint8_t rotateBits(std::uint8_t byte) { return reverseByte(byte); }
    static int getByteCountFromBitCount(int bits) { return byteCount(bits); }
    static int getNibbleCountFromBitCount(int bits) { return bits > 0 ? (bits - 1) / 4 + 1 : 0; }
    // Moves the top `count` bits to the bottom.
    static std::uint8_t adjustShiftData(std::uint8_t value, std::uint8_t count) {
        return static_cast<std::uint8_t>(value >> (8 - count));
    }

protected:
    JtpTimer timer_;
    std::string optionText_;
    bool isFastOpen_ = false;
    std::string wantedSerialNumber_;
};

}  // namespace DorCommNS
