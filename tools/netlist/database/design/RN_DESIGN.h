#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "tools/netlist/database/blocks/ConcreteBlocks.h"
#include "tools/netlist/database/signals/RN_NETWORK.h"

using DARRAY_RN_BASEPHYSBLOCKP = std::vector<RN_BASEPHYSBLOCK*>;

// One netlist: a tree of logical blocks, perhaps a tree of physical ones that they are mapped onto, the
// signals in the blocks, global signals, and the networks that all these signals form. It owns them all. The
// environment or a library makes and deletes designs.
//
//     RN_LOGBLOCK* top = design->create_logblock(nullptr, 0, "top");
//     RN_LOGPRIM* gate = design->create_logprim(top, RN_PRIM_AND, 2, "gate");
//     design->create_conn(design->create_signal(top, "enable"), gate, 0);
//
// An operation that is refused reports a status (RN_STATUS.h), answers null or false and leaves a sound
// design. Null, and an object of another design, are refused unless something else is said.
class DORVEL_API RN_DESIGN final : public RN_OBJECT {
public:
    RN_COUNTED();

    RN_BASELOGBLOCK* get_log_root() const { return logicalRoot_; }
    RN_BASEPHYSBLOCK* get_phys_root() const { return physicalRoot_; }

    // The list of all blocks is made when it is first asked for: depth first, the logical tree before the
    // physical one. Later blocks follow as they come. Until then the count is 0.
    const RN_LIST<RN_BLOCK>& blocks();
    std::uint32_t get_block_count() const { return allBlocks_.get_count(); }
    void create_block_iter(BLIST_ITER_RN_BLOCK*& iterator) { iterator = new BLIST_ITER_RN_BLOCK(&blocks()); }
    static void delete_block_iter(BLIST_ITER_RN_BLOCK* iterator) { delete iterator; }

    const BLIST_RN_NETWORK& networks() const { return networks_; }
    std::uint32_t get_network_count() const { return networks_.get_count(); }
    void create_network_iter(BLIST_ITER_RN_NETWORK*& iterator) const;
    static void delete_network_iter(BLIST_ITER_RN_NETWORK* iterator) { delete iterator; }

    // A design can have 65535 global signals; one more ends the process.
    const BLIST_RN_SIGNAL& global_signals() const { return globals_; }
    std::uint16_t get_global_signal_count() const { return static_cast<std::uint16_t>(globals_.get_count()); }
    void create_global_signal_iter(BLISTS_ITER_RN_SIGNAL*& iterator) const;
    static void delete_global_signal_iter(BLISTS_ITER_RN_SIGNAL* iterator) { delete iterator; }

    // Give a block or network another tag. Later objects get higher tags than this one. Nobody checks that it
    // is free.
    void set_block_tag(RN_BLOCK* block, int tag);
    void set_net_tag(RN_NETWORK* network, int tag);

    // Blocks. One that is made, copied or moved without a parent becomes the root of its side, and the old
    // tree of that side is deleted.

    RN_LOGBLOCK* create_logblock(RN_BLOCK* parent, std::uint16_t pin_count, const char* name);
    RN_PHYSBLOCK* create_physblock(RN_BLOCK* parent, std::uint16_t pin_count, const char* name);
    // The width is RN_NO_WIDTH for types without one. A primitive without a name takes that of its type.
    RN_LOGPRIM* create_logprim(RN_BLOCK* parent, RN_PRIMITIVE_TYPE type, std::uint16_t width,
                               const char* name);
    RN_PHYSPRIM* create_physprim(RN_BLOCK* parent, RN_PRIMITIVE_TYPE type, std::uint16_t width,
                                 const char* name);
    // Makes a physical root with the name and the pins of the logical one.
    RN_BASEPHYSBLOCK* create_phys_root();

