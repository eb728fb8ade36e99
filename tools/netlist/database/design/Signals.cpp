// How a design makes and connects signals, and keeps its networks right meanwhile.
#include <deque>
#include <ranges>
#include <unordered_set>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "tools/netlist/database/RN_STATUS.h"
#include "tools/netlist/database/design/RN_DESIGN.h"
#include "tools/netlist/database/detail/ShortLists.h"

using namespace netlist;

namespace {

constexpr int kListOverflowExitCode = 19;  // as for every short list

// The signals that hang together with the pin's inner one, depth first, when the pin itself is left out.
// None when its outer one is among them.
std::vector<RN_SIGNAL*> signalsBehind(const RN_PIN& cut) {
    std::vector<RN_SIGNAL*> found;
    std::unordered_set<const RN_SIGNAL*> seen;
    // The pin must have an inner signal. The explicit stack keeps long chains of signals from
    // nesting calls.
    std::vector<RN_SIGNAL*> waiting{cut.get_child_signal()};
    while (!waiting.empty()) {
        RN_SIGNAL* const signal = waiting.back();
        waiting.pop_back();
        // A signal waits more than once when several pins lead to it, so this is checked on the
        // way out.
        if (!seen.insert(signal).second) continue;
        found.push_back(signal);
        const auto waitedBefore = std::ssize(waiting);
        for (const RN_CONN* const conn : signal->conns()) {
            const RN_PIN& pin = *conn->get_pin();
            RN_SIGNAL* const next =
                pin.get_child_signal() == signal ? pin.get_parent_signal() : pin.get_child_signal();
            if (&pin == &cut || !next) continue;
            // Another path leads round the pin, so taking the pin away splits nothing.
            if (next == cut.get_parent_signal()) return {};
            waiting.push_back(next);
        }
        // The last one waiting is taken first, so a, b, c are turned into c, b, a to be visited in
        // the order of the connections.
        std::reverse(waiting.begin() + waitedBefore, waiting.end());
    }
    return found;
}

}  // namespace

// Starts out empty, and the caller has to add a signal: a network is only cleared away along with
// its last signal or in a merge.
RN_NETWORK* RN_DESIGN::createNetwork() {
    const int tag = takeTag(nextNetworkTag_);
    auto* const network = new RN_NETWORK(tag);
    networks_.l_append(network);
    return network;
}

void RN_DESIGN::GlobalIndex::add(RN_SIGNAL* signal) {
    if (signal->get_name()) {
        // An existing entry is kept, so of two globals with the same name the one earlier in the
        // list is found.
        byName.emplace(signal->get_name(), signal);
    } else {
        hasUnnamed = true;
    }
}

void RN_DESIGN::listGlobal(RN_SIGNAL* signal) {
    if (globals_.get_count() == kShortListLimit) {
        PORT_MESSAGE(kApplication).issueFatal(kListOverflowExitCode, "Maximum element count exceeded.\n");
    }
    globals_.l_append(signal);
    // The signal is last in the list too, so the index keeps to the list's order without being
    // rebuilt.
    if (globalIndex_) globalIndex_->add(signal);
}

// Each signal starts with a network of its own, and connections merge them later. Without an owner
// the signal becomes global.
RN_SIGNAL* RN_DESIGN::createSignal(RN_BLOCK* owner, Name name) {
    RN_NETWORK* const network = createNetwork();
    auto* const signal = new RN_SIGNAL(std::move(name));
    network->add_signal(signal);
    if (owner) {
        owner->add_signal(signal);
    } else {
        listGlobal(signal);
    }
    return signal;
}

RN_SIGNAL* RN_DESIGN::create_signal(RN_BLOCK* block, const char* name) {
    // A null block is refused, so a missing owner doesn't quietly make a global signal.
    return expect(holds(block), RN_BAD_OWNER) ? createSignal(block, name) : nullptr;
}

RN_SIGNAL* RN_DESIGN::create_global_signal(const char* name) { return createSignal(nullptr, name); }

