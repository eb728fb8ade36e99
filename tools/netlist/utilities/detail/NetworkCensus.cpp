/*
 * Counts what drives and loads a network, from the pins at its ends. takeCensus goes through the
 * connections of each signal and counts the pins of empty blocks as leaves, with pads taken as
 * ports. Pins of root blocks are noted on the way and counted as a port at the end, if no pad with
 * a direction has stood for them.
 */
#include "tools/netlist/utilities/detail/NetworkCensus.h"

#include "tools/netlist/database/NetDb.h"

namespace netlist {
namespace {

bool isOutput(RN_PIN_TYPE type) { return type == RN_PIN_OUT || type == RN_PIN_TRI; }

// A bidirectional pin counts twice, as a tristate driver and as a load.
void countCellPin(NetworkCensus& census, RN_PIN_TYPE type) {
    census.drivers += type == RN_PIN_OUT;
    census.tristateDrivers += type == RN_PIN_TRI || type == RN_PIN_BI;
    census.loads += type == RN_PIN_IN || type == RN_PIN_BI;
}

// Pads and the pins of roots have their direction from outside: an input drives.
void countPort(NetworkCensus& census, RN_PIN_TYPE type) {
    census.drivers += type == RN_PIN_IN;
    census.tristateDrivers += type == RN_PIN_BI;
    census.loads += isOutput(type) || type == RN_PIN_BI;
}

void countLeafPin(NetworkCensus& census, const RN_PRIMITIVE* primitive, RN_PIN_TYPE type) {
    const auto is = [&](RN_PRIMITIVE_TYPE asked) { return primitive && primitive->get_prim_type() == asked; };
    if (is(RN_PRIM_PAD)) {
        // The first pad's direction is kept before the count goes up, and later pads don't change
        // it.
        if (census.pads++ == 0) census.firstPad = type;
        return countPort(census, type);
    }
    census.pullUps += is(RN_PRIM_PULLUP);
    census.pullDowns += is(RN_PRIM_PULLDOWN);
    countCellPin(census, type);
}

}  // namespace

// Judges only a clear case, one pad and one root pin that has a direction. OUT and TRI go
// together, so a TRI pad on an OUT pin is no contradiction, but an IN pad on an OUT pin is.
bool NetworkCensus::padContradictsRoot() const {
    if (pads != 1 || rootPins != 1 || firstRootPin == RN_PIN_NOTYPE) return false;
    return firstPad != firstRootPin && !(isOutput(firstPad) && isOutput(firstRootPin));
}

NetworkCensus takeCensus(const RN_NETWORK& network) {
    NetworkCensus census;
    for (const RN_SIGNAL* const signal : network.signals()) {
        for (const RN_CONN* const conn : signal->conns()) {
            const RN_BLOCK& block = *conn->get_block();
            const RN_PIN_TYPE type = conn->get_pin()->get_type();
            if (block.isempty()) countLeafPin(census, block.get_primitive(), type);
            if (!block.get_parent() && census.rootPins++ == 0) census.firstRootPin = type;
        }
    }
    // A pad and a root's pin are the same port.
    if (census.firstPad == RN_PIN_NOTYPE) countPort(census, census.firstRootPin);
    return census;
}

}  // namespace netlist
