#pragma once

#include <cstdint>

#include "engine/fpga/detail/FpgaDevice.h"

namespace PelRT {

// The registers of an FPGA's system monitor: 16 bits each, at addresses of 10 bits. One object serves a
// series of accesses without other instructions between them. What fails throws Pel_AbortException after the
// session has been told why.
//
// PL_SYSTEM_MONITOR_TEST=1 lets reads answer from a simulation of three measured values, without hardware.
class SystemMonitor {
public:
    explicit SystemMonitor(const FpgaDevice& device) : device_(device) {}

    std::uint32_t read(std::uint32_t address);
    void write(std::uint32_t address, std::uint32_t data);

private:
    enum Command : std::uint32_t { kRead = 1, kWrite = 2 };
    void send(Command command, std::uint32_t address, std::uint32_t data);

    FpgaDevice device_;
    bool isSelected_ = false;
};

}  // namespace PelRT
