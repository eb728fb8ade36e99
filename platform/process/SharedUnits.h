#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/files/Descriptor.h"

namespace platform {

// A fixed number of units that all programs of a user take and give back under one name: a semaphore with a
// maximum, which knows its holders. The units of an object that is gone are free again, also when its process
// was killed. Nothing waits for a unit. Failures leave the system's errno.
class SharedUnits {
public:
    SharedUnits(const std::string& name, int count);

    // Why the system has none under this name, in its error number; 0 when it has.
    int failure() const { return failure_; }

    // False when none is free.
    bool take();
    // One of this object's own. Answers how many are free then; nothing when it has none.
    std::optional<int> giveBack();
    // Its own, or else one that somebody else has taken.
    std::optional<int> giveBackAny();
    // This object's units outlive it, for as long as any other object of the name does.
    void leaveTaken();

    int taken();

private:
    class Record;

    int count_;
    std::int64_t id_;
    Descriptor file_;
    int failure_ = 0;
};

}  // namespace platform
