#pragma once

#include "tools/netlist/database/blocks/RN_PIN.h"

namespace netlist {

// What the pins at the ends of a network do to it.
struct NetworkCensus {
    int drivers = 0;
    int tristateDrivers = 0;
    int loads = 0;
    int pullUps = 0;
    int pullDowns = 0;
    int pads = 0;
    int rootPins = 0;
    RN_PIN_TYPE firstPad = RN_PIN_NOTYPE;
    RN_PIN_TYPE firstRootPin = RN_PIN_NOTYPE;

    bool isDriven() const { return drivers + tristateDrivers + pullUps + pullDowns > 0; }
    // Whether its only pad and its only root pin have directions that don't go together.
    bool padContradictsRoot() const;
};

NetworkCensus takeCensus(const RN_NETWORK& network);

}  // namespace netlist
