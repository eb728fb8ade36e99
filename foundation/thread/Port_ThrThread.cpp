/*
 * Starts a POSIX thread in the constructor and afterwards joins, detaches or cancels it. joinable_
 * guards native_: once a join has succeeded or detach() was called, the handle may no longer name
 * a thread and isn't used again.
 */
#include "foundation/thread/Port_ThrThread.h"

#include "foundation/thread/detail/Answer.h"

using namespace Port::Thread;

Port_ThrThread::Port_ThrThread(void* (*function)(void*), void* argument) {
    if (pthread_create(&native_, nullptr, function, argument) != 0) throw Port_ThrException::ThreadNotCreated;
}

// A thread that nobody joined gives its stack back by itself.
Port_ThrThread::~Port_ThrThread() { detach(); }

void* Port_ThrThread::join() {
    void* result = nullptr;
    if (!joinable_ || pthread_join(native_, &result) != 0) return nullptr;
    joinable_ = false;
    // A cancelled thread leaves the marker PTHREAD_CANCELED, which must not be taken for a
    // pointer. Null can therefore also mean that the function itself returned null.
    return result == PTHREAD_CANCELED ? nullptr : result;
}

Error Port_ThrThread::detach() {
    if (!joinable_) return Invalid;
    joinable_ = false;
    return detail::answer(pthread_detach(native_));
}

Error Port_ThrThread::cancel() { return joinable_ ? detail::answer(pthread_cancel(native_)) : Invalid; }
