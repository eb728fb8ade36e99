#pragma once

#include <cstdint>
#include <optional>

#include "tools/memmerge/engine/devices/DeviceTable.h"

// Between the locations that constraints name and the places in the configuration frames.
namespace memmerge {

// Y and X. Where sites have halves, the rows of the small types count halves.
struct Location {
    std::uint32_t row = 0, column = 0;

    bool operator==(const Location&) const = default;
};

// Units are the smallest block RAMs of a device, in the order of their slices.
struct Site {
    std::uint32_t block = 0, unit = 0;
};

inline std::uint32_t unitsPerBlock(const DeviceTableType& device) {
    return device.sitesPerBlock * device.family.subSitesPerSite;
}
inline std::uint32_t unitsOf(const MEMORYType& type) { return type.pattern == SitePattern::FullSite ? 2 : 1; }

// The first unit of a block RAM of this type; nothing for a location beyond the device.
std::optional<Site> siteAt(const DeviceTableType& device, const MEMORYType& type, Location location);
// Of a block RAM of the smallest type.
Location locationOf(const DeviceTableType& device, Site site);
// False where the chip has something else, or no frame reaches the site.
bool isPresent(const DeviceTableType& device, Site site);

// The block that is written at this major frame address.
std::optional<std::uint32_t> mapBlockColumn(const DeviceTableType& device, std::uint32_t major);

}  // namespace memmerge
