#include "tools/memmerge/engine/mapping/BitLaneLookupTable.h"

#include <algorithm>

#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {

BitLaneLookupTable::BitLaneLookupTable(const DeviceTableType& device)
    : device_(device), units_(std::size_t{device.blocks} * unitsPerBlock(device), kFree) {}

BitLaneLookupTable::BitLaneLookupTable(const DeviceTableType& device, const AddressMappingType* mapping)
    : BitLaneLookupTable(device) {
    if (!mapping) return;
    if (mapping->device && mapping->device != &device) {
        fail(Result::UnknownDevice, Message::UnknownBitFileDevice, device.name());
    }
    for (AddressSpaceDefType* const space : mapping->spaces()) {
        for (const BitLaneType* const lane : space->lanes()) {
            if (lane->isLocated()) place(*lane);
        }
    }
}

void BitLaneLookupTable::place(const BitLaneType& lane, const Place& place) {
    constexpr Result kError = Result::BadDefinition;
    const MEMORYType* const type = findMemoryTypeByName(device_.family.memoryTypes, lane.memoryType->name);
    if (!type)
        failAt(place, kError, Message::UnknownMemoryType, std::string(lane.memoryType->name), device_.name());
    const std::optional<Site> site = siteAt(device_, *type, lane.location);
    if (!site)
        failAt(place, kError, Message::IllegalToken, lane.locationText(), "BRAM location on this device");
    if (!isPresent(device_, *site)) return lanesWithoutSite_.push_back(&lane);

    const auto units = std::span(units_).subspan(indexOf(*site), unitsOf(*type));
    const auto taken = std::ranges::find_if(units, [](std::size_t entry) { return entry != kFree; });
    if (taken == units.end()) {
        std::ranges::fill(units, entries_.size());
        return entries_.push_back({*site, type, &lane});
    }
    const BitLaneType& other = *entries_[*taken].lane;
    if (!other.isSameMemory(lane) || other.content != lane.content) {
        failAt(place, kError, Message::DuplicateLocation, lane.location.column, lane.location.row);
    }
}

const BitLaneLookupTable::Entry* BitLaneLookupTable::at(Site site) const {
    const std::size_t entry = units_[indexOf(site)];
    return entry == kFree ? nullptr : &entries_[entry];
}

}  // namespace memmerge
