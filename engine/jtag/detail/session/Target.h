#pragma once

#include <atomic>
#include <cstdint>
#include <future>
#include <memory>
#include <string>
#include <vector>

#include "engine/jtag/detail/plugins/PluginModule.h"

namespace PelRT {

class Session;

// One shift through instruction or data registers, as the C interface describes it.
struct Shift {
    std::uint32_t mode;
    std::uint32_t exitState;
    PelJtagProgressContext progress;
    std::uint32_t bitCount;
    const std::uint8_t* tdi;
    std::uint8_t* tdo;
    const std::uint8_t* tdiMask;
    const std::uint8_t* tdoMask;
};

// The target of a session: every operation is carried out by the object that a cable plug-in made for it, and
// traced. Statuses are those of the C interface; without an open target everything but open() and
// cleanLocks() fails. The session is told why something fails, if the plug-in hasn't done so.
class Target {
public:
    explicit Target(Session& session) : session_(session) {}
    // Unlocks and closes what is open.
    ~Target();
    Target(const Target&) = delete;
    Target& operator=(const Target&) = delete;

    std::uint32_t open(const std::string& type, const PelJtagProgressContext& progress,
                       const std::vector<std::string>& arguments);
    // How the target closes, once its last holder has let go of it. For one caller.
    std::future<std::uint32_t> closing() { return closing_.get_future(); }
    const std::string& type() const { return type_; }
    // The last answer while another thread works on the chain.
    std::uint32_t isConnected(std::uint32_t* connected);

    // Fails when the lock is already held.
    std::uint32_t lock(std::uint32_t milliseconds);
    // Gives the lock back also when it fails.
    std::uint32_t unlock();
    PelJtagLockStatus getLockStatus() const { return locked_ ? PELJTAG_LOCKED_ME : PELJTAG_UNLOCKED; }
    // Clears stale locks of a cable type; only while nothing is open.
    std::uint32_t cleanLocks(const std::string& type);

    std::uint32_t getInfo(PelJtagTargetInfo* info);
    std::uint32_t sendCommand(const char* command, const void* in, std::uint32_t inLength, void* out,
                              std::uint32_t* outLength, const PelJtagProgressContext& progress);
    // The whole text, also when it is longer than the caller has room for.
    std::uint32_t getOption(const char* key, std::string& value, std::uint32_t room);
    std::uint32_t setOption(const char* key, const char* value);

    // Scans the chain and takes the IR lengths of its devices from the session's lists, 0 for unknown ones.
    std::uint32_t autodetect();
    std::uint32_t interrogate();
    std::uint32_t getDeviceCount(std::uint32_t* count);
    std::uint32_t setDeviceCount(std::uint32_t count);
    // A '1' for each bit of the instruction register. Other bypass instructions can't be set.
    std::uint32_t getBypassCmd(std::uint32_t device, std::string& bypass);
    std::uint32_t setBypassCmd(std::uint32_t device, const char* bypass);
    std::uint32_t getIRLength(std::uint32_t device, std::uint32_t* length);
    std::uint32_t setIRLength(std::uint32_t device, std::uint32_t length);
    std::uint32_t getDeviceIdcode(std::uint32_t device, std::uint32_t* idcode);
    std::uint32_t setDeviceIdcode(std::uint32_t device, std::uint32_t idcode);

    std::uint32_t navigate(std::uint32_t state, std::uint32_t clocks, std::uint32_t microseconds);
    // Ends a scan that somebody left open, or a shift would go on with it.
    std::uint32_t endScan();
    std::uint32_t shiftChainIR(const Shift& shift);
    std::uint32_t shiftDeviceIR(const Shift& shift, std::uint32_t device);
    std::uint32_t shiftChainDR(const Shift& shift);
    std::uint32_t shiftDeviceDR(const Shift& shift, std::uint32_t device);

    std::uint32_t flush();
    // Flushes a cable that may still hold back something that was written: nothing was read since. Succeeds
    // on one that never does so.
    std::uint32_t completeWrites();
    std::uint32_t setPin(std::uint32_t pin, std::uint32_t value);
    std::uint32_t getPin(std::uint32_t pin, std::uint32_t* value);
    std::uint32_t pulsePin(std::uint32_t pin, std::uint32_t count);
    std::uint32_t waitTime(std::uint32_t microseconds);
    std::uint32_t setWaitTimeAndRetries(std::uint32_t microseconds, std::uint32_t retries);

    std::uint32_t isFileOutput(std::uint32_t* isFile);
    std::uint32_t writeComment(const char* text);
    std::uint32_t writeHeader(const char* text);
    std::uint32_t scanEndState(std::uint32_t mode, std::int32_t state);
    std::uint32_t startOperation(std::uint32_t retry);

private:
    std::uint32_t close();
    template <class Operation>
    std::uint32_t ask(const char* name, Operation operation);
    template <class Operation>
    std::uint32_t run(const char* name, Operation operation);
    template <class Operation>
    std::uint32_t runAlways(const char* name, Operation operation);
    template <class Registers, class... Device>
    std::uint32_t run(const Registers& registers, const Shift& shift, Device... device);
    PluginObject createPlugin(const std::string& type);
    bool isCompatible(const PluginObject& plugin, const std::string& type);
    void sendMessage(const std::string& text);
    void sendError(const std::string& text);  // notes it in the trace log, too

    Session& session_;
    std::promise<std::uint32_t> closing_;
    std::string type_;  // of what is open
    PluginObject plugin_;
    std::atomic<std::uint32_t> wasConnected_ = 1;  // before anybody has asked: it could be opened
    bool locked_ = false;
    bool hasWritten_ = false;  // since a device last answered
};

}  // namespace PelRT
