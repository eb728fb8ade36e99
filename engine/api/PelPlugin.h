#pragma once

#include "PelJtag.h"

#include <cstdarg>
#include <cstdint>

// What the engine and a cable plug-in have to know of each other.
//
// A plug-in is a library NAME.so in lib/linux64/plugins/COMPANY/NAME, beside a descriptor NAME.xml:
//     <PelPlugin><targetname>my_cable</targetname></PelPlugin>
// White space around the name would belong to it. The library exports the six entry points at the end of this
// header. Right after loading it the engine calls PelPlugin_loaded and PelPlugin_setCallbacks. For each
// target that is opened it creates an object, tells it the session, and opens it; a target that didn't open
// is destroyed at once.

// Where an operation that can run long reports its progress. The record is the caller's: copy what has to
// outlive the call.
struct PelJtagProgressContext {
    std::uint32_t handle;              // first argument of the function
    PelJtagProgressFunc progressFunc;  // may be null
};
using PelPluginProgress = PelJtagProgressContext;

// How a plug-in speaks to the engine. Any entry may be null. The last four go into the trace log.
struct PelPluginCallbacks {
    void (*sessionMessage)(std::uint32_t handle, std::uint32_t msgType, const char* text);
    // Levels: 1 errors and refusals, 2 status notes, 3 results, 4 details, 5 bits and traffic, 6 single
    // calls. When an operation fails without an error message to the session, the session is told what the
    // operation has logged as its refusal.
    void (*log)(std::uint32_t level, const char* format, std::va_list arguments);
    void (*dumpBuffer)(std::uint32_t level, const char* label, const void* buffer, std::uint32_t bitCount);
    void (*methodEntry)(const char* operation);
    void (*methodExit)(const char* result);  // of the operation entered last
};

namespace PelPluginInterface {

// One target as the engine drives it, from one thread at a time. Unless told otherwise an operation answers a
// status as in PelJtag.h, with a result code in the low 16 bits of a failure. No exception leaves it. Buffers
// hold bit i in bit i % 8 of byte i / 8; device 0 is the one nearest TDI.
class PelPlugin {
public:
    virtual ~PelPlugin() = default;

    // Arguments have the form key=value; type=NAME says which of its target types the plug-in shall open.
    // openTarget begins with initializeTarget, and closes first what is still open.
    virtual std::uint32_t initializeTarget(std::uint32_t argc, const char* const* argv) = 0;
    virtual std::uint32_t openTarget(std::uint32_t argc, const char* const* argv,
                                     const PelPluginProgress* progress) = 0;
    virtual std::uint32_t closeTarget() = 0;
    virtual bool isOpened() = 0;
    virtual std::uint32_t isConnected(std::uint32_t* connected) = 0;

    // Fill the device table: from the file that DOR_PELORIN_JTAGFILE names, else from the chain. Needs the
    // lock. The lengths of the instruction registers are kept as long as the chain is the same; otherwise
    // they are 0 until setIRLength.
    virtual std::uint32_t scanJTAGChain() = 0;
    virtual std::uint32_t fileScanJTAGChain(const char* path) = 0;
    virtual std::uint32_t targetScanJTAGChain() = 0;
    virtual std::uint32_t getDeviceCount() = 0;  // the count, no status
    virtual std::uint32_t setDeviceCount(std::uint32_t count) = 0;
    virtual std::uint32_t getIRLength(std::uint32_t device) = 0;  // the length, no status
    virtual std::uint32_t setIRLength(std::uint32_t device, std::uint32_t length) = 0;
    virtual std::uint32_t getDeviceID(std::uint32_t device) = 0;  // the code, no status
    virtual std::uint32_t setDeviceID(std::uint32_t device, std::uint32_t idcode) = 0;
    virtual std::uint32_t getTargetInfo(PelJtagTargetInfo* info) = 0;
    virtual void setSessionHandle(std::uint32_t handle) = 0;
    virtual void setProgressFunction(PelJtagProgressFunc function) = 0;

    // Keeps every other program off the target, and waits at most this long for another holder. A second lock
    // by the same object fails.
    virtual std::uint32_t lockTarget(std::uint32_t milliseconds) = 0;
    // Gives the lock back, also when it fails, as it does when the target can't take what was held back.
    virtual std::uint32_t unlockTarget() = 0;
    // Clears locks that programs left behind; for an object that isn't open.
    virtual std::uint32_t cleanLocks() = 0;
    // Only notes whether the object holds the lock; it takes and gives back nothing.
    virtual std::uint32_t setLockFlag(std::uint8_t locked) = 0;

    virtual std::uint32_t getTAPState() = 0;    // the state, no status
    virtual std::uint32_t initializeTAP() = 0;  // to Test-Logic-Reset
    // Go to a state, then stay there for so many clocks and microseconds. Both need the lock.
    virtual std::uint32_t navigateTAP(std::uint32_t state, std::uint32_t clocks,
                                      std::uint32_t microseconds) = 0;
    virtual std::uint32_t navigateTAP(std::uint32_t state, std::uint32_t clocks) = 0;

