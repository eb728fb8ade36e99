#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "tools/memmerge/engine/mapping/AddressMapping.h"
#include "tools/memmerge/engine/options/CmdOptions.h"

namespace memmerge {

// Writes the located lanes that have content into configuration data, and new checks in place of the old
// ones, which aren't verified. It fails for an encrypted or compressed stream and for one that lacks the
// frames of a lane with data; the image is changed only when all has gone well. `progress` may be null, and
// hears each percent once. The name is for messages.
//
// Data for a location where this device has no block RAM is left out, and the answer is a message about it.
std::string rewriteBitImage(const DeviceTableType& device, std::span<std::uint8_t> image,
                            const AddressMappingType& mapping, ProgressFunction progress,
                            const std::string& name = "input_bit_image");

}  // namespace memmerge
