// JTAG sessions, cable targets, TAP operations and the device database.
//
// The road of a program: create a session, open a target in it by the name of its type, lock it, scan the
// chain, shift, unlock, close, destroy.
//
//     uint32_t session, count;
//     PelJtag_session_create(printMessage, 0, NULL, &session);
//     const char* where[] = {"host=127.0.0.1:2540"};
//     PelJtag_target_open(session, "dorvel_dvc", NULL, 1, where, NULL);
//     PelJtag_target_lock(session, 1000, NULL);
//     PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT);
//     PelJtag_tap_getDeviceCount(session, &count);
//
// Every function answers a status, whose bit 31 is set on failure. What the engine refuses it explains to the
// session's message function; plug-ins do so where they can, and put a code of their own into the low 16 bits.
// Pointers that are called optional may be null, all others are refused when they are. Texts are UTF-8;
// buffers for texts take their size with the terminator, and longer texts are cut. The engine keeps no pointer
// to an argument.
//
// Sessions may be used on different threads, one session on one thread at a time.
#ifndef PELJTAG_H
#define PELJTAG_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

#define PELJTAG_SUCCESS 0u
#define PELJTAG_FAILURE 0x80000000u
#define PELJTAG_INVALID_ARGUMENT 0x80000001u  // a pointer is null that must not be
#define PELJTAG_INVALID_HANDLE 0x80000002u    // no such session; there is nobody to tell
#define PELJTAG_TARGET_NOT_OPEN 0x80000003u   // the function needs an open target
#define PELJTAG_FAILED(status) (((uint32_t)(status)&0x80000000u) != 0)

enum PelJtagMessageType {
    PEL_MSG_ERROR = 0x100,
    PEL_MSG_WARNING = 0x200,
    PEL_MSG_STATUS = 0x300,
    PEL_MSG_INFO = 0x400,
    PEL_MSG_NOISE = 0x500,  // plain text
    PEL_MSG_DEBUG = 0x8000
};

// States of the TAP controller (IEEE 1149.1).
enum PelJtagTapState {
    PELJTAG_TEST_LOGIC_RESET = 0,
    PELJTAG_RUN_TEST_IDLE = 1,
    PELJTAG_SELECT_DR_SCAN = 2,
    PELJTAG_CAPTURE_DR = 3,
    PELJTAG_SHIFT_DR = 4,
    PELJTAG_EXIT1_DR = 5,
    PELJTAG_PAUSE_DR = 6,
    PELJTAG_EXIT2_DR = 7,
    PELJTAG_UPDATE_DR = 8,
    PELJTAG_SELECT_IR_SCAN = 9,
    PELJTAG_CAPTURE_IR = 10,
    PELJTAG_SHIFT_IR = 11,
    PELJTAG_EXIT1_IR = 12,
    PELJTAG_PAUSE_IR = 13,
    PELJTAG_EXIT2_IR = 14,
    PELJTAG_UPDATE_IR = 15,
    PELJTAG_STATE_SIZE = 16
};

enum PelJtagShiftMode { PELJTAG_SHIFT_READ = 1, PELJTAG_SHIFT_WRITE = 2, PELJTAG_SHIFT_READWRITE = 3 };

enum PelJtagLockStatus {
    PELJTAG_NOTARGET = 0,
    PELJTAG_LOCKED_OTHER = 1,  // never told by the engine itself
    PELJTAG_LOCKED_ME = 2,     // by this session
    PELJTAG_UNLOCKED = 3
};

enum PelJtagPin { PELJTAG_TDI = 0, PELJTAG_TDO = 1, PELJTAG_TMS = 2, PELJTAG_TCK = 3 };

enum PelJtagScanAlgorithm {
    PELJTAG_SCAN_DEFAULT = 0,
    PELJTAG_SCAN_TLRSHIFT = 1,
    PELJTAG_SCAN_WALKING_ONES = 2
};