    // Deletes the block with all that is in it. A replacement, which may be null, takes over its tag.
    bool delete_block(RN_BLOCK* block, RN_BLOCK* replacement);
    // Deletes all that is in it.
    bool empty_block(RN_BLOCK* block);
    // Moves the block, with all that is in it, into another one, or makes it the root where `new_parent` is
    // null; only a logical block can become a root. Its pins lose the signals that reached them from outside.
    bool set_block_parent(RN_BLOCK* block, RN_BLOCK* new_parent);
    // Maps the logical block onto a physical one, or with null onto none. Its pins lose their map signals.
    bool set_block_phys_parent(RN_BLOCK* logical_block, RN_BLOCK* physical_block);

    // Copies a block of any design. The copy is of the parent's side, isn't mapped and has no signals from
    // outside; what is in a `recursive` copy reaches the global signals of the same names, which are made if
    // need be. The last three forms need a parent.
    RN_LOGBLOCK* copy_block(RN_BASELOGBLOCK* parent, RN_NONPRIMITIVE* source, bool recursive,
                            bool properties);
    RN_PHYSBLOCK* copy_block(RN_BASEPHYSBLOCK* parent, RN_NONPRIMITIVE* source, bool recursive,
                             bool properties);
    RN_LOGPRIM* copy_block(RN_BASELOGBLOCK* parent, RN_PRIMITIVE* source, bool recursive, bool properties);
    RN_PHYSPRIM* copy_block(RN_BASEPHYSBLOCK* parent, RN_PRIMITIVE* source, bool recursive, bool properties);
    RN_BASELOGBLOCK* copy_block(RN_BASELOGBLOCK* parent, RN_BLOCK* source, bool recursive, bool properties);
    RN_BASEPHYSBLOCK* copy_block(RN_BASEPHYSBLOCK* parent, RN_BLOCK* source, bool recursive, bool properties);
    RN_PRIMITIVE* copy_block(RN_BLOCK* parent, RN_PRIMITIVE* source, bool recursive, bool properties);
    RN_NONPRIMITIVE* copy_block(RN_BLOCK* parent, RN_NONPRIMITIVE* source, bool recursive, bool properties);
    RN_BLOCK* copy_block(RN_BLOCK* parent, RN_BLOCK* source, bool recursive, bool properties);

    // Signals. Each begins on a network of its own.

    RN_SIGNAL* create_signal(RN_BLOCK* block, const char* name);
    RN_SIGNAL* create_global_signal(const char* name);
    // The first global signal of exactly this name, a new one if need be.
    RN_SIGNAL* find_global(const char* name);
    bool delete_signal(RN_SIGNAL* signal);
    // Deletes the network with all its signals.
    bool delete_network(RN_NETWORK* network);

    // Whether the signal would reach the block's pins from inside.
    static bool is_inside(const RN_BLOCK* block, const RN_SIGNAL* signal);
    // The signal takes the place of the one that reached this side of the pin. Where the other side has a
    // signal too, the inner network becomes part of the outer one.
    RN_CONN* create_conn(RN_SIGNAL* signal, RN_BLOCK* block, std::uint16_t pin_index);
    // Where the loss of the connection parts a network, the inner signals get a new one.
    bool delete_conn(RN_SIGNAL* signal, RN_CONN* conn);
    bool delete_conn(RN_SIGNAL* signal, RN_BLOCK* block, std::uint16_t pin_index);

    // Moves the connections of `from` to `to`. Both must have the same owner, or `to` must be global. A
    // global signal can't reach the owner's pins from inside: instead, the signals that reach those pins from
    // outside are merged into it.
    void move_conns(RN_SIGNAL* to, RN_SIGNAL* from);
    // Moves the connections of `from` as move_conns() does. Then `into` gets the properties of `from`, as by
    // copy_properties(), and with `alias` the name of a user signal as the property SIG_ALIAS. Unless the
    // merge is refused, `from` is deleted and null.
    void merge_signals(RN_SIGNAL* into, RN_SIGNAL*& from, bool alias, bool allow_same_name);
    // Answers the network's highest signal, which loses its connections to its owner and becomes global.
    RN_SIGNAL* make_global(RN_NETWORK* network);

