#include "foundation/thread/Port_ThrMutex.h"

#include "foundation/thread/detail/Answer.h"
#include "foundation/thread/detail/MutexPool.h"

Port_ThrMutex::Port_ThrMutex() : native_(Port::Thread::detail::takeMutex()) {
    if (!native_) throw Port_ThrException::MutexNotCreated;
}

Port_ThrMutex::~Port_ThrMutex() {
    Port::Thread::detail::giveMutexBack(native_);
}

Port::Thread::Error Port_ThrMutex::tryLock() {
    const int code = pthread_mutex_trylock(native_);
    if (code == 0) setHolder(caller());
    return Port::Thread::detail::answer(code);
}

Port::Thread::Error Port_ThrMutex::lock(unsigned milliseconds) {
    if (isHeldByCaller()) return Port::Thread::Deadlock;
    const timespec end = Port::Thread::detail::fromNow(CLOCK_REALTIME, milliseconds);
    const int code = pthread_mutex_timedlock(native_, &end);
    if (code == 0) setHolder(caller());
    return Port::Thread::detail::answer(code);
}
