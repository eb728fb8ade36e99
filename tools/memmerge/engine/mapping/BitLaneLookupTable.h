#pragma once

#include <vector>

#include "tools/memmerge/engine/devices/Sites.h"
#include "tools/memmerge/engine/mapping/AddressMapping.h"
#include "tools/memmerge/engine/messages/Place.h"

namespace memmerge {

// Which lane has each block RAM of a device.
class BitLaneLookupTable {
public:
    struct Entry {
        Site site;
        const MEMORYType* type;   // the device's own
        const BitLaneType* lane;  // the first, if processors share it
    };

    explicit BitLaneLookupTable(const DeviceTableType& device);
    // With all located lanes of a mapping, which may be null. It has to be for this device or for any.
    BitLaneLookupTable(const DeviceTableType& device, const AddressMappingType* mapping);

    // Enters a located lane, which has to stay where it is; one on an absent site is passed over. Two lanes
    // of one name are one block RAM that two processors share. A failure is told for this place.
    void place(const BitLaneType& lane, const Place& place = {});

    // Null for a unit that no lane has. Both halves of a site give the same entry for a large block RAM.
    const Entry* at(Site site) const;
    const std::vector<Entry>& entries() const { return entries_; }
    // The lanes that were passed over.
    const std::vector<const BitLaneType*>& lanesWithoutSite() const { return lanesWithoutSite_; }

private:
    static constexpr std::size_t kFree = SIZE_MAX;

    std::size_t indexOf(Site site) const {
        return std::size_t{site.block} * unitsPerBlock(device_) + site.unit;
    }

    const DeviceTableType& device_;
    std::vector<Entry> entries_;
    std::vector<const BitLaneType*> lanesWithoutSite_;
    std::vector<std::size_t> units_;  // the number of each one's entry
};

}  // namespace memmerge
