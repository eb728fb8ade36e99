/*
 * Exports the C functions that open, close, lock, query and drive the one target a session can
 * have. They run inside exported(), which supplies an ExportedCall for tracing, argument checks
 * and access to the session. PelJtag_target_open() builds a Target, opens it and gives it to the
 * session, and only then can the other calls reach it through call.target() or call.targetToAsk().
 * Cleaning locks is the opposite case: it demands that no target is open and works with a
 * temporary one. Traces are written before pointers are checked, so refused calls show up in the
 * log too.
 */
#include "engine/api/PelJtag.h"

#include <algorithm>
#include <cstring>

#include "engine/jtag/Sessions.h"
#include "engine/jtag/detail/ExportedCall.h"
#include "engine/jtag/detail/TraceText.h"
#include "engine/util/Pel_Util.h"
#include "platform/settings/Truth.h"

using namespace PelRT;

namespace {

// The cable that programs lock against each other.
constexpr char kLockedCable[] = "dorvel_vantorusb";
// Tested as a bit of target_flags, so other flags set beside it do not disturb the test.
constexpr std::uint32_t kNewerFirmwareExists = 1;

// The key is found in lower case as well: "avoid_firmware_update=TRUE" asks for it, while a value
// of "no" does not.
bool avoidsFirmwareUpdate(const std::vector<std::string>& arguments) {
    return platform::meansTrue(Pel_Util::findKey(arguments, "AVOID_FIRMWARE_UPDATE"));
}

void traceInfo(const PelJtagTargetInfo& info) {
    // Leaves early so that the table and its many lines cost nothing when the log level is lower.
    if (!Logger::logger.shouldPrintLog(3)) return;
    const std::pair<const char*, const char*> fields[] = {
        {"target_name", info.target_name}, {"plugin_name", info.plugin_name},
        {"fw_ver", info.fw_ver},           {"driver_ver", info.driver_ver},
        {"plugin_ver", info.plugin_ver},   {"vendor", info.vendor},
        {"frequency", info.frequency},     {"port", info.port},
        {"full_name", info.full_name},     {"target_uid", info.target_uid},
        {"rawinfo", info.rawinfo},
    };
    Logger::logger.printLog(3, "PelJtag_target_getInfo() returning info {\n");
    for (const auto& [name, text] : fields) {
        Logger::logger.printLog(3, "    %s=%.*s\n", name, static_cast<int>(sizeof info.rawinfo), text);
    }
    Logger::logger.printLog(3, "    target_flags=%#x\n}\n", info.target_flags);
}

// The lock status that a call is about to fail with.
void traceMissingTarget(ExportedCall& call) {
    // A target number other than 0 counts as missing, even when the session has target 0 open.
    if (call.session().target() && call.targetNumber() == 0) return;
    call.returning("status=%s", lockStatusName(PELJTAG_NOTARGET));
}

// Used where no open target is required and call.target() therefore cannot judge the handle. The
// callers carry on as if the number were 0, so they rely on refuse() ending the call and not
// returning.
void requireTargetZero(ExportedCall& call) {
    if (call.targetNumber() != 0) {
        call.refuse(PELJTAG_INVALID_HANDLE, "The handle names target " + std::to_string(call.targetNumber()) +
                                                ", but a session has only target 0.\n");
    }
}

}  // namespace

