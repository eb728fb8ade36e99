// The debug slave bus: reads and writes the words, registers and parameters of slaves in a running design.
//
// The bus lies inside the FPGA, and its master is a debug core. A bus is named by the device and by the user
// scan chain of that core, the `busHandle`. Its slaves are numbered from 0 on, and each has words of 16 bits
// at the addresses 0 to 0x1FFFF. Here a word is the low half of a 32-bit number: the upper half is 0 in what
// is read and ignored in what is written.
//
// Words can be moved at once. Registers and parameters have names, from the files for the slave's type, and
// need PelKbus_initialize first:
//
//     PEL_SLAVE_REF slave = {0, 1, 0};
//     PEL_CSTR_HASH_MAP registers = PelContainer_hashmapCStr_new();
//     PelKbus_initialize(session, &slave);
//     PelContainer_hashmapCStr_setCStr(registers, "MODE", "5");
//     PelKbus_setRegisters(session, &slave, &registers);
//
// A session's first use of a bus looks for its master, and resets all slaves and the error status. After a
// configuration, or on another board, call PelKbus_getSlaveCount and initialize the slaves again: until then
// the session goes by the old design, and where its bus is gone, writes succeed and reads give 0.
//
// As in PelCore.h, the answer is 0 or, with bit 31 set, a failure whose reason went to the session's message
// function; and every function but PelKbus_terminate holds the target's lock while it runs.
#ifndef PELKBUS_H
#define PELKBUS_H

#include "PelContainer.h"
#include "PelCore.h"

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

// The bus as a whole.

// Gives the number of slaves; 0 when the user scan chain has no bus. Each call looks for the master anew and
// resets all slaves.
int32_t PelKbus_getSlaveCount(uint32_t handle, uint32_t deviceIndex, uint32_t busHandle, uint32_t* count);

// Gives the `slaveIndex` of the first `count` slaves: 0, 1, 2 and so on, also beyond the last slave.
int32_t PelKbus_getSlaveHandles(uint32_t handle, uint32_t deviceIndex, uint32_t busHandle,
                                uint32_t* slaveHandles, uint32_t count);

// Puts decimal texts into the map: "period_int" and "period_frc", which the design tells of its system clock,
// and "dclk_has_reset", 1 when a reset of the bus resets that clock too.
int32_t PelKbus_getBusInfo(uint32_t handle, uint32_t deviceIndex, uint32_t busHandle,
                           PEL_CSTR_HASH_MAP* busInfoHash);

// Gives the error status of each slave: bits 0 and 1 are those of the whole bus, bit 2 is the slave's own.
// `errorStatusLen` must be at least the number of slaves.
int32_t PelKbus_getBusErrorStatus(uint32_t handle, uint32_t deviceIndex, uint32_t busHandle,
                                  uint32_t* errorStatus, uint32_t errorStatusLen);

// Both reset the system clock, where that can be done, and then all slaves.
int32_t PelKbus_clearBusErrorStatus(uint32_t handle, uint32_t deviceIndex, uint32_t busHandle);
int32_t PelKbus_resetBus(uint32_t handle, uint32_t deviceIndex, uint32_t busHandle);

// Writes one word to all slaves. `errorStatus` may be null; it receives the two error bits of the whole bus.
int32_t PelKbus_broadcastSingleWrite(uint32_t handle, uint32_t deviceIndex, uint32_t busHandle,
                                     uint32_t regAddr, uint32_t wrBuffer, uint32_t* errorStatus);

// One slave.

// Puts what the slave says of itself into the map, in decimal: "slave_type" and "pel_drv_ver", which choose
// its files; "core_type"; the versions of the tools that built it, "cg_ver" and "eda_ver" (as "12.1", and in
// halves as "cg_ver.major", "cg_ver.minor" and so on) and "cg_alpha_ver"; and "next_slave", how far it is to
// the next slave of its chain, 0 for none.
int32_t PelKbus_getSlaveInfo(uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                             PEL_CSTR_HASH_MAP* slaveInfoHash);

int32_t PelKbus_resetSlave(uint32_t handle, const PEL_SLAVE_REF* slaveRef);

// The master has no means for these three: they succeed wherever there is a bus, the test with the result 0.
int32_t PelKbus_testSlaveInterface(uint32_t handle, const PEL_SLAVE_REF* slaveRef, uint32_t* result);
int32_t PelKbus_disableSlave(uint32_t handle, const PEL_SLAVE_REF* slaveRef);
int32_t PelKbus_enableSlave(uint32_t handle, const PEL_SLAVE_REF* slaveRef);

// Words of a slave. A slave or an address that isn't there is refused before anything is moved. `errorStatus`
// may be null; it receives the slave's error status after the transfer, and an error there is no failure of
// the call.

