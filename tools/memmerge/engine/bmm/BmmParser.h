#pragma once

#include <memory>

#include "tools/memmerge/engine/mapping/AddressMapping.h"
#include "tools/memmerge/engine/options/CmdOptions.h"

namespace memmerge {

// Reads and checks the memory maps that the options name or hold. Without a part name the device is that of
// the bit file, if there is one. Null when there is no map and only a dump is asked for.
std::unique_ptr<AddressMappingType> buildBmmMapping(const CmdOptionsType& options);

// A processor with one memory of bytes at these addresses, named after the data file that needs it.
AddressSpaceDefType& generateSpaceForSegment(AddressMappingType& mapping, const std::string& fileName,
                                             std::uint32_t start, std::uint64_t size);

}  // namespace memmerge
