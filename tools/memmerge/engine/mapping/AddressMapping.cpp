#include "tools/memmerge/engine/mapping/AddressMapping.h"

#include <algorithm>
#include <new>

#include "foundation/portstd/Port_Printf.h"

namespace memmerge {
namespace {

// Taken at once for the contents of many lanes.
constexpr std::uint64_t kLeastMemory = 16 << 20;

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

// Lanes that have one name by mistake may have different locations.
bool BitLaneType::isSameMemory(const BitLaneType& other) const {
    const bool areApart = isLocated() && other.isLocated() && location != other.location;
    return name == other.name && memoryType->code == other.memoryType->code && !areApart;
}

void AddressMappingType::allocateContent(AddressSpaceDefType& space) {
    if (space.hasContent) return;
    for (BitLaneType* const lane : space.lanes()) {
        if (lane->content) continue;
        const MEMORYType& type = *lane->memoryType;
        const std::span<std::uint8_t> memory = takeMemory((type.dataBits + type.parityBits) / 8);
        lane->content = &contents_.emplace_back(
            MemoryContent{memory.first(type.dataBits / 8), memory.subspan(type.dataBits / 8)});
        if (!type.isBlockRam()) continue;
        for (BitLaneType* other = blockRams_.at(lane->name); other; other = other->sharer) {
            if (!other->content && other->isSameMemory(*lane)) other->content = lane->content;
        }
    }
    space.hasContent = true;
}

std::span<std::uint8_t> AddressMappingType::takeMemory(std::uint64_t size) {
    if (memory_.empty() || size > memory_.back().size() - usedMemory_) {
        platform::LazyMemory memory(std::max(size, kLeastMemory), platform::LazyMemory::Pieces::Small);
        if (memory.size() == 0) throw std::bad_alloc();
        memory_.push_back(std::move(memory));
        usedMemory_ = 0;
    }
    return {memory_.back().data() + std::exchange(usedMemory_, usedMemory_ + size), size};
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
    if (added.map == &templateMap) return *(templatesByName_[added.name] = &added);
    for (BitLaneType* const lane : added.lanes()) {
        if (lane->memoryType->isBlockRam()) lane->sharer = std::exchange(blockRams_[lane->name], lane);
    }
    return *(spacesByName_[added.name] = &added);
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
