// How a design makes, deletes and moves blocks.
#include "tools/netlist/database/RN_STATUS.h"
#include "tools/netlist/database/design/RN_DESIGN.h"
#include "tools/netlist/database/detail/Walk.h"

using namespace netlist;

// A null parent passes, as it means that the block is to become a root.
bool RN_DESIGN::acceptsParent(const RN_BLOCK* parent, bool physical) const {
    return expect(!parent || (parent->is_physical() == physical && holds(parent)), RN_BAD_PARENT);
}

// An empty list of all blocks stays empty, because a list with only this block would pass for a
// complete one. With a null parent the block hangs in no tree until setRoot is called.
void RN_DESIGN::insert(RN_BLOCK* block, RN_BLOCK* parent) {
    if (parent) parent->add_child(block);
    if (!allBlocks_.empty()) allBlocks_.l_append(block);
}

// The new root is recorded before the old tree goes. The block must be neither the present root
// nor still inside its tree, or it would be deleted along with it.
void RN_DESIGN::setRoot(RN_BLOCK* block) {
    RN_BLOCK* const old = rootOf(block->is_physical());
    if (block->is_physical()) {
        physicalRoot_ = block->as_physical();
    } else {
        logicalRoot_ = block->as_logical();
    }
    if (old) deleteTree(old);
}

template <class Block, class... ForPins>
Block* RN_DESIGN::createBlock(RN_BLOCK* parent, const char* name, ForPins... forPins) {
    constexpr bool physical = std::derived_from<Block, RN_BASEPHYSBLOCK>;
    // Remembered now because deleting the old root below can empty the list. insert would then
    // skip the new block, and the call of blocks() at the end makes up for that.
    const bool wasListed = !allBlocks_.empty();
    // Before the tag is taken: physical tags begin anew.
    if (!parent && rootOf(physical)) delete_block(rootOf(physical), nullptr);
    const int tag = takeTag(nextBlockTag(physical));
    auto* const block = new Block(tag, name, forPins...);
    // Asked only after construction, since the library name depends on the type and the finished
    // pins: an unnamed AND of width 3 becomes "D_AND3".
    if (const RN_PRIMITIVE* const primitive = block->get_primitive(); primitive && !name) {
        block->set_name(primitive->get_prim_name());
    }
    insert(block, parent);
    if (!parent) setRoot(block);
    if (wasListed) blocks();
    return block;
}

RN_LOGBLOCK* RN_DESIGN::create_logblock(RN_BLOCK* parent, std::uint16_t pin_count, const char* name) {
    return acceptsParent(parent, false) ? createBlock<RN_LOGBLOCK>(parent, name, pin_count) : nullptr;
}

RN_PHYSBLOCK* RN_DESIGN::create_physblock(RN_BLOCK* parent, std::uint16_t pin_count, const char* name) {
    return acceptsParent(parent, true) ? createBlock<RN_PHYSBLOCK>(parent, name, pin_count) : nullptr;
}

RN_LOGPRIM* RN_DESIGN::create_logprim(RN_BLOCK* parent, RN_PRIMITIVE_TYPE type, std::uint16_t width,
                                      const char* name) {
    // Both tests come before anything is made, since creating a new root deletes the old one
    // first. A bad width thus leaves the old tree untouched.
    if (!acceptsParent(parent, false) || !RN_PRIMITIVE::check_width(type, width)) return nullptr;
    return createBlock<RN_LOGPRIM>(parent, name, type, width);
}

RN_PHYSPRIM* RN_DESIGN::create_physprim(RN_BLOCK* parent, RN_PRIMITIVE_TYPE type, std::uint16_t width,
                                        const char* name) {
    if (!acceptsParent(parent, true) || !RN_PRIMITIVE::check_width(type, width)) return nullptr;
    return createBlock<RN_PHYSPRIM>(parent, name, type, width);
}

RN_BASEPHYSBLOCK* RN_DESIGN::create_phys_root() {
    if (!expect(logicalRoot_, RN_BAD_DESIGN)) return nullptr;
    // The name belongs to the logical root. It outlives the call below, which may delete an old
    // physical root but only unmaps the logical blocks on it.
    const char* const name = logicalRoot_->get_name();
    if (const RN_PRIMITIVE* const primitive = logicalRoot_->get_primitive()) {
        return createBlock<RN_PHYSPRIM>(nullptr, name, primitive->get_prim_type(), primitive->get_width());
    }
    return createBlock<RN_PHYSBLOCK>(nullptr, name, logicalRoot_->get_nonprimitive(), false);
}

void RN_DESIGN::unmap(RN_BASELOGBLOCK& block) {
    for (std::uint16_t index = 0; index < block.get_pin_count(); ++index) {
        RN_MAPSIGNAL* const signal = block.get_pin(index)->get_map_signal();
        if (signal) signal->delete_mapconn(&block, index);
    }
    block.moveOnto(nullptr);
}