// What a plug-in says about its open target; texts that it has no answer for are empty.
typedef struct PelJtagTargetInfo {
    char target_name[1024];
    char plugin_name[1024];
    char fw_ver[1024];
    char driver_ver[1024];
    char plugin_ver[1024];
    char vendor[1024];
    char frequency[1024];
    char port[1024];
    char full_name[1024];
    char target_uid[1024];
    char rawinfo[1024];
    uint32_t target_flags;  // bit 0: there is newer firmware for the cable
} PelJtagTargetInfo;

// Receives the messages of a session, inside the call that causes them. Notices of the host layer can also
// come on the thread of another session.
typedef void (*PelJtagMessageFunc)(uint32_t handle, uint32_t msgType, const char* msg);
// Told how far a long operation is: phase 0 at its start, 1 on the way, 2 at its end. The answer 0 asks to
// stop.
typedef uint32_t (*PelJtagProgressFunc)(uint32_t handle, uint32_t total, uint32_t current, uint32_t phase);

// Sessions.

// Release 12.1 is 0x12100; `version` is optional. The text needs 128 characters, and `versionLen` says so.
uint32_t PelJtag_session_getAPIVersion(uint32_t* version, char* versionStr, uint32_t versionLen);
// Without a message function messages go to standard output. Arguments are texts "key=value"; unknown ones
// are ignored:
//     datadir=FOLDER                  the engine's data, for the whole process
//     suppress_port_msgman=1          no notices of the host layer
//     unloadtargetsondestroy=false    plug-ins stay loaded after the last session
// When there is no session to be had, `handle` is 0 and the function is told why with handle 0.
uint32_t PelJtag_session_create(PelJtagMessageFunc msgFunc, uint32_t argc, const char* const* argv,
                                uint32_t* handle);
// Unlocks and closes its target. PELJTAG_FAILURE for an unknown handle.
uint32_t PelJtag_session_destroy(uint32_t handle);
// Hands a text to the session's message function.
uint32_t PelJtag_session_sendMessage(uint32_t handle, uint32_t msgType, const char* msg);
// The path is only kept for the caller. Plug-ins are found in the folder "plugins" of DOR_PEL_PLUGIN_PATH,
// else of the folder of the engine's library.
uint32_t PelJtag_session_setPluginSearchPath(uint32_t handle, const char* path);
uint32_t PelJtag_session_getPluginSearchPath(uint32_t handle, char* path, uint32_t pathsize);
// Loads plug-ins that have been added since; what is loaded stays.
uint32_t PelJtag_session_refreshTargetList(uint32_t handle);
// The target types that the plug-ins offer, by index. All buffers are optional; `xmlBuf` receives the
// plug-in's descriptor, whose size with a terminator is `xmlBufSize`, 0 for an index without a type.
uint32_t PelJtag_session_getTargetCount(uint32_t handle, uint32_t* count);
uint32_t PelJtag_session_getTargetXMLSizeByIndex(uint32_t handle, uint32_t targetIdx, uint32_t* xmlBufSize);
uint32_t PelJtag_session_getTargetByIndex(uint32_t handle, uint32_t targetIdx, char* xmlBuf,
                                          uint32_t xmlBufLen, char* targetName, uint32_t targetNameLen,
                                          char* pluginName, uint32_t pluginNameLen);

// The target of a session. Unless told otherwise the functions from here on need it open.

// Opens a target of the type `targetName`; what the "key=value" arguments mean is up to its plug-in. With
// AVOID_FIRMWARE_UPDATE=true a cable with outdated firmware is closed again, and `info` tells so in its
// flags. `progressFunc` and `info` are optional.
uint32_t PelJtag_target_open(uint32_t handle, const char* targetName, PelJtagProgressFunc progressFunc,
                             uint32_t argc, const char* const* argv, PelJtagTargetInfo* info);
