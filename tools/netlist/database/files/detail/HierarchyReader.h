#pragma once

#include <array>
#include <deque>
#include <vector>

#include "tools/netlist/database/design/RN_DESIGN.h"
#include "tools/netlist/database/files/detail/FileReader.h"

namespace netlist {

// Reads the blocks, networks and signals of one design. References may point forward, so it links them after
// the last record, and then only if they make a sound design.
class HierarchyReader {
public:
    HierarchyReader(FileReader& file, RN_DESIGN& design)
        : file_(file), input_(file.input()), references_(file.references()), design_(design) {}

    void read();

private:
    using Pins = std::vector<std::unique_ptr<RN_PIN>>;
    using PinReferences = std::array<Reference, RN_PIN::SideCount>;
    enum class PinForm { Plain, Primitive, PrimitiveAsPlain };
    struct PendingBlock {
        Owned<RN_BLOCK> block;  // until everything is linked
        Reference parent = 0;
        Reference physicalParent = 0;
    };
    struct PendingSignal {
        RN_SIGNAL* signal;
        Reference network;
    };

    template <class Thing>
    void enter(Reference number, Thing* thing);
    void readNetwork();
    Owned<RN_SIGNAL> readSignal(std::deque<PendingSignal>& pending);
    Owned<RN_MAPSIGNAL> readMapSignal();
    void readBlock();
    void readFamilyCode(ObjectRecord& block);
    Owned<RN_BLOCK> readPinPart(RN_BLOCK_TYPE type, int tag, ObjectRecord& record);
    RN_PRIMITIVE_TYPE readPrimitiveType();
    Pins readPins(PinForm form);
    PinReferences readPinReferences();
    void updatePins(RN_PRIMITIVE_TYPE type, Pins& pins);

    void linkTrees(const std::array<RN_BLOCK*, 2>& roots);
    void linkNetworks();
    void linkPin(RN_BLOCK& block, std::uint16_t index, const PinReferences& numbers);
    void linkPins();
    void checkNetworks() const;

    FileReader& file_;
    FileInput& input_;
    References& references_;
    RN_DESIGN& design_;
    std::deque<PendingBlock> blocks_;
    std::deque<PendingSignal> globalSignals_;
    std::deque<PendingSignal> localSignals_;
    std::deque<PinReferences> pins_;  // of all blocks in a row
    std::deque<Reference> ownNumbers_;
};

}  // namespace netlist
