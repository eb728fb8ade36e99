// How a design moves a mapping to another physical block, and connections to other pins.
#include <span>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/dorform.h"
#include "tools/netlist/database/RN_STATUS.h"
#include "tools/netlist/database/design/RN_DESIGN.h"

using namespace netlist;

namespace {

// An empty list passes, and the move then changes nothing. Otherwise all sources must have the
// same parent, and the target must not be among them.
bool canMoveMapping(const RN_BASEPHYSBLOCK* target, const DARRAY_RN_BASEPHYSBLOCKP& sources) {
    if (!target) {
        PORT_MESSAGE(kApplication).issueInternal("move_mapping: NULL target block\n");
        return false;
    }
    for (const RN_BASEPHYSBLOCK* const source : sources) {
        if (!source) {
            PORT_MESSAGE(kApplication).issueInternal("move_mapping: NULL block in source list\n");
            return false;
        }
        // The first block is not null here, since the first pass of the loop has checked it.
        if (source->get_parent() != sources.front()->get_parent()) {
            PORT_MESSAGE(kApplication)
                .issueInternal("move_mapping: out of scope block %s in source list\n",
                               source->get_hiername());
            return false;
        }
        if (source == target) {
            PORT_MESSAGE(kApplication)
                .issueInternal("move_mapping: target block %s in source list\n", source->get_hiername());
            return false;
        }
    }
    return true;
}

// The target's map signal that takes over from a pin of a source; null when the pin doesn't say.
RN_MAPSIGNAL* successorOf(const RN_PIN& pin, RN_BASEPHYSBLOCK& target) {
    const RN_PROPERTY* const wish = pin.find_prop("AXMVMAP");
    if (!wish) return nullptr;
    int number = 0;
    if (!wish->get_data(&number)) {
        PORT_MESSAGE(kApplication).issueFatal(kExitCode, "bad MVMAPSIG2PIN property type\n");
    }
    // Has to come before the cast, which would turn 65537 into pin 1 and -1 into 65535.
    if (number < 0 || number >= target.get_pin_count()) {
        PORT_MESSAGE(kApplication)
            .issueFatal(kExitCode,
                        "move_mapping: pin index '%d' exceeds number of pins (%d) on the target block '%s'\n",
                        number, target.get_pin_count(), target.get_id_string());
    }
    const auto index = static_cast<std::uint16_t>(number);
    RN_MAPSIGNAL* const existing = target.get_pin(index)->get_map_signal();
    // An existing map signal is used again, so several source pins may name the same target pin
    // and end up together there.
    return existing ? existing : target.create_map_signal(index, nullptr);
}

// share() puts this property on the signals it makes to join pins, which is how a later swap
// recognizes them.
bool isShared(const RN_SIGNAL* signal) { return signal && signal->find_prop("PHYSPINMAP"); }

}  // namespace

bool RN_DESIGN::move_mapping(RN_BASEPHYSBLOCK* target, const DARRAY_RN_BASEPHYSBLOCKP& sources) {
    if (!canMoveMapping(target, sources)) return false;
    const auto isHeld = [this](const RN_BLOCK* block) { return holds(block); };
    // All blocks are checked before the first one is changed.
    if (!expect(holds(target) && std::ranges::all_of(sources, isHeld), RN_BAD_BLOCK)) return false;
    for (RN_BASEPHYSBLOCK* const source : sources) {
        // A source without logical blocks is passed over, and its map signals stay as they are.
        if (!source->log_children().empty()) moveMapping(*source, *target);
    }
    // The mappings have moved by now, so a bad target is fatal instead of giving false.
    if (!target->check(this)) {
        PORT_MESSAGE(kApplication)
            .issueFatal(kExitCode, "move_mapping: target block %s sanity check failed.\n",
                        target->get_hiername());
    }
    return true;
}

void RN_DESIGN::moveMapping(RN_BASEPHYSBLOCK& source, RN_BASEPHYSBLOCK& target) {
    for (RN_BLOCK* const logical : source.log_children()) logical->as_logical()->moveOnto(&target);
    for (std::uint16_t index = 0; index < source.get_pin_count(); ++index) {
        const RN_PIN& pin = *source.get_pin(index);
        if (!pin.get_map_signal()) continue;
        if (pin.get_mapinverted()) {
            PORT_MESSAGE(kApplication)
                .issueInternal("unexpected map inversion at %s pin %s\n", source.get_id_string(),
                               pin.get_name());
        }
        // A pin without the property keeps its map signal on the source. Otherwise the logical
        // pins are taken over before the old signal is deleted.
        if (RN_MAPSIGNAL* const successor = successorOf(pin, target)) {
            successor->takeLogicalPinsOf(*pin.get_map_signal());
            source.delete_map_signal(index);
        }
    }
}

