#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace board {

// A kind of FPGA that the board can play.
struct DeviceType {
    std::string_view name;
    std::uint32_t idcode;  // with the revision in the top four bits; 0: has no identification register
    unsigned instructionLength;
    unsigned family;  // family and variant as the device list numbers them
    unsigned variant;
    unsigned algorithm;  // how it is configured, 1 to 8; 0: not at all
    unsigned userChains;
    bool hasMonitor;
    unsigned frameWords;  // configuration words in a frame
};

std::span<const DeviceType> deviceTypes();

// Null when there is none of that name.
const DeviceType* findDeviceType(std::string_view name);

}  // namespace board