int32_t PelKbus_singleSlaveRead(uint32_t handle, const PEL_SLAVE_REF* slaveRef, uint32_t regAddr,
                                uint32_t* buffer, uint32_t* errorStatus);
int32_t PelKbus_singleSlaveWrite(uint32_t handle, const PEL_SLAVE_REF* slaveRef, uint32_t regAddr,
                                 uint32_t wrBuffer, uint32_t* errorStatus);

// Replaces a word by (word & wrAndMask) | wrOrMask.
int32_t PelKbus_singleSlaveReadModifyWrite(uint32_t handle, const PEL_SLAVE_REF* slaveRef, uint32_t regAddr,
                                           uint32_t wrOrMask, uint32_t wrAndMask, uint32_t* errorStatus);

// Writes a word and reads it back into `rdBuf`.
int32_t PelKbus_singleSlaveWriteAndInspect(uint32_t handle, const PEL_SLAVE_REF* slaveRef, uint32_t regAddr,
                                           uint32_t wrBuffer, uint32_t* rdBuf, uint32_t* errorStatus);

// Move many words in one go: from `regAddr` on or, when `incAddr` is 0, all at this one address.
int32_t PelKbus_burstSlaveRead(uint32_t handle, const PEL_SLAVE_REF* slaveRef, uint32_t regAddr,
                               uint32_t incAddr, uint32_t* buffer, uint32_t numRead, uint32_t* errorStatus);
int32_t PelKbus_burstSlaveWrite(uint32_t handle, const PEL_SLAVE_REF* slaveRef, uint32_t regAddr,
                                uint32_t incAddr, const uint32_t* buffer, uint32_t numWrite,
                                uint32_t* errorStatus);

// Move `size` words as one hexadecimal number of exactly 4 * `size` digits, so the word at `startAddress`
// stands last. For PelKbus_read `data` needs room for one character more, the zero byte.
int32_t PelKbus_read(uint32_t handle, const PEL_SLAVE_REF* slaveRef, uint32_t startAddress, uint32_t size,
                     char* data);
int32_t PelKbus_write(uint32_t handle, const PEL_SLAVE_REF* slaveRef, uint32_t startAddress, uint32_t size,
                      const char* data);

// Registers and parameters of a slave. Their names are compared exactly, and one that is unknown fails the
// call before anything is moved.

// Makes the slave known to the session, with the registers and parameters that pelkbus_directory.csv names
// for its type. That file lies in data/pelorin of the installation, or where DOR_PEL_ZALMETDATADIR says.
int32_t PelKbus_initialize(uint32_t handle, const PEL_SLAVE_REF* slaveRef);

// Forgets the slave; succeeds also when it isn't known. The end of the session does the same.
int32_t PelKbus_terminate(uint32_t handle, const PEL_SLAVE_REF* slaveRef);

// Gives each name in the map the value of its register, in hexadecimal. An empty map receives all registers.
int32_t PelKbus_getRegisters(uint32_t handle, const PEL_SLAVE_REF* slaveRef, PEL_CSTR_HASH_MAP* registers);

// Writes the registers that the map names. Their values there are hexadecimal, without 0x, and are cut to the
// width of their register. All words from the lowest to the highest address of these registers are read and
// written back in one burst each; with DOR_PEL_SWITCH_REG_HANDLER in the environment of PelKbus_initialize
// only their own words, one by one.
int32_t PelKbus_setRegisters(uint32_t handle, const PEL_SLAVE_REF* slaveRef, PEL_CSTR_HASH_MAP* registers);

// Gives each name in the map the value of its parameter: the name of a choice, or the empty text when the
// registers fit none. An empty map receives all parameters of the parameter file.
//
// Transceiver test slaves also calculate parameters, from frequencies in MHz that the same map brings: those
// of their clocks from "sysclk_freq", and their line rates from that of the reference clock, such as
// "refclk_freq".
int32_t PelKbus_getParameters(uint32_t handle, const PEL_SLAVE_REF* slaveRef, PEL_CSTR_HASH_MAP* params);

// Sets parameters to choices, named in any case: all of them or, when one is refused, none. An empty text
// leaves a parameter of the file alone. A line rate needs "sysclk_freq" beside it.
int32_t PelKbus_setParameters(uint32_t handle, const PEL_SLAVE_REF* slaveRef, PEL_CSTR_HASH_MAP* params);

// Replaces what `choices` holds by the choices of the one parameter that the map names. A line rate needs the
// frequency of its reference clock beside it.
int32_t PelKbus_getParameterChoices(uint32_t handle, const PEL_SLAVE_REF* slaveRef, PEL_CSTR_HASH_MAP* params,
                                    PEL_CSTR_VECTOR* choices);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
