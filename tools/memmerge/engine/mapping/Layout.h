#pragma once

#include "tools/memmerge/engine/mapping/AddressMapping.h"

namespace memmerge {

// Gives the bus blocks of a space their addresses and the lanes their parity bits. It fails unless the lanes
// of each bus block are alike and cover each of its bits once, and the devices fill the space exactly.
void layoutAddressSpace(AddressSpaceDefType& space);

// Fails unless there are block RAMs and all of them have a location.
void checkBitstreamReplacement(const AddressMappingType& mapping);
// Fails when a block RAM that has data has no location.
void requireLocationsOfData(const AddressMappingType& mapping);

}  // namespace memmerge
