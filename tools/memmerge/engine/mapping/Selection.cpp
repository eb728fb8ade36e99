#include "tools/memmerge/engine/mapping/Selection.h"

#include <algorithm>
#include <unordered_set>

#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {

Selection selectByNames(const AddressMappingType& mapping, std::span<const std::string> names) {
    std::vector<const AddressMapType*> maps;
    std::unordered_set<const AddressSpaceDefType*> wanted;
    for (const std::string& name : names) {
        if (const AddressSpaceDefType* const space = mapping.spaceByName(name)) {
            maps.push_back(space->map);
            wanted.insert(space);
        } else if (const AddressMapType* const map = mapping.mapByName(name)) {
            maps.push_back(map);
            wanted.insert(map->spaces.begin(), map->spaces.end());
        } else {
            fail(Result::UnknownTag, Message::UnknownTag, name);
        }
    }
    Selection selection;
    for (const AddressMapType* const map : maps) {
        for (AddressSpaceDefType* const space : map->spaces) {
            if (wanted.erase(space)) selection.push_back(space);
        }
    }
    return selection;
}

Selection withTypes(Selection spaces, std::uint32_t mask) {
    std::erase_if(spaces, [mask](const AddressSpaceDefType* space) { return !(space->typeCode() & mask); });
    return spaces;
}

Selection withBlockRams(Selection spaces) {
    const auto isBlockRam = [](const AddressRangeDefType& range) { return range.memoryType->isBlockRam(); };
    std::erase_if(spaces, [&](const AddressSpaceDefType* space) {
        return std::ranges::none_of(space->ranges, isBlockRam);
    });
    return spaces;
}

}  // namespace memmerge
