// Configures the FPGAs of a scan chain, reads them back and reaches their system monitor.
//
// The session comes from PelJtag.h; its target must be open and its chain detected. Every function that
// touches a device takes the target's lock for as long as it runs, waits up to a minute for it, and leaves it
// taken when the caller holds it already. A scan that the caller left open ends there. The answer is
// PELFPGA_SUCCESS, and what was to be written has reached the chain, or PELFPGA_FAILURE; the reason of a
// failure has then gone to the session's message function. No pointer may be null unless it says so.
//
//     uint32_t result;
//     if (PelFpga_configureDeviceWithFile(session, 0, "design.bit",
//                                         PELFPGA_PROGRAM | PELFPGA_CHECK_INSTRUCTION_DONE, &result,
//                                         NULL) == PELFPGA_SUCCESS &&
//         (result & PELFPGA_INSTRUCTION_DONE)) {
//         // device 0, the one nearest to TDI, runs the design
//     }
#ifndef PELFPGA_H
#define PELFPGA_H

#include "PelJtag.h"

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

#define PELFPGA_SUCCESS 0
#define PELFPGA_FAILURE ((int32_t)0x80000000u)

// What PelFpga_configureDevice does beside loading the data. Without the first two a running design gets the
// new data while it runs. Bits 12 to 14 ask for other ways to configure: 1 to 4 are refused, there are none
// yet.
//
// A target that writes a vector file refuses what waits for an answer of the device: the checks,
// PELFPGA_PROGRAM but for the first generation (Tornel), and with Brisca devices also PELFPGA_SHUTDOWN. For
// other places than the first of the chain dorvel_svffile takes designs only of Tornel-4 to Tornel-6, without
// PELFPGA_SHUTDOWN. The file gets nothing of what is refused.
enum PelFpgaOption {
    PELFPGA_PROGRAM = 0x1,                 // first clears the device
    PELFPGA_SHUTDOWN = 0x2,                // first stops the running design
    PELFPGA_CHECK_INSTRUCTION_DONE = 0x4,  // afterwards asks for DONE through the instruction register
    PELFPGA_CHECK_STATUS_DONE = 0x8,       // afterwards asks the status register for DONE
    PELFPGA_CHECK_STATUS_CRC = 0x10        // afterwards asks the status register for a CRC error
};

// The bits of *configStatus, which tell what came of a configuration. The first three are only set when the
// matching check was asked for.
enum PelFpgaResult {
    PELFPGA_INSTRUCTION_DONE = 0x1,
    PELFPGA_STATUS_DONE = 0x2,
    PELFPGA_STATUS_CRC_ERROR = 0x4,
    // What the configuration's own security setting allows. Without readback the status register is not
    // asked.
    PELFPGA_READBACK_ALLOWED = 0x8,
    PELFPGA_WRITE_ALLOWED = 0x10  // frames can be changed later
};

// Loads configuration data into a device. `format` is "bit" (binary), "mcs" (a PROM image in Intel
// hexadecimal records) or "rbt" (text of '0' and '1') in any case. A file that is cut, malformed or made for
// another device is refused before the device is touched. Wrong bits in its data are found by the device
// alone, whose old design is gone by then. A device whose DONE stays low is no failure: ask for a check and
// look at *configStatus (PelFpgaResult). The progress function hears how many of the bits have been sent, and
// may be null; when it answers 0, the rest is not sent, which is no failure either.
//
// Environment: PROM images from DOR_CONFIG_IMAGE_LIMIT megabytes on, 512 by default, are refused.
// DOR_CONFIG_USE_CFG_IN and DOR_CONFIG_USE_BYPASS, when not empty, choose the instruction that Tornel-6
// devices hold while they are cleared. PL_B3_OLD_CONFIG_ALGO=1 clears Brisca devices with BYPASS in place of
// CFG_IN.
int32_t PelFpga_configureDevice(uint32_t handle, uint32_t deviceIndex, const char* format, uint32_t options,
                                const uint8_t* fileData, uint32_t fileDataByteLen, uint32_t* configStatus,
                                PelJtagProgressFunc progressFunc);

