#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "tools/memmerge/engine/mapping/AddressMapping.h"
#include "tools/memmerge/engine/messages/Listing.h"

namespace memmerge {

// Tells of each packet of configuration data, and shows the block RAMs site by site, as the flags of "-d"
// say. The mapping, which may be null, gives them their names and widths. The name is for messages.
void dumpBitImage(const DeviceTableType& device, std::span<const std::uint8_t> image,
                  const AddressMappingType* mapping, std::uint32_t flags, TextOutput& output,
                  const std::string& name);

}  // namespace memmerge
