// Rnl_Util: finding objects and drivers, and trimming what nothing drives.
#include "foundation/portability/text/UT_STR.h"
#include "tools/netlist/utilities/Rnl_Util.h"
#include "tools/netlist/utilities/detail/Arguments.h"

using namespace netlist;

namespace {

// Takes the first object whose name matches exactly, case included. Objects without a name are
// passed over before Compare sees them.
template <class Object>
Object* findNamed(const RN_LIST<Object>& objects, const char* name) {
    needed(name);
    return objects.find_if([&](const Object* object) {
        return object->get_name() && UT_STR::Compare(object->get_name(), name) == 0;
    });
}

// The first connection that passes the test, but for those that lead up.
template <class Test>
RN_CONN* findEnd(const std::vector<const RN_SIGNAL*>& signals, std::uint8_t* multiple, Test test) {
    // Without multiple the search ends at the first hit. With it the search goes on for a second
    // one: after one hit first is set and the flag is still false, and the next hit sets it to
    // true and ends the search. Either way the first hit is the answer.
    if (multiple) *multiple = false;
    RN_CONN* first = nullptr;
    for (const RN_SIGNAL* const signal : signals) {
        for (RN_CONN* const conn : signal->conns()) {
            if (conn->get_block() == signal->get_owner() || !test(*conn)) continue;
            if (!multiple) return conn;
            *multiple = first != nullptr;
            if (first) return first;
            first = conn;
        }
    }
    return first;
}

// A list of one, so that findEnd can treat a single signal and a whole network alike. The overload
// is chosen by the type that findDriver is given.
std::vector<const RN_SIGNAL*> signalsOf(const RN_SIGNAL* signal) { return {&needed(signal)}; }

std::vector<const RN_SIGNAL*> signalsOf(const RN_NETWORK* network) {
    const auto signals = needed(network).signals().elements();
    return {signals.begin(), signals.end()};
}

using DriverTest = bool (*)(const RN_BLOCK* block, std::uint16_t pin, bool skipPulls);

// A null net ends the process in signalsOf, before findEnd writes to multiple. The test is a plain
// function, so is_driver and is_gatesim_driver share this one search.
RN_CONN* findDriver(const auto* net, std::uint8_t* multiple, bool skipPulls, DriverTest drives) {
    return findEnd(signalsOf(net), multiple, [&](const RN_CONN& conn) {
        return drives(conn.get_block(), conn.get_index(), skipPulls);
    });
}

// Passes a null connection on as null. Since is_driver refuses blocks without a primitive, a null
// from find_driver means that nothing drives.
RN_PRIMITIVE* primitiveAt(const RN_CONN* conn) { return conn ? conn->get_block()->get_primitive() : nullptr; }

// Whether something that is no primitive may drive through it.
bool mayDrive(const RN_CONN* conn) {
    // An output is decided by GATESIMTYPE alone, wherever its block stands. The other directions
    // count just on a block without a parent, where the signal may come from outside.
    const RN_PIN_TYPE type = conn->get_pin()->get_type();
    if (type == RN_PIN_OUT) return conn->get_block()->find_prop("GATESIMTYPE") != nullptr;
    return !conn->get_block()->get_parent() &&
           (type == RN_PIN_IN || type == RN_PIN_NOTYPE || type == RN_PIN_BI);
}

// Pulls count as drivers here, because skip_pulls is false: a network that has nothing but a
// pull-up is kept. Either of the two properties keeps it, too, whatever its pins are.
bool mustStay(const RN_NETWORK& network) {
    const auto mayBeDriven = [](const RN_SIGNAL* signal) { return signal->conns().find_if(mayDrive); };
    return network.find_prop("NOCLIP") || network.find_prop("PHYSONLY") ||
           Rnl_Util::find_driver(&network, nullptr, false) || network.signals().find_if(mayBeDriven);
}

// Deletes the signal if it only leads up, and then answers the signal above, which has lost a pin by that.
RN_SIGNAL* trimOneLevel(RN_DESIGN& design, RN_SIGNAL& signal) {
    const RN_CONN* const way = Rnl_Util::find_parent_conn(&signal);
    // The way up is allowed for, so a signal with one connection goes if that is the way (1 > 1 is
    // false) and stays if it is not (1 > 0).
    if (signal.get_conn_count() > (way ? 1U : 0U)) return nullptr;
    RN_SIGNAL* const above = way ? way->get_pin()->get_parent_signal() : nullptr;
    // Here is the top of the network: there is no way up, or the owner's pin has no signal
    // outside. Nothing useful is left, so the whole network goes and the climb ends.
    if (!above) {
        design.delete_network(signal.get_network());
        return nullptr;
    }
    // Owner and index are read first, because the signal and its connections must not be touched
    // after delete_signal.
    RN_BLOCK* const owner = signal.get_owner();
    const std::uint16_t index = way->get_index();
    design.delete_signal(&signal);
    design.delete_conn(above, owner, index);
    return above;
}

}  // namespace

// Answers the lowest index that matches. A null name matches no pin and gives RN_NO_PIN, as does a
// block without pins.
std::uint16_t Rnl_Util::find_pin(const RN_BLOCK* block, const char* name, bool exact) {
    for (std::uint16_t index = 0; index < needed(block).get_pin_count(); ++index) {
        const char* const own = block->get_pin(index)->get_name();
        if (own && name && (exact ? UT_STR::Compare(own, name) : UT_STR::ICompare(own, name)) == 0)
            return index;
    }
    return RN_NO_PIN;
}

