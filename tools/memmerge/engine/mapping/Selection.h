#pragma once

#include <span>
#include <string>
#include <vector>

#include "tools/memmerge/engine/mapping/AddressMapping.h"

namespace memmerge {

// Some address spaces of a mapping, each once, map by map.
using Selection = std::vector<AddressSpaceDefType*>;

// The spaces with these names, and all those of the maps with these names; maps in the order in which they
// are first met. A name of neither is a failure.
Selection selectByNames(const AddressMappingType& mapping, std::span<const std::string> names);

// Those whose first range is of a type in the mask.
Selection withTypes(Selection spaces, std::uint32_t mask);
// Those with block RAMs in any range.
Selection withBlockRams(Selection spaces);

}  // namespace memmerge
