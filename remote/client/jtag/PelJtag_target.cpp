#include <cstring>

#include "engine/api/PelJtag.h"
#include "remote/client/jtag/RemoteCall.h"

using namespace remote;

namespace {

// The texts of a record end, whatever the server sent.
std::uint32_t endTexts(std::uint32_t status, PelJtagTargetInfo* info) {
    if (!info || PELJTAG_FAILED(status)) return status;
    char* const texts = reinterpret_cast<char*>(info);
    for (std::size_t i = 1; i <= kInfoTexts; ++i) texts[i * kInfoText - 1] = 0;
    return status;
}

}  // namespace

std::uint32_t PelJtag_target_open(std::uint32_t handle, const char* targetName,
                                  PelJtagProgressFunc progressFunc, std::uint32_t argc,
                                  const char* const* argv, PelJtagTargetInfo* info) {
    return endTexts(remoteCall("PelJtag_target_open", handle, targetName, progressFunc, argc, argv, info),
                    info);
}

std::uint32_t PelJtag_target_close(std::uint32_t handle) {
    return remoteCall("PelJtag_target_close", handle);
}

std::uint32_t PelJtag_target_isConnected(std::uint32_t handle, std::uint32_t* isConnected) {
    return remoteCall("PelJtag_target_isConnected", handle, isConnected);
}

std::uint32_t PelJtag_target_lock(std::uint32_t handle, std::uint32_t msWait, std::uint32_t* status) {
    // A failure brings no status, and the server isn't asked again: see PelJtag_target_getLockStatus.
    if (status) *status = PELJTAG_NOTARGET;
    return remoteCall("PelJtag_target_lock", handle, msWait, status);
}

std::uint32_t PelJtag_target_unlock(std::uint32_t handle) {
    return remoteCall("PelJtag_target_unlock", handle);
}

std::uint32_t PelJtag_target_getLockStatus(std::uint32_t handle, std::uint32_t* status) {
    if (status) *status = PELJTAG_NOTARGET;
    return remoteCall("PelJtag_target_getLockStatus", handle, status);
}

std::uint32_t PelJtag_target_cleanLocks(std::uint32_t handle) {
    return remoteCall("PelJtag_target_cleanLocks", handle);
}

std::uint32_t PelJtag_target_getInfo(std::uint32_t handle, PelJtagTargetInfo* info) {
    if (!info) return PELJTAG_INVALID_ARGUMENT;
    return endTexts(remoteCall("PelJtag_target_getInfo", handle, info), info);
}

std::uint32_t PelJtag_target_sendCommand(std::uint32_t handle, const char* command, const void* inBuf,
                                         std::uint32_t inBufLen, void* outBuf, std::uint32_t* outBufLen,
                                         PelJtagProgressFunc progressFunc) {
    // Plug-ins take input of length 0 for a text.
    if (inBuf && inBufLen == 0)
        inBufLen = static_cast<std::uint32_t>(std::strlen(static_cast<const char*>(inBuf))) + 1;
    return remoteCall("PelJtag_target_sendCommand", handle, command, inBuf, inBufLen, outBuf, outBufLen,
                      progressFunc);
}

std::uint32_t PelJtag_target_setOption(std::uint32_t handle, const char* key, const char* value) {
    return remoteCall("PelJtag_target_setOption", handle, key, value);
}

std::uint32_t PelJtag_target_getOption(std::uint32_t handle, const char* key, char* value,
                                       std::uint32_t* valuesize) {
    return remoteCall("PelJtag_target_getOption", handle, key, value, valuesize);
}

std::uint32_t PelJtag_target_flush(std::uint32_t handle) {
    return remoteCall("PelJtag_target_flush", handle);
}

std::uint32_t PelJtag_target_setPin(std::uint32_t handle, std::uint32_t pin, std::uint32_t value) {
    return remoteCall("PelJtag_target_setPin", handle, pin, value);
}

std::uint32_t PelJtag_target_getPin(std::uint32_t handle, std::uint32_t pin, std::uint32_t* value) {
    return remoteCall("PelJtag_target_getPin", handle, pin, value);
}

std::uint32_t PelJtag_target_pulsePin(std::uint32_t handle, std::uint32_t pin, std::uint32_t count) {
    return remoteCall("PelJtag_target_pulsePin", handle, pin, count);
}

std::uint32_t PelJtag_target_waitTime(std::uint32_t handle, std::uint32_t us) {
    return remoteCall("PelJtag_target_waitTime", handle, us);
}

std::uint32_t PelJtag_target_setWaitTimeAndRetries(std::uint32_t handle, std::uint32_t us,
                                                   std::uint32_t retries) {
    return remoteCall("PelJtag_target_setWaitTimeAndRetries", handle, us, retries);
}