// The caller owns the list. It is empty, not null, when no block matches. Types are compared
// without regard to case, and blocks without a TYPE are left out.
BLIST_RN_BLOCK* Rnl_Util::find_blk_type(RN_BLOCK* block, const char* type) {
    needed(block);
    needed(type, "NULL TYPE name argument\n");
    auto found = std::make_unique<BLIST_RN_BLOCK>();
    for (RN_BLOCK* const candidate : block->subtree()) {
        const char* const own = candidate->find_text("TYPE");
        if (own && UT_STR::ICompare(own, type) == 0) found->l_append(candidate);
    }
    return found.release();
}

// Looks among the direct children, not further down as find_blk_type does.
RN_BLOCK* Rnl_Util::find_blk(const RN_BLOCK* parent, const char* name) {
    return findNamed(needed(parent).children(), name);
}

RN_SIGNAL* Rnl_Util::find_sig(const RN_BLOCK* block, const char* name) {
    return findNamed(needed(block).signals(), name);
}

RN_SIGNAL* Rnl_Util::find_global_sig(const RN_DESIGN* design, const char* name) {
    return findNamed(needed(design).global_signals(), name);
}

// The connection that leads up is the one to the block that owns the signal, that is, to a pin of
// that block seen from inside.
RN_CONN* Rnl_Util::find_parent_conn(const RN_SIGNAL* signal) {
    return needed(signal).conns().find_if(
        [&](const RN_CONN* conn) { return conn->get_block() == signal->get_owner(); });
}

RN_CONN* Rnl_Util::find_prim(const RN_NETWORK* network, RN_PRIMITIVE_TYPE type, RN_PIN_PRIMITIVE_TYPE kind,
                             std::uint8_t* multiple) {
    return findEnd(signalsOf(network), multiple, [&](const RN_CONN& conn) {
        const RN_PRIMITIVE* const primitive = primitiveAt(&conn);
        // RN_KIND_ANY is asked first, so the primitive's pin is not looked up when its kind
        // doesn't matter.
        return primitive && primitive->get_prim_type() == type &&
               (kind == RN_KIND_ANY || primitive->get_prim_pin(conn.get_index())->get_prim_type() == kind);
    });
}

bool Rnl_Util::is_driver(const RN_BLOCK* block, std::uint16_t pin, bool skip_pulls) {
    // The pin is checked before anything else, so a bad index ends the process even on a block
    // that could not drive.
    const RN_PIN_TYPE direction = needed(needed(block).get_pin(pin)).get_type();
    if (!block->get_primitive() || !block->children().empty()) return false;
    const RN_PRIMITIVE_TYPE type = block->get_primitive()->get_prim_type();
    if (skip_pulls && (type == RN_PRIM_PULLUP || type == RN_PRIM_PULLDOWN)) return false;
    // Both sides are truth values. A pad drives through an input (true == true) and not through an
    // output or a bidirectional pin (true == false). Other primitives drive through whatever is no
    // input.
    return (type == RN_PRIM_PAD) == (direction == RN_PIN_IN);
}

bool Rnl_Util::is_gatesim_driver(const RN_BLOCK* block, std::uint16_t pin, bool skip_pulls) {
    // Blocks with a primitive follow the common rule. What comes below is for leaves without one,
    // which need GATESIMTYPE and a pin that is neither an input nor without type.
    if (needed(block).get_primitive()) return is_driver(block, pin, skip_pulls);
    const RN_PIN_TYPE direction = needed(block->get_pin(pin)).get_type();
    if (!block->children().empty() || direction == RN_PIN_IN || direction == RN_PIN_NOTYPE) return false;
    // A keeper is treated like a pull, so skip_pulls leaves it out.
    if (skip_pulls && UT_STR::ICompare(block->find_text("GATESIMTYPE"), "D_KEEPER") == 0) return false;
    return block->find_prop("GATESIMTYPE") != nullptr;
}

RN_PRIMITIVE* Rnl_Util::find_driver(const RN_SIGNAL* signal, std::uint8_t* multiple, bool skip_pulls) {
    return primitiveAt(findDriver(signal, multiple, skip_pulls, is_driver));
}

RN_PRIMITIVE* Rnl_Util::find_driver(const RN_NETWORK* network, std::uint8_t* multiple, bool skip_pulls) {
    return primitiveAt(findDriver(network, multiple, skip_pulls, is_driver));
}

RN_CONN* Rnl_Util::find_gatesim_driver(const RN_SIGNAL* signal, std::uint8_t* multiple, bool skip_pulls) {
    return findDriver(signal, multiple, skip_pulls, is_gatesim_driver);
}

RN_CONN* Rnl_Util::find_gatesim_driver(const RN_NETWORK* network, std::uint8_t* multiple, bool skip_pulls) {
    return findDriver(network, multiple, skip_pulls, is_gatesim_driver);
}

// Takes the pin off its signal and then climbs: each signal left with nothing but its way up is
// deleted, which may leave the one above in the same state. The answer is true once the pin is
// off, even if its signal has other connections and stays.
bool Rnl_Util::trim_signal(RN_DESIGN* design, RN_BLOCK* block, std::uint16_t pin) {
    needed(design);
    const RN_PIN* const end = needed(block).get_pin(pin);
    if (!end) {
        PORT_MESSAGE(kApplication)
            .issueFatal(kExitCode, "invalid pin index %d on block %s\n", pin, block->get_hiername());
    }
    RN_SIGNAL* signal = end->get_parent_signal();
    // The network is judged while the pin is still connected, so a pin that drives it prevents its
    // own removal.
    if (!signal || end->get_map_signal() || mustStay(*signal->get_network())) return false;
    if (!design->delete_conn(signal, block, pin)) return false;
    while (signal) signal = trimOneLevel(*design, *signal);
    return true;
}