// Takes everything off the first pins of a block, and hands it out anew.
class RN_DESIGN::PinSwapper {
public:
    // Only as many pins take part as the map has entries. The map isn't copied, so the caller's
    // array must outlast the swapper.
    PinSwapper(RN_DESIGN& design, RN_BLOCK& block, std::span<const std::uint16_t> map)
        : design_(design), block_(block), map_(map), old_(map.size()) {}

    // False when pins that should share a signal don't.
    bool swap();

private:
    // What a pin had before the swap. takeOff() fills either the outer signal or the sharing list,
    // not both. handOut() may add to the list later, and share() then fails if there is an outer
    // signal too.
    struct OldPin {
        RN_SIGNAL* outer = nullptr;
        RN_MAPSIGNAL* mapSignal = nullptr;
        bool mapInverted = false;
        std::optional<int> tieOff;
        std::vector<std::uint16_t> sharing;  // the old pins that are one with it, itself too

        // Whether it had a map signal that no pin of the owner has now.
        bool mapSignalIsFree() const { return mapSignal && mapSignal->get_owner_idx() == RN_NO_PIN; }
    };

    void checkMap() const;
    void takeOff(std::uint16_t index);
    void handOut(std::uint16_t index, OldPin& old);
    void share(std::uint16_t index, const OldPin& old);
    void joinHeirs(RN_SIGNAL* shared, std::uint16_t oldIndex);
    [[noreturn]] void fail(const char* format, std::uint16_t index) const;

    RN_DESIGN& design_;
    RN_BLOCK& block_;
    const std::span<const std::uint16_t> map_;
    std::vector<OldPin> old_;
    // Cleared when share() can't make its signal. The swap still runs on to its end.
    bool complete_ = true;
};

// The format takes the names of the block and of the pin.
void RN_DESIGN::PinSwapper::fail(const char* format, std::uint16_t index) const {
    PORT_MESSAGE(kApplication)
        .issueFatal(kExitCode, format, block_.get_name(), block_.get_pin(index)->get_name());
}

// An entry has to be below the map's size, not just the block's pin count, since it indexes the
// old pins. RN_NO_PIN means that the new pin inherits nothing.
void RN_DESIGN::PinSwapper::checkMap() const {
    for (const std::uint16_t from : map_) {
        if (expect(from == RN_NO_PIN || from < map_.size(), RN_BAD_PIN)) continue;
        PORT_MESSAGE(kApplication)
            .issueFatal(kExitCode, "block %s: bad index in swap map\n", block_.get_id_string());
    }
}

void RN_DESIGN::PinSwapper::takeOff(std::uint16_t index) {
    RN_PIN& pin = *block_.get_pin(index);
    OldPin& old = old_[index];
    RN_PROPERTY* const tieOff = pin.find_prop("TIEOFF");
    // A tie-off that doesn't give an integer stays on its pin and isn't swapped.
    if (int value = 0; tieOff && tieOff->get_data(&value)) {
        old.tieOff = value;
        pin.delete_prop(tieOff);
    }
    // A shared signal stays connected for now, because each of its pins has to read the whole
    // list. If pins 0 and 1 share one, both record {0, 1}; disconnecting at pin 0 would leave pin
    // 1 with only itself. swap() deletes the signal once all pins have been read.
    if (isShared(pin.get_parent_signal())) {
        if (!block_.is_physical()) fail("logical block %s: PINMAP signal on pin %s\n", index);
        for (const RN_CONN* const conn : pin.get_parent_signal()->conns()) {
            if (conn->get_block() == &block_) old.sharing.push_back(conn->get_index());
        }
    } else {
        old.outer = pin.get_parent_signal();
        design_.disconnect(pin, RN_PIN::Outside);
    }
    old.mapSignal = pin.get_map_signal();
    old.mapInverted = pin.get_mapinverted();
    if (old.mapSignal) old.mapSignal->detach(pin.ties_[RN_PIN::Mapping].conn);
}

