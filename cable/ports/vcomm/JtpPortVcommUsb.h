#pragma once

#include <optional>

#include "cable/ports/usb/JtpPortUsb.h"
#include "platform/ports/SerialPort.h"

namespace DorCommNS {

// A USB cable that the system shows as the serial port which DOR_TAMBOR_ENV_USB2_COMM_PORT names; it is port
// 0. Each request goes as a header of ten bytes, and all data as they are.
class DORVEL_API JtpPortVcommUsb : public JtpPortUsb {
public:
    JtpPortVcommUsb();

    bool open(const char* portName, int portNumber, bool exclusive) override;
    bool close(bool restore) override;
    int getShiftBitCount(int shiftType) override;
    // Through the cable's own loader. Nothing is sent of a file that isn't sound.
    bool downloadFirmware(const char* path) override;

    bool isPortAvailable(int) const { return true; }
    // A file of the USB device behind /dev/ttyACM<index>, such as "idVendor": at most `length` bytes and a
    // zero.
    static bool getDescriptorValue(int index, const char* name, int length, char* value);

protected:
    bool isUSB2Port() override;
    // Data that a request would take to the cable are not carried.
    Status TransferDefaultPipe(const Setup& setup, std::uint8_t* data,
                               std::chrono::milliseconds timeout) override;
    Status TransferBulk(std::uint8_t pipe, std::span<std::uint8_t> data, std::size_t& transferred) override;

private:
    bool enterLoader();

    std::optional<platform::SerialPort> port_;
};

}  // namespace DorCommNS

extern "C" DORVEL_API DorCommNS::JtpPort* create_JtpPortVcommUsb();
