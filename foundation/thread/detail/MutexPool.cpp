#include "foundation/thread/detail/MutexPool.h"

#include <mutex>
#include <new>

namespace Port::Thread::detail {
namespace {

struct Spare {
    pthread_mutex_t native;  // first, so that a lock's address is its spare's address
    Spare* next;
};

constexpr int kReserve = 64;

// No destructor runs for these: threads may still make and release locks while the process ends.
std::mutex guard;
Spare reserve[kReserve];
int reserveUsed = 0;
Spare* givenBack = nullptr;

Spare* takeSpare() {
    const std::lock_guard hold(guard);
    if (givenBack) {
        Spare* spare = givenBack;
        givenBack = spare->next;
        return spare;
    }
    return reserveUsed < kReserve ? &reserve[reserveUsed++] : nullptr;
}

}  // namespace

pthread_mutex_t* takeMutex() {
    Spare* spare = takeSpare();
    if (!spare) spare = new (std::nothrow) Spare;
    return spare && pthread_mutex_init(&spare->native, nullptr) == 0 ? &spare->native : nullptr;
}

void giveMutexBack(pthread_mutex_t* mutex) {
    pthread_mutex_destroy(mutex);
    Spare* spare = reinterpret_cast<Spare*>(mutex);
    const std::lock_guard hold(guard);
    spare->next = givenBack;
    givenBack = spare;
}

}  // namespace Port::Thread::detail
