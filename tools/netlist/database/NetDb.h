#pragma once

// All of the netlist database. RN_ENVIRONMENT and RN_DESIGN are the places to begin reading.

#include "tools/netlist/database/RN_ENVIRONMENT.h"
#include "tools/netlist/database/RN_LIBRARY.h"
#include "tools/netlist/database/blocks/ConcreteBlocks.h"
#include "tools/netlist/database/design/RN_DESIGN.h"
#include "tools/netlist/database/design/TagCaches.h"
#include "tools/netlist/database/signals/RN_MAPSIGNAL.h"
#include "tools/netlist/database/signals/RN_NETWORK.h"
#include "tools/netlist/database/signals/RN_SIGNAL.h"
