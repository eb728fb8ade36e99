// Talks to the debug cores inside a configured FPGA.
//
// A design can hold up to 15 debug cores behind a hub, which answers on one of the device's user scan chains.
// PelCore_getCoreCount finds the hub, PelCore_getCoreStatus tells what each core is, and the command
// functions drive it. PelKnob.h does this for the virtual I/O core by the names of its signals.
//
// As in PelFpga.h, the answer is 0 or, with bit 31 set, a failure whose reason went to the session's message
// function; and every function that touches a device holds the target's lock while it runs.
#ifndef PELCORE_H
#define PELCORE_H

#include "PelJtag.h"

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

// Where a core is.
typedef struct PEL_CORE_REF {
    uint32_t deviceIndex;    // of the FPGA in the chain
    uint32_t userRegNumber;  // user scan chain of the hub, from 1 on
    uint32_t coreIndex;      // behind the hub, from 0 to 14
} PEL_CORE_REF;

// Where a slave of a debug slave bus is. The master of the bus is itself a debug core.
typedef struct PEL_SLAVE_REF {
    uint32_t deviceIndex;
    uint32_t busHandle;   // user scan chain of the hub with the master
    uint32_t slaveIndex;  // on the bus, from 0 on
} PEL_SLAVE_REF;

typedef struct PEL_CORE_INFO {
    uint32_t manufacturer_id;
    uint32_t core_type;  // 9 virtual I/O, 14 debug slave bus
    uint32_t core_major_version;
    uint32_t core_minor_version;
    uint32_t core_revision;
} PEL_CORE_INFO;

// *result becomes 1 when devices with this identification code have user scan chains, and so can have debug
// cores, else 0. The code is the text that PelJtag_tap_getDeviceIdcode gives. Touches no device.
int32_t PelCore_isCoresSupported(uint32_t handle, const char* idcode, int32_t* result);

// *result becomes 1 when the device is a configuration controller rather than an FPGA with cores, else 0.
int32_t PelCore_isCardmateDevice(uint32_t handle, uint32_t deviceIndex, int32_t* result);

// Gives the number of cores behind the hub of a user scan chain; 0 when no hub answers there. Whichever chain
// that is, chain 2 first gets 24 zeros, as a configuration controller would answer there.
int32_t PelCore_getCoreCount(uint32_t handle, uint32_t deviceIndex, uint32_t userChain, uint32_t* coreCount);

// Reads the hub's own status word into the 8 bytes of `status`; `bitCount` must be 64.
int32_t PelCore_readQuorlStatus(uint32_t handle, uint32_t deviceIndex, uint32_t userChain, uint8_t* status,
                                uint32_t bitCount);

// Tells what a core is, and gives the first `bitCount` bits of its status word. One of the two outputs may be
// null. `coreInfo` is whole with 0 bits, which give no status, or with 40 and more; fields beyond the bits
// that were read are 0.
int32_t PelCore_getCoreStatus(uint32_t handle, const PEL_CORE_REF* coreRef, PEL_CORE_INFO* coreInfo,
                              uint8_t* status, uint32_t bitCount);

// Sends a command (0 to 63, the core gives them their meaning) with `bitCount` bits of data, at most 2^27.
// `writeData` may be null for zeros. When `readData` isn't null it receives as many bits that the core
// answers. Under the caller's own lock a cable may send a command that only writes with the next read, flush
// or unlock.
//
// The end of a long read that sends only zeros is read without sending anything, which most cables do faster.
// One that doesn't manage that is spared it by DOR_PEL_CORE_FAST_READ=false in the program's environment.
int32_t PelCore_runCoreCommand(uint32_t handle, const PEL_CORE_REF* coreRef, uint32_t command,
                               const uint8_t* writeData, uint8_t* readData, uint32_t bitCount,
                               PelJtagProgressFunc progressFunc);

// Runs a text of commands without a pause between them. Each has seven hexadecimal numbers, separated by
// blanks or line ends: device, user scan chain, core, command, 1 to read or 0 to write, number of bits, data.
// This one sends command 4 with the 12 bits of 005 to core 2 and reads 12 bits:
//     0 1 2 4 1 C 5
// Data with fewer digits than their whole bytes are filled up with 0, or with F when the first digit is 8 or
// 9: write 08 for 8.
//
// The answers of commands that read follow each other in `readData`, each from a new byte on; it holds
// `readDataBits` bits and may be null. A command that makes no sense ends the call; those before it have run.
int32_t PelCore_runCoreCommandSequence(uint32_t handle, const char* hexCommandText, uint8_t* readData,
                                       uint32_t readDataBits, PelJtagProgressFunc progressFunc);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
