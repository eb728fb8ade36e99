// JTAG sessions, cable targets, TAP operations and the device database.
#ifndef PELJTAG_H
#define PELJTAG_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

#define PELJTAG_SUCCESS 0u
#define PELJTAG_FAILURE 0x80000000u
#define PELJTAG_INVALID_ARGUMENT 0x80000001u
#define PELJTAG_INVALID_HANDLE 0x80000002u
#define PELJTAG_TARGET_NOT_OPEN 0x80000003u
#define PELJTAG_FAILED(status) (((uint32_t)(status) & 0x80000000u) != 0)

enum PelJtagMessageType {
    PEL_MSG_ERROR = 0x100,
    PEL_MSG_WARNING = 0x200,
    PEL_MSG_STATUS = 0x300,
    PEL_MSG_INFO = 0x400,
    PEL_MSG_NOISE = 0x500,
    PEL_MSG_DEBUG = 0x8000
};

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
    PELJTAG_LOCKED_OTHER = 1,
    PELJTAG_LOCKED_ME = 2,
    PELJTAG_UNLOCKED = 3
};

enum PelJtagPin { PELJTAG_TDI = 0, PELJTAG_TDO = 1, PELJTAG_TMS = 2, PELJTAG_TCK = 3 };

enum PelJtagScanAlgorithm {
    PELJTAG_SCAN_DEFAULT = 0,
    PELJTAG_SCAN_TLRSHIFT = 1,
    PELJTAG_SCAN_WALKING_ONES = 2
};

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
    uint32_t target_flags;
} PelJtagTargetInfo;

typedef void (*PelJtagMessageFunc)(uint32_t handle, uint32_t msgType, const char* msg);
typedef uint32_t (*PelJtagProgressFunc)(uint32_t handle, uint32_t total, uint32_t current, uint32_t phase);

uint32_t PelJtag_session_getAPIVersion(uint32_t* version, char* versionStr, uint32_t versionLen);
uint32_t PelJtag_session_create(PelJtagMessageFunc msgFunc, uint32_t argc, const char* const* argv, uint32_t* handle);
uint32_t PelJtag_session_destroy(uint32_t handle);
uint32_t PelJtag_session_sendMessage(uint32_t handle, uint32_t msgType, const char* msg);
uint32_t PelJtag_session_setPluginSearchPath(uint32_t handle, const char* path);
uint32_t PelJtag_session_getPluginSearchPath(uint32_t handle, char* path, uint32_t pathsize);
uint32_t PelJtag_session_refreshTargetList(uint32_t handle);
uint32_t PelJtag_session_getTargetCount(uint32_t handle, uint32_t* count);
uint32_t PelJtag_session_getTargetXMLSizeByIndex(uint32_t handle, uint32_t targetIdx, uint32_t* xmlBufSize);
uint32_t PelJtag_session_getTargetByIndex(uint32_t handle, uint32_t targetIdx, char* xmlBuf, uint32_t xmlBufLen,
                                          char* targetName, uint32_t targetNameLen, char* pluginName,
                                          uint32_t pluginNameLen);

uint32_t PelJtag_target_open(uint32_t handle, const char* targetName, PelJtagProgressFunc progressFunc, uint32_t argc,
                             const char* const* argv, PelJtagTargetInfo* info);
uint32_t PelJtag_target_close(uint32_t handle);
uint32_t PelJtag_target_isConnected(uint32_t handle, uint32_t* isConnected);
uint32_t PelJtag_target_lock(uint32_t handle, uint32_t msWait, uint32_t* status);
uint32_t PelJtag_target_unlock(uint32_t handle);
uint32_t PelJtag_target_getLockStatus(uint32_t handle, uint32_t* status);
uint32_t PelJtag_target_cleanLocks(uint32_t handle);
uint32_t PelJtag_target_getInfo(uint32_t handle, PelJtagTargetInfo* info);
uint32_t PelJtag_target_sendCommand(uint32_t handle, const char* command, const void* inBuf, uint32_t inBufLen,
                                    void* outBuf, uint32_t* outBufLen, PelJtagProgressFunc progressFunc);
uint32_t PelJtag_target_setOption(uint32_t handle, const char* key, const char* value);
uint32_t PelJtag_target_getOption(uint32_t handle, const char* key, char* value, uint32_t* valuesize);
uint32_t PelJtag_target_flush(uint32_t handle);
uint32_t PelJtag_target_setPin(uint32_t handle, uint32_t pin, uint32_t value);
uint32_t PelJtag_target_getPin(uint32_t handle, uint32_t pin, uint32_t* value);
uint32_t PelJtag_target_pulsePin(uint32_t handle, uint32_t pin, uint32_t count);
uint32_t PelJtag_target_waitTime(uint32_t handle, uint32_t us);
uint32_t PelJtag_target_setWaitTimeAndRetries(uint32_t handle, uint32_t us, uint32_t retries);

