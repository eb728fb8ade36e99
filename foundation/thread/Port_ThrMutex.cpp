/*
 * Takes a native mutex from a pool, gives it back at the end, and holds the attempts to lock that
 * may fail. The holder is entered only after the native call has succeeded.
 */
#include "foundation/thread/Port_ThrMutex.h"

#include "foundation/thread/detail/Answer.h"
#include "foundation/thread/detail/MutexPool.h"

using namespace Port::Thread;

Port_ThrMutex::Port_ThrMutex() : native_(detail::takeMutex()) {
    if (!native_) throw Port_ThrException::MutexNotCreated;
}

Port_ThrMutex::~Port_ThrMutex() { detail::giveMutexBack(native_); }

Error Port_ThrMutex::tryLock() {
    const int code = pthread_mutex_trylock(native_);
    if (code == 0) setHolder(caller());
    return detail::answer(code);
}

Error Port_ThrMutex::lock(unsigned milliseconds) {
    // Tells the holder at once, without using up the time.
    if (isHeldByCaller()) return Deadlock;
    // pthread_mutex_timedlock takes a point in time on the real-time clock, not a duration.
    const timespec end = detail::fromNow(CLOCK_REALTIME, milliseconds);
    const int code = pthread_mutex_timedlock(native_, &end);
    if (code == 0) setHolder(caller());
    return detail::answer(code);
}