RN_SIGNAL* RN_DESIGN::find_global(const char* name) {
    // The index goes by name, so it is out of date once the count of renames has moved on.
    if (!globalIndex_ || globalIndex_->renames != RN_SIGNAL::globalRenames_) {
        globalIndex_ = GlobalIndex();
        for (RN_SIGNAL* const signal : globals_) globalIndex_->add(signal);
    }
    const auto entry = globalIndex_->byName.find(orEmpty(name));
    RN_SIGNAL* const found = entry == globalIndex_->byName.end() ? nullptr : entry->second;
    // Reports the unnamed signals that stand before the one found, or all of them when none is
    // found.
    if (globalIndex_->hasUnnamed) {
        for (const RN_SIGNAL* const earlier : globals_) {
            if (earlier == found) break;
            expect(earlier->get_name(), RN_BAD_DESIGN);
        }
    }
    return found ? found : create_global_signal(name);
}

void RN_DESIGN::deleteSignal(RN_SIGNAL* signal) {
    for (const RN_CONN* const conn : signal->conns())
        disconnect(*conn->get_pin(), sideOf(conn->get_block(), signal));
    // Read only after the disconnects, since a split may have moved the signal to a new network.
    RN_NETWORK* const network = signal->get_network();
    network->remove_signal(signal);
    // Other signals remain when connections were taken off without a split, as merging and
    // delete_network() do.
    if (network->signals().empty()) {
        networks_.l_remove(network);
        delete network;
    }
    if (RN_BLOCK* const owner = signal->get_owner()) {
        owner->remove_signal(signal);
    } else {
        globals_.l_remove(signal);
        // The index may point at the signal that is about to go. find_global() builds it anew.
        globalIndex_.reset();
    }
    delete signal;
}

bool RN_DESIGN::delete_signal(RN_SIGNAL* signal) {
    if (!expect(holds(signal), RN_BAD_SIGNAL)) return false;
    deleteSignal(signal);
    return true;
}

bool RN_DESIGN::delete_network(RN_NETWORK* network) {
    if (!expect(networks_.l_find(network), RN_NOT_A_MEMBER)) return false;
    // Needs its own list, because deleteSignal() takes the signals out of the network and deletes
    // the network with the last one.
    const auto signals = network->signals().elements();
    // Without connections nothing is left to split.
    for (const RN_SIGNAL* const signal : signals) {
        for (const RN_CONN* const conn : signal->conns())
            conn->get_pin()->detach(sideOf(conn->get_block(), signal));
    }
    for (RN_SIGNAL* const signal : signals) deleteSignal(signal);
    return true;
}

bool RN_DESIGN::is_inside(const RN_BLOCK* block, const RN_SIGNAL* signal) {
    // A global signal is inside only for a root. To any other block it comes from outside, like a
    // signal of the parent.
    return signal->get_owner() == block || (signal->isglobal() && !block->get_parent());
}

// Whatever isn't inside counts as outside, related to the block or not, so create_conn() checks
// the owner first.
RN_PIN::Side RN_DESIGN::sideOf(const RN_BLOCK* block, const RN_SIGNAL* signal) {
    return is_inside(block, signal) ? RN_PIN::Inside : RN_PIN::Outside;
}

void RN_DESIGN::mergeNetworks(RN_NETWORK* into, RN_NETWORK* from) {
    // A pin can close a loop between signals that share a network already. Going on would delete
    // the very network they are in.
    if (into == from) return;
    for (RN_SIGNAL* const signal : from->signals()) into->add_signal(signal);
    into->copy_properties(from->get_properties(), true);
    networks_.l_remove(from);
    delete from;
}

// Has to run while the pin still has both signals, because the search starts at the inner one and
// looks for the outer one. The outer part keeps the old network, and the inner part gets a new
// one.
void RN_DESIGN::splitNetwork(const RN_PIN& pin) {
    const std::vector<RN_SIGNAL*> inner = signalsBehind(pin);
    if (inner.empty()) return;
    RN_NETWORK* const network = createNetwork();
    for (RN_SIGNAL* const signal : inner) network->add_signal(signal);
}

