/*
 * Groups signals into a network, derives its name from the highest of them and finds constants by
 * walking their connections. The list of signals and each signal's pointer back to its network are
 * changed together in add_signal and remove_signal. Both end in forgetName, so the remembered
 * namesake is dropped whenever the membership changes.
 */
#include "tools/netlist/database/signals/RN_NETWORK.h"

#include <limits>
#include <tuple>

#include "foundation/portability/text/dorform.h"
#include "tools/netlist/database/blocks/RN_BLOCK.h"
#include "tools/netlist/database/blocks/RN_PRIMITIVE.h"
#include "tools/netlist/database/detail/Dumping.h"

using namespace netlist;

namespace {

// "First" follows the order of the signals, then that of their connections. Blocks that are not
// primitives are skipped.
RN_PRIMITIVE* firstPrimitive(const RN_NETWORK& network, RN_PRIMITIVE_TYPE type) {
    for (const RN_SIGNAL* const signal : network.signals()) {
        for (const RN_CONN* const conn : signal->conns()) {
            RN_PRIMITIVE* const primitive = conn->get_block()->get_primitive();
            if (primitive && primitive->get_prim_type() == type) return primitive;
        }
    }
    return nullptr;
}

// Orders by name, then global signals before owned ones (false sorts before true), then by the
// owner's path, which separates equal names in different blocks.
auto signalKey(const RN_SIGNAL* signal) {
    const RN_BLOCK* const owner = signal->get_owner();
    return std::tuple(sortKey(signal->get_name()), owner != nullptr,
                      std::string(owner ? owner->get_hiername() : ""));
}

}  // namespace

// A given name wins. Otherwise the highest signal is looked up once and kept, but its path is
// built again on each call, since renaming a block above changes it. Without signals the derived
// name stays empty.
const char* RN_NETWORK::get_name() const {
    if (name()) return name().text();
    if (!namesake_) namesake_ = get_highest_signal();
    if (namesake_) derivedName_ = namesake_->get_hiername();
    return derivedName_.text();
}

void RN_NETWORK::forgetName() {
    if (name()) set_name(nullptr);
    namesake_ = nullptr;
    derivedName_ = Name();
}

void RN_NETWORK::add_signal(RN_SIGNAL* signal) {
    // This has to come first: remove_signal clears network_, which would undo the assignment
    // below, and a signal has only one placeInNetwork_, so it can't be in two lists.
    if (signal->network_) signal->network_->remove_signal(signal);
    signals_.l_append(signal);
    signal->network_ = this;
    forgetName();
}

void RN_NETWORK::remove_signal(RN_SIGNAL* signal) {
    signals_.l_remove(signal);
    signal->network_ = nullptr;
    forgetName();
}

void RN_NETWORK::create_signal_iter(BLIST_ITER_RN_SIGNAL*& iterator) const {
    iterator = new BLIST_ITER_RN_SIGNAL(&signals_);
}

// Depths 3, 1, 1 give the second signal, as an equal depth doesn't replace the one found. Depth 0,
// a global signal or one of a root, ends the search because nothing can lie higher.
RN_SIGNAL* RN_NETWORK::get_highest_signal() const {
    RN_SIGNAL* highest = nullptr;
    std::size_t least = std::numeric_limits<std::size_t>::max();
    for (RN_SIGNAL* const signal : signals_) {
        const std::size_t depth = signal->isglobal() ? 0 : signal->get_owner()->ancestor_count();
        if (depth == 0) return signal;
        if (depth >= least) continue;
        highest = signal;
        least = depth;
    }
    return highest;
}

// Once USER_NET is added it answers for good, even after the user signal has left the network. The
// search can also add USER_SIGNAL to signals that it asks.
bool RN_NETWORK::is_user() {
    if (find_prop("USER_NET")) return true;
    if (!signals_.find_if([](RN_SIGNAL* signal) { return signal->is_user(); })) return false;
    create_prop("USER_NET", RN_PROP_NODATA);
    return true;
}

RN_PRIMITIVE* RN_NETWORK::iszero() const { return firstPrimitive(*this, RN_PRIM_ZERO); }
RN_PRIMITIVE* RN_NETWORK::isone() const { return firstPrimitive(*this, RN_PRIM_ONE); }

// A network without signals fails, as does one with a signal that points to another network.
bool RN_NETWORK::check() const {
    const auto isAstray = [&](const RN_SIGNAL* signal) { return signal->get_network() != this; };
    return expect(!signals_.empty() && !signals_.find_if(isAstray), RN_NETWORK_CHECK_FAILED);
}

void RN_NETWORK::dump(Port::Stream& out, std::uint8_t level, bool full, bool properties) const {
    const Indent indent{level};
    out << Heading{level} << "Dumping network " << Quoted{get_name()};
    // Tags are left out of dumps that are meant to be compared.
    out << (rn_env->get_dump_diffable() ? "" : dorform(" (N%d)", get_tag())) << '\n';
    RN_OBJECT::dump(out, level, properties);
    out << indent << (signals_.empty() ? "WARNING: network has no signals!!\n" : "signals:\n");
    for (const RN_SIGNAL* const signal : inDumpOrder(signals_.elements(), signalKey)) {
        if (full) {
            signal->dump(out, level + 1, properties);
        } else if (const RN_BLOCK* const owner = signal->get_owner()) {
            out << indent << "   " << signal->get_id_string() << " in " << owner->get_id_string() << '\n';
        } else {
            out << indent << "   " << signal->get_id_string() << " (global)\n";
        }
    }
    out.flush();
}
