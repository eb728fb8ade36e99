#include "tools/memmerge/engine/devices/Sites.h"

#include <algorithm>

namespace memmerge {

std::optional<Site> siteAt(const DeviceTableType& device, const MEMORYType& type, Location location) {
    const std::uint32_t rows = device.logRows * device.family.subSitesPerSite;
    if (location.row >= rows / unitsOf(type) || location.column >= device.logColumns) return std::nullopt;
    const std::uint32_t row = location.row * unitsOf(type);
    const std::uint32_t units = unitsPerBlock(device);
    if (device.family.siteOrder == SiteOrder::ColumnFromTop) return Site{location.column, rows - 1 - row};
    return Site{row / units * device.logColumns + location.column, row % units};
}

Location locationOf(const DeviceTableType& device, Site site) {
    if (device.family.siteOrder == SiteOrder::ColumnFromTop)
        return {device.logRows - 1 - site.unit, site.block};
    return {site.block / device.logColumns * unitsPerBlock(device) + site.unit,
            site.block % device.logColumns};
}

bool isPresent(const DeviceTableType& device, Site site) {
    const auto block = static_cast<int>(site.block);
    if (!device.blockOrder.empty() && std::ranges::count(device.blockOrder, block) == 0) return false;
    const Location location = locationOf(device, site);
    return std::ranges::none_of(device.absentSites, [location](const SiteArea& area) {
        return location.row >= area.firstRow && location.row <= area.lastRow &&
               location.column >= area.firstColumn && location.column <= area.lastColumn;
    });
}

std::optional<std::uint32_t> mapBlockColumn(const DeviceTableType& device, std::uint32_t major) {
    if (major >= device.blocks) return std::nullopt;
    if (device.blockOrder.empty()) return major;
    if (device.blockOrder[major] < 0) return std::nullopt;
    return device.blockOrder[major];
}

}  // namespace memmerge
