// The virtual I/O core: reads and drives the signals of a running design from the host.
//
// The core has four ports: inputs, which the design drives and the host reads, and outputs, which the host
// drives; each kind synchronous to a clock of the design or asynchronous. Inputs also remember whether they
// went up or down since the last read. A signal is a name for one bit of a port, a bus for several.
//
//     PEL_CORE_REF core = {0, 1, 1};
//     PEL_CSTR_HASH_MAP values = PelContainer_hashmapCStr_new();
//     PelKnob_initCore(session, &core);
//     PelKnob_defineSignal(session, &core, "led", PELKNOB_ASYNC_OUTPUT, 0);
//     PelContainer_hashmapCStr_setCStr(values, "led", "1");
//     PelKnob_writeValues(session, &core, &values);
//
// As in PelCore.h, the answer is 0 or, with bit 31 set, a failure whose reason went to the session's message
// function; and every function that touches the device holds the target's lock while it runs. A program
// needs the libraries PelKnob, PelCore and PelJtag; the packages dorvel-engine and dorvel-client name them
// all.
#ifndef PELKNOB_H
#define PELKNOB_H

#include "PelContainer.h"
#include "PelCore.h"

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

// The `flags` that say which port a name belongs to.
enum PelKnobPort {
    PELKNOB_SYNC_OUTPUT = 0,
    PELKNOB_SYNC_INPUT = 1,
    PELKNOB_ASYNC_OUTPUT = 2,
    PELKNOB_ASYNC_INPUT = 3
};

typedef struct PELKNOB_CORE_INFO {
    uint32_t manufacturer_id;
    uint32_t core_type;
    uint32_t core_major_version;
    uint32_t core_minor_version;
    uint32_t core_revision;
    uint32_t cg_major_version;  // of the generator that built the core, 0 for old cores
    uint32_t cg_minor_version;
    uint32_t cg_minor_version_alpha;
    uint32_t async_input_count;  // widths of the ports in bits
    uint32_t sync_input_count;
    uint32_t async_output_count;
    uint32_t sync_output_count;
} PELKNOB_CORE_INFO;

// *result becomes 1 when there is a virtual I/O core at this place, else 0.
int32_t PelKnob_isKnobCore(uint32_t handle, const PEL_CORE_REF* coreRef, uint32_t* result);

// Reads what the core has and makes it known to the session, which all functions below need but for the two
// that give its information. A core that was known begins anew: without signals but for a bus over each whole
// port, "async_out_data", "sync_out_data", "async_in_data" and "sync_in_data". Call it again after a
// configuration, or on another board.
int32_t PelKnob_initCore(uint32_t handle, const PEL_CORE_REF* coreRef);

// Forgets the core and its signals; succeeds also when it isn't known. The end of the session does the same.
int32_t PelKnob_terminateCore(uint32_t handle, const PEL_CORE_REF* coreRef);

// Read the core's version and the widths of its ports: into a record, or as decimal texts under the names of
// the record's fields.
int32_t PelKnob_getInfo(uint32_t handle, const PEL_CORE_REF* coreRef, PELKNOB_CORE_INFO* coreInfo);
int32_t PelKnob_getCoreInfo(uint32_t handle, const PEL_CORE_REF* coreRef, PEL_CSTR_HASH_MAP* coreInfo);

// Name one bit of a port (PelKnobPort), or several bits of which the first is bit 0 of the bus. Names are
// compared without regard to case; inputs and outputs have names of their own. An output with a point in its
// name can't be driven by it.
int32_t PelKnob_defineSignal(uint32_t handle, const PEL_CORE_REF* coreRef, const char* name, uint32_t flags,
                             uint32_t bitIndex);
int32_t PelKnob_defineBus(uint32_t handle, const PEL_CORE_REF* coreRef, const char* name, uint32_t flags,
                          const uint32_t* bitIndexArray, uint32_t arrayLen);
// Forgets a name: that of an output or that of an input, as `flags` (PelKnobPort) says.
int32_t PelKnob_undefineName(uint32_t handle, const PEL_CORE_REF* coreRef, const char* name, uint32_t flags);

// Drives outputs by name, all at once; the others stay as they are. Of several names for the same bit the
// last one counts, in the order of their characters' codes: "led" wins over "async_out_data". Values are
// hexadecimal. One that is shorter than the signal is filled up with F when its first digit is 8 or more, so
// write "08" for 8.
//
// "NAME.pulsetrain" gives a synchronous output 16 values for 16 clocks. Each takes 2 digits for every 8 bits
// of the signal, begun ones included, and the value of the first clock stands last.
int32_t PelKnob_writeValues(uint32_t handle, const PEL_CORE_REF* coreRef, PEL_CSTR_HASH_MAP* outputHashMap);

// Reads all inputs at once and puts them into the map, in hexadecimal: NAME and NAME.value hold the value,
// NAME.activity_up and NAME.activity_down the bits that went up or down since the last read. Synchronous
// inputs also have NAME.sync_activity_up and NAME.sync_activity_down, seen with the design's clock.
int32_t PelKnob_readValues(uint32_t handle, const PEL_CORE_REF* coreRef, PEL_CSTR_HASH_MAP* inputHashMap);

// Gives the widths in bits of the named outputs or, when `isOutput` is 0, inputs.
int32_t PelKnob_getSignalSizes(uint32_t handle, const PEL_CORE_REF* coreRef, const char* const* nameArray,
                               uint32_t* sizeArray, uint32_t arrayLen, uint32_t isOutput);

// Drives whole ports, without names. Only bits whose enable mask is 1 change. Each count is the width of its
// port, or 0 to leave the port alone. `syncOutData` holds 16 values of (count + 7) / 8 bytes each, for 16
// clocks.
int32_t PelKnob_setPortBits(uint32_t handle, const PEL_CORE_REF* coreRef, const uint8_t* asyncOutData,
                            const uint8_t* asyncOutEnableMask, uint32_t asyncOutDataBitCount,
                            const uint8_t* syncOutData, const uint8_t* syncOutEnableMask,
                            uint32_t syncOutDataBitCount);

// Reads whole ports with their activity. Each count is the width of its port, or 0 to leave it out; each
// buffer may be null.
int32_t PelKnob_getPortBits(uint32_t handle, const PEL_CORE_REF* coreRef, uint8_t* asyncInData,
                            uint8_t* asyncInActivityUp, uint8_t* asyncInActivityDown,
                            uint32_t asyncInDataBitCount, uint8_t* syncInData, uint8_t* syncInActivityUp,
                            uint8_t* syncInActivityDown, uint8_t* syncInSyncActivityUp,
                            uint8_t* syncInSyncActivityDown, uint32_t syncInDataBitCount);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
