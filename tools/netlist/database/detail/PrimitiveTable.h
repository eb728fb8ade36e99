#pragma once

#include <algorithm>
#include <span>

#include "tools/netlist/database/blocks/RN_PRIMITIVE.h"

namespace netlist {

// One pin, or a row of as many as the primitive is wide. Those of a row are numbered: IN0, IN1.
struct PinGroup {
    const char* name;
    RN_PIN_PRIMITIVE_TYPE kind;
    RN_PIN_TYPE direction;
    bool isRow = false;
};

struct PrimitiveShape {
    const char* word;  // in dumps
    const char* libraryName;
    std::span<const PinGroup> groups;
    bool isNamedByWords = false;  // not by its width

    std::uint32_t rows() const {
        return static_cast<std::uint32_t>(std::ranges::count(groups, true, &PinGroup::isRow));
    }
    std::uint32_t singlePins() const { return static_cast<std::uint32_t>(groups.size()) - rows(); }
    std::uint32_t pinCount(std::uint16_t width) const { return singlePins() + rows() * width; }
    // Null when the type has no such pins.
    const PinGroup* groupOf(RN_PIN_PRIMITIVE_TYPE kind) const {
        const auto found = std::ranges::find(groups, kind, &PinGroup::kind);
        return found == groups.end() ? nullptr : &*found;
    }
};

// Null for a number that is no type.
const PrimitiveShape* shapeOf(RN_PRIMITIVE_TYPE type);

}  // namespace netlist
