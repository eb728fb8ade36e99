// Sessions, cable targets, scan chains and the device database of the JTAG engine.
//
// A session is one caller's hold on the engine. It opens at most one target, a road to a chain of devices
// (IEEE 1149.1): a download cable, a virtual cable on the network or a file that receives the vectors. The
// usual order:
//
//     uint32_t session, devices;
//     const char* server[] = {"host=localhost:2540"};
//     PelJtag_session_create(onMessage, 0, NULL, &session);
//     PelJtag_target_open(session, "dorvel_dvc", NULL, 1, server, NULL);
//     PelJtag_target_lock(session, 1000, NULL);            // the chain is ours now
//     PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT);
//     PelJtag_tap_getDeviceCount(session, &devices);       // and shift: PelJtag_tap_shiftDeviceIR, …DR
//     PelJtag_target_unlock(session);
//     PelJtag_target_close(session);
//     PelJtag_session_destroy(session);
//
// What holds for all functions:
// - They answer a status. Bit 31 is set when the call failed, see PELJTAG_FAILED; the reason has then gone
//   to the session's message function. Outputs count on success only, unless told otherwise.
// - Pointers must not be null unless they are told to.
// - Texts are UTF-8 and end with a zero byte, also those given back: a text that is too long for its buffer
//   is cut. The engine keeps no pointer that it was given, and hands out no memory that has to be freed.
// - Bits in a buffer: bit i is bit i % 8 of byte i / 8, and bit 0 is shifted first. n bits take (n + 7) / 8
//   bytes.
// - Device 0 is the device nearest the chain's TDI.
// - A session is used by one thread at a time: a call that uses the scan chain waits for that of another
//   thread. Different sessions may run on different threads.
// - A session stays with the process that began it. One that is forked begins a session of its own, and must
//   not even close or destroy that of its parent, which would take the cable from it or spoil its file. Don't
//   fork while another thread begins or ends a session: the child can hang.
// - A message or progress function runs in the middle of a call. While that call works on the chain, the
//   function can't use the chain of the same session: such calls fail with a message, and the first one goes
//   on. It may ask for what the engine or the cable knows without the chain, close the target, and destroy
//   the session.
// - Closing a target or destroying a session succeeds at once while calls are at work on it, and happens when
//   the last of them ends. Until then the cable isn't free, and messages can still come. Calls that begin
//   later are refused as without a target, or without a session, and delay nothing; closing or destroying
//   once more succeeds. The next PelJtag_target_open of the session waits for its turn behind those at work.
//
// Link with `pkg-config --libs dorvel-engine` or `dorvel-client`, never with libraries of both.
//
// The engine library and the client library of the debug server export the same functions. In the client
// library they run at the server; see PelJtag_session_create for its address. What differs there:
// - A process has one session at a time: beginning another ends it, even when that fails.
// - PelJtag_session_getAPIVersion tells the server's version, and fails without a session.
// - Message and progress functions can't call the server, and the answer of a progress function counts for
//   nothing.
// - PelJtag_target_isConnected waits for the call of another thread, as all others do. So the progress
//   function of that call must not wait for it.
// - A call that fails leaves its outputs as they were, except that a lock status becomes PELJTAG_NOTARGET.
// - A call takes up to 96 session arguments, 73 options of a target or 92 signal names.
// - These are missing: PelJtag_session_setPluginSearchPath, …getPluginSearchPath and …refreshTargetList,
//   PelFpga_getConfigFrame and …writeConfigFrame, PelCore_isCardmateDevice and …readQuorlStatus,
//   PelKnob_getInfo.
#ifndef PELJTAG_H
#define PELJTAG_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

// Statuses. The low 16 bits of a failure are a result code; cables add codes of their own.
#define PELJTAG_SUCCESS 0u
#define PELJTAG_FAILURE 0x80000000u
#define PELJTAG_INVALID_ARGUMENT 0x80000001u  // a pointer that must not be null was
#define PELJTAG_INVALID_HANDLE 0x80000002u    // no session has this handle
#define PELJTAG_TARGET_NOT_OPEN 0x80000003u
#define PELJTAG_NOTHING_HELD_BACK PELJTAG_FAILURE  // PelJtag_target_flush of a cable that never does so
#define PELJTAG_FAILED(status) ((PELJTAG_FAILURE & (status)) != 0)

