#pragma once

#include "foundation/portability/process/UtilI_IRunStatistics.h"
#include "platform/Export.h"

// Counts how often this program is started and how it ends: Start() first thing, one of the others last
// thing. Nothing happens, and nobody is told, while the environment variable DORVEL_RUNSTATS_OFF is set or
// the installation keeps no statistics.
namespace Port::RunStats {

DORVEL_API void Start();
DORVEL_API void Record();
DORVEL_API void RecordWithError(UtilI::IRunStatisticsErrorCode code);

}  // namespace Port::RunStats
