#include "engine/jtag/PelJtagTargetLock.h"

#include <utility>

#include "engine/api/PelJtag.h"
#include "engine/util/Pel_Exception.h"

namespace PelRT {

PelJtagTargetLock::PelJtagTargetLock(std::uint32_t sessionHandle, std::uint32_t msWait)
    : handle_(sessionHandle) {
    std::uint32_t status = PELJTAG_NOTARGET;
    if (PELJTAG_FAILED(PelJtag_target_getLockStatus(handle_, &status))) throw Pel_AbortException();
    if (status == PELJTAG_LOCKED_ME) return;
    PelJtag_target_lock(handle_, msWait, &status);
    locked_ = status == PELJTAG_LOCKED_ME;
}

PelJtagTargetLock::~PelJtagTargetLock() { release(); }

bool PelJtagTargetLock::release() {
    return !std::exchange(locked_, false) || !PELJTAG_FAILED(PelJtag_target_unlock(handle_));
}

}  // namespace PelRT
