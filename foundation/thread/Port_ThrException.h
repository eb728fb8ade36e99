#pragma once

#include "platform/Export.h"

namespace Port::Thread {

// Answer of every operation on a lock, condition or thread.
enum Error {
    Success = 0,
    Busy,  // somebody else holds it
    TimedOut,
    Deadlock,     // the calling thread holds it already, or would wait for itself
    NotHeld,      // released by a thread that doesn't hold it
    NoResources,  // the system has no room for another holder
    Invalid,      // used in a way that has no meaning, such as joining a detached thread
};

}  // namespace Port::Thread

// What the thread primitives throw, by value: catch (Port_ThrException::Exception failure).
struct DORVEL_API Port_ThrException {
    enum Exception {
        MutexNotCreated = 1,
        ThreadNotCreated = 2,
        ThreadDataNotCreated = 3,
        LockFailed = 8,
    };
};