uint32_t PelJtag_target_close(uint32_t handle);
// Whether the cable sees a powered target.
uint32_t PelJtag_target_isConnected(uint32_t handle, uint32_t* isConnected);
// Takes the cable for this session alone, after `msWait` milliseconds at most. Most plug-ins refuse to move
// the TAP without the lock. `status` is optional. A second lock by the same session fails.
uint32_t PelJtag_target_lock(uint32_t handle, uint32_t msWait, uint32_t* status);
uint32_t PelJtag_target_unlock(uint32_t handle);
uint32_t PelJtag_target_getLockStatus(uint32_t handle, uint32_t* status);
// Removes locks whose holders are gone. Only while no target is open.
uint32_t PelJtag_target_cleanLocks(uint32_t handle);
uint32_t PelJtag_target_getInfo(uint32_t handle, PelJtagTargetInfo* info);
// A command of the plug-in's own. `outBufLen` holds the room in `outBuf` and then the length of the answer.
// All buffers and the function are optional.
uint32_t PelJtag_target_sendCommand(uint32_t handle, const char* command, const void* inBuf,
                                    uint32_t inBufLen, void* outBuf, uint32_t* outBufLen,
                                    PelJtagProgressFunc progressFunc);
uint32_t PelJtag_target_setOption(uint32_t handle, const char* key, const char* value);
// `valuesize` holds the room in `value` and then the length of the whole text.
uint32_t PelJtag_target_getOption(uint32_t handle, const char* key, char* value, uint32_t* valuesize);
// Carries out what the plug-in has held back.
uint32_t PelJtag_target_flush(uint32_t handle);
uint32_t PelJtag_target_setPin(uint32_t handle, uint32_t pin, uint32_t value);
uint32_t PelJtag_target_getPin(uint32_t handle, uint32_t pin, uint32_t* value);
uint32_t PelJtag_target_pulsePin(uint32_t handle, uint32_t pin, uint32_t count);
uint32_t PelJtag_target_waitTime(uint32_t handle, uint32_t us);
uint32_t PelJtag_target_setWaitTimeAndRetries(uint32_t handle, uint32_t us, uint32_t retries);

// The chain. Device 0 is the one nearest to TDI.

// Finds the devices of the chain. autodetect also looks up how long their instruction registers are; devices
// that the session doesn't know have length 0 until it is set. The algorithm is a hint.
uint32_t PelJtag_tap_autodetectChain(uint32_t handle, uint32_t algorithm);
uint32_t PelJtag_tap_interrogateChain(uint32_t handle, uint32_t algorithm);
uint32_t PelJtag_tap_getDeviceCount(uint32_t handle, uint32_t* count);
uint32_t PelJtag_tap_setDeviceCount(uint32_t handle, uint32_t count);
// The instruction BYPASS, a '1' for each bit of the instruction register. Others can't be set. A text as long
// as the buffer fills it and has no terminator; the same holds for the 32 characters of an identification
// code.
uint32_t PelJtag_tap_getBypassCmd(uint32_t handle, uint32_t deviceIndex, char* cmd_bypass,
                                  uint32_t bypassbufLen);
uint32_t PelJtag_tap_setBypassCmd(uint32_t handle, uint32_t deviceIndex, const char* cmd_bypass);
uint32_t PelJtag_tap_getIRLength(uint32_t handle, uint32_t deviceIndex, uint32_t* irlen);
uint32_t PelJtag_tap_setIRLength(uint32_t handle, uint32_t deviceIndex, uint32_t irlen);
uint32_t PelJtag_tap_getDeviceIdcode(uint32_t handle, uint32_t deviceIndex, char* idcode, uint32_t idcodeLen);
uint32_t PelJtag_tap_setDeviceIdcode(uint32_t handle, uint32_t deviceIndex, const char* idcode);
// Moves the TAP to a state, then clocks or waits there.
uint32_t PelJtag_tap_navigate(uint32_t handle, uint32_t newState, uint32_t clockRepeat,
                              uint32_t microSeconds);
