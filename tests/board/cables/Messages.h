#pragma once

#include <cstdint>

// What the stand-in and the board say to each other: a request and its data, then a reply and its data, all
// as they lie in memory. A device is open for as long as the connection that opened it.
namespace board::standin {

// The environment variable with the board's port on this machine.
inline constexpr char kPortSetting[] = "SIMBOARD_CABLES";
// The shared objects whose names begin so get '.' and that port behind them, so that each board has its own
// locks.
inline constexpr char kLockPrefix[] = "CableShar";

enum class Call : std::uint32_t {
    ListUsb,  // answers a UsbDescription for each device
    OpenUsb,  // the one whose address is `argument`
    Claim,
    Release,
    ResetInterface,
    Control,           // the data begin with the eight bytes of its setup
    Bulk,              // on the endpoint `argument`
    DescribeParallel,  // answers the ParallelDescription of the port `argument`
    AccessPorts,       // the data are PortAccesses; answers a byte for each that reads
};

struct Request {
    Call call;
    std::uint32_t argument = 0;
    std::uint32_t sent = 0;    // bytes that follow
    std::uint32_t wanted = 0;  // most bytes of the reply
};

enum class Outcome : std::uint32_t {
    Done,
    NoPermission,
    Gone,
    Busy,
    TimedOut,
    Stalled,
    NotClaimed,
    Overflow
};

struct Reply {
    Outcome outcome = Outcome::Done;
    std::uint32_t length = 0;  // bytes that follow
};

struct UsbDescription {
    std::uint16_t vendor, product;
    std::uint16_t packetSize;
    std::uint8_t bus, address;
};

struct ParallelDescription {
    std::uint16_t base;
    std::uint16_t extended;  // 0 without ECP registers
};

struct PortAccess {
    std::uint16_t address;
    std::uint8_t value;
    bool isRead;
};

}  // namespace board::standin