    // Hierarchy.

    // An empty block with the name, the properties and the pins of the other design's root, but for pins with
    // the property UNUSED; its property TYPE names that design. The root is that of the parent's side or, if
    // `cross`, of the other. Null, without a status, when there is no such root.
    RN_BLOCK* instantiate(RN_BLOCK* parent, RN_DESIGN* source_design, bool cross);
    RN_BASELOGBLOCK* instantiate(RN_BASELOGBLOCK* parent, RN_DESIGN* source_design, bool cross);
    RN_BASEPHYSBLOCK* instantiate(RN_BASEPHYSBLOCK* parent, RN_DESIGN* source_design, bool cross);

    // Fills an empty block with a copy of what is in that root, or in the logical one where there is no
    // physical one, and answers it. Where the root is a primitive, a new primitive replaces the block.
    //
    // Pins are matched by name; the block gets those that it lacks. When they don't match, the answer is null
    // without a status, and `bad_pin_name`, if not null, tells the first that doesn't. A global signal that
    // reaches a pin of the root has to reach the block's pin too; then it is taken off the root, for good.
    //
    // Afterwards the property INVERTED of a pin has reached the logic behind it, PAD has moved from the pins
    // to their networks, and parameters have the values of the block's properties that they name, or its name
    // for "NAME". With `strict` the other parameters are deleted. When an inversion can't be pushed inside,
    // the answer is null, but the block is filled.
    RN_BLOCK* graft(RN_BLOCK* instance, RN_DESIGN* source_design, bool case_sensitive, bool cross,
                    const char** bad_pin_name, bool strict);
    RN_BASELOGBLOCK* graft(RN_BASELOGBLOCK* instance, RN_DESIGN* source_design, bool case_sensitive,
                           bool cross, const char** bad_pin_name, bool strict);
    RN_BASEPHYSBLOCK* graft(RN_BASEPHYSBLOCK* instance, RN_DESIGN* source_design, bool case_sensitive,
                            bool cross, const char** bad_pin_name, bool strict);

    // Dissolves a block that isn't empty into its parent, and merges the signals that met at its pins. With
    // `rename` what moves up is called "block/name", unless the block has the property TRANSPARENT. With
    // `strip` its children inherit its properties, but for TYPE and LIBRARY.
    bool eliminate_block(RN_BLOCK* block, bool rename, bool strip);

    // Mapping.

    // Moves the logical blocks of sibling physical blocks onto the target. The map signal of a pin moves
    // along, to the target's pin that its property AXMVMAP names. Other map signals stay as they are, until
    // the caller has taken their logical pins elsewhere or deleted the sources.
    bool move_mapping(RN_BASEPHYSBLOCK* target, const DARRAY_RN_BASEPHYSBLOCKP& sources);
    // Pin i of the first `count` gets the outer signal, the map signal and the property TIEOFF that pin
    // map[i] had; nothing for RN_NO_PIN. Pins of a physical block that shared a signal with the property
    // PHYSPINMAP share one again, or else, at a root, the answer is false. A map that can't be followed ends
    // the process.
    bool swap_conns(RN_BLOCK* block, const std::uint16_t* map, std::uint16_t count);

    // Whether the roots' pins have different names. If not, the process ends.
    bool check() const;
    // Whether the design only wraps an empty block of its own TYPE.
    bool isdegenerate() const;
    // With `flat` each block is dumped with all that is in it, not only the roots.
    void dump(Port::Stream& out, std::uint8_t level, bool blocks, bool flat, bool signals, bool properties);

private:
    friend RN_ENVIRONMENT;
    friend RN_LIBRARY;
    friend netlist::FileReader;
    friend netlist::HierarchyReader;
    class Copier;
    class Flattener;
    class Grafter;
    class PinSwapper;

    // For each signal that has been merged away, the one that it went into.
    using Mergers = std::unordered_map<const RN_SIGNAL*, RN_SIGNAL*>;

