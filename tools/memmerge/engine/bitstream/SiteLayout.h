#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "tools/memmerge/engine/devices/DeviceTable.h"
#include "tools/memmerge/engine/mapping/AddressMapping.h"

// Where the bits of a block RAM lie in the frames of its block. Frames and contents both count their bits
// from the top of each byte. The content is cut into rows, each with its data and its parity bits; a row
// fills the site's slice of one frame, in an order that is the same for all rows.
namespace memmerge {

// From one block to the next.
std::size_t blockBytes(const DeviceTableType& device);
// What the slices of a block reach of the frames from its start on, which can be more.
std::size_t blockReach(const DeviceTableType& device);

// The data bytes of a block RAM, then its parity bytes.
using SiteContent = std::vector<std::uint8_t>;
SiteContent siteContentOf(const MemoryContent& content);

// Writes the content in the form that the family's frames hold it for a lane of this width. Other bits stay.
void placeSiteBits(const DeviceTableType& device, const MEMORYType& type, std::uint32_t unit,
                   const BitLaneType& lane, SiteContent content, std::span<std::uint8_t> block);

// Reads a site. For a lane, words of up to 32 bits come out as a data file has them.
SiteContent extractSiteBits(const DeviceTableType& device, const MEMORYType& type, std::uint32_t unit,
                            const BitLaneType* lane, std::span<const std::uint8_t> block);

}  // namespace memmerge
