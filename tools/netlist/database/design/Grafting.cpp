// How a design takes in another: first as an empty instance, then with a copy of all that is in its root.
#include <numeric>

#include "tools/netlist/database/RN_STATUS.h"
#include "tools/netlist/database/detail/Copier.h"
#include "tools/netlist/database/detail/Parameters.h"
#include "tools/netlist/database/detail/PinsByName.h"

using namespace netlist;

namespace {

// Brings the root of a source design into this one in two stages. The first, instantiate, makes an
// empty block with copies of the root's used pins. The second, graft, checks both sides and lets a
// Grafter match the pins by name or position, cut agreeing global signals off the source root, and
// then either copy the contents into the instance or put a primitive in its place. The later steps
// go by the pin map that matchPins builds, so it has to run first. Pads and parameters are settled
// last, on the finished block.
bool isUnused(const RN_PIN& pin) { return pin.find_prop("UNUSED") != nullptr; }
bool isInverted(const RN_PIN& pin) { return pin.find_prop("INVERTED") != nullptr; }

// A primitive pin carries its inversion as a flag, any other pin as the mere presence of INVERTED.
// Either way this toggles: a failed deletion means that the property was not there, so it is
// created, and two calls cancel out.
void invert(RN_BLOCK& block, std::uint16_t index) {
    if (const RN_PRIMITIVE* const primitive = block.get_primitive()) {
        RN_PIN_PRIMITIVE& pin = *primitive->get_prim_pin(index);
        pin.set_inverted(!pin.get_inverted());
    } else if (RN_PIN& pin = *block.get_pin(index); !pin.delete_prop("INVERTED", true)) {
        pin.create_prop("INVERTED", RN_PROP_NODATA);
    }
}

// Inverts the pins behind a pin of the instance. False at one that leads further, up or down.
bool pushInversion(const RN_BLOCK& instance, std::uint16_t index) {
    const RN_SIGNAL* const inner = instance.get_pin(index)->get_child_signal();
    // With no signal beneath the pin there is nothing to invert, which counts as success.
    if (!inner) return true;
    for (const RN_CONN* const conn : inner->conns()) {
        RN_BLOCK& block = *conn->get_block();
        // The signal beneath the pin also lists the pin itself, which is where the walk came from.
        if (&block == &instance && conn->get_index() == index) continue;
        // Another pin of the instance would lead back up, and a block with contents would need the
        // inversion pushed further down.
        if (&block == &instance || !block.isempty()) return false;
        invert(block, conn->get_index());
    }
    return true;
}

// Those that the pin has none of the same name of, with their references renumbered.
void copyPinProperties(const RN_PIN& from, RN_PIN& to, PinMap map, bool inverse) {
    // Copied properties land behind those already there. With 2 before and 3 added, only the span
    // from place 2 on is renumbered; the pin's own references already count the right block's
    // pins.
    const std::size_t own = to.get_prop_count();
    to.copy_properties(from.get_properties(), false);
    const auto all = to.properties();
    mapPinReferences(std::span(all).subspan(own), map, inverse);
}

// Unused pins are dropped and the rest close up: with A, B and C, and B unused, the map reads 0,
// RN_NO_PIN, 1.
void copyPinsInUse(const RN_BLOCK& from, RN_NONPRIMITIVE& to) {
    std::vector<std::uint16_t> map(from.get_pin_count(), RN_NO_PIN);
    for (std::uint16_t index = 0; index < map.size(); ++index) {
        const RN_PIN& pin = *from.get_pin(index);
        if (isUnused(pin)) continue;
        map[index] = to.add_pin(pin.get_type(), pin.get_name(), false);
        to.get_pin(map[index])->copy_properties(pin.get_properties(), true);
    }
    // A second pass, because a property may refer to a pin that is added after its own, so the map
    // has to be complete first.
    for (std::uint16_t index = 0; index < to.get_pin_count(); ++index) {
        followPins(to.get_pin(index)->properties(), map);
    }
}

void movePadsToNetworks(const RN_BLOCK& block) {
    for (std::uint16_t index = 0; index < block.get_pin_count(); ++index) {
        RN_PIN& pin = *block.get_pin(index);
        const RN_PROPERTY* const pad = pin.find_prop("PAD");
        int number = 0;
        // The pad stays on the pin if its value is not a number or if no outer signal leads to a
        // network.
        if (!pad || !pad->get_data(&number) || !pin.get_parent_signal()) continue;
        pin.get_parent_signal()->get_network()->create_prop("PAD", number);
        pin.delete_prop("PAD", false);
    }
}

}  // namespace

