// Debug cores inside a configured FPGA.
#ifndef PELCORE_H
#define PELCORE_H

#include "PelJtag.h"

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

typedef struct PEL_CORE_REF {
    uint32_t deviceIndex;
    uint32_t userRegNumber;
    uint32_t coreIndex;
} PEL_CORE_REF;

typedef struct PEL_CORE_INFO {
    uint32_t manufacturer_id;
    uint32_t core_type;
    uint32_t core_major_version;
    uint32_t core_minor_version;
    uint32_t core_revision;
} PEL_CORE_INFO;

int32_t PelCore_isCoresSupported(uint32_t handle, const char* idcode, int32_t* result);
int32_t PelCore_isCardmateDevice(uint32_t handle, uint32_t deviceIndex, int32_t* result);
int32_t PelCore_getCoreStatus(uint32_t handle, const PEL_CORE_REF* coreRef, PEL_CORE_INFO* coreInfo, uint8_t* status,
                              uint32_t bitCount);
int32_t PelCore_runCoreCommand(uint32_t handle, const PEL_CORE_REF* coreRef, uint32_t command,
                               const uint8_t* writeData, uint8_t* readData, uint32_t bitCount,
                               PelJtagProgressFunc progressFunc);
int32_t PelCore_runCoreCommandSequence(uint32_t handle, const char* hexCommandText, uint8_t* readData,
                                       uint32_t readDataBits, PelJtagProgressFunc progressFunc);
int32_t PelCore_readQuorlStatus(uint32_t handle, uint32_t deviceIndex, uint32_t userChain, uint8_t* status,
                                uint32_t bitCount);
int32_t PelCore_getCoreCount(uint32_t handle, uint32_t deviceIndex, uint32_t userChain, uint32_t* coreCount);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
