/*
 * Registers the reader and the writer of the run statistics with the component factory when the
 * library's entry is called.
 */
#include <cstdint>

#include "components/runstats/UtilC_CRunStatistics.h"
#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/components/CitP_TFactory.h"

extern "C" DORVEL_API std::uint64_t InstFactoryEntry() {
    CitP::TFactory<UtilC::CRunStatisticsReader>::Register();
    CitP::TFactory<UtilC::CRunStatisticsWriter>::Register();
    return 1;
}
