#pragma once

#include <atomic>

#include "platform/Export.h"

namespace DorCommNS {

// One flag for all peripherals of a process that ask for it. Between processes Access does this.
class DORVEL_API JtpArbiter {
public:
    static JtpArbiter* Instance();

    // False when it is locked already, or when it isn't.
    bool lock() { return !isLocked_.exchange(true); }
    bool unlock() { return isLocked_.exchange(false); }

private:
    JtpArbiter() = default;

    std::atomic<bool> isLocked_ = false;
};

}  // namespace DorCommNS