    // Shifts through the registers of the whole chain, and of one device while the others are in BYPASS. The
    // reading ones send the same bit all the time. Masks may be null. With Shift-IR or Shift-DR as the exit
    // state the next shift goes on where this one ended.
    virtual std::uint32_t readChainIR(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                      std::uint32_t bits, std::uint32_t exitState,
                                      const PelPluginProgress* progress) = 0;
    virtual std::uint32_t writeChainIR(const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                       std::uint32_t bits, std::uint32_t exitState,
                                       const PelPluginProgress* progress) = 0;
    virtual std::uint32_t shiftChainIR(const std::uint8_t* tdi, std::uint8_t* tdo,
                                       const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                       std::uint32_t bits, std::uint32_t exitState,
                                       const PelPluginProgress* progress) = 0;
    virtual std::uint32_t readChainDR(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                      std::uint32_t bits, std::uint32_t exitState,
                                      const PelPluginProgress* progress) = 0;
    virtual std::uint32_t writeChainDR(const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                       std::uint32_t bits, std::uint32_t exitState,
                                       const PelPluginProgress* progress) = 0;
    virtual std::uint32_t shiftChainDR(const std::uint8_t* tdi, std::uint8_t* tdo,
                                       const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                       std::uint32_t bits, std::uint32_t exitState,
                                       const PelPluginProgress* progress) = 0;
    virtual std::uint32_t readDeviceIR(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                       const std::uint8_t* tdoMask, std::uint32_t bits,
                                       std::uint32_t exitState, const PelPluginProgress* progress) = 0;
    virtual std::uint32_t writeDeviceIR(std::uint32_t device, const std::uint8_t* tdi,
                                        const std::uint8_t* tdiMask, std::uint32_t bits,
                                        std::uint32_t exitState, const PelPluginProgress* progress) = 0;
    virtual std::uint32_t shiftDeviceIR(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                        const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                        std::uint32_t bits, std::uint32_t exitState,
                                        const PelPluginProgress* progress) = 0;
    virtual std::uint32_t readDeviceDR(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                       const std::uint8_t* tdoMask, std::uint32_t bits,
                                       std::uint32_t exitState, const PelPluginProgress* progress) = 0;
    virtual std::uint32_t writeDeviceDR(std::uint32_t device, const std::uint8_t* tdi,
                                        const std::uint8_t* tdiMask, std::uint32_t bits,
                                        std::uint32_t exitState, const PelPluginProgress* progress) = 0;
    virtual std::uint32_t shiftDeviceDR(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                        const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                        std::uint32_t bits, std::uint32_t exitState,
                                        const PelPluginProgress* progress) = 0;

    virtual std::uint32_t flush() = 0;
    virtual std::uint32_t setPin(std::uint32_t pin, std::uint32_t value) = 0;
    virtual std::uint32_t getPin(std::uint32_t pin, std::uint32_t* value) = 0;
    virtual std::uint32_t pulsePin(std::uint32_t pin, std::uint32_t count) = 0;
    virtual std::uint32_t waitTime(std::uint32_t microseconds) = 0;
    virtual std::uint32_t setWaitTimeAndRetries(std::uint32_t microseconds, std::uint32_t retries) = 0;

    // *outLength is the size of `out` before the call and the length of the answer afterwards.
    virtual std::uint32_t sendCommand(const char* command, const void* in, std::uint32_t inLength, void* out,
                                      std::uint32_t* outLength, const PelPluginProgress* progress) = 0;
    virtual std::uint32_t setOption(const char* key, const char* value) = 0;
    virtual std::uint32_t getOption(const char* key, char* value, std::uint32_t* valueLength) = 0;

    // For targets that write a vector file; PelJtag.h tells what each does.
    virtual std::uint32_t isFileOutput(std::uint32_t* isFile) = 0;
    virtual std::uint32_t writeComment(const char* text) = 0;
    virtual std::uint32_t writeHeader(const char* text) = 0;
    virtual std::uint32_t scanEndState(std::uint32_t scanMode, std::int32_t state) = 0;
    virtual std::uint32_t startOperation(std::uint32_t retry) = 0;
};

}  // namespace PelPluginInterface

inline constexpr std::uint32_t kPelPluginVersion = 0x120100;

#pragma GCC visibility push(default)
extern "C" {
PelPluginInterface::PelPlugin* PelPlugin_create();  // null when memory runs out
void PelPlugin_destroy(PelPluginInterface::PelPlugin* plugin);
void PelPlugin_loaded();                                           // right after the library was loaded
void PelPlugin_unloaded();                                         // right before it is unloaded
void PelPlugin_setCallbacks(const PelPluginCallbacks* callbacks);  // copied
std::uint32_t PelPlugin_getPelPluginVersion();                     // must be kPelPluginVersion
// Hands the plug-in a function to ask between slices of many clocks or of a long wait; when that answers
// false, the operation is to fail. A plug-in may lack this entry point.
void PelPlugin_setWorkCheck(bool (*mayGoOn)());
}
#pragma GCC visibility pop
