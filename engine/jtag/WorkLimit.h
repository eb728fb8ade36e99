#pragma once

#include <functional>

#include "platform/Export.h"

namespace PelRT {

// Lets a program end calls that take long for the count of clocks or bits, or the time, that they were given.
// While the object lives, plug-ins that work on its thread ask `mayGoOn` between slices of such work, and
// fail when the answer is no. Where they go on, the cable sees no difference.
class DORVEL_API WorkLimit {
public:
    explicit WorkLimit(std::function<bool()> mayGoOn);
    ~WorkLimit();
    WorkLimit(const WorkLimit&) = delete;
    WorkLimit& operator=(const WorkLimit&) = delete;

    // The answer of this thread's latest limit; true without one.
    static bool mayGoOn();

private:
    std::function<bool()> mayGoOn_;
    const WorkLimit* outer_;
};

}  // namespace PelRT
