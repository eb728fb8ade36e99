#include "engine/api/PelKnob.h"

#include "remote/client/jtag/RemoteCall.h"

using namespace remote;

std::int32_t PelKnob_isKnobCore(std::uint32_t handle, const PEL_CORE_REF* coreRef, std::uint32_t* result) {
    return remoteCall("PelKnob_isKnobCore", handle, coreRef, result);
}

std::int32_t PelKnob_initCore(std::uint32_t handle, const PEL_CORE_REF* coreRef) {
    return remoteCall("PelKnob_initCore", handle, coreRef);
}

std::int32_t PelKnob_terminateCore(std::uint32_t handle, const PEL_CORE_REF* coreRef) {
    return remoteCall("PelKnob_terminateCore", handle, coreRef);
}

std::int32_t PelKnob_getCoreInfo(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                 PEL_CSTR_HASH_MAP* coreInfo) {
    return remoteCall("PelKnob_getCoreInfo", handle, coreRef, coreInfo);
}

std::int32_t PelKnob_defineSignal(std::uint32_t handle, const PEL_CORE_REF* coreRef, const char* name,
                                  std::uint32_t flags, std::uint32_t bitIndex) {
    return remoteCall("PelKnob_defineSignal", handle, coreRef, name, flags, bitIndex);
}

std::int32_t PelKnob_defineBus(std::uint32_t handle, const PEL_CORE_REF* coreRef, const char* name,
                               std::uint32_t flags, const std::uint32_t* bitIndexArray,
                               std::uint32_t arrayLen) {
    return remoteCall("PelKnob_defineBus", handle, coreRef, name, flags, bitIndexArray, arrayLen);
}

std::int32_t PelKnob_undefineName(std::uint32_t handle, const PEL_CORE_REF* coreRef, const char* name,
                                  std::uint32_t flags) {
    return remoteCall("PelKnob_undefineName", handle, coreRef, name, flags);
}

std::int32_t PelKnob_writeValues(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                 PEL_CSTR_HASH_MAP* outputHashMap) {
    return remoteCall("PelKnob_writeValues", handle, coreRef, outputHashMap);
}

std::int32_t PelKnob_readValues(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                PEL_CSTR_HASH_MAP* inputHashMap) {
    return remoteCall("PelKnob_readValues", handle, coreRef, inputHashMap);
}

std::int32_t PelKnob_getSignalSizes(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                    const char* const* nameArray, std::uint32_t* sizeArray,
                                    std::uint32_t arrayLen, std::uint32_t isOutput) {
    return remoteCall("PelKnob_getSignalSizes", handle, coreRef, nameArray, sizeArray, arrayLen, isOutput);
}

std::int32_t PelKnob_setPortBits(std::uint32_t handle, const PEL_CORE_REF* coreRef,
                                 const std::uint8_t* asyncOutData, const std::uint8_t* asyncOutEnableMask,
                                 std::uint32_t asyncOutDataBitCount, const std::uint8_t* syncOutData,
                                 const std::uint8_t* syncOutEnableMask, std::uint32_t syncOutDataBitCount) {
    return remoteCall("PelKnob_setPortBits", handle, coreRef, asyncOutData, asyncOutEnableMask,
                      asyncOutDataBitCount, syncOutData, syncOutEnableMask, syncOutDataBitCount);
}

std::int32_t PelKnob_getPortBits(std::uint32_t handle, const PEL_CORE_REF* coreRef, std::uint8_t* asyncInData,
                                 std::uint8_t* asyncInActivityUp, std::uint8_t* asyncInActivityDown,
                                 std::uint32_t asyncInDataBitCount, std::uint8_t* syncInData,
                                 std::uint8_t* syncInActivityUp, std::uint8_t* syncInActivityDown,
                                 std::uint8_t* syncInSyncActivityUp, std::uint8_t* syncInSyncActivityDown,
                                 std::uint32_t syncInDataBitCount) {
    return remoteCall("PelKnob_getPortBits", handle, coreRef, asyncInData, asyncInActivityUp,
                      asyncInActivityDown, asyncInDataBitCount, syncInData, syncInActivityUp,
                      syncInActivityDown, syncInSyncActivityUp, syncInSyncActivityDown, syncInDataBitCount);
}