std::uint32_t PelJtag_target_open(std::uint32_t handle, const char* targetName,
                                  PelJtagProgressFunc progressFunc, std::uint32_t argc,
                                  const char* const* argv, PelJtagTargetInfo* info) {
    return exported("PelJtag_target_open", handle, [&](ExportedCall& call) {
        call.arguments(", targetName=%s, argc=%u", textOrNull(targetName), argc);
        call.require(targetName, "targetName");
        // Has to precede getArgs() and the loop below, which read argc entries of argv.
        call.requireAll(argc, argv);
        requireTargetZero(call);
        std::vector<std::string> arguments = getArgs(argc, argv);
        for (std::uint32_t i = 0; i < argc; ++i) {
            // Arguments may carry a password, so they go through withoutPassword() before they
            // reach the log.
            Logger::logger.printLog(3, "PelJtag_target_open() argv[%u]:%s\n", i,
                                    withoutPassword(argv[i]).c_str());
        }
        const bool avoidsUpdate = avoidsFirmwareUpdate(arguments);
        // The target type travels as one more argument, for example "type=recorder". This is why
        // the caller's arguments were copied into a vector first.
        arguments.push_back(std::string("type=") + targetName);

        // call.target() needs an open target and cannot be used here, so this function calls
        // useChain() itself, as PelJtag_target_cleanLocks() does.
        call.useChain();
        Session& session = call.session();
        const PelJtagProgressContext progress{handle, progressFunc};
        // The shared pointer keeps the open target alive during the call. The second open fails
        // and the first target stays usable.
        if (const std::shared_ptr<Target> opened = session.target())
            return opened->open(targetName, progress, arguments);  // says that it is open

        // The new target belongs to this function until setTarget() below. If opening fails, it is
        // destroyed on return and the session stays without a target, so that the caller can try
        // again.
        auto target = std::make_unique<Target>(session);
        const std::uint32_t status = target->open(targetName, progress, arguments);
        if (PELJTAG_FAILED(status)) return status;
        // A local copy is needed because info may be null, while the flags have to be read in
        // either case. If the information cannot be had, the open still succeeds and the firmware
        // test is skipped.
        PelJtagTargetInfo own;
        const bool isKnown = !PELJTAG_FAILED(target->getInfo(&own));
        if (isKnown && info) *info = own;
        // With the flag set and the argument true, the call returns its successful status but
        // never hands the target to the session. Destroying the local target closes it, and info
        // has already been filled. The next call that needs a target reports that none is open.
        if (isKnown && avoidsUpdate && (own.target_flags & kNewerFirmwareExists)) {
            Logger::logger.printLog(
                3,
                "PelJtag_target_open() -- Closing target because AVOID_FIRMWARE_UPDATE=TRUE is "
                "set and new firmware is available.\n");
            return status;
        }
        // Ownership passes to the session here, and from now on other calls find the target.
        session.setTarget(std::move(target));
        return status;
    });
}

std::uint32_t PelJtag_target_close(std::uint32_t handle) {
    return exported("PelJtag_target_close", handle, [](ExportedCall& call) {
        call.arguments();
        return call.closeTarget();
    });
}

std::uint32_t PelJtag_target_isConnected(std::uint32_t handle, std::uint32_t* isConnected) {
    return exported("PelJtag_target_isConnected", handle, [&](ExportedCall& call) {
        call.arguments();
        call.require(isConnected, "isConnected");
        // The answer goes to a local first, so the caller's variable keeps its value if the
        // question fails.
        std::uint32_t own = 0;
        // targetToAsk() lets a question be answered while another thread's call is at work, then
        // with the last known answer.
        const std::uint32_t status = call.targetToAsk().isConnected(&own);
        if (PELJTAG_FAILED(status)) return status;
        *isConnected = own;
        call.returning("isConnected=%u", own);
        return status;
    });
}

std::uint32_t PelJtag_target_lock(std::uint32_t handle, std::uint32_t msWait, std::uint32_t* status) {
    return exported("PelJtag_target_lock", handle, [&](ExportedCall& call) {
        // Set before anything that can end the call, so that a session without a target leaves "no
        // target" in the status besides returning an error.
        if (status) *status = PELJTAG_NOTARGET;
        call.arguments(", msWait=%u", msWait);
        // Must come before call.target(), which ends the call if there is no target and would
        // leave the trace without a status.
        if (status) traceMissingTarget(call);
        Target& target = call.target();
        const std::uint32_t result = target.lock(msWait);
        // The status is read after a refused lock as well. The result tells whether this call
        // succeeded, and the status tells who holds the lock now.
        if (status) {
            *status = target.getLockStatus();
            call.returning("status=%s", lockStatusName(*status));
        }
        return result;
    });
}

