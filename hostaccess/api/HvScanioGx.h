// FPGA designs as the graphical host knows them: opened from their bitfile, an XML document that holds the
// configuration, the signature and the addresses of the registers.
//
//     uint32_t reference, value;
//     HvScanioGx_OpenWithTSS(bitfile, 0, 0, "1619321:0:3c3",
//                            HVSCANIOGX_LEND_BITFILE | HVSCANIOGX_NO_HOST_VALUES, &reference);
//     HvScanioGx_Read32(reference, 0x10, &value);
//     HvScanioGx_Close(reference, 0);
//
// The library stands on HvScanio, whose header tells about the session, references and registers. Every
// function answers one of its codes or of those below. The program must export GxHost_setCleanUp.
#ifndef HVSCANIOGX_H
#define HVSCANIOGX_H

#include "HvScanio.h"

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

enum HvScanioGxCode {
    HVSCANIOGX_BAD_BITFILE = -61070,
    HVSCANIOGX_NOT_RUNNING = -61499,     // the design didn't run within 50 milliseconds
    HVSCANIOGX_ALREADY_RUNNING = 61003,  // a warning
    // No download, because a user of this kind holds the device.
    HVSCANIOGX_HELD_BY_FUNCTION_INTERFACE = -61200,
    HVSCANIOGX_HELD_BY_SCAN_MODE = -61201,
    HVSCANIOGX_HELD_BY_FPGA_INTERFACE = -61202,
    HVSCANIOGX_HELD_BY_INTERACTIVE = -61203,
    HVSCANIOGX_HELD_BY_EMULATION = -61204,
    HVSCANIOGX_HELD_BY_OTHER = -61141
};

// Attributes of HvScanioGx_OpenWithTSS.
#define HVSCANIOGX_DO_NOT_START 0x00000001u
#define HVSCANIOGX_FORCE_DOWNLOAD 0x20000000u  // also when the signature matches
#define HVSCANIOGX_LEND_BITFILE 0x40000000u    // always needed: no bitfile is read without it
#define HVSCANIOGX_NO_HOST_VALUES 0x80000000u  // both may be 0
// The kind of user that opens, of which those are told whose download it stands in the way of. Any other
// value of these bits is a user of the host's function interface.
#define HVSCANIOGX_OWNER_MASK 0x1C000000u
#define HVSCANIOGX_OWNER_SCAN_MODE 0x04000000u
#define HVSCANIOGX_OWNER_FPGA_INTERFACE 0x08000000u
#define HVSCANIOGX_OWNER_INTERACTIVE 0x0C000000u
#define HVSCANIOGX_OWNER_EMULATION 0x10000000u

// Opens a reference to the design of a bitfile, downloads it unless the device holds it already, and starts
// it, anew if it runs. A design that starts by itself is waited for after a download. `resource` is as for
// HvScanio_Open. Neither text is needed after the call. The host closes the reference, with flags 0, when its
// caller stops.
//
// The host values are not used, but one of them must not be 0 (HVSCANIO_BAD_ARGUMENT). A null `bitfile` gives
// HVSCANIO_BAD_VERSION, a null `reference` HVSCANIO_NO_SUCH_REFERENCE; these three leave *reference alone.
// After any other error it is 0, or the number of a reference that has been closed again.
int32_t HvScanioGx_OpenWithTSS(const char* bitfile, uint32_t hostValueA, uint32_t hostValueB,
                               const char* resource, uint32_t attributes, uint32_t* reference);

// Closes a reference, also when the answer is an error, such as one that the design reports. The last
// reference resets the design, unless the flags say otherwise.
#define HVSCANIOGX_DO_NOT_RESET 0x1u
int32_t HvScanioGx_Close(uint32_t reference, uint32_t flags);

// Downloads the reference's design again. It runs afterwards only if it starts by itself.
// HVSCANIOGX_HELD_BY_OTHER while another reference is open, of whatever kind.
int32_t HvScanioGx_Download(uint32_t reference);

// Starts a design that doesn't run or is done; else the answer is HVSCANIOGX_ALREADY_RUNNING. The flag waits,
// without a time limit, until the design that was started is done or another thread has stopped it.
#define HVSCANIOGX_WAIT_UNTIL_DONE 0x1u
int32_t HvScanioGx_Run(uint32_t reference, uint32_t flags);

// Stops the design.
int32_t HvScanioGx_Abort(uint32_t reference);

// Stops the design and resets it.
int32_t HvScanioGx_Reset(uint32_t reference);

// A register as a word, or its bits as a number of single precision. As with HvScanio_Write32, a write that
// times out answers 0.
int32_t HvScanioGx_Read32(uint32_t reference, uint32_t address, uint32_t* value);
int32_t HvScanioGx_ReadSGL(uint32_t reference, uint32_t address, float* value);
int32_t HvScanioGx_Write32(uint32_t reference, uint32_t address, uint32_t value);
int32_t HvScanioGx_WriteSGL(uint32_t reference, uint32_t address, float value);

// Many words from or to one register, see HvScanio_ReadBig and HvScanio_WriteBig. A read that times out
// answers 0.
int32_t HvScanioGx_ReadArray32(uint32_t reference, uint32_t address, uint32_t count, GxHostWordArray values);
int32_t HvScanioGx_WriteArray32(uint32_t reference, uint32_t address, GxHostWordArray values);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