// One graft of a root into an empty instance.
class RN_DESIGN::Grafter {
public:
    Grafter(RN_DESIGN& design, RN_BLOCK& instance, RN_BLOCK& root, bool caseSensitive)
        : design_(design), instance_(instance), root_(root), caseSensitive_(caseSensitive) {}

    // In this order. The first gives the instance the pins that it lacks.
    bool matchPins(const char*& badPinName);
    // Changes the source design too: connections of its root to agreeing global signals are
    // deleted there.
    bool releaseGlobals(RN_DESIGN& source) const;
    RN_BLOCK* replaceByPrimitive() const;
    RN_BLOCK* fill() const;

private:
    bool matchByName(const char*& badPinName);
    const char* firstPinWithoutMatch() const;
    // Null for a pin that is left out.
    RN_PIN* instancePin(std::uint16_t rootIndex) const { return instance_.get_pin(map_[rootIndex]); }
    void takeOverMapping(RN_BASELOGBLOCK& replacement) const;
    void takeOverMapping(RN_BASEPHYSBLOCK& replacement) const;
    void takeOverPin(RN_BLOCK& replacement, std::uint16_t index) const;

    // Held by reference, so the design, the instance and the root must outlive the Grafter.
    RN_DESIGN& design_;
    RN_BLOCK& instance_;
    RN_BLOCK& root_;
    const bool caseSensitive_;
    std::vector<std::uint16_t> map_;  // the instance's pin for each of the root's
};

// Two primitives are matched by position, so the map is the identity and their pin names are not
// compared. A different type or pin count fails without naming a pin. Any other pair goes by name.
bool RN_DESIGN::Grafter::matchPins(const char*& badPinName) {
    if (!instance_.get_primitive() || !root_.get_primitive()) return matchByName(badPinName);
    map_.resize(root_.get_pin_count());
    std::iota(map_.begin(), map_.end(), 0);
    return instance_.get_primitive()->get_prim_type() == root_.get_primitive()->get_prim_type() &&
           instance_.get_pin_count() == root_.get_pin_count();
}

bool RN_DESIGN::Grafter::matchByName(const char*& badPinName) {
    // Built from the pins that the instance has at the start, before any are added below.
    const PinsByName instancePins(instance_, caseSensitive_);
    std::vector<std::uint16_t> missing;
    std::size_t matched = 0;
    map_.assign(root_.get_pin_count(), RN_NO_PIN);
    for (std::uint16_t index = 0; index < map_.size(); ++index) {
        const RN_PIN& pin = *root_.get_pin(index);
        // Stays at RN_NO_PIN, in line with instantiate, which gives an instance no unused pins.
        if (root_.get_primitive() && isUnused(pin)) continue;
        map_[index] = instancePins.find(pin.get_name());
        if (map_[index] != RN_NO_PIN) {
            ++matched;
        } else if (instance_.get_nonprimitive()) {
            // Only a nonprimitive can be given further pins; for a primitive, the first name not
            // found ends the match.
            missing.push_back(index);
        } else {
            badPinName = pin.get_name();
            return false;
        }
    }
    // Every pin of the instance must have a partner in the root. The count shows this as long as
    // no two root pins find the same one. A root with A, B and C against an instance with A and D
    // matches 1 of 2, and D is reported.
    if (matched != instance_.get_pin_count()) {
        badPinName = firstPinWithoutMatch();
        return false;
    }
    // Added only now, so that a failed match leaves the instance's pins alone and the count above
    // is taken against the old number of pins. New pins go behind the old ones.
    for (const std::uint16_t index : missing) {
        const RN_PIN& pin = *root_.get_pin(index);
        map_[index] = instance_.get_nonprimitive()->add_pin(pin.get_type(), pin.get_name(), false);
    }
    return true;
}

