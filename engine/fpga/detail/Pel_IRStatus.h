#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/fpga/detail/FpgaDevice.h"

namespace PelRT {

// What the instruction register of an FPGA captures: the state of its configuration.
class Pel_IRStatus {
public:
    Pel_IRStatus(const FpgaDevice& device, std::uint32_t algorithmId)
        : device_(device), algorithmId_(algorithmId) {}

    // Captures, and loads this instruction in the same scan; all other devices get BYPASS. Fails when what
    // came isn't the capture of an instruction register. The rest answers from the last capture.
    void read(std::uint32_t instruction);

    // Bit 0 is the first one that was captured. False for bits that the register doesn't have.
    bool getBit(std::uint32_t bit) const;
    // The configuration memory is clear.
    bool isInitComplete() const { return getBit(4); }
    // The device runs a configuration. Never so for devices that can't be configured.
    bool isDone() const;
    // As many bytes as `bitCount` needs and the register has.
    void copyCapture(std::uint8_t* destination, std::uint32_t bitCount) const;
    // The names of the captured bits, bit 0 first, separated by commas.
    std::string getFieldNames() const;

private:
    AnsweringDevice device_;
    std::uint32_t algorithmId_;
    std::vector<std::uint8_t> capture_;
};

}  // namespace PelRT
