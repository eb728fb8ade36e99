#include "platform/forks/Forks.h"

#include <pthread.h>
#include <unistd.h>

#include <atomic>
#include <bit>
#include <cstdint>
#include <ctime>

namespace platform::forks {
namespace {

constexpr int kMostDescriptors = 1 << 20;  // the system's own limit
constexpr int kBits = 64;

// A child can rely on no more of its parent's memory than this: other threads may have been changing the
// rest.
int forks = 0;
// Kept by a thread that opens or closes unshared descriptors, and by one that forks.
pthread_mutex_t changes = PTHREAD_MUTEX_INITIALIZER;
std::atomic<int> highest = 0;
std::atomic<std::uint64_t> unshared[kMostDescriptors / kBits] = {};

void closeUnshared() {
    for (int first = 0; first <= highest; first += kBits) {
        for (std::uint64_t bits = unshared[first / kBits].exchange(0); bits != 0; bits &= bits - 1) {
            ::close(first + std::countr_zero(bits));
        }
    }
}

[[maybe_unused]] const int registration =
    ::pthread_atfork([] { ::pthread_mutex_lock(&changes); }, [] { ::pthread_mutex_unlock(&changes); },
                     [] {
                         ++forks;
                         closeUnshared();
                         ::pthread_mutex_unlock(&changes);
                     });

}  // namespace

int count() { return forks; }

// The thread that forks may be waiting for a lock of the program which this one has. So this one goes on
// after a second; the fork can't happen before.
Pause::Pause() {
    timespec end;
    ::clock_gettime(CLOCK_REALTIME, &end);
    ++end.tv_sec;
    hasLock_ = ::pthread_mutex_timedlock(&changes, &end) == 0;
}

Pause::~Pause() {
    if (hasLock_) ::pthread_mutex_unlock(&changes);
}

void setUnshared(int descriptor, bool isUnshared) {
    if (descriptor < 0 || descriptor >= kMostDescriptors) return;
    const std::uint64_t bit = std::uint64_t{1} << descriptor % kBits;
    if (isUnshared) {
        unshared[descriptor / kBits] |= bit;
        if (descriptor > highest) highest = descriptor;
    } else {
        unshared[descriptor / kBits] &= ~bit;
    }
}

}  // namespace platform::forks
