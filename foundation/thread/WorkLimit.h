#pragma once

#include <functional>

#include "platform/Export.h"

namespace Port {

// Lets a program end work that takes long. While the object lives, whatever shifts, waits, calls a cable
// often or translates on its thread asks mayGoOn() between steps, and fails when the answer is no. Where it
// goes on, nobody sees a difference.
class DORVEL_API WorkLimit {
public:
    explicit WorkLimit(std::function<bool()> mayGoOn);
    // For work that has to be finished, whatever the limits around it say.
    WorkLimit();
    ~WorkLimit();
    WorkLimit(const WorkLimit&) = delete;
    WorkLimit& operator=(const WorkLimit&) = delete;

    // The answer of this thread's latest limit, which isn't asked again after its first no; true without one.
    static bool mayGoOn();

private:
    std::function<bool()> mayGoOn_;
    bool isOver_ = false;
    WorkLimit* outer_;
};

// Lets a program end what its thread merely waits for because others have it, such as a cable's lock. What
// has begun goes on: only a WorkLimit breaks that off.
class DORVEL_API WaitLimit {
public:
    explicit WaitLimit(std::function<bool()> mayWait);
    ~WaitLimit();
    WaitLimit(const WaitLimit&) = delete;
    WaitLimit& operator=(const WaitLimit&) = delete;

    // The answer of this thread's latest one; true without one.
    static bool mayWait();

private:
    std::function<bool()> mayWait_;
    WaitLimit* outer_;
};

}  // namespace Port
