#pragma once

#include <array>
#include <chrono>
#include <memory>
#include <span>
#include <vector>

#include "cable/ports/JtpPort.h"
#include "platform/Export.h"

namespace platform {
class UsbDevice;
}

namespace DorCommNS {

class Access;

// The port of the USB cables: commands are vendor requests, data go through two bulk pipes. Cables are the
// devices that DOR_TAMBOR_ENV_USB2_IDS names, numbered in the order of their buses and addresses. The
// interface is claimed for one operation at a time, so that several programs can have a cable open.
//
// After a transfer that broke off nobody knows which bytes belong to which command. From then on, and after a
// stream that the cable refused, all transfers fail, until the port is closed and opened again.
class DORVEL_API JtpPortUsb : public JtpPort {
public:
    JtpPortUsb();
    ~JtpPortUsb() override;

    // Takes the cable of this number, or with the option "electronic_sn" the one that has that serial number.
    // Fails when it is open already.
    bool open(const char* portName, int portNumber, bool exclusive) override;
    bool close(bool restore) override;

    bool read(int count, const std::uint8_t* command, std::uint8_t* data) override;
    // The answer that came with the last command, while there is some of it.
    bool read(std::uint8_t* buffer, int length, bool isData) override;
    bool write(int count, const std::uint8_t* command, const std::uint8_t* data) override;
    bool write(const std::uint8_t* tdi, std::uint8_t* tdo, int bitCount) override;
    bool write(std::uint8_t command, int argumentCount, const std::uint8_t* arguments) override;
    bool write(const std::uint8_t* buffer, int length, bool isData) override;

    bool resume() override;
    bool reset() override { return false; }
    bool isConnected(std::uint8_t) override { return isConnected_; }
    int getShiftBitCount(int shiftType) override;
    // From an Intel-hex file, of which nothing is sent unless all of it is sound and lies in the first 8 KB.
    bool downloadFirmware(const char* path) override;
    bool isHSPort() override { return packetSize_ == kHighSpeedPacket; }

    // "update_cpld", "electronic_sn" and "fast_open".
    bool setOption(const char* name, const char* value) override;
    // "port_number", "bulk_header_size", "power_state", "max_power" in milliamperes; "usb_cable_type" in two
    // raw bytes, the low one first; "electronic_sn", empty when the cable has none that is sound.
    const char* getOption(const char* name) override;

    bool runCableCommand(std::uint8_t command, int count, std::uint8_t* stream, int captureCount,
                         std::uint8_t* captured, int checkCompletion, int extraLength,
                         const std::uint8_t* extra) override;

    // A command whose request carries data.
    bool writeCmdWithData(std::uint8_t command, int argumentCount, const std::uint8_t* arguments,
                          int dataLength, const std::uint8_t* data);
    // These two ask the cable; the options tell what it said.
    bool getCableType();
    bool getElectronicSN();
    // Loads the installation's firmware if that is newer. False when that fails.
    bool checkElectronicSignature();

    // The lock of another port than this one's, for `tries` seconds; its own needs none.
    bool lock(int portIndex, int tries);
    bool unlock(int portIndex);

protected:
    // How a transfer ended, as the messages show it.
    enum Status : std::uint32_t {
        kDone = 0,
        kGone = 0x2000000F,
        kTimedOut = 0x20000015,
        kSystemError = 0x20000020,
        kStalled = 0xC0000011,
    };
    using Setup = std::array<std::uint8_t, 8>;
    using SerialNumber = std::array<std::uint8_t, 8>;
    static constexpr int kHighSpeedPacket = 512;
    static constexpr std::uint8_t kOutPipe = 0x02, kInPipe = 0x86;
    static constexpr std::uint8_t kReads = 0x80;  // in a pipe's number and in the first byte of a setup
    static constexpr std::chrono::milliseconds kTimeout{3000};

    // Learns the packet size and the current that the cable draws.
    virtual bool isUSB2Port();
    // All transfers go through these two. `data` has the length that the setup names.
    virtual Status TransferDefaultPipe(const Setup& setup, std::uint8_t* data,
                                       std::chrono::milliseconds timeout);
    virtual Status TransferBulk(std::uint8_t pipe, std::span<std::uint8_t> data, std::size_t& transferred);

    // Ends an open that has found its device.
    bool connect();
    static bool verifyElectronicSerialNumber(const SerialNumber& bytes);

    bool isConnected_ = false;
    int packetSize_ = kHighSpeedPacket;
    int milliamperes_ = 0;
    // The spare bytes before a stream, and what the next one is to have there.
    int bulkHeaderSize_ = 0;
    std::vector<std::uint8_t> streamHeader_;

private:
    class Claim;

    bool attach(const platform::UsbDevice& device);
    bool attachBySerialNumber(std::span<const platform::UsbDevice> devices);
    bool request(const Setup& setup, std::uint8_t* data, const char* failure,
                 std::chrono::milliseconds timeout = kTimeout);
    bool bulkWrite(const std::uint8_t* data, int length);
    bool bulkRead(std::uint8_t* data, int length);
    Status bulk(std::uint8_t pipe, std::uint8_t* data, int length, bool& isShort);
    bool readWord(std::initializer_list<std::uint8_t> arguments, std::uint16_t& word);
    bool getFirmwareRevision();
    std::string serialNumberText();
    bool DownLoadBuf(unsigned address, std::span<std::uint8_t> bytes);
    bool ResetBit(bool holdsProcessor);

    std::unique_ptr<platform::UsbDevice> device_;
    bool isClaimed_ = false;
    int portNumber_ = 0;
    bool isUpdatingCpld_ = false;
    std::vector<std::uint8_t> reply_;
    std::uint16_t cableType_ = 0;
    std::uint16_t firmwareRevision_ = 0;
    SerialNumber serialNumber_{};
    std::unique_ptr<Access> otherPortLock_;
};

}  // namespace DorCommNS

extern "C" DORVEL_API DorCommNS::JtpPort* create_JtpPortUsb();
