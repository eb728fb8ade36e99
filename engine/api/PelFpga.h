// Configuration, readback and system monitor of one FPGA in the chain of a JTAG session.
#ifndef PELFPGA_H
#define PELFPGA_H

#include "PelJtag.h"

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

int32_t PelFpga_configureDevice(uint32_t handle, uint32_t deviceIndex, const char* format, uint32_t options,
                                const uint8_t* fileData, uint32_t fileDataByteLen, uint32_t* configStatus,
                                PelJtagProgressFunc progressFunc);
int32_t PelFpga_configureDeviceWithFile(uint32_t handle, uint32_t deviceIndex, const char* filename, uint32_t options,
                                        uint32_t* configStatus, PelJtagProgressFunc progressFunc);
int32_t PelFpga_isConfigSupported(uint32_t handle, const char* idcode, uint32_t* result);
int32_t PelFpga_isSysMonSupported(uint32_t handle, const char* idcode, uint32_t* result);
int32_t PelFpga_getUserChainCount(uint32_t handle, const char* idcode, uint32_t* result);
int32_t PelFpga_isConfigured(uint32_t handle, uint32_t deviceIndex, uint32_t* result);
int32_t PelFpga_getUsercode(uint32_t handle, uint32_t deviceIndex, uint32_t* usercode);
int32_t PelFpga_getConfigReg(uint32_t handle, uint32_t deviceIndex, uint8_t* readData, uint32_t bitCount,
                             char* fieldNames, uint32_t fieldNamesLen);
int32_t PelFpga_getInstructionReg(uint32_t handle, uint32_t deviceIndex, uint8_t* readData, uint32_t bitCount,
                                  char* fieldNames, uint32_t fieldNamesLen);
int32_t PelFpga_getConfigFrame(uint32_t handle, uint32_t deviceIndex, uint32_t options, uint32_t frameAddress,
                               uint8_t* frameData, uint32_t frameDataByteLen, PelJtagProgressFunc progressFunc);
int32_t PelFpga_writeConfigFrame(uint32_t handle, uint32_t deviceIndex, uint32_t options, uint32_t frameAddress,
                                 const uint8_t* frameData, uint32_t frameDataByteLen,
                                 PelJtagProgressFunc progressFunc);
int32_t PelFpga_getSysMonReg(uint32_t handle, uint32_t deviceIndex, uint32_t address, uint32_t* data);
int32_t PelFpga_setSysMonReg(uint32_t handle, uint32_t deviceIndex, uint32_t address, uint32_t data);
int32_t PelFpga_runSysMonCommandSequence(uint32_t handle, uint32_t deviceIndex, const uint32_t* addresses,
                                         uint32_t* data, const uint32_t* setModes, uint32_t commandCount);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
