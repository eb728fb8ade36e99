#pragma once

#include <cstdint>

#include "platform/Export.h"

namespace PelRT {

// Holds the cable lock of a session's target for a scope. Where the session has the lock already nothing
// happens, so functions that call each other each hold one and only the outermost takes and gives back.
class DORVEL_API PelJtagTargetLock {
public:
    static constexpr std::uint32_t ONE_MINUTE_MAX_WAIT = 60000;

    // Throws Pel_AbortException when the session has no open target; the session has been told. A lock that
    // can't be had within the wait, in milliseconds, is no error here: the target refuses what needs it.
    PelJtagTargetLock(std::uint32_t sessionHandle, std::uint32_t msWait);
    ~PelJtagTargetLock();
    PelJtagTargetLock(const PelJtagTargetLock&) = delete;
    PelJtagTargetLock& operator=(const PelJtagTargetLock&) = delete;

    // False where the session had the lock already.
    bool isOutermost() const { return locked_; }
    // Gives the lock back before the end of the scope. False when the cable couldn't send what it had held
    // back until then.
    bool release();

private:
    std::uint32_t handle_;
    bool locked_ = false;  // this holder took the lock
};

}  // namespace PelRT
