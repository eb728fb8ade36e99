// The registers of an FPGA design, reached over a user scan chain and a USB download cable.
//
// The library works through the debug server on port 50001 of this machine. When none runs it starts one,
// which ends with the program. The usual order:
//
//     HvScanioStatus status = HVSCANIO_FRESH_STATUS;
//     uint32_t reference, value;
//     HvScanio_Open_WithStatus(0, resource, &reference, &status);       // "1619321:0:3c3"
//     HvScanio_ConfigureRegisterAddresses_WithStatus(reference, 0x1FF8, 0, 0x1FF4, &status);
//     HvScanio_Download_WithStatus(reference, bitFile, size, &status);
//     HvScanio_StartVI_WithStatus(reference, &status);
//     HvScanio_Read32_WithStatus(reference, 0x10, &value, &status);
//     if (status.code < 0) …                                            // the first error of them all
//     HvScanioStatus closing = HVSCANIO_FRESH_STATUS;
//     HvScanio_Close_WithStatus(reference, 1, &closing);
//
// What holds for all functions:
// - Most come in two forms. The plain one answers a code: 0 for success, below 0 an error, above 0 a warning.
//   The one that ends in _WithStatus notes the code in a status record, and does nothing at all while that
//   holds an error. With a null record it works, but tells nobody how it went.
// - A process has one session: one cable, one device, one user scan chain. The first reference begins it and
//   locks the cable, all further ones share it, and it ends with the last. References that are still open
//   when the library is unloaded are closed, without a reset.
// - A reference is never 0, and the number of a closed one is not given out again. Any number that is not
//   open gives HVSCANIO_NO_SUCH_REFERENCE.
// - Pointers and handles must not be null unless they are told to, nor counts negative:
//   HVSCANIO_BAD_ARGUMENT. The library keeps none of them.
// - Any thread may call; the calls follow each other. Nothing is printed.
#ifndef HVSCANIO_H
#define HVSCANIO_H

#include <stdint.h>

#include "GxHost.h"

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

enum HvScanioCode {
    HVSCANIO_SUCCESS = 0,
    HVSCANIO_NO_CABLE = -310601,  // there is none, it may not be opened, or another program has locked it
    // A call of the engine failed, as when the cable is pulled; or the control register shows bits that mean
    // nothing.
    HVSCANIO_ENGINE_FAILED = -310602,
    HVSCANIO_OTHER_DEVICE = -310603,    // it hasn't the identification code that was asked for
    HVSCANIO_BAD_VERSION = -310604,     // of the bitstream
    HVSCANIO_ACCESS_REFUSED = -310605,  // the design answered with its error acknowledge
    HVSCANIO_TIMED_OUT = -310606,
    HVSCANIO_BAD_RESOURCE = -310607,
    HVSCANIO_NO_SUCH_REFERENCE = -310608,
    HVSCANIO_BAD_ARGUMENT = -310609,  // one is missing, or an address is too high
    HVSCANIO_NO_ENGINE = -310610,     // the installation or a function of the engine can't be found
    // The call doesn't fit the session or the chain, a download has no data, there is no debug server to be
    // had, or the host failed.
    HVSCANIO_NOT_POSSIBLE = -310611,
    HVSCANIO_NOT_CONFIGURED = -310612,     // DONE is low after a download
    HVSCANIO_SESSION_SHARED = -310613,     // no download while other references are open
    HVSCANIO_NO_DOWNLOAD_NEEDED = 310614,  // a warning: the device holds this design already
    HVSCANIO_OUT_OF_MEMORY = -52000,
    HVSCANIO_NO_CLIENT_LIBRARY = -52005,  // it can't be loaded, or lacks a function
    // The design reports an error of its own in this bit of its control register.
    HVSCANIO_DESIGN_ERROR_4 = -61046,
    HVSCANIO_DESIGN_ERROR_5 = -61406,
    HVSCANIO_DESIGN_ERROR_6 = -61083
};

// The outcome of a chain of calls: the first error, or else the first warning.
typedef struct HvScanioStatus {
    uint32_t size;  // of this record, 164. Of a smaller one only the code is written.
    int32_t code;
    char component[10];  // the library, source file and line that found the code
    char source[101];
    int32_t line;
    uint32_t extension[10];  // the host's own; the first word becomes 0 with each new code
} HvScanioStatus;

