#include "hostaccess/common/CleanUps.h"

#include <utility>

#include "hostaccess/common/HostFunction.h"

namespace hostaccess {

CleanUps::~CleanUps() {
    for (const std::uint32_t reference : std::exchange(references_, {})) {
        attempt(nullptr, [&] { tellHost(reference, GXHOST_CLEANUP_REMOVE); });
    }
}

void CleanUps::add(std::uint32_t reference) {
    tellHost(reference, GXHOST_CLEANUP_REGISTER);
    const std::lock_guard lock(mutex_);
    references_.insert(reference);
}

void CleanUps::remove(std::uint32_t reference) {
    forget(reference);
    tellHost(reference, GXHOST_CLEANUP_REMOVE);
}

void CleanUps::forget(std::uint32_t reference) {
    const std::lock_guard lock(mutex_);
    references_.erase(reference);
}

void CleanUps::tellHost(std::uint32_t reference, GxHostCleanUpMode mode) const {
    require(HOST_FUNCTION(GxHost_setCleanUp)(procedure_, reference, mode) == 1, HVSCANIO_NOT_POSSIBLE);
}

}  // namespace hostaccess