RN_CONN* RN_DESIGN::connect(RN_SIGNAL* signal, RN_BLOCK* block, std::uint16_t index) {
    RN_PIN& pin = *block->get_pin(index);
    const RN_PIN::Side side = sideOf(block, signal);
    // Connecting the same signal again changes nothing, which joinHeirs() relies on.
    if (pin.ties_[side].signal == signal) return pin.ties_[side].conn;
    disconnect(pin, side);
    RN_CONN* const conn = pin.attach(side, signal, block, index);
    if (pin.get_parent_signal() && pin.get_child_signal()) {
        // The outer signal's network is the one that survives.
        mergeNetworks(pin.get_parent_signal()->get_network(), pin.get_child_signal()->get_network());
    }
    return conn;
}

void RN_DESIGN::disconnect(RN_PIN& pin, RN_PIN::Side side) {
    if (pin.get_parent_signal() && pin.get_child_signal()) splitNetwork(pin);
    pin.detach(side);
}

RN_CONN* RN_DESIGN::create_conn(RN_SIGNAL* signal, RN_BLOCK* block, std::uint16_t pin_index) {
    if (!expect(holds(block), RN_BAD_BLOCK)) return nullptr;
    // A global has no owner that would tell its design, so it is looked up in the list. For a
    // local signal the owner check below does that.
    if (!expect(signal && (!signal->isglobal() || globals_.l_find(signal)), RN_BAD_SIGNAL)) return nullptr;
    const RN_BLOCK* const owner = signal->get_owner();
    if (!expect(!owner || owner == block || owner == block->get_parent(), RN_BAD_BLOCK)) return nullptr;
    if (!expect(block->get_pin(pin_index), RN_BAD_PIN)) return nullptr;
    return connect(signal, block, pin_index);
}

bool RN_DESIGN::delete_conn(RN_SIGNAL* signal, RN_CONN* conn) {
    if (!expect(signal, RN_BAD_SIGNAL) || !expect(conn, RN_BAD_CONNECTION)) return false;
    if (!expect(holds(conn->get_block()), RN_BAD_BLOCK)) return false;
    RN_PIN& pin = *conn->get_pin();
    const RN_PIN::Side side = sideOf(conn->get_block(), signal);
    // The connection must be the one the pin holds for this signal, or another signal's connection
    // would be cut.
    if (!expect(pin.ties_[side].signal == signal && pin.ties_[side].conn == conn, RN_NOT_A_MEMBER))
        return false;
    disconnect(pin, side);
    return true;
}

bool RN_DESIGN::delete_conn(RN_SIGNAL* signal, RN_BLOCK* block, std::uint16_t pin_index) {
    return delete_conn(signal, signal ? signal->find_conn(block, pin_index) : nullptr);
}

bool RN_DESIGN::canMove(const RN_SIGNAL* to, const RN_SIGNAL* from) const {
    if (!expect(from, RN_REDUNDANT) || !expect(holds(to) && holds(from), RN_BAD_SIGNAL)) return false;
    // A local signal connects only to pins of its owner and of the owner's children, so
    // connections can go to a signal of the same owner or to a global one. Without connections the
    // owners don't matter.
    return expect(from->conns().empty() || to->isglobal() || to->get_owner() == from->get_owner(),
                  RN_BAD_SIGNAL);
}

