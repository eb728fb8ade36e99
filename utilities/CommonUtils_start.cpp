// What the library sets up when it is loaded, in the order in which one thing needs the other.
#include "foundation/portability/Port_StartUp.h"

#include "foundation/portability/files/Port_Env.h"
#include "utilities/detail/PoolSwitches.h"

const PoolSwitches& PoolSwitches::get() {
    const auto isSet = [](const char* variable) { return Port_Env::GetEnv(variable) != nullptr; };
    static const PoolSwitches switches{
        .fixedSize = isSet("DOR_MEMPOOL_ON") || isSet("DOR_FST_MEMPOOL_ON"),
        .smallBlocks = isSet("DOR_MEMPOOL_ON") || isSet("DOR_SM_MEMPOOL_ON"),
        .statistics = isSet("DOR_UT_SM_STATS"),
    };
    return switches;
}

namespace {

[[maybe_unused]] const PoolSwitches& decidedAtLoad = PoolSwitches::get();

}  // namespace
