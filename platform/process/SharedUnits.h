#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/process/Fork.h"

namespace platform {

// A fixed number of units that all programs of a user take and give back under one name: a semaphore with a
// maximum, which knows its holders. The units of an object that is gone are free again, also when its process
// was killed. A forked child has none of its parent's. Nothing waits for a unit. Failures leave the system's
// errno.
class SharedUnits {
public:
    SharedUnits(const std::string& name, int count);

    // The system's error number when it has no units under this name; 0 when it has.
    int failure() const { return failure_; }

    // Takes one unit. The answer is false when none is free.
    bool take();
    // Gives back one unit that this object has taken, and answers how many are free then. When it has none
    // the answer is empty.
    std::optional<int> giveBack();
    // Gives back a unit of this object or, when it has none, one that somebody else has taken.
    std::optional<int> giveBackAny();
    // Lets the units of this object stay taken when it is gone, for as long as any other object of the name
    // lives.
    void leaveTaken();

    // How many units are taken, by all programs together.
    int taken();

private:
    class Record;

    int count_;
    std::int64_t id_;
    UnsharedDescriptor file_;
    int failure_ = 0;
};

}  // namespace platform