// Marks the instance's pins that the map names and takes the first one left. With pins A and D and
// only 0 in the map, the search stops at 1, which is D.
const char* RN_DESIGN::Grafter::firstPinWithoutMatch() const {
    std::vector<bool> matched(instance_.get_pin_count());
    for (const std::uint16_t index : map_) {
        if (index != RN_NO_PIN) matched[index] = true;
    }
    const auto index = std::find(matched.begin(), matched.end(), false) - matched.begin();
    const RN_PIN* const pin = instance_.get_pin(static_cast<std::uint16_t>(index));
    return pin ? pin->get_name() : nullptr;
}

// Where a root pin leads to a global signal inside, the instance's pin must already be on a global
// signal of the same name outside. The inner connection is then cut, so the copy does not bring it
// along. Signals without a name do not agree.
bool RN_DESIGN::Grafter::releaseGlobals(RN_DESIGN& source) const {
    for (std::uint16_t index = 0; index < map_.size(); ++index) {
        RN_SIGNAL* const inner = root_.get_pin(index)->get_child_signal();
        if (!inner || !inner->isglobal() || !instancePin(index)) continue;
        const RN_SIGNAL* const outer = instancePin(index)->get_parent_signal();
        const bool agree = outer && outer->isglobal() && inner->get_name() && outer->get_name() &&
                           compareNames(inner->get_name(), outer->get_name(), caseSensitive_) == 0;
        if (!expect(agree, RN_BAD_DESIGN)) return false;
        source.delete_conn(inner, &root_, index);
    }
    return true;
}

void RN_DESIGN::Grafter::takeOverMapping(RN_BASELOGBLOCK& replacement) const {
    replacement.set_user(instance_.is_user_block() || root_.is_user_block());
    // Comes before the map connections, because create_mapconn refuses a block that is not mapped.
    replacement.moveOnto(instance_.as_logical()->get_phys_parent());
    for (std::uint16_t index = 0; index < map_.size(); ++index) {
        const RN_PIN* const old = instancePin(index);
        if (!old) continue;
        // The replacement counts its pins as the root does, so index is used directly there, while
        // the old pin is found through the map.
        if (old->get_map_signal()) old->get_map_signal()->create_mapconn(&replacement, index);
        replacement.get_pin(index)->set_mapinverted(old->get_mapinverted());
    }
}

// The mirror image of the logical case: here the blocks mapped onto the instance move over first,
// and then their pins are tied to new map signals at the root's pin numbers.
void RN_DESIGN::Grafter::takeOverMapping(RN_BASEPHYSBLOCK& replacement) const {
    for (RN_BLOCK* const logical : instance_.as_physical()->log_children()) {
        logical->as_logical()->moveOnto(&replacement);
    }
    for (std::uint16_t index = 0; index < map_.size(); ++index) {
        const RN_PIN* const old = instancePin(index);
        if (!old || !old->get_map_signal()) continue;
        replacement.create_map_signal(index, nullptr)->takeLogicalPinsOf(*old->get_map_signal());
        replacement.get_pin(index)->set_mapinverted(old->get_mapinverted());
    }
}