// Kinds of session messages. Any further value is a note for debugging.
enum PelJtagMessageType {
    PEL_MSG_ERROR = 0x100,
    PEL_MSG_WARNING = 0x200,
    PEL_MSG_STATUS = 0x300,
    PEL_MSG_INFO = 0x400,
    PEL_MSG_NOISE = 0x500,  // plain text, to be shown without a prefix
    PEL_MSG_DEBUG = 0x8000
};

// States of the TAP controller.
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
    PELJTAG_STATE_SIZE = 16  // number of states
};

enum PelJtagShiftMode { PELJTAG_SHIFT_READ = 1, PELJTAG_SHIFT_WRITE = 2, PELJTAG_SHIFT_READWRITE = 3 };

enum PelJtagLockStatus {
    PELJTAG_NOTARGET = 0,
    PELJTAG_LOCKED_OTHER = 1,  // the engine itself can't tell this from unlocked
    PELJTAG_LOCKED_ME = 2,
    PELJTAG_UNLOCKED = 3
};

enum PelJtagPin { PELJTAG_TDI = 0, PELJTAG_TDO = 1, PELJTAG_TMS = 2, PELJTAG_TCK = 3 };

// How to look for the devices of a chain. Today's targets scan in one way, whatever is asked for.
enum PelJtagScanAlgorithm {
    PELJTAG_SCAN_DEFAULT = 0,
    PELJTAG_SCAN_TLRSHIFT = 1,
    PELJTAG_SCAN_WALKING_ONES = 2
};

// What a target says of itself. The plug-in chooses which texts it fills; the others are empty.
typedef struct PelJtagTargetInfo {
    char target_name[1024];  // the type it was opened with
    char plugin_name[1024];
    char fw_ver[1024];      // of the cable's firmware
    char driver_ver[1024];  // of the cable's driver
    char plugin_ver[1024];
    char vendor[1024];
    char frequency[1024];
    char port[1024];
    char full_name[1024];
    char target_uid[1024];  // tells one cable from another, such as a serial number
    char rawinfo[1024];
    uint32_t target_flags;  // bit 0: newer cable firmware is available
} PelJtagTargetInfo;

// Receives a session's messages, on the thread and during the call that causes them. Not every text ends its
// line. What the foundation libraries have to tell, errors included, goes to all sessions, on the thread of
// the one whose call causes it: such a message can be another session's. The function may always close the
// target or destroy the session; it asks nothing else of it while another thread uses it. Messages that its
// own calls cause reach it inside of these, at most three deep. It must not wait for another thread, such as
// a window's, which may itself be waiting to send a message.
typedef void (*PelJtagMessageFunc)(uint32_t handle, uint32_t msgType, const char* msg);

// Hears how a long operation gets on, with `current` of `total` steps done: in phase 0 at its start, and in
// phase 1 up to the last step. Only opening a cable ends with a phase 2. The answer 0 asks the operation to
// stop; a write then counts as a success, a read fails.
typedef uint32_t (*PelJtagProgressFunc)(uint32_t handle, uint32_t total, uint32_t current, uint32_t phase);

// Sessions

// The version as a number (0x12100 for 12.1) and as a text that names the build too. Needs no session.
// `version` may be null. `versionLen` must be at least 128.
uint32_t PelJtag_session_getAPIVersion(uint32_t* version, char* versionStr, uint32_t versionLen);

// Begins a session. Without a message function its messages go to the standard output. When there is none to
// be had, *handle is 0 and the function is told why with the handle 0. The arguments have the form key=value;
// keys that nobody knows are ignored:
//   datadir=FOLDER                  where the device data lie, for the whole process
//   suppress_port_msgman=1          the session doesn't get the messages of the foundation libraries
//   unloadtargetsondestroy=false    the plug-ins stay loaded after the last session
// and in the client library:
//   server=HOST, port=NUMBER        the debug server, by default port 50001 of this machine
//   PASSWORD=TEXT                   what the server wants to hear; it can be read on the way there, so take a
//                                   tunnel through networks of others
uint32_t PelJtag_session_create(PelJtagMessageFunc msgFunc, uint32_t argc, const char* const* argv,
                                uint32_t* handle);

