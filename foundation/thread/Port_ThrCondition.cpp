/*
 * Wraps a pthread condition and keeps the mutex's record of its holder true across a wait. Both
 * waits run through release(), which clears the holder, waits and enters the caller again.
 */
#include "foundation/thread/Port_ThrCondition.h"

#include "foundation/thread/detail/Answer.h"

using namespace Port::Thread;

Port_ThrCondition::Port_ThrCondition() {
    pthread_condattr_t clock;
    pthread_condattr_init(&clock);
    // The timed wait reckons its end on this same clock, so setting the system's time neither
    // shortens nor stretches it.
    pthread_condattr_setclock(&clock, CLOCK_MONOTONIC);
    pthread_cond_init(&native_, &clock);
    pthread_condattr_destroy(&clock);
}

Port_ThrCondition::~Port_ThrCondition() { pthread_cond_destroy(&native_); }

template <class Wait>
Error Port_ThrCondition::release(Port_ThrMutex& mutex, Wait wait) {
    if (!mutex.isHeldByCaller()) return NotHeld;
    // Also when the thread is cancelled in its wait: then the locks above it are still released.
    struct HeldAgain {
        Port_ThrMutex& mutex;
        // By now the native wait has taken the mutex again, also after a time-out, so the entry is
        // true.
        ~HeldAgain() { mutex.setHolder(Port_ThrMutex::caller()); }
    } const heldAgain{mutex};
    // Must come before the wait frees the mutex; later it could wipe out the entry of the next
    // holder.
    mutex.setHolder(nullptr);
    return detail::answer(wait());
}

Error Port_ThrCondition::wait(Port_ThrMutex& mutex) {
    return release(mutex, [&] { return pthread_cond_wait(&native_, mutex.native_); });
}

Error Port_ThrCondition::wait(Port_ThrMutex& mutex, unsigned milliseconds) {
    const timespec end = detail::fromNow(CLOCK_MONOTONIC, milliseconds);
    return release(mutex, [&] { return pthread_cond_timedwait(&native_, mutex.native_, &end); });
}

Error Port_ThrCondition::signal() { return detail::answer(pthread_cond_signal(&native_)); }

Error Port_ThrCondition::broadcast() { return detail::answer(pthread_cond_broadcast(&native_)); }
