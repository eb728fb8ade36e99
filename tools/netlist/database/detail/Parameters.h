#pragma once

#include "tools/netlist/database/Declarations.h"

namespace netlist {

// Replaces the parameters of a grafted block, of all that is in it and of their signals and pins by the
// values that they name. With `strict` those that name nothing are deleted, and one that stands beside a
// plain property of its own name ends the process.
void resolveParameters(RN_BLOCK& instance, bool strict);

}  // namespace netlist
