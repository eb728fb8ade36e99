#pragma once

#include <pthread.h>

#include "foundation/thread/Port_ThrException.h"
#include "platform/Export.h"

// A thread that runs from its construction on. The object's end doesn't stop it.
class DORVEL_API Port_ThrThread {
public:
    // Runs function(argument); throws Port_ThrException::ThreadNotCreated.
    Port_ThrThread(void* (*function)(void*), void* argument);
    virtual ~Port_ThrThread();
    Port_ThrThread(const Port_ThrThread&) = delete;
    Port_ThrThread& operator=(const Port_ThrThread&) = delete;

    // Waits for the thread's end and gives its result; null for a thread that is detached or was
    // joined before.
    void* join();
    // Lets the thread run on by itself; nobody can join it any more.
    Port::Thread::Error detach();
    // Ends the thread at its next wait for a Port_ThrCondition or its next blocking system call, as if it
    // left through an exception; so no function that it is in may be noexcept.
    Port::Thread::Error cancel();

private:
    pthread_t native_;
    bool joinable_ = true;
};
