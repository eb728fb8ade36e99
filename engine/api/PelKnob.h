// The virtual I/O core: named signals of a running design, read and driven over JTAG.
#ifndef PELKNOB_H
#define PELKNOB_H

#include "PelContainer.h"
#include "PelCore.h"

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

typedef struct PELKNOB_CORE_INFO {
    uint32_t manufacturer_id;
    uint32_t core_type;
    uint32_t core_major_version;
    uint32_t core_minor_version;
    uint32_t core_revision;
    uint32_t cg_major_version;
    uint32_t cg_minor_version;
    uint32_t cg_minor_version_alpha;
    uint32_t async_input_count;
    uint32_t sync_input_count;
    uint32_t async_output_count;
    uint32_t sync_output_count;
} PELKNOB_CORE_INFO;

int32_t PelKnob_isKnobCore(uint32_t handle, const PEL_CORE_REF* coreRef, uint32_t* result);
int32_t PelKnob_initCore(uint32_t handle, const PEL_CORE_REF* coreRef);
int32_t PelKnob_terminateCore(uint32_t handle, const PEL_CORE_REF* coreRef);
int32_t PelKnob_getInfo(uint32_t handle, const PEL_CORE_REF* coreRef, PELKNOB_CORE_INFO* coreInfo);
int32_t PelKnob_getCoreInfo(uint32_t handle, const PEL_CORE_REF* coreRef, PEL_CSTR_HASH_MAP* coreInfo);
int32_t PelKnob_setPortBits(uint32_t handle, const PEL_CORE_REF* coreRef, const uint8_t* asyncOutData,
                            const uint8_t* asyncOutEnableMask, uint32_t asyncOutDataBitCount,
                            const uint8_t* syncOutData, const uint8_t* syncOutEnableMask,
                            uint32_t syncOutDataBitCount);
int32_t PelKnob_getPortBits(uint32_t handle, const PEL_CORE_REF* coreRef, uint8_t* asyncInData,
                            uint8_t* asyncInActivityUp, uint8_t* asyncInActivityDown, uint32_t asyncInDataBitCount,
                            uint8_t* syncInData, uint8_t* syncInActivityUp, uint8_t* syncInActivityDown,
                            uint8_t* syncInSyncActivityUp, uint8_t* syncInSyncActivityDown,
                            uint32_t syncInDataBitCount);
int32_t PelKnob_defineSignal(uint32_t handle, const PEL_CORE_REF* coreRef, const char* name, uint32_t flags,
                             uint32_t bitIndex);
int32_t PelKnob_defineBus(uint32_t handle, const PEL_CORE_REF* coreRef, const char* name, uint32_t flags,
                          const uint32_t* bitIndexArray, uint32_t arrayLen);
int32_t PelKnob_undefineName(uint32_t handle, const PEL_CORE_REF* coreRef, const char* name, uint32_t flags);
int32_t PelKnob_writeValues(uint32_t handle, const PEL_CORE_REF* coreRef, PEL_CSTR_HASH_MAP* outputHashMap);
int32_t PelKnob_readValues(uint32_t handle, const PEL_CORE_REF* coreRef, PEL_CSTR_HASH_MAP* inputHashMap);
int32_t PelKnob_getSignalSizes(uint32_t handle, const PEL_CORE_REF* coreRef, const char* const* nameArray,
                               uint32_t* sizeArray, uint32_t arrayLen, uint32_t isOutput);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
