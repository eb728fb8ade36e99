#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/fpga/detail/FpgaDevice.h"
#include "engine/util/Pel_ByteBuffer.h"

namespace PelRT {

// A configuration that is ready to be shifted into one kind of device.
struct Pel_ConfigData {
    Pel_ByteBuffer stream;  // in the order of the shift
    bool readbackAllowed;   // what the device will allow once it is configured
    bool writeAllowed;

    // Reads a file of the format "bit", "mcs" or "rbt", in any case. Fails when it is damaged or made for
    // another device, without touching this one.
    static Pel_ConfigData convert(std::span<const std::uint8_t> file, std::string_view format,
                                  const FpgaDevice& device);
};

}  // namespace PelRT