#define HVSCANIO_FRESH_STATUS                                      \
    {                                                              \
        sizeof(HvScanioStatus), HVSCANIO_SUCCESS, "", "", 0, { 0 } \
    }

// A list of owner texts as HvScanioGx keeps it. Other callers pass null, or take the forms with a host array.
typedef struct HvScanioOwnerList HvScanioOwnerList;

// Opening and closing

// Opens a reference. `resource` has the form "1619321:0:3c3": the device's identification code, whose top
// four bits don't count, in hexadecimal; its place in the chain, from 0; and the instruction that selects the
// design's user scan chain, in hexadecimal. What follows is ignored. While a session lasts, other numbers
// than its own give HVSCANIO_NOT_POSSIBLE. *reference is 0 after a failure.
//
// The installation is the folder "gx.lib/Gxhost Targets/HvScanio" beside the program, or without that the one
// which holds this library. Beginning a session sets DORVEL to it and puts it in front of PATH, waits up to 5
// seconds for the server and 1 for the cable, and gives the server DOR_PEL_SERVER_PASSWORD when that is set.
//
// The plain form also has the host close the reference when its caller stops (GxHost_setCleanUp). When the
// host refuses, the answer is HVSCANIO_NOT_POSSIBLE, and the reference is open all the same.
int32_t HvScanio_Open(uint32_t unused, GxHostString resource, uint32_t* reference);
void HvScanio_Open_WithStatus(uint32_t unused, GxHostString resource, uint32_t* reference,
                              HvScanioStatus* status);

// Closes a reference, also when something fails on the way. With `reset` other than 0 the last reference
// resets the design first, if the register addresses are known. The plain form takes back what the plain
// HvScanio_Open has registered with the host.
int32_t HvScanio_Close(uint32_t reference, uint32_t reset);
void HvScanio_Close_WithStatus(uint32_t reference, uint32_t reset, HvScanioStatus* status);

// Tells the session where the design has its reset and control registers. Until then, downloading, starting,
// stopping, resetting and reading the state give HVSCANIO_NOT_POSSIBLE.
int32_t HvScanio_ConfigureRegisterAddresses(uint32_t reference, uint32_t resetAddress, uint32_t unused,
                                            uint32_t controlAddress);
void HvScanio_ConfigureRegisterAddresses_WithStatus(uint32_t reference, uint32_t resetAddress,
                                                    uint32_t unused, uint32_t controlAddress,
                                                    HvScanioStatus* status);

// Checks that the library can work with designs of this version: from 2 on, else HVSCANIO_BAD_VERSION.
int32_t HvScanio_ConfigureBitstreamVersion(uint32_t reference, uint32_t version);
void HvScanio_ConfigureBitstreamVersion_WithStatus(uint32_t reference, uint32_t version,
                                                   HvScanioStatus* status);

// Downloading

// Does in one call what opening, the two functions above and downloading do, but downloads only when `force`
// isn't 0 or four reads of the signature register don't give the four words of `signature`. A design that
// doesn't answer has no signature. Without a download the outcome is the warning HVSCANIO_NO_DOWNLOAD_NEEDED.
// `owner` becomes the reference's owner text.
//
// A download that is needed while other references are open is refused with HVSCANIO_SESSION_SHARED: nothing
// changes for them, and `owners`, which may be null, receives their texts. Nor does anything change when
// they use other reset or control addresses, which gives HVSCANIO_NOT_POSSIBLE. After any error *reference
// is 0.
void HvScanio_OpenAndDownload_WithStatus(uint32_t idcode, uint32_t position, uint32_t instruction,
                                         uint32_t signatureAddress, const uint32_t* signature,
                                         uint32_t resetAddress, uint32_t controlAddress, uint32_t version,
                                         uint8_t force, const char* owner, const uint8_t* data,
                                         uint32_t length, uint32_t* reference, HvScanioOwnerList* owners,
                                         HvScanioStatus* status);

