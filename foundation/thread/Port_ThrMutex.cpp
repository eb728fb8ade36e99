#include "foundation/thread/Port_ThrMutex.h"

#include "foundation/thread/detail/Answer.h"
#include "foundation/thread/detail/MutexPool.h"

Port_ThrMutex::Port_ThrMutex() : native_(Port::Thread::detail::takeMutex()) {
    if (!native_) throw Port_ThrException::MutexNotCreated;
}

Port_ThrMutex::~Port_ThrMutex() { Port::Thread::detail::giveMutexBack(native_); }

Port::Thread::Error Port_ThrMutex::failure(int code) { return Port::Thread::detail::answer(code); }

Port::Thread::Error Port_ThrMutex::tryLock() { return answer(pthread_mutex_trylock(native_)); }

Port::Thread::Error Port_ThrMutex::lock(unsigned milliseconds) {
    const timespec end = Port::Thread::detail::fromNow(CLOCK_REALTIME, milliseconds);
    return answer(pthread_mutex_timedlock(native_, &end));
}