    explicit RN_DESIGN(Name name) : RN_OBJECT(std::move(name)) {}
    static netlist::Owned<RN_DESIGN> create(const char* name);
    ~RN_DESIGN() override;

    bool holds(const RN_BLOCK* block) const;
    bool holds(const RN_SIGNAL* signal) const;
    bool acceptsParent(const RN_BLOCK* parent, bool physical) const;
    RN_BLOCK* rootOf(bool physical) const;
    std::vector<RN_BLOCK*> blocksInTreeOrder() const;
    int& nextBlockTag(bool physical) { return physical ? nextPhysicalTag_ : nextLogicalTag_; }
    static int takeTag(int& next);

    // The rest trust their arguments.

    template <class Block, class... ForPins>
    Block* createBlock(RN_BLOCK* parent, const char* name, ForPins... forPins);
    // A new block without a parent is no root yet.
    void insert(RN_BLOCK* block, RN_BLOCK* parent);
    void setRoot(RN_BLOCK* block);
    void deleteTree(RN_BLOCK* top);
    void deleteLeaf(RN_BLOCK* block);
    static void unmap(RN_BASELOGBLOCK& block);
    static void moveMapping(RN_BASEPHYSBLOCK& source, RN_BASEPHYSBLOCK& target);
    RN_BLOCK* copyBlock(RN_BLOCK* parent, bool physical, RN_BLOCK* source, bool recursive, bool properties);

    RN_NETWORK* createNetwork();
    RN_SIGNAL* createSignal(RN_BLOCK* owner, Name name);
    void listGlobal(RN_SIGNAL* signal);
    void deleteSignal(RN_SIGNAL* signal);
    RN_CONN* connect(RN_SIGNAL* signal, RN_BLOCK* block, std::uint16_t index);
    void disconnect(RN_PIN& pin, RN_PIN::Side side);
    static RN_PIN::Side sideOf(const RN_BLOCK* block, const RN_SIGNAL* signal);
    void mergeNetworks(RN_NETWORK* into, RN_NETWORK* from);
    void splitNetwork(const RN_PIN& pin);
    bool canMove(const RN_SIGNAL* to, const RN_SIGNAL* from) const;
    // When merging, `from` is deleted next.
    void moveConns(RN_SIGNAL* to, RN_SIGNAL* from, bool isMerging, Mergers& mergers);
    void finishMerge(RN_SIGNAL* into, RN_SIGNAL* from, bool alias, bool allowSameName, Mergers& mergers);
    void mergeSignals(RN_SIGNAL* into, RN_SIGNAL* from, bool alias, bool allowSameName, Mergers& mergers);

    void dumpAllBlocks(Port::Stream& out, std::uint8_t level, bool signals, bool properties);
    void dumpSignals(Port::Stream& out, std::uint8_t level, bool properties) const;
    void markHierarchy();
    void write_hierarchy(UT_PTRFILE* file) const;

    RN_BASELOGBLOCK* logicalRoot_ = nullptr;
    RN_BASEPHYSBLOCK* physicalRoot_ = nullptr;
    BLIST_RN_BLOCK allBlocks_{&RN_BLOCK::placeInDesign_};  // empty until it is asked for
    BLIST_RN_NETWORK networks_{&RN_NETWORK::place_};
    BLIST_RN_SIGNAL globals_{&RN_SIGNAL::placeInScope_};
    int nextLogicalTag_ = 0;
    int nextPhysicalTag_ = 0;
    int nextNetworkTag_ = 0;

    // For find_global; made when it is needed.
    struct GlobalIndex {
        std::unordered_map<std::string, RN_SIGNAL*> byName;
        bool hasUnnamed = false;
        std::uint64_t renames = RN_SIGNAL::globalRenames_;

        void add(RN_SIGNAL* signal);
    };
    std::optional<GlobalIndex> globalIndex_;
};

namespace netlist {

// Gives a new design or library the property CREATE_TIMESTAMP.
void stampCreation(RN_OBJECT& object);

}  // namespace netlist
