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
    // The bytes of the command of a request, with which one talks to the cable's microcontroller.
    static constexpr int kRequestBytes = 4;

    JtpPort() = default;
    JtpPort(const JtpPort&) = delete;
    JtpPort& operator=(const JtpPort&) = delete;
    virtual ~JtpPort();

    // Stands for the port's number in open() when the option "electronic_sn" chooses the cable.
    static constexpr int kAnyPort = -1;
    // An `exclusive` user is the only one of a parallel port; USB ports ignore this.
    virtual bool open(const char* portName, int portNumber, bool exclusive) = 0;
    // With `restore` the cable is left as it was found, since nobody else needs it.
    virtual bool close(bool restore) = 0;

    // Sends a request of kRequestBytes, to which the cable answers with `count` bytes.
    virtual bool read(int count, const std::uint8_t* command, std::uint8_t* data) = 0;
    // Reads the answer to a command that was written before. `isData` has no effect.
    virtual bool read(std::uint8_t* buffer, int length, bool isData) = 0;
    // Sends a request of kRequestBytes, and `count` bytes of data with it.
    virtual bool write(int count, const std::uint8_t* command, const std::uint8_t* data) = 0;
    // Sends the data of a shift and reads what comes back; either buffer may be null. `tdo` has room for
    // whole words of 16 bits.
    virtual bool write(const std::uint8_t* tdi, std::uint8_t* tdo, int bitCount) = 0;
    // Sends a command with up to three arguments.
    virtual bool write(std::uint8_t command, int argumentCount, const std::uint8_t* arguments) = 0;
    // Sends data or, unless `isData`, the one byte of a command without arguments.
    virtual bool write(const std::uint8_t* buffer, int length, bool isData) = 0;

    // Brings an open cable into step again after another program may have used it.
    virtual bool resume() { return true; }
    virtual bool reset() = 0;
    // Whether the port's timer has run out; then the port is reset.
    virtual bool isTimeout();
    // `probe` is a command that the port may use to find out.
    virtual bool isConnected(std::uint8_t /*probe*/) { return true; }
    // The most bits that one command for a shift of this Jtp::ShiftType can have.
    virtual int getShiftBitCount(int shiftType) = 0;
    // Loads a file in Intel's hexadecimal format into the cable's microcontroller.
    virtual bool downloadFirmware(const char* /*path*/) { return true; }
    // Whether this is a port of high-speed USB.
    virtual bool isHSPort() { return false; }

    virtual bool setOption(const char* /*name*/, const char* /*value*/) { return true; }
    // The text is valid until the next option is asked for.
    virtual const char* getOption(const char* /*name*/) { return kNotSupported; }

    // Sends a command with a stream of `count` slots (JtpBitBuffer.h), and takes in the TDO of `captureCount`
    // of them. Only USB ports can do this.
    //
    // The stream begins with as many spare bytes as the option "bulk_header_size" says, which the port
    // overwrites. `captured` has room for a byte more than there are captures, and at least for two. If
    // `checkCompletion` isn't 0, the cable has to confirm the command at the end. The `extraLength` bytes of
    // `extra` follow the command itself, before the stream.
    virtual bool runCableCommand(std::uint8_t /*command*/, int /*count*/, std::uint8_t* /*stream*/,
                                 int /*captureCount*/, std::uint8_t* /*captured*/, int /*checkCompletion*/,
                                 int /*extraLength*/, const std::uint8_t* /*extra*/) {
        return false;
    }
    // Whether open() leaves out the tests that take time.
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
