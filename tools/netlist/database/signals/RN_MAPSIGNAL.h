#pragma once

#include <string>

#include "tools/netlist/database/signals/RN_BASESIGNAL.h"

// Ties one pin of a physical block, its owner, to pins of the logical blocks that are mapped onto that block.
// The owner makes and deletes it.
class DORVEL_API RN_MAPSIGNAL final : public RN_BASESIGNAL {
public:
    RN_COUNTED();

    // The index of the owner's pin.
    std::uint16_t get_owner_idx() const { return ownConn_ ? ownConn_->get_index() : RN_NO_PIN; }

    // Connects a pin of a block, which has to be mapped onto the owner. A pin that had another map signal
    // leaves that one, and its mapping isn't inverted any more.
    RN_CONN* create_mapconn(RN_BASELOGBLOCK* block, std::uint16_t index);
    // Delete the connection to a logical pin. The connection to the owner can't be deleted.
    bool delete_mapconn(RN_CONN* conn);
    bool delete_mapconn(RN_BASELOGBLOCK* block, std::uint16_t index);

    bool check(const RN_BASEPHYSBLOCK* owner) const;
    void dump(Port::Stream& out, std::uint8_t level, bool properties) const;

private:
    friend RN_BASEPHYSBLOCK;
    friend RN_DESIGN;
    friend RN_PIN;
    friend netlist::HierarchyReader;

    RN_MAPSIGNAL(RN_BLOCK* owner, Name name) : RN_BASESIGNAL(owner, std::move(name)) {}
    ~RN_MAPSIGNAL() override = default;

    // For any pin, the owner's too. The first takes one without a map signal.
    RN_CONN* attach(RN_BLOCK* block, std::uint16_t index, bool inverted);
    void detach(RN_CONN* conn);
    // As create_mapconn for all logical pins of the other, but their mappings stay inverted.
    void takeLogicalPinsOf(const RN_MAPSIGNAL& other);
    void dumpName(Port::Stream& out) const;

    RN_CONN* ownConn_ = nullptr;
    std::uint32_t place_ = 0;
};