void RN_DESIGN::Grafter::takeOverPin(RN_BLOCK& replacement, std::uint16_t index) const {
    RN_PIN& pin = *replacement.get_pin(index);
    const RN_PIN* const old = instancePin(index);
    // The instance's properties go first and so win over the root's of the same name. Their
    // references count the instance's pins, while the map runs from root to instance, so it is
    // read backwards. For a root IN, OUT, CTL and an instance CTL, IN, OUT the map is 1, 2, 0, and
    // a reference to pin 0 becomes 2.
    if (old) copyPinProperties(*old, pin, map_, true);
    pin.copy_properties(root_.get_pin(index)->get_properties(), false);
    if (old && isInverted(*old)) invert(replacement, index);
    if (old && old->get_parent_signal()) design_.connect(old->get_parent_signal(), &replacement, index);
}

// The result is a new block with the instance's tag, place, mapping and connections. An instance
// with a parent is deleted, so the caller must go on with the returned pointer.
RN_BLOCK* RN_DESIGN::Grafter::replaceByPrimitive() const {
    RN_BLOCK* const parent = instance_.get_parent();
    RN_BLOCK& replacement =
        *Copier(design_, false).copyAlone(root_, parent, instance_.is_physical(), instance_.get_tag());
    Copier(design_, true).copyContents(root_, replacement, {});
    if (replacement.is_physical()) {
        takeOverMapping(*replacement.as_physical());
    } else {
        takeOverMapping(*replacement.as_logical());
    }
    if (instance_.get_name()) replacement.set_name(instance_.get_name());
    // The instance's properties come first; the root then adds only names that are still absent.
    replacement.copy_properties(instance_.get_properties(), true);
    replacement.copy_properties(root_.get_properties(), false);
    for (std::uint16_t index = 0; index < map_.size(); ++index) takeOverPin(replacement, index);
    // Last, since all the steps above still read from the instance. Without a parent it was a root
    // itself, and the replacement takes over that role.
    if (parent) {
        design_.deleteTree(&instance_);
    } else {
        design_.setRoot(&replacement);
    }
    return &replacement;
}

RN_BLOCK* RN_DESIGN::Grafter::fill() const {
    // The contents must be there before the loop, which follows the signals beneath the pins to
    // push inversions.
    Copier(design_, true).copyContents(root_, instance_, map_);
    if (root_.is_user_block() && !instance_.is_physical()) instance_.as_logical()->set_user(true);
    instance_.copy_properties(root_.get_properties(), false);
    for (std::uint16_t index = 0; index < map_.size(); ++index) {
        const RN_PIN& original = *root_.get_pin(index);
        // Not null here: pins are left out only for a primitive root, and such a root gets here
        // only with a primitive instance, where the map is the identity.
        RN_PIN& pin = *instancePin(index);
        // Asked before the root's properties arrive, so that only an inversion set on the instance
        // itself is pushed inside.
        const bool mustPush = !instance_.get_primitive() && isInverted(pin);
        if (mustPush && !expect(pushInversion(instance_, map_[index]), RN_BAD_DESIGN)) return nullptr;
        copyPinProperties(original, pin, map_, false);
        // A root pin without a type leaves the instance's type as it is.
        if (original.get_type() != RN_PIN_NOTYPE) pin.set_type(original.get_type());
    }
    return &instance_;
}

RN_BLOCK* RN_DESIGN::instantiate(RN_BLOCK* parent, RN_DESIGN* source_design, bool cross) {
    if (!expect(holds(parent), RN_BAD_BLOCK) || !expect(source_design, RN_BAD_DESIGN)) return nullptr;
    // The root is of the parent's kind, or of the other kind if cross is set: a logical parent
    // with cross asks for the physical root. If the source has none, the result is null.
    RN_BLOCK* const root = source_design->rootOf(parent->is_physical() != cross);
    if (!root) return nullptr;

    RN_BLOCK* instance = nullptr;
    if (parent->is_physical()) {
        instance = create_physblock(parent, 0, root->get_name());
    } else {
        instance = create_logblock(parent, 0, root->get_name());
        instance->as_logical()->set_user(root->is_user_block());
    }
    instance->copy_properties(root->get_properties(), true);
    RN_PROPERTY* const type = instance->find_prop("TYPE");
    // TYPE has to name the source design. A property that cannot take the name is deleted and made
    // anew.
    if (!type || !type->set_data(source_design->get_name())) {
        instance->delete_prop("TYPE", true);
        instance->create_prop("TYPE", source_design->get_name());
    }
    copyPinsInUse(*root, *instance->get_nonprimitive());
    return instance;
}

