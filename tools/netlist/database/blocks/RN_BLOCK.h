#pragma once

#include <string>
#include <vector>

#include "tools/netlist/database/signals/RN_SIGNAL.h"

// Files hold these numbers. Bit 0 says physical, bit 1 primitive.
enum RN_BLOCK_TYPE : std::uint8_t {
    RN_LOGICAL_BLOCK = 0,
    RN_PHYSICAL_BLOCK = 1,
    RN_LOGICAL_PRIMITIVE = 2,
    RN_PHYSICAL_PRIMITIVE = 3,
};

// A node in one of the two trees of a design: it has pins, and in it lie its children and its signals, each
// in the order in which they came. The design makes, connects, moves and deletes blocks.
class DORVEL_API RN_BLOCK : public RN_INSTANCE {
public:
    virtual RN_BLOCK_TYPE get_block_type() const = 0;
    bool is_physical() const { return get_block_type() & RN_PHYSICAL_BLOCK; }
    // Answer the block as an object of the one class or the other; null when it isn't of that class.
    virtual RN_PRIMITIVE* get_primitive() const = 0;
    virtual RN_NONPRIMITIVE* get_nonprimitive() const = 0;
    RN_BASELOGBLOCK* as_logical();
    RN_BASEPHYSBLOCK* as_physical();
    // Whether it is a logical block that the user drew.
    bool is_user_block() const;
    // A physical block itself, or the one that a logical block is mapped onto, if any.
    virtual const RN_BASEPHYSBLOCK* physical_home() const = 0;

    virtual std::uint16_t get_pin_count() const = 0;
    virtual RN_PIN* get_pin(std::uint16_t index) const = 0;  // null when there is none

    // The tree.

    RN_BLOCK* get_parent() const { return parent_; }  // null for a root
    const RN_BLOCK* get_root() const;
    // Whether it is the other block or lies anywhere below that.
    bool is_within(const RN_BLOCK* other) const;
    std::size_t ancestor_count() const;
    std::uint8_t get_depth() const { return static_cast<std::uint8_t>(ancestor_count()); }
    // The block and all that lies below it, depth first and each before its children.
    std::vector<RN_BLOCK*> subtree();

    const BLIST_RN_BLOCK& children() const { return children_; }
    const BLIST_RN_SIGNAL& signals() const { return signals_; }
    std::uint32_t get_child_count() const { return children_.get_count(); }
    std::uint32_t get_signal_count() const { return signals_.get_count(); }
    bool isempty() const { return children_.empty() && signals_.empty(); }
    // The iterators are null when there is nothing to go through.
    void create_child_iter(BLIST_ITER_RN_BLOCK*& iterator) const;
    void create_signal_iter(BLIST_ITER_RN_SIGNAL*& iterator) const;
    static void delete_child_iter(BLIST_ITER_RN_BLOCK* iterator) { delete iterator; }
    static void delete_signal_iter(BLIST_ITER_RN_SIGNAL* iterator) { delete iterator; }

    // Whether its first child is an empty block of the same TYPE with no other pins than its own.
    bool has_degen_child() const;

    // Names, of at most 2047 characters.

    // The block's name behind those of the blocks that it lies in, such as "cpu/alu/carry". The root and
    // blocks with the property TRANSPARENT are left out. Valid until the next call of one of these two.
    const char* get_hiername() const;
    // The same path, but each block that has the property `property_name` stands there with the text of that
    // property. Null stands for USER_ALIAS.
    const char* get_hieralias(const char* property_name = nullptr) const;
    // For messages: the name in quotes and the tag. Valid until the next call.
    const char* get_id_string() const;

    // Copies of the global signals that reach the children, one for each name, with their connections to the
    // children only. They are no part of the design and have to go before it changes.
    BLIST_RN_SIGNAL* create_global_siglist(bool copy_properties) const;
    static void delete_global_siglist(BLIST_RN_SIGNAL* list);

    // Renumbers what the pin references of one pin refer to: i becomes map[i] or, if `inverse`, map[i]
    // becomes i. An index for which the map has no pin stays.
    void map_pinref_props(std::uint16_t pin_index, const std::uint16_t* map, std::uint16_t count,
                          bool inverse);

    // Whether all pins without the property UNUSED have names, and different ones. A message says which
    // don't.
    bool check_pins(bool case_sensitive) const;
    // Whether the block, its pins and its signals are linked as they should be. If not, the process ends.
    virtual bool check(const RN_DESIGN* design) const;

    // Writes the block to `out` and, with `children`, all that lies below it.
    void dump(Port::Stream& out, std::uint8_t level, bool children, bool signals, bool properties) const;
    // Writes only what lies in the block.
    void dump_hierarchy(Port::Stream& out, std::uint8_t level, bool children, bool signals,
                        bool properties) const;
    virtual void write(UT_PTRFILE* file) const;

protected:
    RN_BLOCK(int tag, Name name) : RN_INSTANCE(tag, std::move(name)) {}
    // Takes its signals along, but not its children, and tells nobody.
    ~RN_BLOCK() override;

    // What the derived classes add to a dump.
    virtual void dumpSide(Port::Stream& out, std::uint8_t level, bool signals, bool properties) const = 0;
    virtual void dumpPins(Port::Stream& out, std::uint8_t level, bool properties) const = 0;

private:
    friend RN_BASEPHYSBLOCK;
    friend RN_BASESIGNAL;
    friend RN_DESIGN;
    friend netlist::HierarchyReader;

    // These take a block or signal from where it was.
    void add_child(RN_BLOCK* child);
    void add_signal(RN_SIGNAL* signal);
    void remove_child(RN_BLOCK* child);
    void remove_signal(RN_SIGNAL* signal);

    std::string hierarchicalName(const char* aliasProperty) const;
    void dumpItself(Port::Stream& out, std::uint8_t level, bool signals, bool properties) const;

    std::uint32_t placeInParent_ = 0;
    std::uint32_t placeInDesign_ = 0;
    std::uint32_t placeInPhysicalParent_ = 0;
    RN_BLOCK* parent_ = nullptr;
    BLIST_RN_BLOCK children_{&RN_BLOCK::placeInParent_};
    BLIST_RN_SIGNAL signals_{&RN_SIGNAL::placeInScope_};
};
