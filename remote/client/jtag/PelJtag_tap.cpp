#include "engine/api/PelJtag.h"
#include "remote/client/jtag/RemoteCall.h"

using namespace remote;

namespace {

// The mask tells a vector file what to expect of TDO. One buffer for both ways is only to be filled, which
// the server can't see.
const std::uint8_t* maskFor(const std::uint8_t* tdi, const std::uint8_t* tdo, const std::uint8_t* tdoMask) {
    return tdi == tdo ? nullptr : tdoMask;
}

}  // namespace

std::uint32_t PelJtag_tap_autodetectChain(std::uint32_t handle, std::uint32_t algorithm) {
    return remoteCall("PelJtag_tap_autodetectChain", handle, algorithm);
}

std::uint32_t PelJtag_tap_interrogateChain(std::uint32_t handle, std::uint32_t algorithm) {
    return remoteCall("PelJtag_tap_interrogateChain", handle, algorithm);
}

std::uint32_t PelJtag_tap_getDeviceCount(std::uint32_t handle, std::uint32_t* count) {
    return remoteCall("PelJtag_tap_getDeviceCount", handle, count);
}

std::uint32_t PelJtag_tap_setDeviceCount(std::uint32_t handle, std::uint32_t count) {
    return remoteCall("PelJtag_tap_setDeviceCount", handle, count);
}

std::uint32_t PelJtag_tap_getBypassCmd(std::uint32_t handle, std::uint32_t deviceIndex, char* cmd_bypass,
                                       std::uint32_t bypassbufLen) {
    return remoteCall("PelJtag_tap_getBypassCmd", handle, deviceIndex, cmd_bypass, bypassbufLen);
}

std::uint32_t PelJtag_tap_setBypassCmd(std::uint32_t handle, std::uint32_t deviceIndex,
                                       const char* cmd_bypass) {
    return remoteCall("PelJtag_tap_setBypassCmd", handle, deviceIndex, cmd_bypass);
}

std::uint32_t PelJtag_tap_getIRLength(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t* irlen) {
    return remoteCall("PelJtag_tap_getIRLength", handle, deviceIndex, irlen);
}

std::uint32_t PelJtag_tap_setIRLength(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t irlen) {
    return remoteCall("PelJtag_tap_setIRLength", handle, deviceIndex, irlen);
}

std::uint32_t PelJtag_tap_getDeviceIdcode(std::uint32_t handle, std::uint32_t deviceIndex, char* idcode,
                                          std::uint32_t idcodeLen) {
    return remoteCall("PelJtag_tap_getDeviceIdcode", handle, deviceIndex, idcode, idcodeLen);
}

std::uint32_t PelJtag_tap_setDeviceIdcode(std::uint32_t handle, std::uint32_t deviceIndex,
                                          const char* idcode) {
    return remoteCall("PelJtag_tap_setDeviceIdcode", handle, deviceIndex, idcode);
}

std::uint32_t PelJtag_tap_navigate(std::uint32_t handle, std::uint32_t newState, std::uint32_t clockRepeat,
                                   std::uint32_t microSeconds) {
    return remoteCall("PelJtag_tap_navigate", handle, newState, clockRepeat, microSeconds);
}

std::uint32_t PelJtag_tap_shiftChainIR(std::uint32_t handle, std::uint32_t shiftMode, std::uint32_t exitState,
                                       PelJtagProgressFunc progressFunc, std::uint32_t bitCount,
                                       const std::uint8_t* tdiBuf, std::uint8_t* tdoBuf,
                                       const std::uint8_t* tdiMask, const std::uint8_t* tdoMask) {
    return remoteCall("PelJtag_tap_shiftChainIR", handle, shiftMode, exitState, progressFunc, bitCount,
                      tdiBuf, tdoBuf, tdiMask, maskFor(tdiBuf, tdoBuf, tdoMask));
}

std::uint32_t PelJtag_tap_shiftDeviceIR(std::uint32_t handle, std::uint32_t deviceIndex,
                                        std::uint32_t shiftMode, std::uint32_t exitState,
                                        PelJtagProgressFunc progressFunc, std::uint32_t bitCount,
                                        const std::uint8_t* tdiBuf, std::uint8_t* tdoBuf,
                                        const std::uint8_t* tdiMask, const std::uint8_t* tdoMask) {
    return remoteCall("PelJtag_tap_shiftDeviceIR", handle, deviceIndex, shiftMode, exitState, progressFunc,
                      bitCount, tdiBuf, tdoBuf, tdiMask, maskFor(tdiBuf, tdoBuf, tdoMask));
}

std::uint32_t PelJtag_tap_shiftChainDR(std::uint32_t handle, std::uint32_t shiftMode, std::uint32_t exitState,
                                       PelJtagProgressFunc progressFunc, std::uint32_t bitCount,
                                       const std::uint8_t* tdiBuf, std::uint8_t* tdoBuf,
                                       const std::uint8_t* tdiMask, const std::uint8_t* tdoMask) {
    return remoteCall("PelJtag_tap_shiftChainDR", handle, shiftMode, exitState, progressFunc, bitCount,
                      tdiBuf, tdoBuf, tdiMask, maskFor(tdiBuf, tdoBuf, tdoMask));
}

std::uint32_t PelJtag_tap_shiftDeviceDR(std::uint32_t handle, std::uint32_t deviceIndex,
                                        std::uint32_t shiftMode, std::uint32_t exitState,
                                        PelJtagProgressFunc progressFunc, std::uint32_t bitCount,
                                        const std::uint8_t* tdiBuf, std::uint8_t* tdoBuf,
                                        const std::uint8_t* tdiMask, const std::uint8_t* tdoMask) {
    return remoteCall("PelJtag_tap_shiftDeviceDR", handle, deviceIndex, shiftMode, exitState, progressFunc,
                      bitCount, tdiBuf, tdoBuf, tdiMask, maskFor(tdiBuf, tdoBuf, tdoMask));
}

std::uint32_t PelJtag_file_isFileOutput(std::uint32_t handle, std::uint32_t* isFile) {
    return remoteCall("PelJtag_file_isFileOutput", handle, isFile);
}

std::uint32_t PelJtag_file_writeComment(std::uint32_t handle, const char* text) {
    return remoteCall("PelJtag_file_writeComment", handle, text);
}

std::uint32_t PelJtag_file_writeHeader(std::uint32_t handle, const char* text) {
    return remoteCall("PelJtag_file_writeHeader", handle, text);
}

std::uint32_t PelJtag_file_scanEndState(std::uint32_t handle, std::uint32_t mode, std::int32_t state) {
    return remoteCall("PelJtag_file_scanEndState", handle, mode, state);
}

std::uint32_t PelJtag_file_startOperation(std::uint32_t handle, std::uint32_t retry) {
    return remoteCall("PelJtag_file_startOperation", handle, retry);
}