// Stops the design, if one answers, and configures the device with the content of a .bit file. It doesn't ask
// whether others use the design; HvScanio_IsItOKToDownload does. No data give HVSCANIO_NOT_POSSIBLE.
int32_t HvScanio_Download(uint32_t reference, GxHostByteArray data);
void HvScanio_Download_WithStatus(uint32_t reference, const uint8_t* data, uint32_t length,
                                  HvScanioStatus* status);

// *permitted becomes 1 when this is the only reference, and `owners` receives its owner text if it has one.
// Else it becomes 0, with HVSCANIO_SESSION_SHARED and no texts. `owners` may be null. The strings in a host
// array are new, and the caller's to dispose of; those that it held before are not disposed of.
int32_t HvScanio_IsItOKToDownload(uint32_t reference, int32_t* permitted, GxHostStringArray owners);
void HvScanio_IsItOKToDownload_WithStatus(uint32_t reference, int32_t* permitted, HvScanioOwnerList* owners,
                                          HvScanioStatus* status);

// Answers as HvScanio_IsItOKToDownload does, but both forms take a host array.
int32_t HvScanio_PrepareForDownload(uint32_t reference, int32_t* permitted, GxHostStringArray owners);
void HvScanio_PrepareForDownload_WithStatus(uint32_t reference, int32_t* permitted, GxHostStringArray owners,
                                            HvScanioStatus* status);

// With `keep` other than 0, gives the reference its owner text, which tells others who holds the device; null
// is the empty text. With 0, closes it as the plain HvScanio_Close does without a reset, and reports success
// whatever comes of that.
int32_t HvScanio_CleanUpAfterDownload(uint32_t reference, uint32_t keep, GxHostString owner);
void HvScanio_CleanUpAfterDownload_WithStatus(uint32_t reference, uint32_t keep, GxHostString owner,
                                              HvScanioStatus* status);

// Registers
//
// They are 32 bits wide and have byte addresses below 8192, whose two lowest bits don't count. The design has
// half a second to acknowledge each access, else the outcome is HVSCANIO_TIMED_OUT. Beware that two plain
// forms, HvScanio_Write32 and HvScanio_ReadBig, answer 0 in that case.

// *value is written on success only.
int32_t HvScanio_Read32(uint32_t reference, uint32_t address, uint32_t* value);
void HvScanio_Read32_WithStatus(uint32_t reference, uint32_t address, uint32_t* value,
                                HvScanioStatus* status);

int32_t HvScanio_Write32(uint32_t reference, uint32_t address, uint32_t value);
void HvScanio_Write32_WithStatus(uint32_t reference, uint32_t address, uint32_t value,
                                 HvScanioStatus* status);

// Resizes the array (GxHost_resizeArray) and reads one register `count` times into it, at least once. From
// the first error on the elements are 0. An array that couldn't be resized gets the count 0.
int32_t HvScanio_ReadBig(uint32_t reference, uint32_t address, uint32_t count, GxHostWordArray values);
void HvScanio_ReadBig_WithStatus(uint32_t reference, uint32_t address, uint32_t count, GxHostWordArray values,
                                 HvScanioStatus* status);

// Writes the elements, at least one, to one register in turn, up to the first error.
int32_t HvScanio_WriteBig(uint32_t reference, uint32_t address, GxHostWordArray values);
void HvScanio_WriteBig_WithStatus(uint32_t reference, uint32_t address, GxHostWordArray values,
                                  HvScanioStatus* status);

// Running the design

// Stops the design and starts it. HVSCANIO_TIMED_OUT when it doesn't run within 50 milliseconds.
void HvScanio_StartVI_WithStatus(uint32_t reference, HvScanioStatus* status);

// Stops the design; its registers keep their values.
void HvScanio_StopVI_WithStatus(uint32_t reference, HvScanioStatus* status);

// Stops the design and resets it. HVSCANIO_TIMED_OUT when that takes longer than 25 milliseconds.
int32_t HvScanio_Reset(uint32_t reference);
void HvScanio_Reset_WithStatus(uint32_t reference, HvScanioStatus* status);

// Whether the design runs and whether it is done, as 0 or 1; either pointer may be null. An error that the
// design reports becomes the outcome, with the flags as they were read. They are 0 when nothing was read,
// also when the record held an error before.
void HvScanio_ReadStatusReg_WithStatus(uint32_t reference, uint8_t* running, uint8_t* done,
                                       HvScanioStatus* status);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
