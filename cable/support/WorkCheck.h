#pragma once

#include <functional>

#include "platform/Export.h"

namespace DorCommNS {

// Lets a client end the waits and retries inside one operation of a cable. While the object lives, cables
// that work on its thread ask `isWanted` between their steps, and fail without an ErrorCode at a no.
class DORVEL_API WorkCheck {
public:
    explicit WorkCheck(std::function<bool()> isWanted);
    ~WorkCheck();
    WorkCheck(const WorkCheck&) = delete;
    WorkCheck& operator=(const WorkCheck&) = delete;

    // What the function of this thread's latest object answers; true when there is no such object.
    static bool passes();

private:
    std::function<bool()> isWanted_;
    const WorkCheck* before_;
};

}  // namespace DorCommNS