RN_BASELOGBLOCK* RN_DESIGN::instantiate(RN_BASELOGBLOCK* parent, RN_DESIGN* source_design, bool cross) {
    // The inner cast selects the general overload; without it this method would call itself. The
    // outer one holds because the new block is of its parent's kind.
    return static_cast<RN_BASELOGBLOCK*>(instantiate(static_cast<RN_BLOCK*>(parent), source_design, cross));
}

RN_BASEPHYSBLOCK* RN_DESIGN::instantiate(RN_BASEPHYSBLOCK* parent, RN_DESIGN* source_design, bool cross) {
    return static_cast<RN_BASEPHYSBLOCK*>(instantiate(static_cast<RN_BLOCK*>(parent), source_design, cross));
}

RN_BLOCK* RN_DESIGN::graft(RN_BLOCK* instance, RN_DESIGN* source_design, bool case_sensitive, bool cross,
                           const char** bad_pin_name, bool strict) {
    // Stands in for the caller's pointer, so that the code below can set a name without asking
    // whether one is wanted.
    const char* unasked = nullptr;
    const char*& badPinName = bad_pin_name ? *bad_pin_name : unasked;
    badPinName = nullptr;
    if (!expect(source_design && source_design != this, RN_BAD_DESIGN)) return nullptr;
    if (!expect(holds(instance), RN_BAD_BLOCK)) return nullptr;
    // Falls back on the logical root if the source has no physical one, so a physical instance can
    // also be filled from a purely logical design.
    const bool physical = instance->is_physical() != cross && source_design->get_phys_root();
    RN_BLOCK* const root = source_design->rootOf(physical);
    if (!root) return nullptr;
    if (!expect(instance->isempty() && instance->check_pins(case_sensitive), RN_BAD_BLOCK)) return nullptr;
    if (!expect(root->check_pins(case_sensitive), RN_BAD_DESIGN)) return nullptr;

    Grafter grafter(*this, *instance, *root, case_sensitive);
    if (!grafter.matchPins(badPinName) || !grafter.releaseGlobals(*source_design)) return nullptr;
    // A nonprimitive cannot turn into a primitive, so it is replaced. In all other cases the
    // instance itself is filled and returned.
    const bool replaces = root->get_primitive() && !instance->get_primitive();
    RN_BLOCK* const result = replaces ? grafter.replaceByPrimitive() : grafter.fill();
    if (!result) return nullptr;
    // Needs the finished block, whose pins are by now on their outer signals, whichever way it was
    // made.
    movePadsToNetworks(*result);
    resolveParameters(*result, strict);
    return result;
}

RN_BASELOGBLOCK* RN_DESIGN::graft(RN_BASELOGBLOCK* instance, RN_DESIGN* source_design, bool case_sensitive,
                                  bool cross, const char** bad_pin_name, bool strict) {
    RN_BLOCK* const block = instance;
    // The cast holds because a replacement is made of the same kind, logical or physical, as the
    // instance.
    return static_cast<RN_BASELOGBLOCK*>(
        graft(block, source_design, case_sensitive, cross, bad_pin_name, strict));
}

RN_BASEPHYSBLOCK* RN_DESIGN::graft(RN_BASEPHYSBLOCK* instance, RN_DESIGN* source_design, bool case_sensitive,
                                   bool cross, const char** bad_pin_name, bool strict) {
    RN_BLOCK* const block = instance;
    return static_cast<RN_BASEPHYSBLOCK*>(
        graft(block, source_design, case_sensitive, cross, bad_pin_name, strict));
}
