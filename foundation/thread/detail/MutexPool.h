#pragma once

#include <pthread.h>

namespace Port::Thread::detail {

// Native locks that are ready for use: the reserve that a process starts with, and those that were
// given back. Usable before the first and after the last static object. Thread-safe.
pthread_mutex_t* takeMutex();  // null when there is no spare and no memory
void giveMutexBack(pthread_mutex_t* mutex);

}  // namespace Port::Thread::detail