uint32_t PelJtag_tap_autodetectChain(uint32_t handle, uint32_t algorithm);
uint32_t PelJtag_tap_interrogateChain(uint32_t handle, uint32_t algorithm);
uint32_t PelJtag_tap_getDeviceCount(uint32_t handle, uint32_t* count);
uint32_t PelJtag_tap_setDeviceCount(uint32_t handle, uint32_t count);
uint32_t PelJtag_tap_getBypassCmd(uint32_t handle, uint32_t deviceIndex, char* cmd_bypass, uint32_t bypassbufLen);
uint32_t PelJtag_tap_setBypassCmd(uint32_t handle, uint32_t deviceIndex, const char* cmd_bypass);
uint32_t PelJtag_tap_getIRLength(uint32_t handle, uint32_t deviceIndex, uint32_t* irlen);
uint32_t PelJtag_tap_setIRLength(uint32_t handle, uint32_t deviceIndex, uint32_t irlen);
uint32_t PelJtag_tap_getDeviceIdcode(uint32_t handle, uint32_t deviceIndex, char* idcode, uint32_t idcodeLen);
uint32_t PelJtag_tap_setDeviceIdcode(uint32_t handle, uint32_t deviceIndex, const char* idcode);
uint32_t PelJtag_tap_navigate(uint32_t handle, uint32_t newState, uint32_t clockRepeat, uint32_t microSeconds);
uint32_t PelJtag_tap_shiftChainIR(uint32_t handle, uint32_t shiftMode, uint32_t exitState,
                                  PelJtagProgressFunc progressFunc, uint32_t bitCount, const uint8_t* tdiBuf,
                                  uint8_t* tdoBuf, const uint8_t* tdiMask, const uint8_t* tdoMask);
uint32_t PelJtag_tap_shiftDeviceIR(uint32_t handle, uint32_t deviceIndex, uint32_t shiftMode, uint32_t exitState,
                                   PelJtagProgressFunc progressFunc, uint32_t bitCount, const uint8_t* tdiBuf,
                                   uint8_t* tdoBuf, const uint8_t* tdiMask, const uint8_t* tdoMask);
uint32_t PelJtag_tap_shiftChainDR(uint32_t handle, uint32_t shiftMode, uint32_t exitState,
                                  PelJtagProgressFunc progressFunc, uint32_t bitCount, const uint8_t* tdiBuf,
                                  uint8_t* tdoBuf, const uint8_t* tdiMask, const uint8_t* tdoMask);
uint32_t PelJtag_tap_shiftDeviceDR(uint32_t handle, uint32_t deviceIndex, uint32_t shiftMode, uint32_t exitState,
                                   PelJtagProgressFunc progressFunc, uint32_t bitCount, const uint8_t* tdiBuf,
                                   uint8_t* tdoBuf, const uint8_t* tdiMask, const uint8_t* tdoMask);

uint32_t PelJtag_file_isFileOutput(uint32_t handle, uint32_t* isFile);
uint32_t PelJtag_file_writeComment(uint32_t handle, const char* text);
uint32_t PelJtag_file_writeHeader(uint32_t handle, const char* text);
uint32_t PelJtag_file_scanEndState(uint32_t handle, uint32_t mode, int32_t state);
uint32_t PelJtag_file_startOperation(uint32_t handle, uint32_t retry);

uint32_t PelJtag_db_addDeviceData(uint32_t handle, const char* filename, const void* buf, uint32_t bufsize);
uint32_t PelJtag_db_lookupDevice(uint32_t handle, const char* idcode, char* deviceName, uint32_t devicebuf_size,
                                 uint32_t* irlen, char* cmd_bypass, uint32_t bypassbuf_size);
uint32_t PelJtag_db_getDeviceNameForIdcode(uint32_t handle, const char* idcode, char* deviceName,
                                           uint32_t devicebuf_size);
uint32_t PelJtag_db_getIRLengthForIdcode(uint32_t handle, const char* idcode, uint32_t* irlen);
uint32_t PelJtag_db_getBypassForIdcode(uint32_t handle, const char* idcode, char* cmd_bypass, uint32_t bypassbuf_size);
uint32_t PelJtag_db_parseBSDL(uint32_t handle, const char* filename, const void* buf, uint32_t bufLen,
                              char* deviceName, uint32_t deviceNameLen, uint32_t* irlength, char* idcode,
                              uint32_t idcodeLen, char* cmd_bypass, uint32_t bypassbufLen);
uint32_t PelJtag_db_parseBSDLFile(uint32_t handle, const char* filename, char* deviceName, uint32_t deviceNameLen,
                                  uint32_t* irlength, char* idcode, uint32_t idcodeLen, char* cmd_bypass,
                                  uint32_t bypassbufLen);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
