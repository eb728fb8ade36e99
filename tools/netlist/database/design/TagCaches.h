#pragma once

#include "platform/Export.h"
#include "tools/netlist/database/Declarations.h"

// Finding blocks and networks by their tags. There is one cache for logical blocks, one for physical blocks
// and one for networks, each for one design at a time: asking about another design builds that cache anew.
//
// A cache doesn't follow changes. After objects have come or gone, build the caches before asking again. A
// tag that occurs twice ends the process.

DORVEL_API void rn_build_tag_caches(RN_DESIGN* design);

// Answer the block or network of the design that has this tag; null when none has it.
DORVEL_API RN_BASELOGBLOCK* rn_find_lblk_tag(RN_DESIGN* design, int tag);
DORVEL_API RN_BASEPHYSBLOCK* rn_find_pblk_tag(RN_DESIGN* design, int tag);
DORVEL_API RN_NETWORK* rn_find_net_tag(RN_DESIGN* design, int tag);

DORVEL_API void rn_dump_tag_caches(Port::Stream& out);

namespace netlist {

// Drops the caches of a design that goes, as a later one may get its address; all caches for null.
void forgetTagCaches(const RN_DESIGN* design);

}  // namespace netlist