std::uint32_t PelJtag_target_unlock(std::uint32_t handle) {
    return exported("PelJtag_target_unlock", handle, [](ExportedCall& call) {
        call.arguments();
        return call.target().unlock();
    });
}

std::uint32_t PelJtag_target_getLockStatus(std::uint32_t handle, std::uint32_t* status) {
    return exported("PelJtag_target_getLockStatus", handle, [&](ExportedCall& call) {
        if (status) *status = PELJTAG_NOTARGET;
        call.arguments();
        call.require(status, "status");
        traceMissingTarget(call);
        *status = call.targetToAsk().getLockStatus();
        call.returning("status=%s", lockStatusName(*status));
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelJtag_target_cleanLocks(std::uint32_t handle) {
    // Logging is started before exported() runs, so that the trace of this very call can be
    // written.
    Logger::logger.startLogging();
    return exported("PelJtag_target_cleanLocks", handle, [](ExportedCall& call) {
        call.arguments();
        if (call.session().target()) {
            call.refuse(PELJTAG_FAILURE, "The locks cannot be cleaned while a target is Open.\n");
        }
        requireTargetZero(call);
        call.useChain();
        // The temporary target is never opened and never given to the session. It is gone when the
        // statement ends.
        return Target(call.session()).cleanLocks(kLockedCable);
    });
}

std::uint32_t PelJtag_target_getInfo(std::uint32_t handle, PelJtagTargetInfo* info) {
    return exported("PelJtag_target_getInfo", handle, [&](ExportedCall& call) {
        call.arguments();
        call.require(info, "info");
        PelJtagTargetInfo own;
        // Asks into a local structure, so that a failure leaves the caller's structure as it was.
        const std::uint32_t status = call.targetToAsk().getInfo(&own);
        if (PELJTAG_FAILED(status)) return status;
        *info = own;
        traceInfo(own);
        return status;
    });
}

std::uint32_t PelJtag_target_sendCommand(std::uint32_t handle, const char* command, const void* inBuf,
                                         std::uint32_t inBufLen, void* outBuf, std::uint32_t* outBufLen,
                                         PelJtagProgressFunc progressFunc) {
    return exported("PelJtag_target_sendCommand", handle, [&](ExportedCall& call) {
        call.arguments(", command=%s, inBufLen=%u, outBufLen=%u", textOrNull(command), inBufLen,
                       outBufLen ? *outBufLen : 0);
        call.require(command, "command");
        // The plug-in can rely on each buffer being as long as it is told.
        if (!inBuf) inBufLen = 0;
        // Brings the four buffer arguments into agreement. An output buffer without a length is
        // dropped, and a length without a buffer becomes 0. Likewise, a null input with a stated
        // length of 9 is sent as empty. The lambda changes the function's own parameters, which it
        // holds by reference.
        if (!outBufLen) outBuf = nullptr;
        if (!outBuf && outBufLen) *outBufLen = 0;
        const std::uint32_t status =
            call.target().sendCommand(command, inBuf, inBufLen, outBuf, outBufLen, {handle, progressFunc});
        // outBufLen enters as the capacity and leaves as the length of the answer: 3 for "hello"
        // cut to "hel".
        if (!PELJTAG_FAILED(status) && outBufLen) call.returning("outBufLen=%u", *outBufLen);
        return status;
    });
}

std::uint32_t PelJtag_target_setOption(std::uint32_t handle, const char* key, const char* value) {
    return exported("PelJtag_target_setOption", handle, [&](ExportedCall& call) {
        // Key and value are joined because withoutPassword() needs the key to tell whether the
        // value is secret. Either may still be null at this point, hence textOrNull().
        call.arguments(", %s",
                       withoutPassword(std::string(textOrNull(key)) + '=' + textOrNull(value)).c_str());
        call.require(key, "key");
        call.require(value, "value");
        return call.target().setOption(key, value);
    });
}

std::uint32_t PelJtag_target_getOption(std::uint32_t handle, const char* key, char* value,
                                       std::uint32_t* valuesize) {
    return exported("PelJtag_target_getOption", handle, [&](ExportedCall& call) {
        call.arguments(", key=%s, valuesize=%u", textOrNull(key), valuesize ? *valuesize : 0);
        call.require(key, "key");
        call.require(value, "value");
        call.require(valuesize, "valuesize");
        std::string text;
        const std::uint32_t status = call.targetToAsk().getOption(key, text, *valuesize);
        if (PELJTAG_FAILED(status)) return status;
        // valuesize is still the capacity here, so the copy has to come before the next
        // assignment. With a capacity of 5, "6000000" arrives as "6000" and a terminator, and
        // valuesize becomes 7. A result that is not smaller than the capacity tells the caller
        // that the text was cut.
        copyText(text, value, *valuesize);
        *valuesize = static_cast<std::uint32_t>(text.size());
        const std::string option = withoutPassword(std::string(key) + '=' + text);
        // Removes the key and the '=' again: "speed=6000000" is cut at index 6. std::min() keeps
        // substr() from throwing should the text have become shorter than that.
        call.returning("value=%s, valuesize=%u",
                       option.substr(std::min(option.size(), std::strlen(key) + 1)).c_str(), *valuesize);
        return status;
    });
}

std::uint32_t PelJtag_target_flush(std::uint32_t handle) {
    return exported("PelJtag_target_flush", handle, [](ExportedCall& call) {
        call.arguments();
        return call.target().flush();
    });
}

std::uint32_t PelJtag_target_setPin(std::uint32_t handle, std::uint32_t pin, std::uint32_t value) {
    return exported("PelJtag_target_setPin", handle, [&](ExportedCall& call) {
        call.arguments(", pin=%s, value=%u", pinName(pin).c_str(), value);
        return call.target().setPin(pin, value);
    });
}

std::uint32_t PelJtag_target_getPin(std::uint32_t handle, std::uint32_t pin, std::uint32_t* value) {
    return exported("PelJtag_target_getPin", handle, [&](ExportedCall& call) {
        call.arguments(", pin=%s", pinName(pin).c_str());
        call.require(value, "value");
        // Unlike the questions above, reading a pin goes through call.target(), like the calls
        // that do work on the cable.
        const std::uint32_t status = call.target().getPin(pin, value);
        if (!PELJTAG_FAILED(status)) call.returning("value=%u", *value);
        return status;
    });
}

std::uint32_t PelJtag_target_pulsePin(std::uint32_t handle, std::uint32_t pin, std::uint32_t count) {
    return exported("PelJtag_target_pulsePin", handle, [&](ExportedCall& call) {
        call.arguments(", pin=%s, count=%u", pinName(pin).c_str(), count);
        return call.target().pulsePin(pin, count);
    });
}

std::uint32_t PelJtag_target_waitTime(std::uint32_t handle, std::uint32_t us) {
    return exported("PelJtag_target_waitTime", handle, [&](ExportedCall& call) {
        call.arguments(", us=%u", us);
        return call.target().waitTime(us);
    });
}

std::uint32_t PelJtag_target_setWaitTimeAndRetries(std::uint32_t handle, std::uint32_t us,
                                                   std::uint32_t retries) {
    return exported("PelJtag_target_setWaitTimeAndRetries", handle, [&](ExportedCall& call) {
        call.arguments(", us=%u, retries=%u", us, retries);
        return call.target().setWaitTimeAndRetries(us, retries);
    });
}
