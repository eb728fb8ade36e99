// How a design copies blocks.
#include "tools/netlist/database/RN_STATUS.h"
#include "tools/netlist/database/detail/Copier.h"
#include "tools/netlist/database/detail/Walk.h"

using namespace netlist;

namespace {

void copyProperties(const RN_SIGNAL& from, RN_SIGNAL& to, bool allowSameName) {
    to.copy_properties(from.get_properties(), allowSameName);
    to.get_network()->copy_properties(from.get_network()->get_properties(), allowSameName);
}

// A null source stays null, so that copyBlock can report it as RN_BAD_BLOCK.
RN_BLOCK* blockOf(const PinPart* part) { return part ? part->get_block() : nullptr; }

}  // namespace

// Whether the copy is a primitive follows the source, but whether it is physical follows the
// caller, so a logical block can get a physical copy. Children, signals and connections are left
// to copyContents. A null parent leaves the copy outside any tree until setRoot.
RN_BLOCK* RN_DESIGN::Copier::copyAlone(RN_BLOCK& source, RN_BLOCK* parent, bool physical, int tag) const {
    const Name& name = source.name();
    RN_BLOCK* copy = nullptr;
    if (const RN_PRIMITIVE* const pins = source.get_primitive(); pins && physical) {
        copy = new RN_PHYSPRIM(tag, name, pins, withProperties_);
    } else if (pins) {
        copy = new RN_LOGPRIM(tag, name, pins, withProperties_);
    } else if (physical) {
        copy = new RN_PHYSBLOCK(tag, name, source.get_nonprimitive(), withProperties_);
    } else {
        copy = new RN_LOGBLOCK(tag, name, source.get_nonprimitive(), withProperties_);
    }
    if (withProperties_) copy->copy_properties(source.get_properties(), true);
    if (!physical) copy->as_logical()->set_user(source.is_user_block());
    design_.insert(copy, parent);
    return copy;
}

// Opens a level for one block and fills it with twins of the block's signals, which copyOf later
// finds by their place.
void RN_DESIGN::Copier::enter(const RN_BLOCK& source, RN_BLOCK* copy) {
    Level& level = levels_.emplace_back(copy);
    for (const RN_SIGNAL* const signal : source.signals()) {
        RN_SIGNAL* const twin = design_.createSignal(copy, signal->name());
        if (withProperties_) copyProperties(*signal, *twin, true);
        // Puts the twin at the same place as its original. For signals at places 0 and 2, the list
        // grows to two entries with a null at 1, and the twin lands at 2. This needs ascending
        // places, since a lower one would cut off earlier twins.
        level.signals.resize(signal->placeInScope_);
        level.signals.push_back(twin);
    }
}

// A local signal is looked up in the innermost open level, so that level must belong to the block
// that owns the signal. Global ones are shared by all levels.
RN_SIGNAL* RN_DESIGN::Copier::copyOf(const RN_SIGNAL& signal) {
    if (!signal.isglobal()) return levels_.back().signals[signal.placeInScope_];
    // A reference to the map's entry, so that assigning it below records the twin. The properties
    // of a global signal are thus copied only once per copier.
    RN_SIGNAL*& twin = globals_[&signal];
    if (twin) return twin;
    twin = design_.find_global(signal.get_name());
    copyProperties(signal, *twin, false);
    return twin;
}

// An empty map keeps the pin indexes. Otherwise entry i names the pin of the copy that stands for
// pin i, and RN_NO_PIN leaves that pin unconnected. The side must be Outside or Inside, as the
// cast does not fit map signals.
void RN_DESIGN::Copier::connectLike(const RN_BLOCK& source, RN_BLOCK* copy, RN_PIN::Side side, PinMap map) {
    for (std::uint16_t index = 0; index < source.get_pin_count(); ++index) {
        const auto* const signal = static_cast<const RN_SIGNAL*>(source.get_pin(index)->ties_[side].signal);
        const std::uint16_t target = map.empty() ? index : map[index];
        if (signal && target != RN_NO_PIN) design_.connect(copyOf(*signal), copy, target);
    }
}

