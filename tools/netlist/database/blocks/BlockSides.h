#pragma once

#include "tools/netlist/database/blocks/RN_BLOCK.h"
#include "tools/netlist/database/signals/RN_MAPSIGNAL.h"

// A block of the physical tree: something that the device has. Logical blocks are mapped onto it, and its
// pins are tied to theirs by map signals.
class DORVEL_API RN_BASEPHYSBLOCK : public RN_BLOCK {
public:
    const RN_BASEPHYSBLOCK* physical_home() const final { return this; }

    // The logical blocks that are mapped onto it.
    const BLIST_RN_BLOCK& log_children() const { return logicalChildren_; }
    std::uint32_t get_log_child_count() const { return logicalChildren_.get_count(); }
    void create_log_child_iter(BLIST_ITER_RN_BLOCK*& iterator) const;
    static void delete_log_child_iter(BLIST_ITER_RN_BLOCK* iterator) { delete iterator; }
    bool has_loganno() const { return find_prop("LOGANNO") != nullptr; }

    // A pin has one map signal at most: asking for another answers that one. RN_BAD_OWNER_INDEX when there is
    // no such pin, or nothing to delete.
    RN_MAPSIGNAL* create_map_signal(std::uint16_t index, const char* name);
    bool delete_map_signal(std::uint16_t index);

    bool check(const RN_DESIGN* design) const override;
    void write(UT_PTRFILE* file) const override;

protected:
    using RN_BLOCK::RN_BLOCK;
    ~RN_BASEPHYSBLOCK() override;

private:
    friend RN_BASELOGBLOCK;
    friend RN_DESIGN;
    friend netlist::HierarchyReader;

    std::vector<const RN_MAPSIGNAL*> mapSignalsByPin() const;
    void dumpSide(Port::Stream& out, std::uint8_t level, bool signals, bool properties) const final;

    BLIST_RN_BLOCK logicalChildren_{&RN_BLOCK::placeInPhysicalParent_};
    RN_LIST<RN_MAPSIGNAL> mapSignals_{&RN_MAPSIGNAL::place_};  // owns them
};

// A block of the logical tree: something that was designed.
class DORVEL_API RN_BASELOGBLOCK : public RN_BLOCK {
public:
    const RN_BASEPHYSBLOCK* physical_home() const final { return physicalParent_; }
    RN_BASEPHYSBLOCK* get_phys_parent() const { return physicalParent_; }  // null when it isn't mapped

    // Whether the user drew it, not a tool.
    bool get_user() const { return user_; }
    void set_user(bool user) { user_ = user; }

    bool check(const RN_DESIGN* design) const override;
    void write(UT_PTRFILE* file) const override;

protected:
    using RN_BLOCK::RN_BLOCK;

private:
    friend RN_DESIGN;
    friend netlist::HierarchyReader;

    // Leaves the map signals alone.
    void moveOnto(RN_BASEPHYSBLOCK* physical);
    void dumpSide(Port::Stream& out, std::uint8_t level, bool signals, bool properties) const final;

    RN_BASEPHYSBLOCK* physicalParent_ = nullptr;
    bool user_ = false;
};
