#include <cstdint>

#include "components/msgdispatch/UtilC_CMessageDispatcher.h"
#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/components/CitP_TFactory.h"

extern "C" DORVEL_API std::uint64_t InstFactoryEntry() {
    CitP::TFactory<UtilC::CMessageDispatcher, 1>::Register();
    return 1;
}
