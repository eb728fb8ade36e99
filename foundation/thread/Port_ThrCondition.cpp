#include "foundation/thread/Port_ThrCondition.h"

#include "foundation/thread/detail/Answer.h"

Port_ThrCondition::Port_ThrCondition() {
    pthread_condattr_t clock;
    pthread_condattr_init(&clock);
    pthread_condattr_setclock(&clock, CLOCK_MONOTONIC);
    pthread_cond_init(&native_, &clock);
    pthread_condattr_destroy(&clock);
}

Port_ThrCondition::~Port_ThrCondition() {
    pthread_cond_destroy(&native_);
}

template <class Wait>
Port::Thread::Error Port_ThrCondition::release(Port_ThrMutex& mutex, Wait wait) {
    if (!mutex.isHeldByCaller()) return Port::Thread::NotHeld;
    mutex.setHolder(nullptr);
    const int code = wait();
    mutex.setHolder(Port_ThrMutex::caller());
    return Port::Thread::detail::answer(code);
}

Port::Thread::Error Port_ThrCondition::wait(Port_ThrMutex& mutex) {
    return release(mutex, [&] { return pthread_cond_wait(&native_, mutex.native_); });
}

Port::Thread::Error Port_ThrCondition::wait(Port_ThrMutex& mutex, unsigned milliseconds) {
    const timespec end = Port::Thread::detail::fromNow(CLOCK_MONOTONIC, milliseconds);
    return release(mutex, [&] { return pthread_cond_timedwait(&native_, mutex.native_, &end); });
}

Port::Thread::Error Port_ThrCondition::signal() {
    return Port::Thread::detail::answer(pthread_cond_signal(&native_));
}

Port::Thread::Error Port_ThrCondition::broadcast() {
    return Port::Thread::detail::answer(pthread_cond_broadcast(&native_));
}
