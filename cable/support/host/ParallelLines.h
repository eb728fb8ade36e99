#pragma once

#include <cstdint>

// The bits of a parallel port's registers, as the download cables are wired to them.
namespace DorCommNS::Lpt {

enum DataBit : std::uint8_t {
    kTdi = 0x01,
    kTck = 0x02,
    kTms = 0x04,
    kOutputsOff = 0x08,
    kTdoOn = 0x10,
    kProbe = 0x40,  // comes back in the status
};

enum StatusBit : std::uint8_t {
    kTdo = 0x10,
    kPaperEnd = 0x20,     // follows kProbe
    kAcknowledge = 0x40,  // follows it in a cable with a controller; low while that has a byte for the host
    kNotBusy = 0x80,      // the opposite of kProbe
};

enum ControlBit : std::uint8_t {
    kSelect = 0x08,  // without it a cable leaves the command protocol
    kReverse = 0x20,
};

// The extended control register (ECR).
enum ExtendedControl : std::uint8_t {
    kFifoEmpty = 0x01,
    kFifoFull = 0x02,
    kByteMode = 0x34,
    kEcpMode = 0x74,
    kTestMode = 0xD4,
};

// Whether the status is that of a cable whose kProbe has this level.
constexpr bool followsProbe(std::uint8_t status, bool level) {
    return (status & (kNotBusy | kPaperEnd)) == (level ? kPaperEnd : kNotBusy);
}

}  // namespace DorCommNS::Lpt
