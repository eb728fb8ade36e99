#pragma once

#include <cstdint>
#include <mutex>
#include <set>

#include "hostaccess/api/GxHost.h"

namespace hostaccess {

// The references that the host is to close with one procedure when their callers stop. What is left is
// removed with the object, so that the host never calls into a library that is gone. Any thread may call.
class CleanUps {
public:
    explicit CleanUps(GxHostCleanUp procedure) : procedure_(procedure) {}
    ~CleanUps();

    // These fail with HVSCANIO_NOT_POSSIBLE when the host doesn't do it.
    void add(std::uint32_t reference);
    void remove(std::uint32_t reference);

    // For a reference that the host has cleaned up, and so forgets by itself.
    void forget(std::uint32_t reference);

private:
    void tellHost(std::uint32_t reference, GxHostCleanUpMode mode) const;

    const GxHostCleanUp procedure_;
    std::mutex mutex_;  // never held while the host is called, which may call the procedure
    std::set<std::uint32_t> references_;
};

}  // namespace hostaccess
