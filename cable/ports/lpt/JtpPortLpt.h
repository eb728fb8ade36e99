#pragma once

#include <initializer_list>

#include "cable/ports/JtpPort.h"
#include "platform/ports/ParallelPort.h"

namespace DorCommNS {

// Carries commands to the Merl and Sorrel cables over a parallel port in ECP mode (IEEE 1284): a command byte
// is a command cycle, arguments and data go through the port's FIFO, and answers come back byte by byte with
// the port turned round. It needs the port's ECP registers (ParallelPortLookup.h).
class JtpPortLpt final : public JtpPort {
public:
    // False while it is open.
    bool open(const char* portName, int portNumber, bool exclusive) override;
    // `restore` takes the cable out of the command protocol.
    bool close(bool restore) override;

    // These cables know no requests to the device.
    bool read(int, const std::uint8_t*, std::uint8_t*) override { return true; }
    bool write(int, const std::uint8_t*, const std::uint8_t*) override { return true; }

    bool read(std::uint8_t* buffer, int length, bool isData) override;
    bool write(const std::uint8_t* tdi, std::uint8_t* tdo, int bitCount) override;
    bool write(std::uint8_t command, int argumentCount, const std::uint8_t* arguments) override;
    bool write(const std::uint8_t* buffer, int length, bool isData) override;

    bool resume() override;
    bool reset() override { return detectCable(); }
    bool isConnected(std::uint8_t probe) override;
    int getShiftBitCount(int) override;

private:
    using Register = platform::ParallelPort::Register;

    bool detectCable();
    bool answersProbe();
    int measureFifo();
    void leaveProtocol();
    void writeControl(std::initializer_list<std::uint8_t> values);
    bool waitFor(Register which, std::uint8_t mask, std::uint8_t wanted);
    bool finish(bool succeeded);

    platform::ParallelPort port_;
    int fifoSize_ = 1;
};

}  // namespace DorCommNS

extern "C" DORVEL_API DorCommNS::JtpPort* create_JtpPortLpt();