// Shift through the instruction or data registers and leave the TAP in `exitState`: through the whole chain
// as it is, or through one device while the others are in bypass. Bit i is bit i % 8 of byte i / 8, and bit 0
// goes first. PELJTAG_SHIFT_WRITE needs `tdiBuf`, PELJTAG_SHIFT_READ `tdoBuf`; a read shifts in ones when the
// first byte of `tdiBuf` isn't 0, and zeros otherwise. `tdiBuf` and `tdoBuf` may be one buffer. Masks and the
// function are optional. Without bits the TAP only moves.
uint32_t PelJtag_tap_shiftChainIR(uint32_t handle, uint32_t shiftMode, uint32_t exitState,
                                  PelJtagProgressFunc progressFunc, uint32_t bitCount, const uint8_t* tdiBuf,
                                  uint8_t* tdoBuf, const uint8_t* tdiMask, const uint8_t* tdoMask);
uint32_t PelJtag_tap_shiftDeviceIR(uint32_t handle, uint32_t deviceIndex, uint32_t shiftMode,
                                   uint32_t exitState, PelJtagProgressFunc progressFunc, uint32_t bitCount,
                                   const uint8_t* tdiBuf, uint8_t* tdoBuf, const uint8_t* tdiMask,
                                   const uint8_t* tdoMask);
uint32_t PelJtag_tap_shiftChainDR(uint32_t handle, uint32_t shiftMode, uint32_t exitState,
                                  PelJtagProgressFunc progressFunc, uint32_t bitCount, const uint8_t* tdiBuf,
                                  uint8_t* tdoBuf, const uint8_t* tdiMask, const uint8_t* tdoMask);
uint32_t PelJtag_tap_shiftDeviceDR(uint32_t handle, uint32_t deviceIndex, uint32_t shiftMode,
                                   uint32_t exitState, PelJtagProgressFunc progressFunc, uint32_t bitCount,
                                   const uint8_t* tdiBuf, uint8_t* tdoBuf, const uint8_t* tdiMask,
                                   const uint8_t* tdoMask);

// Targets that write a vector file instead of driving a cable.
uint32_t PelJtag_file_isFileOutput(uint32_t handle, uint32_t* isFile);
uint32_t PelJtag_file_writeComment(uint32_t handle, const char* text);
uint32_t PelJtag_file_writeHeader(uint32_t handle, const char* text);
uint32_t PelJtag_file_scanEndState(uint32_t handle, uint32_t mode, int32_t state);
uint32_t PelJtag_file_startOperation(uint32_t handle, uint32_t retry);

// The devices that a session knows; no target is needed. Identification codes are texts of 32 characters '0',
// '1' and 'X' (any value), most significant bit first.

// Adds devices for this session, which win over installed ones with the same code. The text has a device on
// each line:
//     identification code, length of the instruction register, family, family variant, name   # comment
uint32_t PelJtag_db_addDeviceData(uint32_t handle, const char* filename, const void* buf, uint32_t bufsize);
// An unknown code is no failure: its name and bypass instruction are empty and the length is 0. Outputs are
// optional.
uint32_t PelJtag_db_lookupDevice(uint32_t handle, const char* idcode, char* deviceName,
                                 uint32_t devicebuf_size, uint32_t* irlen, char* cmd_bypass,
                                 uint32_t bypassbuf_size);
uint32_t PelJtag_db_getDeviceNameForIdcode(uint32_t handle, const char* idcode, char* deviceName,
                                           uint32_t devicebuf_size);
uint32_t PelJtag_db_getIRLengthForIdcode(uint32_t handle, const char* idcode, uint32_t* irlen);
uint32_t PelJtag_db_getBypassForIdcode(uint32_t handle, const char* idcode, char* cmd_bypass,
                                       uint32_t bypassbuf_size);
// The same from the BSDL description of a device, given as text or as a file. Outputs are optional.
uint32_t PelJtag_db_parseBSDL(uint32_t handle, const char* filename, const void* buf, uint32_t bufLen,
                              char* deviceName, uint32_t deviceNameLen, uint32_t* irlength, char* idcode,
                              uint32_t idcodeLen, char* cmd_bypass, uint32_t bypassbufLen);
uint32_t PelJtag_db_parseBSDLFile(uint32_t handle, const char* filename, char* deviceName,
                                  uint32_t deviceNameLen, uint32_t* irlength, char* idcode,
                                  uint32_t idcodeLen, char* cmd_bypass, uint32_t bypassbufLen);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
