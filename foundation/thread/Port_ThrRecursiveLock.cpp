#include "foundation/thread/Port_ThrRecursiveLock.h"

#include "foundation/thread/detail/Answer.h"

Port_ThrRecursiveLock::Port_ThrRecursiveLock() {
    pthread_mutexattr_t kind;
    pthread_mutexattr_init(&kind);
    pthread_mutexattr_settype(&kind, PTHREAD_MUTEX_RECURSIVE);
    const int code = pthread_mutex_init(&native_, &kind);
    pthread_mutexattr_destroy(&kind);
    if (code != 0) throw Port_ThrException::MutexNotCreated;
}

Port_ThrRecursiveLock::~Port_ThrRecursiveLock() {
    pthread_mutex_destroy(&native_);
}

Port::Thread::Error Port_ThrRecursiveLock::lock() {
    return Port::Thread::detail::answer(pthread_mutex_lock(&native_));
}

Port::Thread::Error Port_ThrRecursiveLock::tryLock() {
    return Port::Thread::detail::answer(pthread_mutex_trylock(&native_));
}

Port::Thread::Error Port_ThrRecursiveLock::unlock() {
    return Port::Thread::detail::answer(pthread_mutex_unlock(&native_));
}