// Ends a session; a target that is still open is unlocked and closed. The status doesn't tell whether that
// failed, so close the target first. An unknown handle gives PELJTAG_FAILURE.
uint32_t PelJtag_session_destroy(uint32_t handle);

// Sends a message the way the engine does, to the session's message function and into the trace log.
uint32_t PelJtag_session_sendMessage(uint32_t handle, uint32_t msgType, const char* msg);

// Keeps a folder name with the session and looks for plug-ins again. The plug-ins themselves are always
// looked for beside the engine library or in DOR_PEL_PLUGIN_PATH.
uint32_t PelJtag_session_setPluginSearchPath(uint32_t handle, const char* path);

// The name kept by PelJtag_session_setPluginSearchPath, whole or not at all: PELJTAG_FAILURE, without a
// message, when it and its zero byte need more than `pathsize` bytes.
uint32_t PelJtag_session_getPluginSearchPath(uint32_t handle, char* path, uint32_t pathsize);

// Loads plug-ins that were installed since; what is loaded stays.
uint32_t PelJtag_session_refreshTargetList(uint32_t handle);

// Number of target types that the installed plug-ins offer; PelJtag_session_getTargetByIndex names each.
uint32_t PelJtag_session_getTargetCount(uint32_t handle, uint32_t* count);

// Bytes that the descriptor of a target type needs, its zero byte included; 0 when there is none.
uint32_t PelJtag_session_getTargetXMLSizeByIndex(uint32_t handle, uint32_t targetIdx, uint32_t* xmlBufSize);

// A target type, from 0 on: its plug-in's descriptor (XML), its name for PelJtag_target_open, and the name
// of the plug-in. Each of the three buffers may be null.
uint32_t PelJtag_session_getTargetByIndex(uint32_t handle, uint32_t targetIdx, char* xmlBuf,
                                          uint32_t xmlBufLen, char* targetName, uint32_t targetNameLen,
                                          char* pluginName, uint32_t pluginNameLen);

// Targets

// Opens a target. The arguments have the form key=value and depend on the type. Those of
// PelJtag_session_create may stand among them, but `port` is the cable's:
//   dorvel_dvc         host=NAME[:PORT], tckperiod=NANOSECONDS, maxpacketsize=BYTES, disableversioncheck=true
//   dorvel_svffile     fname=FILE
//   dorvel_vantorusb,
//   dorvel_parallel    port=NAME, esn=SERIAL_NUMBER, frequency=HERTZ
//   dorvel_file        file=NAME, mode=append
//   auto               the first cable that is found
// With AVOID_FIRMWARE_UPDATE=true a cable for which newer firmware is available is closed again at once,
// although the call succeeds: bit 0 of info->target_flags tells. `progressFunc` and `info` may be null.
uint32_t PelJtag_target_open(uint32_t handle, const char* targetName, PelJtagProgressFunc progressFunc,
                             uint32_t argc, const char* const* argv, PelJtagTargetInfo* info);

// Closes the target, and unlocks it first when the session holds the lock.
uint32_t PelJtag_target_close(uint32_t handle);

// *isConnected becomes 1 when the cable reaches a target that has power, else 0. A cable that can't see the
// power, such as a virtual one, gives 1 as long as it is there. Any thread may ask, such as a window's: while
// calls of another one work on the chain it gets the last answer, and 1 before the first.
uint32_t PelJtag_target_isConnected(uint32_t handle, uint32_t* isConnected);

// Takes the cable for this session alone, resets the TAP controller and goes to Run-Test/Idle. Waits at most
// `msWait` milliseconds for another holder, rounded up to seconds by download cables, but fails at once when
// the calling thread has itself taken the lock through another session, which it was also the last to use.
// Scanning the chain and PelJtag_tap_navigate need the lock, and without it another program may shift in
// between. When the board has been switched off and on, unlock and lock again, or the next scans go wrong.
// `status` may be null; it receives a PelJtagLockStatus also when the call fails, as it does when the session
// holds the lock already.
uint32_t PelJtag_target_lock(uint32_t handle, uint32_t msWait, uint32_t* status);

// Goes to Run-Test/Idle and gives the cable back.
uint32_t PelJtag_target_unlock(uint32_t handle);

