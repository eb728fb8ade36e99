/*
 * Lets threads share one pool by holding a mutex while a slot is taken or given back, except where
 * PoolSwitches has fixedSize off.
 */
#pragma once

#include <mutex>

#include "utilities/detail/PoolSwitches.h"
#include "utilities/memory/UT_FASTMEM.h"

// A UT_FASTMEM for all threads.
class SharedPool {
public:
    SharedPool(unsigned objectSize, unsigned slotsPerBlock, const char* className)
        : pool_(objectSize, slotsPerBlock, className) {}

    void* take() {
        const auto guard = lockIfNeeded();
        return pool_.getnewptr();
    }
    void giveBack(void* slot) {
        const auto guard = lockIfNeeded();
        pool_.dor_free(slot);
    }

private:
    // The allocator needs no lock.
    std::unique_lock<std::mutex> lockIfNeeded() {
        // The empty lock owns no mutex and unlocks nothing, so both callers treat the two cases
        // alike.
        return PoolSwitches::get().fixedSize ? std::unique_lock(mutex_) : std::unique_lock<std::mutex>();
    }

    std::mutex mutex_;
    UT_FASTMEM pool_;
};
