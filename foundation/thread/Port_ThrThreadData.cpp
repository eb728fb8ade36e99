/*
 * Wraps a pthread key, under which each thread reads and writes a slot of its own.
 */
#include "foundation/thread/Port_ThrThreadData.h"

#include "foundation/thread/detail/Answer.h"

using namespace Port::Thread;

Port_ThrThreadDataHelper::Port_ThrThreadDataHelper(void (*destroy)(void*)) {
    if (pthread_key_create(&key_, destroy) != 0) throw Port_ThrException::ThreadDataNotCreated;
}

// Pointers still set are out of reach afterwards; freeing them is left to those who set them.
Port_ThrThreadDataHelper::~Port_ThrThreadDataHelper() { pthread_key_delete(key_); }

void* Port_ThrThreadDataHelper::getData() const { return pthread_getspecific(key_); }

// Setting null withdraws the pointer: a thread that ends then calls no `destroy` for it.
Error Port_ThrThreadDataHelper::setData(const void* data) {
    return detail::answer(pthread_setspecific(key_, data));
}