void RN_DESIGN::moveConns(RN_SIGNAL* to, RN_SIGNAL* from, bool isMerging, Mergers& mergers) {
    // Where a connection leads to a signal further up, that one is merged first. So these are nested blocks'
    // signals, the innermost first.
    struct Step {
        explicit Step(RN_SIGNAL* signal) : from(signal), rest(&signal->conns()) {}

        RN_SIGNAL* from;
        // Keeps the place among the connections while a signal further up is merged.
        BLIST_ITER_RN_CONN rest;
    };
    std::deque<Step> steps;
    for (steps.emplace_back(from);;) {
        Step& step = steps.back();
        const RN_CONN* const conn = step.rest.l_next();
        if (!conn) {
            // The first signal is left to the caller: move_conns() keeps it, and mergeSignals()
            // finishes it.
            if (steps.size() == 1) return;
            finishMerge(to, step.from, false, true, mergers);
            steps.pop_back();
            continue;
        }
        RN_BLOCK* const block = conn->get_block();
        const std::uint16_t index = conn->get_index();
        RN_PIN& pin = *conn->get_pin();
        const RN_PIN::Side side = sideOf(block, to);
        // Happens when a block's own signal goes to a global one, which the block sees from
        // outside. The pin can't just change over, so its outer signal is merged into the global
        // one instead.
        if (side != sideOf(block, step.from)) {
            RN_SIGNAL* const outer = pin.get_parent_signal();
            if (!outer || outer == to) continue;
            outer->is_user();  // gives it the property that says so
            // Joined beforehand, so the outer signal's connections can then move without a split.
            mergeNetworks(to->get_network(), outer->get_network());
            steps.emplace_back(outer);
        } else if ((isMerging || steps.size() > 1) && to->get_network() == step.from->get_network()) {
            // The network stays whole, since all of the signal's connections go the same way.
            pin.detach(side);
            pin.attach(side, to, block, index);
        } else {
            // After a mere move the old signal lives on and may need a network apart, so this
            // takes the way that splits and merges.
            connect(to, block, index);
        }
    }
}

void RN_DESIGN::finishMerge(RN_SIGNAL* into, RN_SIGNAL* from, bool alias, bool allowSameName,
                            Mergers& mergers) {
    into->copy_properties(from->get_properties(), allowSameName);
    // The other network may go along with its signal, so its properties are kept here.
    if (into->get_network() != from->get_network()) {
        into->get_network()->copy_properties(from->get_network()->get_properties(), allowSameName);
    }
    if (alias) into->create_prop("SIG_ALIAS", from->get_name());
    // The signal is deleted next, so this key is good only for comparing addresses.
    mergers[from] = into;
    deleteSignal(from);
}

void RN_DESIGN::mergeSignals(RN_SIGNAL* into, RN_SIGNAL* from, bool alias, bool allowSameName,
                             Mergers& mergers) {
    // Asked before anything moves, because the question can give the signal a property, which the
    // merge then copies.
    const bool wasUser = from->is_user();
    moveConns(into, from, true, mergers);
    finishMerge(into, from, alias && wasUser, allowSameName, mergers);
}

void RN_DESIGN::move_conns(RN_SIGNAL* to, RN_SIGNAL* from) {
    Mergers mergers;
    if (canMove(to, from)) moveConns(to, from, false, mergers);
}

void RN_DESIGN::merge_signals(RN_SIGNAL* into, RN_SIGNAL*& from, bool alias, bool allow_same_name) {
    // Merging a signal into itself would end in deleting it.
    if (!expect(from != into, RN_BAD_SIGNAL) || !canMove(into, from)) return;
    Mergers mergers;
    // The caller's pointer is nulled because its signal gets deleted. After a refusal it is left
    // as it was.
    mergeSignals(into, std::exchange(from, nullptr), alias, allow_same_name, mergers);
}

RN_SIGNAL* RN_DESIGN::make_global(RN_NETWORK* network) {
    if (!expect(networks_.l_find(network), RN_BAD_NETWORK)) return nullptr;
    RN_SIGNAL* const signal = network->get_highest_signal();
    RN_BLOCK* const owner = signal->get_owner();
    // A signal that is global already is reported as redundant but still returned.
    if (!expect(owner, RN_REDUNDANT)) return signal;
    for (const RN_CONN* const conn : signal->conns()) {
        // The owner's own pins let go of the signal, since a block with a parent sees a global one
        // from outside. Connections to child blocks stay, as it was outside for them before.
        if (conn->get_block() == owner) disconnect(*conn->get_pin(), RN_PIN::Inside);
    }
    owner->remove_signal(signal);
    listGlobal(signal);
    return signal;
}
