#include "tools/memmerge/engine/mapping/AddressMapping.h"

#include <algorithm>
#include <new>

#include "foundation/portstd/Port_Printf.h"

namespace memmerge {
namespace {

// From this size on content takes memory only where it is written.
constexpr std::size_t kLargeContent = 8 << 20;

template <class Map>
typename Map::mapped_type valueOrNull(const Map& map, const typename Map::key_type& key) {
    const auto found = map.find(key);
    return found == map.end() ? nullptr : found->second;
}

}  // namespace

std::string BitLaneType::locationText() const {
    if (memoryType->code == kRamb4) return Port::formatted("R%luC%lu", location.row, location.column);
    return Port::formatted("X%luY%lu", location.column, location.row);
}

std::vector<BitLaneType*> AddressSpaceDefType::lanes() {
    std::vector<BitLaneType*> all;
    for (AddressRangeDefType& range : ranges) {
        for (BusBlockType& block : range.busBlocks) {
            for (BitLaneType& lane : block.lanes) all.push_back(&lane);
        }
    }
    return all;
}

void AddressSpaceDefType::allocateContent() {
    if (hasContent()) return;
    const std::vector<BitLaneType*> all = lanes();
    std::size_t size = 0;
    for (const BitLaneType* const lane : all)
        size += (lane->memoryType->dataBits + lane->memoryType->parityBits) / 8;
    if (size < kLargeContent) {
        smallContent.resize(size);
    } else {
        largeContent = platform::LazyMemory(size);
        if (largeContent.size() == 0) throw std::bad_alloc();
    }
    std::uint8_t* next = size < kLargeContent ? smallContent.data() : largeContent.data();
    for (BitLaneType* const lane : all) {
        lane->data = {next, lane->memoryType->dataBits / 8};
        lane->parity = {next + lane->data.size(), lane->memoryType->parityBits / 8};
        next += lane->data.size() + lane->parity.size();
    }
}

AddressMapType& AddressMappingType::addMap(AddressMapType map) {
    AddressMapType& added = maps_.emplace_back(std::move(map));
    mapsByName_[added.name] = mapsById_[added.processorId] = &added;
    return added;
}

AddressSpaceDefType& AddressMappingType::addSpace(AddressSpaceDefType space) {
    AddressSpaceDefType& added = spaces_.emplace_back(std::move(space));
    std::vector<AddressSpaceDefType*>& neighbours = added.map->spaces;
    neighbours.insert(
        std::ranges::lower_bound(neighbours, added.endAddress, {}, &AddressSpaceDefType::endAddress), &added);
    (added.map == &templateMap ? templatesByName_ : spacesByName_)[added.name] = &added;
    return added;
}

MEMORYType& AddressMappingType::addMemoryType(std::string name, MEMORYType type) {
    MEMORYType& added = memoryTypes_.emplace_back(type);
    added.name = typesByName_.insert_or_assign(std::move(name), &added).first->first;
    return added;
}

std::vector<AddressSpaceDefType*> AddressMappingType::spaces() const {
    std::vector<AddressSpaceDefType*> all;
    for (const AddressMapType& map : maps_) all.insert(all.end(), map.spaces.begin(), map.spaces.end());
    return all;
}

AddressMapType* AddressMappingType::mapByName(const std::string& name) const {
    return valueOrNull(mapsByName_, name);
}

AddressMapType* AddressMappingType::mapByProcessorId(std::uint32_t id) const {
    return valueOrNull(mapsById_, id);
}

AddressSpaceDefType* AddressMappingType::spaceByName(const std::string& name) const {
    return valueOrNull(spacesByName_, name);
}

AddressSpaceDefType* AddressMappingType::templateByName(const std::string& name) const {
    return valueOrNull(templatesByName_, name);
}

const MEMORYType* AddressMappingType::userMemoryType(const std::string& name) const {
    return valueOrNull(typesByName_, name);
}

}  // namespace memmerge
