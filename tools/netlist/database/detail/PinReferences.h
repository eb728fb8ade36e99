#pragma once

#include <algorithm>
#include <span>

#include "tools/netlist/database/objects/RN_PROPERTY.h"

namespace netlist {

using PinMap = std::span<const std::uint16_t>;

// map[index] or, if `inverse`, the first place in the map that holds the index; RN_NO_PIN for none.
inline std::uint16_t mappedPin(std::uint16_t index, PinMap map, bool inverse) {
    if (!inverse) return index < map.size() ? map[index] : RN_NO_PIN;
    const auto found = std::ranges::find(map, index);
    return index == RN_NO_PIN || found == map.end() ? RN_NO_PIN
                                                    : static_cast<std::uint16_t>(found - map.begin());
}

// Renumbers the pin references among the properties. One for which the map has no pin stays.
inline void mapPinReferences(std::span<RN_PROPERTY* const> properties, PinMap map, bool inverse) {
    for (RN_PROPERTY* const property : properties) {
        RN_PROP_PINREF_DATA reference;
        if (!property->get_data(&reference)) continue;
        reference.pin_index = mappedPin(reference.pin_index, map, inverse);
        if (reference.pin_index != RN_NO_PIN) property->set_data(reference);
    }
}

// The same for pins that move or go: a reference to one that goes refers to no pin.
inline void followPins(std::span<RN_PROPERTY* const> properties, PinMap newIndexes) {
    for (RN_PROPERTY* const property : properties) {
        RN_PROP_PINREF_DATA reference;
        if (!property->get_data(&reference) || reference.pin_index >= newIndexes.size()) continue;
        reference.pin_index = newIndexes[reference.pin_index];
        property->set_data(reference);
    }
}

}  // namespace netlist
