#pragma once

#include <sys/single_threaded.h>

#include <atomic>

namespace Port {

// Count up and down from any thread; both answer the new count.
// A process with a single thread is spared the price of the locked instruction.
inline int SafeIncr(int& count) noexcept {
    std::atomic_ref<int> shared(count);
    if (!__libc_single_threaded) return shared.fetch_add(1, std::memory_order_acq_rel) + 1;
    const int value = shared.load(std::memory_order_relaxed) + 1;
    shared.store(value, std::memory_order_relaxed);
    return value;
}

inline int SafeDecr(int& count) noexcept {
    std::atomic_ref<int> shared(count);
    if (!__libc_single_threaded) return shared.fetch_sub(1, std::memory_order_acq_rel) - 1;
    const int value = shared.load(std::memory_order_relaxed) - 1;
    shared.store(value, std::memory_order_relaxed);
    return value;
}

}  // namespace Port
