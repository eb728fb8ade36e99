// How a design dissolves a block into its parent.
#include <unordered_set>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "tools/netlist/database/RN_STATUS.h"
#include "tools/netlist/database/design/RN_DESIGN.h"

using namespace netlist;

// Dissolves one block: its signals and children move to the parent, then the inner and outer
// signals that met at its pins are joined. The merges are planned in full before the first is
// done, because pins can share signals and an earlier merge changes what a later one refers to.
class RN_DESIGN::Flattener {
public:
    // A block with the property TRANSPARENT leaves no trace in names, even when renaming is asked
    // for.
    Flattener(RN_DESIGN& design, RN_BLOCK& block, bool rename)
        : design_(design), block_(block), rename_(rename && !block.find_prop("TRANSPARENT")) {}

    // In this order.
    void moveSignalsUp();
    void moveChildrenUp(bool inherit);
    void planMerges();
    void merge();

private:
    struct Merge {
        RN_SIGNAL* from;
        RN_SIGNAL* into;
    };

    // Follows a chain to the signal that is left at its end: with a into b and b into c, a leads
    // to c. An unknown signal leads to itself.
    static RN_SIGNAL* follow(const Mergers& mergers, RN_SIGNAL* signal);
    static bool innerSurvives(RN_SIGNAL& inner, RN_SIGNAL& outer, bool metBefore);
    const char* prefixed(const char* name) const { return concat_names(block_.get_name(), name); }
    void planMerge(RN_SIGNAL* inner, RN_SIGNAL* outer);

    RN_DESIGN& design_;
    RN_BLOCK& block_;
    const bool rename_;
    std::vector<Merge> merges_;
    Mergers planned_;
    std::unordered_set<const RN_SIGNAL*> involved_;
};

void RN_DESIGN::Flattener::moveSignalsUp() {
    for (RN_SIGNAL* const signal : block_.signals()) {
        block_.get_parent()->add_signal(signal);
        if (!rename_) continue;
        signal->set_name(prefixed(signal->get_name()));
        // An alias is a name too and gets the same prefix as the signal. A property whose data
        // can't be read as a string is left alone.
        for (RN_PROPERTY* const property : signal->properties()) {
            const char* alias = nullptr;
            if (property->is_named("SIG_ALIAS") && property->get_data(&alias))
                property->set_data(prefixed(alias));
        }
    }
}

void RN_DESIGN::Flattener::moveChildrenUp(bool inherit) {
    if (inherit) {
        // Removed from the block first, so that the children don't inherit them with the other
        // properties.
        block_.delete_prop("TYPE", false);
        block_.delete_prop("LIBRARY", false);
    }
    for (RN_BLOCK* const child : block_.children()) {
        block_.get_parent()->add_child(child);
        if (rename_) child->set_name(prefixed(child->get_name()));
        if (inherit) child->copy_properties(block_.get_properties(), true);
    }
}

RN_SIGNAL* RN_DESIGN::Flattener::follow(const Mergers& mergers, RN_SIGNAL* signal) {
    for (auto next = mergers.find(signal); next != mergers.end(); next = mergers.find(signal)) {
        signal = next->second;
    }
    return signal;
}

// A global signal wins over a local one. Otherwise the outer one stays at a first meeting; later a
// user signal wins, then the one with more connections, and a tie goes to the outer one.
bool RN_DESIGN::Flattener::innerSurvives(RN_SIGNAL& inner, RN_SIGNAL& outer, bool metBefore) {
    if (inner.isglobal() != outer.isglobal()) return inner.isglobal();
    if (!metBefore) return false;
    if (inner.is_user() != outer.is_user()) return inner.is_user();
    return inner.get_conn_count() > outer.get_conn_count();
}

// Plans with the survivors so far. If inner signal a meets x at one pin and y at the next, a goes
// into x first; then x and y are compared, and this counts as met before.
void RN_DESIGN::Flattener::planMerge(RN_SIGNAL* inner, RN_SIGNAL* outer) {
    Merge merge{follow(planned_, inner), follow(planned_, outer)};
    // Two pins can join the same pair. Planning it again would lead a signal to itself, and follow
    // would never end.
    if (merge.from == merge.into) return;
    const bool metBefore = merge.from != inner || merge.into != outer;
    if (innerSurvives(*merge.from, *merge.into, metBefore)) std::swap(merge.from, merge.into);
    if (merge.from->get_network() != merge.into->get_network()) {
        PORT_MESSAGE(kApplication)
            .issueInternal("bad parent/child net merge: %d into %d\n", merge.from->get_network()->get_tag(),
                           merge.into->get_network()->get_tag());
    }
    merges_.push_back(merge);
    planned_[merge.from] = merge.into;
    involved_.insert({merge.from, merge.into});
}

// The pins let go of their inner signals, but no network splits: the merges will join the same signals.
void RN_DESIGN::Flattener::planMerges() {
    for (std::uint16_t index = 0; index < block_.get_pin_count(); ++index) {
        RN_PIN& pin = *block_.get_pin(index);
        RN_SIGNAL* const outer = pin.get_parent_signal();
        RN_SIGNAL* const inner = pin.get_child_signal();
        // Done before pins without an inner signal are skipped, so those mark their outer signals
        // too.
        if (outer && block_.is_user_block() && !outer->find_prop("USER_SIGNAL")) {
            outer->create_prop("USER_SIGNAL", RN_PROP_NODATA);
        }
        if (!inner) continue;
        pin.detach(RN_PIN::Inside);
        if (outer) {
            planMerge(inner, outer);
        } else if (inner->conns().empty() && !involved_.contains(inner)) {
            design_.deleteSignal(inner);
        }
    }
}

// A merge into a global signal takes along signals further up, and a global one of those may be in the plan.
void RN_DESIGN::Flattener::merge() {
    Mergers done;
    for (const Merge& merge : merges_) {
        // Earlier merges may have absorbed either signal, so both are replaced by their survivors.
        // If these are the same, the work is already done.
        RN_SIGNAL* const from = follow(done, merge.from);
        RN_SIGNAL* const into = follow(done, merge.into);
        if (from != into) design_.mergeSignals(into, from, true, true, done);
    }
}

// With `strip` the children inherit the properties of the block. By the time the block is deleted
// its children and signals have moved out, so only its own pins and mapping go with it.
bool RN_DESIGN::eliminate_block(RN_BLOCK* block, bool rename, bool strip) {
    if (!expect(holds(block) && block->get_parent() && !block->isempty(), RN_BAD_BLOCK)) return false;
    Flattener flattener(*this, *block, rename);
    flattener.moveSignalsUp();
    flattener.moveChildrenUp(strip);
    flattener.planMerges();
    flattener.merge();
    deleteLeaf(block);
    return true;
}