// Loads configuration data from a file, whose extension names the format.
int32_t PelFpga_configureDeviceWithFile(uint32_t handle, uint32_t deviceIndex, const char* filename,
                                        uint32_t options, uint32_t* configStatus,
                                        PelJtagProgressFunc progressFunc);

// Tell what the family of an identification code can do: whether it can be configured and whether it has a
// system monitor, as 1 or 0, and how many user scan chains (USER instructions) it has. The code is the text
// that PelJtag_tap_getDeviceIdcode gives; for one that isn't in the device database all three give 0. They
// need no target.
int32_t PelFpga_isConfigSupported(uint32_t handle, const char* idcode, uint32_t* result);
int32_t PelFpga_isSysMonSupported(uint32_t handle, const char* idcode, uint32_t* result);
int32_t PelFpga_getUserChainCount(uint32_t handle, const char* idcode, uint32_t* result);

// *result becomes 1 when the device shows DONE, else 0.
int32_t PelFpga_isConfigured(uint32_t handle, uint32_t deviceIndex, uint32_t* result);

// Reads the 32-bit user code that the design was built with.
int32_t PelFpga_getUsercode(uint32_t handle, uint32_t deviceIndex, uint32_t* usercode);

// Read the configuration status register (16 or 32 bits by family) and what the instruction register
// captures. Bit 0 of the register is bit 0 of the first byte. `fieldNames`, which may be null, receives the
// names of the bits from bit 0 on, separated by commas and cut to its size. The status register must fit into
// `bitCount` bits; of the instruction register as much is given as fits.
int32_t PelFpga_getConfigReg(uint32_t handle, uint32_t deviceIndex, uint8_t* readData, uint32_t bitCount,
                             char* fieldNames, uint32_t fieldNamesLen);
int32_t PelFpga_getInstructionReg(uint32_t handle, uint32_t deviceIndex, uint8_t* readData, uint32_t bitCount,
                                  char* fieldNames, uint32_t fieldNamesLen);

// Read and write whole configuration frames, from a frame address on, in the order of a configuration file.
// Only Tornel-4 devices allow it; their frames have 164 bytes. With PELFPGA_SHUTDOWN the design stops
// meanwhile. What is written also goes to the session as a message, in hexadecimal.
int32_t PelFpga_getConfigFrame(uint32_t handle, uint32_t deviceIndex, uint32_t options, uint32_t frameAddress,
                               uint8_t* frameData, uint32_t frameDataByteLen,
                               PelJtagProgressFunc progressFunc);
int32_t PelFpga_writeConfigFrame(uint32_t handle, uint32_t deviceIndex, uint32_t options,
                                 uint32_t frameAddress, const uint8_t* frameData, uint32_t frameDataByteLen,
                                 PelJtagProgressFunc progressFunc);

// Read and write the 16-bit registers of the system monitor: temperature, supply voltages and their limits.
// Addresses have 10 bits. A device without a system monitor answers 0 and drops what is written, so ask
// PelFpga_isSysMonSupported first. With PL_SYSTEM_MONITOR_TEST=1 in the environment readings are simulated.
int32_t PelFpga_getSysMonReg(uint32_t handle, uint32_t deviceIndex, uint32_t address, uint32_t* data);
int32_t PelFpga_setSysMonReg(uint32_t handle, uint32_t deviceIndex, uint32_t address, uint32_t data);

// Reads and writes many of these registers in one go. Access i writes data[i] to register addresses[i] when
// setModes[i] isn't 0, else it reads that register into data[i]. The first failure ends the sequence.
int32_t PelFpga_runSysMonCommandSequence(uint32_t handle, uint32_t deviceIndex, const uint32_t* addresses,
                                         uint32_t* data, const uint32_t* setModes, uint32_t commandCount);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