// The block must have no children left; deleteTree ensures this by its order, and eliminate_block
// by moving them up first. Its signals and mappings go before the pins they refer to.
void RN_DESIGN::deleteLeaf(RN_BLOCK* block) {
    for (RN_SIGNAL* const signal : block->signals()) deleteSignal(signal);
    if (RN_BASEPHYSBLOCK* const physical = block->as_physical()) {
        for (const RN_MAPSIGNAL* const signal : physical->mapSignals_) {
            physical->delete_map_signal(signal->get_owner_idx());
        }
        // Logical blocks mapped onto a physical one survive it and merely lose their place.
        for (RN_BLOCK* const logical : physical->log_children()) unmap(*logical->as_logical());
    } else {
        unmap(*block->as_logical());
    }
    // Signals outside the block live on, and without this they would keep connections to pins that
    // are about to be destroyed.
    for (std::uint16_t index = 0; index < block->get_pin_count(); ++index) {
        disconnect(*block->get_pin(index), RN_PIN::Outside);
        disconnect(*block->get_pin(index), RN_PIN::Inside);
    }
    allBlocks_.l_remove(block);
    if (RN_BLOCK* const parent = block->get_parent()) parent->remove_child(block);
    Destroy()(block);
}

void RN_DESIGN::deleteTree(RN_BLOCK* top) {
    walkBottomUp(top, [this](RN_BLOCK* block) { deleteLeaf(block); });
}

bool RN_DESIGN::delete_block(RN_BLOCK* block, RN_BLOCK* replacement) {
    if (!block) return false;
    if (replacement) {
        // A replacement inside the deleted tree would go down with it, so it must lie elsewhere.
        // It takes over the tag of the block.
        const bool outlivesIt = holds(replacement) && !replacement->is_within(block);
        if (!expect(outlivesIt && replacement->is_physical() == block->is_physical(), RN_BAD_BLOCK))
            return false;
    }
    if (!expect(holds(block), RN_NOT_A_MEMBER)) return false;
    if (replacement) replacement->tag_ = block->get_tag();
    // The root pointers are cleared before the tree is deleted, so that the design never points to
    // a destroyed root. Only physical tags start again from 0; logical ones go on counting.
    if (block == logicalRoot_) logicalRoot_ = nullptr;
    if (block == physicalRoot_) {
        physicalRoot_ = nullptr;
        nextPhysicalTag_ = 0;
    }
    deleteTree(block);
    return true;
}

bool RN_DESIGN::empty_block(RN_BLOCK* block) {
    if (!expect(holds(block), RN_NOT_A_MEMBER)) return false;
    // An empty block is reported but still counts as success. The block itself and its pins stay.
    if (block->isempty()) report(RN_REDUNDANT);
    for (RN_BLOCK* const child : block->children()) deleteTree(child);
    for (RN_SIGNAL* const signal : block->signals()) deleteSignal(signal);
    return true;
}

bool RN_DESIGN::set_block_parent(RN_BLOCK* block, RN_BLOCK* new_parent) {
    if (!expect(block, RN_BAD_BLOCK) || !expect(new_parent != block->get_parent(), RN_REDUNDANT))
        return false;
    // Without a new parent the right side is false, so only a logical block can become a root
    // here.
    if (!expect(block->is_physical() == (new_parent && new_parent->is_physical()), RN_BAD_PARENT))
        return false;
    if (!expect(holds(block), RN_BAD_BLOCK)) return false;
    if (new_parent && !expect(holds(new_parent) && !new_parent->is_within(block), RN_BAD_PARENT))
        return false;

    // The outer signals belong to the surroundings that the block leaves, so these ties are cut.
    // What is tied inside moves along with the block.
    for (std::uint16_t index = 0; index < block->get_pin_count(); ++index) {
        disconnect(*block->get_pin(index), RN_PIN::Outside);
    }
    if (new_parent) {
        new_parent->add_child(block);
    } else {
        // Taken out of its parent first, because setRoot deletes the old tree, which would
        // otherwise still contain the block.
        block->get_parent()->remove_child(block);
        setRoot(block);
    }
    return true;
}

bool RN_DESIGN::set_block_phys_parent(RN_BLOCK* logical_block, RN_BLOCK* physical_block) {
    RN_BASELOGBLOCK* const logical = logical_block ? logical_block->as_logical() : nullptr;
    if (!expect(logical, RN_BAD_BLOCK)) return false;
    if (!expect(physical_block != logical->get_phys_parent(), RN_REDUNDANT)) return false;
    if (!expect(!physical_block || physical_block->is_physical(), RN_BAD_PARENT)) return false;
    if (!expect(holds(logical), RN_BAD_BLOCK) || !acceptsParent(physical_block, true)) return false;
    // Map connections refer to the old physical block, so they go before the move. A null physical
    // block ends here, with the logical one unmapped.
    unmap(*logical);
    if (physical_block) logical->moveOnto(physical_block->as_physical());
    return true;
}