void RN_DESIGN::PinSwapper::handOut(std::uint16_t index, OldPin& old) {
    RN_PIN& pin = *block_.get_pin(index);
    if (old.outer) {
        // An earlier pin's share() may have put its signal here, and connect() would replace it
        // without a word.
        if (pin.get_parent_signal()) fail("block %s: signal at pin %s\n", index);
        design_.connect(old.outer, &block_, index);
    }
    if (old.tieOff) pin.create_prop("TIEOFF", *old.tieOff);
    // Several pins of a logical block may attach to one map signal, but on a physical block only
    // the first heir gets it. Take the map {0, 0} and a map signal on old pin 0: new pin 0 gets
    // it. For new pin 1 the owner is then pin 0, whose map entry is 0, so old pin 0 goes on the
    // sharing list and share() joins the two.
    if (old.mapSignal && (!block_.is_physical() || old.mapSignalIsFree())) {
        old.mapSignal->attach(&block_, index, old.mapInverted);
    } else if (old.mapSignal) {
        // A map signal has one physical pin, so this one is joined with the pin that got it.
        old.sharing.push_back(map_[old.mapSignal->get_owner_idx()]);
    }
    if (!old.sharing.empty()) share(index, old);
}

void RN_DESIGN::PinSwapper::share(std::uint16_t index, const OldPin& old) {
    const RN_PIN& pin = *block_.get_pin(index);
    if (old.outer) fail("block %s: non-PHYSPINMAP signal at %s\n", index);
    if (pin.get_parent_signal()) return;  // an earlier pin has joined them
    const char* const name = dorform("%s.%s", orEmpty(block_.get_name()), orEmpty(pin.get_name()));
    // The signal joins the pins from outside, so it belongs to the block's parent.
    RN_SIGNAL* const shared = design_.create_signal(block_.get_parent(), name);
    if (!shared) {  // a root has no place for it
        complete_ = false;
        return;
    }
    shared->create_prop("PHYSPINMAP", RN_PROP_NODATA);
    design_.connect(shared, &block_, index);
    for (const std::uint16_t oldIndex : old.sharing) {
        // The list may name pins past the end of the map, for which nothing was recorded.
        if (oldIndex >= old_.size()) continue;
        joinHeirs(shared, oldIndex);
        const OldPin& partner = old_[oldIndex];
        // Rescues the map signal of a partner without an heir. Say old pins 0 and 1 shared a
        // signal, only pin 1 had a map signal, and the map is {0, RN_NO_PIN}: new pin 0 picks it
        // up here, or swap() would find it left over.
        if (partner.mapSignalIsFree() && !pin.get_map_signal()) {
            partner.mapSignal->attach(&block_, index, partner.mapInverted);
        }
    }
}

// Connects all pins that inherit from the old one.
void RN_DESIGN::PinSwapper::joinHeirs(RN_SIGNAL* shared, std::uint16_t oldIndex) {
    for (std::uint16_t index = 0; index < map_.size(); ++index) {
        if (map_[index] != oldIndex) continue;
        const RN_SIGNAL* const held = block_.get_pin(index)->get_parent_signal();
        // A pin that has the shared signal already is fine, since connect() then changes nothing.
        // Any other signal would be replaced, so that is fatal.
        if (held && held != shared) fail("block %s: signal at %s\n", index);
        design_.connect(shared, &block_, index);
    }
}

bool RN_DESIGN::PinSwapper::swap() {
    checkMap();
    const auto count = static_cast<std::uint16_t>(map_.size());
    // All pins are emptied before the first is filled. With {1, 0}, filling pin 0 straight away
    // would lose what pin 1 is to inherit from it.
    for (std::uint16_t index = 0; index < count; ++index) takeOff(index);
    for (std::uint16_t index = 0; index < count; ++index) {
        // Only shared signals are left outside by now. Deleting one clears all its pins, so it
        // isn't met a second time.
        if (RN_SIGNAL* const shared = block_.get_pin(index)->get_parent_signal())
            design_.deleteSignal(shared);
    }
    for (std::uint16_t index = 0; index < count; ++index) {
        if (map_[index] != RN_NO_PIN) handOut(index, old_[map_[index]]);
    }
    // A map signal that is still free found no heir, and its mapping would be lost.
    for (std::uint16_t index = 0; index < count; ++index) {
        if (!old_[index].mapSignalIsFree()) continue;
        PORT_MESSAGE(kApplication)
            .issueFatal(kExitCode, "bad swap map on block %s pin %d\n", block_.get_name(), index);
    }
    return complete_;
}

bool RN_DESIGN::swap_conns(RN_BLOCK* block, const std::uint16_t* map, std::uint16_t count) {
    // Comes before the checks, so an empty swap succeeds even when the block or the map is null.
    if (count == 0) return true;
    if (!expect(holds(block) && count <= block->get_pin_count(), RN_BAD_BLOCK)) return false;
    return expect(map, RN_BAD_PIN) && PinSwapper(*this, *block, {map, count}).swap();
}
