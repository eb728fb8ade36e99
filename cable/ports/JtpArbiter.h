#pragma once

#include <atomic>

#include "platform/Export.h"

namespace DorCommNS {

// One flag for all peripherals of a process that ask for it. Between processes Access does this.
class DORVEL_API JtpArbiter {
public:
    static JtpArbiter* Instance();

    // lock() answers false when the flag is locked already, unlock() when it isn't locked.
    bool lock() { return !isLocked_.exchange(true); }
    bool unlock() { return isLocked_.exchange(false); }

private:
    JtpArbiter() = default;

    std::atomic<bool> isLocked_ = false;
};

}  // namespace DorCommNS