// Walks the source tree and keeps one open level for each block between the top and the current
// one. The destination exists already and takes the place of the top block.
void RN_DESIGN::Copier::copyContents(RN_BLOCK& source, RN_BLOCK& destination, PinMap map) {
    const bool physical = destination.is_physical();
    const auto copyBelow = [&](RN_BLOCK& block) {
        return copyAlone(block, levels_.back().copy, physical, takeTag(design_.nextBlockTag(physical)));
    };
    const auto onEntering = [&](RN_BLOCK* block) {
        // The copy is made before enter opens its level, so the innermost level is still that of
        // the parent, which becomes the parent of the copy.
        enter(*block, block == &source ? &destination : copyBelow(*block));
        return block->children().elements();
    };
    const auto onLeaving = [&](RN_BLOCK* block) {
        RN_BLOCK* const copy = levels_.back().copy;
        // Inner pins need the signals of the block itself, outer pins those of its parent. So the
        // first are connected while the block's level is open, and the second after it is closed.
        connectLike(*block, copy, RN_PIN::Inside, block == &source ? map : PinMap());
        levels_.pop_back();
        // The top block is left out: once its level is closed there is none left to look up outer
        // signals in.
        if (block != &source) connectLike(*block, copy, RN_PIN::Outside, {});
    };
    walk(&source, onEntering, onLeaving);
}

RN_BLOCK* RN_DESIGN::copyBlock(RN_BLOCK* parent, bool physical, RN_BLOCK* source, bool recursive,
                               bool properties) {
    if (!expect(source, RN_BAD_BLOCK) || !acceptsParent(parent, physical)) return nullptr;
    // A copy inside its original is reported in any case, but only a recursive one would never end.
    if (!expect(!parent || !parent->is_within(source), RN_BAD_PARENT) && recursive) return nullptr;
    Copier copier(*this, properties);
    RN_BLOCK* const copy = copier.copyAlone(*source, parent, physical, takeTag(nextBlockTag(physical)));
    if (recursive) copier.copyContents(*source, *copy, {});
    if (!parent) setRoot(copy);  // last, as the old tree may hold the source
    return copy;
}

// The casts here and in the next three overloads hold because copyAlone chooses the class by the
// same two facts: the kind of pins in the source and the side that is passed. Here a null parent
// is allowed and makes the copy a root.
RN_LOGBLOCK* RN_DESIGN::copy_block(RN_BASELOGBLOCK* parent, RN_NONPRIMITIVE* source, bool recursive,
                                   bool properties) {
    return static_cast<RN_LOGBLOCK*>(copyBlock(parent, false, blockOf(source), recursive, properties));
}

RN_PHYSBLOCK* RN_DESIGN::copy_block(RN_BASEPHYSBLOCK* parent, RN_NONPRIMITIVE* source, bool recursive,
                                    bool properties) {
    return static_cast<RN_PHYSBLOCK*>(copyBlock(parent, true, blockOf(source), recursive, properties));
}

RN_LOGPRIM* RN_DESIGN::copy_block(RN_BASELOGBLOCK* parent, RN_PRIMITIVE* source, bool recursive,
                                  bool properties) {
    return static_cast<RN_LOGPRIM*>(copyBlock(parent, false, blockOf(source), recursive, properties));
}

RN_PHYSPRIM* RN_DESIGN::copy_block(RN_BASEPHYSBLOCK* parent, RN_PRIMITIVE* source, bool recursive,
                                   bool properties) {
    return static_cast<RN_PHYSPRIM*>(copyBlock(parent, true, blockOf(source), recursive, properties));
}

RN_BASELOGBLOCK* RN_DESIGN::copy_block(RN_BASELOGBLOCK* parent, RN_BLOCK* source, bool recursive,
                                       bool properties) {
    return static_cast<RN_BASELOGBLOCK*>(copyBlock(parent, false, source, recursive, properties));
}

RN_BASEPHYSBLOCK* RN_DESIGN::copy_block(RN_BASEPHYSBLOCK* parent, RN_BLOCK* source, bool recursive,
                                        bool properties) {
    return static_cast<RN_BASEPHYSBLOCK*>(copyBlock(parent, true, source, recursive, properties));
}

// Goes through the overload for plain blocks, so the parent decides whether the copy is physical.
RN_PRIMITIVE* RN_DESIGN::copy_block(RN_BLOCK* parent, RN_PRIMITIVE* source, bool recursive, bool properties) {
    const RN_BLOCK* const copy = copy_block(parent, blockOf(source), recursive, properties);
    return copy ? copy->get_primitive() : nullptr;
}

RN_NONPRIMITIVE* RN_DESIGN::copy_block(RN_BLOCK* parent, RN_NONPRIMITIVE* source, bool recursive,
                                       bool properties) {
    const RN_BLOCK* const copy = copy_block(parent, blockOf(source), recursive, properties);
    return copy ? copy->get_nonprimitive() : nullptr;
}

RN_BLOCK* RN_DESIGN::copy_block(RN_BLOCK* parent, RN_BLOCK* source, bool recursive, bool properties) {
    // Unlike in the typed overloads, null is refused, because only the parent tells which side the
    // copy belongs to.
    if (!expect(parent, RN_BAD_PARENT)) return nullptr;
    return copyBlock(parent, parent->is_physical(), source, recursive, properties);
}
