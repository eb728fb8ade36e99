#pragma once

#include "foundation/portability/process/UtilI_IRunStatistics.h"
#include "platform/Export.h"

// These count how often this program is started and how it ends. A program calls Start() first thing, and
// last thing Record(), or RecordWithError() when it has failed. Nothing happens, and nobody is told, while
// the environment variable DORVEL_RUNSTATS_OFF is set or the installation keeps no statistics.
namespace Port::RunStats {

DORVEL_API void Start();
DORVEL_API void Record();
DORVEL_API void RecordWithError(UtilI::IRunStatisticsErrorCode code);

}  // namespace Port::RunStats