// Gives a PelJtagLockStatus, which is PELJTAG_NOTARGET also when the call fails.
uint32_t PelJtag_target_getLockStatus(uint32_t handle, uint32_t* status);

// Clears the locks that programs left behind on cables. Those of this system end with their program by
// themselves, and a living one keeps its lock. The session must have no open target.
uint32_t PelJtag_target_cleanLocks(uint32_t handle);

uint32_t PelJtag_target_getInfo(uint32_t handle, PelJtagTargetInfo* info);

// Runs a command that only this kind of target knows, with bytes in and out. *outBufLen holds the size of
// `outBuf` before the call and the length of the answer afterwards. Only `command` must not be null.
uint32_t PelJtag_target_sendCommand(uint32_t handle, const char* command, const void* inBuf,
                                    uint32_t inBufLen, void* outBuf, uint32_t* outBufLen,
                                    PelJtagProgressFunc progressFunc);

// Options of the target. A download cable takes "frequency" and tells "current_speed"; what it can't tell has
// the value "not_supported". *valuesize holds the size of `value` before the call and the length of the
// option's text afterwards, also when `value` has room for a part of it only.
uint32_t PelJtag_target_setOption(uint32_t handle, const char* key, const char* value);
uint32_t PelJtag_target_getOption(uint32_t handle, const char* key, char* value, uint32_t* valuesize);

// Completes what the cable still holds back. One that never does so answers PELJTAG_NOTHING_HELD_BACK; a
// transfer that failed has a result code in its status.
uint32_t PelJtag_target_flush(uint32_t handle);

// Drive, read and pulse a single pin (PelJtagPin). The session doesn't follow where pulses take the TAP
// controller, so navigate to PELJTAG_TEST_LOGIC_RESET afterwards. Download cables can read TDO only, and give
// 0 for the others.
uint32_t PelJtag_target_setPin(uint32_t handle, uint32_t pin, uint32_t value);
uint32_t PelJtag_target_getPin(uint32_t handle, uint32_t pin, uint32_t* value);
uint32_t PelJtag_target_pulsePin(uint32_t handle, uint32_t pin, uint32_t count);

// Lets that many microseconds pass at the target; in a vector file, for its player to wait.
uint32_t PelJtag_target_waitTime(uint32_t handle, uint32_t us);

// How long the cable waits for an answer and how often it tries again.
uint32_t PelJtag_target_setWaitTimeAndRetries(uint32_t handle, uint32_t us, uint32_t retries);

// The scan chain

// Finds the devices of the chain and sets the instruction register length of those that the device database
// knows. Any other device needs PelJtag_tap_setIRLength before a shift to one device is possible.
uint32_t PelJtag_tap_autodetectChain(uint32_t handle, uint32_t algorithm);

// Finds the devices only: their number and identification codes.
uint32_t PelJtag_tap_interrogateChain(uint32_t handle, uint32_t algorithm);

uint32_t PelJtag_tap_getDeviceCount(uint32_t handle, uint32_t* count);

// Describes a chain that isn't scanned. A count that differs from the present one, at most 255, makes all
// devices unknown.
uint32_t PelJtag_tap_setDeviceCount(uint32_t handle, uint32_t count);

// The instruction that takes a device out of the way, as a text of '1' characters. At `bypassbufLen`
// characters or more the text fills the buffer without a zero byte. It can't be changed: the second function
// always fails.
uint32_t PelJtag_tap_getBypassCmd(uint32_t handle, uint32_t deviceIndex, char* cmd_bypass,
                                  uint32_t bypassbufLen);
uint32_t PelJtag_tap_setBypassCmd(uint32_t handle, uint32_t deviceIndex, const char* cmd_bypass);

// The length of a device's instruction register in bits; 0 when it isn't known.
uint32_t PelJtag_tap_getIRLength(uint32_t handle, uint32_t deviceIndex, uint32_t* irlen);
uint32_t PelJtag_tap_setIRLength(uint32_t handle, uint32_t deviceIndex, uint32_t irlen);

