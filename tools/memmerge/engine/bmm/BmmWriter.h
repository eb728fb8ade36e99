#pragma once

#include <cstdint>
#include <string>

#include "tools/memmerge/engine/mapping/AddressMapping.h"

namespace memmerge {

// Writes the mapping as a memory map with its present locations, to "name<suffix>.bmm". Instances become
// plain spaces; the types and word ranges of single lanes are left out.
void writeAnnotatedBmm(const std::string& name, const AddressMappingType& mapping, const std::string& suffix);

// "2 KBytes", "1.5 MWwords".
std::string formatSizeLabel(std::uint64_t size, bool countsWords);

}  // namespace memmerge
