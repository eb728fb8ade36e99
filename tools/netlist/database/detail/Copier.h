#pragma once

#include <unordered_map>
#include <vector>

#include "tools/netlist/database/design/RN_DESIGN.h"
#include "tools/netlist/database/detail/PinReferences.h"

// Copies blocks of any design into one design.
class RN_DESIGN::Copier {
public:
    Copier(RN_DESIGN& design, bool withProperties) : design_(design), withProperties_(withProperties) {}

    // The block with its pins, but nothing that is in it. Without a parent the copy is no root yet.
    RN_BLOCK* copyAlone(RN_BLOCK& source, RN_BLOCK* parent, bool physical, int tag) const;

    // All that is in the source. What reaches its pin i reaches pin map[i] of the destination, or pin i when
    // the map is empty.
    void copyContents(RN_BLOCK& source, RN_BLOCK& destination, netlist::PinMap map);

private:
    // A block whose contents are being copied.
    struct Level {
        RN_BLOCK* copy;
        std::vector<RN_SIGNAL*> signals;  // the copies, at the places that the originals have in their list
    };

    void enter(const RN_BLOCK& source, RN_BLOCK* copy);
    // Of a global signal, or one of the innermost level.
    RN_SIGNAL* copyOf(const RN_SIGNAL& signal);
    void connectLike(const RN_BLOCK& source, RN_BLOCK* copy, RN_PIN::Side side, netlist::PinMap map);

    RN_DESIGN& design_;
    const bool withProperties_;
    std::vector<Level> levels_;
    std::unordered_map<const RN_SIGNAL*, RN_SIGNAL*> globals_;
};