// A device's identification code as 32 characters '0' and '1', bit 31 first; all '0' when it has none. Give
// 33 bytes to get a zero byte too.
uint32_t PelJtag_tap_getDeviceIdcode(uint32_t handle, uint32_t deviceIndex, char* idcode, uint32_t idcodeLen);
uint32_t PelJtag_tap_setDeviceIdcode(uint32_t handle, uint32_t deviceIndex, const char* idcode);

// Moves the TAP controller to a state, then gives it `clockRepeat` clocks and `microSeconds` there. A
// download cable that is given a time only waits, where it is: give 0, then call PelJtag_target_waitTime.
uint32_t PelJtag_tap_navigate(uint32_t handle, uint32_t newState, uint32_t clockRepeat,
                              uint32_t microSeconds);

// Shift `bitCount` bits through the registers of the whole chain, or through those of one device while the
// others are in BYPASS, and leave the TAP controller in `exitState`. With PELJTAG_SHIFT_IR or
// PELJTAG_SHIFT_DR there, the next shift through the same registers goes on where this one ended. 0 bits only
// move the controller.
//
// In the mode
//   PELJTAG_SHIFT_WRITE      tdiBuf goes in, nothing is read and tdoBuf may be null
//   PELJTAG_SHIFT_READ       ones go in when the first byte of tdiBuf isn't 0, else zeros; tdoBuf gets TDO
//   PELJTAG_SHIFT_READWRITE  tdiBuf goes in and tdoBuf gets TDO; both may be the same buffer
// The masks may be null; a target without use for them ignores them. An instruction shorter than its device's
// register is filled up with ones.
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

// Vector files of the target dorvel_file

// *isFile becomes 1 when the target writes a file that takes the calls below, else 0, also for
// dorvel_svffile.
uint32_t PelJtag_file_isFileOutput(uint32_t handle, uint32_t* isFile);

// Write a remark into the file. The second function also resets the chain, so call it before the first scan.
uint32_t PelJtag_file_writeComment(uint32_t handle, const char* text);
uint32_t PelJtag_file_writeHeader(uint32_t handle, const char* text);

// Sets the state (PelJtagTapState) in which the file's scans end: those of instructions with mode 0, those of
// data with mode 1.
uint32_t PelJtag_file_scanEndState(uint32_t handle, uint32_t mode, int32_t state);

// Lets the player of a STAPL file try again. Where a data scan, a wait and a scan with an expected TDO follow
// each other from here on, it goes through them up to `retry` times, until TDO is as expected. Files of other
// formats stay as they are.
uint32_t PelJtag_file_startOperation(uint32_t handle, uint32_t retry);

// The device database

// Adds devices to the session's database. They win over installed and earlier ones with the same code. The
// text has one device a line: its identification code (32 characters, bit 31 first, X for a bit that doesn't
// matter), the length of its instruction register, the numbers of family and variant (0 0 for what is no
// FPGA), and its name, by blanks or commas; # begins a comment. `filename` stands for the text in messages.
uint32_t PelJtag_db_addDeviceData(uint32_t handle, const char* filename, const void* buf, uint32_t bufsize);

// What the database knows of an identification code: the device's name, the length of its instruction
// register and its BYPASS instruction. Outputs may be null. A code that isn't there is no failure: the texts
// are empty and the length is 0. After a failure the name is empty, the length 0, and cmd_bypass full of 0xFF
// bytes.
uint32_t PelJtag_db_lookupDevice(uint32_t handle, const char* idcode, char* deviceName,
                                 uint32_t devicebuf_size, uint32_t* irlen, char* cmd_bypass,
                                 uint32_t bypassbuf_size);

// Each of these gives one of the three answers of PelJtag_db_lookupDevice.
uint32_t PelJtag_db_getDeviceNameForIdcode(uint32_t handle, const char* idcode, char* deviceName,
                                           uint32_t devicebuf_size);
uint32_t PelJtag_db_getIRLengthForIdcode(uint32_t handle, const char* idcode, uint32_t* irlen);
uint32_t PelJtag_db_getBypassForIdcode(uint32_t handle, const char* idcode, char* cmd_bypass,
                                       uint32_t bypassbuf_size);

// Reads a device description (BSDL, IEEE 1149.1) from memory or from a file: the device's name, the length of
// its instruction register, its identification code and its BYPASS instruction. The outputs are empty and 0
// when the description can't be read. In the first function `filename` stands for the text in messages.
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
