#include "engine/jtag/detail/session/Target.h"

#include <algorithm>
#include <cstdarg>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "engine/jtag/detail/TraceText.h"
#include "engine/jtag/detail/plugins/PluginCallbacks.h"
#include "engine/jtag/detail/session/ChainUse.h"
#include "engine/jtag/detail/session/Session.h"
#include "engine/util/Logger.h"
#include "engine/util/Pel_Util.h"
#include "engine/util/Version.h"
#include "foundation/portstd/Letters.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/thread/WorkLimit.h"

namespace PelRT {
namespace {

using PelPluginInterface::PelPlugin;

constexpr std::uint32_t kLongestIr = 65535;

// Notes a call to the plug-in and its status in the trace log.
std::uint32_t noted(std::uint32_t status, const char* call, ...) __attribute__((format(printf, 2, 3)));
std::uint32_t noted(std::uint32_t status, const char* call, ...) {
    if (!Logger::logger.shouldPrintLog(3)) return status;
    std::va_list arguments;
    va_start(arguments, call);
    const std::string text = Port::vformatted(call, arguments);
    va_end(arguments);
    Logger::logger.printLog(3, "%s returning %s\n", text.c_str(), statusWord(status));
    return status;
}

bool skipsVersionCheck() {
    const char* const value = std::getenv("DOR_PEL_SKIP_PELPLUGIN_VERSION_CHECK");
    if (!value || !*value) return false;
    Logger::logger.printLog(3, "DOR_PEL_SKIP_PELPLUGIN_VERSION_CHECK was used, skipping version check.\n");
    return true;
}

// The three ways in which a plug-in shifts one kind of register; `Device` is the device index or nothing.
template <class... Device>
struct Registers {
    const char* name;
    std::uint32_t (PelPlugin::*read)(Device..., bool, std::uint8_t*, const std::uint8_t*, std::uint32_t,
                                     std::uint32_t, const PelPluginProgress*);
    std::uint32_t (PelPlugin::*write)(Device..., const std::uint8_t*, const std::uint8_t*, std::uint32_t,
                                      std::uint32_t, const PelPluginProgress*);
    std::uint32_t (PelPlugin::*shift)(Device..., const std::uint8_t*, std::uint8_t*, const std::uint8_t*,
                                      const std::uint8_t*, std::uint32_t, std::uint32_t,
                                      const PelPluginProgress*);
};
constexpr Registers<> kChainIR = {"shiftChainIR", &PelPlugin::readChainIR, &PelPlugin::writeChainIR,
                                  &PelPlugin::shiftChainIR};
constexpr Registers<> kChainDR = {"shiftChainDR", &PelPlugin::readChainDR, &PelPlugin::writeChainDR,
                                  &PelPlugin::shiftChainDR};
constexpr Registers<std::uint32_t> kDeviceIR = {"shiftDeviceIR", &PelPlugin::readDeviceIR,
                                                &PelPlugin::writeDeviceIR, &PelPlugin::shiftDeviceIR};
constexpr Registers<std::uint32_t> kDeviceDR = {"shiftDeviceDR", &PelPlugin::readDeviceDR,
                                                &PelPlugin::writeDeviceDR, &PelPlugin::shiftDeviceDR};

void dump(std::int32_t level, const char* label, const char* operation, const std::uint8_t* data,
          std::uint32_t bitCount) {
    if (!data || !Logger::logger.shouldPrintLog(level)) return;
    std::string text = label;
    while (*operation) text += Port::upper(*operation++);
    Logger::logger.dumpBuffer(level, (text + ':').c_str(), data, bitCount);
}

std::string deviceText() { return {}; }
std::string deviceText(std::uint32_t device) { return "deviceIndex=" + std::to_string(device) + ", "; }

}  // namespace

// Lets the plug-in do something and sees to it that the session hears why it fails.
template <class Operation>
std::uint32_t Target::ask(const char* name, Operation operation) {
    const PluginComplaint complaint;
    const std::uint32_t status = [&] {
        const Callback callback;
        return operation();
    }();
    if (PELJTAG_FAILED(status) && !complaint.isTold()) {
        sendMessage(complaint.logged().empty()
                        ? Port::formatted("The target refuses \"%s\" with the status %#x.\n", name, status)
                        : complaint.logged());
    }
    return status;
}

// Traces an operation of the plug-in object. Refuses it when there is none, and when the work is no longer
// wanted.
template <class Operation>
std::uint32_t Target::run(const char* name, Operation operation) {
    return runAlways(name, [&] {
        if (Port::WorkLimit::mayGoOn()) return operation();
        sendMessage("The operation was given up before its end.\n");
        return std::uint32_t{PELJTAG_FAILURE};
    });
}

// For what gives something back: it is done whether or not the rest of the work is wanted.
template <class Operation>
std::uint32_t Target::runAlways(const char* name, Operation operation) {
    MethodLogger trace(name);
    if (!plugin_) {
        Logger::logger.printLog(1, "m_plugin is NULL!\n");
        return trace.setReturnStatus(PELJTAG_FAILURE);
    }
    return trace.setReturnStatus(ask(name, operation));
}

template <class Registers, class... Device>
std::uint32_t Target::run(const Registers& registers, const Shift& s, Device... device) {
    return run(registers.name, [&] {
        const bool reads = s.mode & PELJTAG_SHIFT_READ;
        const bool writes = s.mode & PELJTAG_SHIFT_WRITE;
        const bool isTraced = Logger::logger.shouldPrintLog(3);
        hasWritten_ = !reads;
        if (isTraced && writes) dump(3, "TDI BUFFER BEFORE ", registers.name, s.tdi, s.bitCount);

        std::uint32_t status = PELJTAG_FAILURE;
        if (reads && writes) {
            status = (*plugin_.*registers.shift)(device..., s.tdi, s.tdo, s.tdiMask, s.tdoMask, s.bitCount,
                                                 s.exitState, &s.progress);
        } else if (reads) {
            const bool tdiOnes = s.tdi && s.tdi[0] != 0;
            status = (*plugin_.*registers.read)(device..., tdiOnes, s.tdo, s.tdoMask, s.bitCount, s.exitState,
                                                &s.progress);
        } else if (writes) {
            status = (*plugin_.*registers.write)(device..., s.tdi, s.tdiMask, s.bitCount, s.exitState,
                                                 &s.progress);
        } else {
            sendError("The shift mode " + std::to_string(s.mode) + " neither reads nor writes.\n");
        }

        if (!isTraced) return status;
        if (reads) dump(5, "TDO BUFFER AFTER ", registers.name, s.tdo, s.bitCount);
        return noted(
            status,
            "%s(%stdibuf=%s, tdobuf=%s, tdimask=%s, tdomask=%s, bitCount=%u, shiftMode=%s%s, exitState=%s)",
            registers.name, deviceText(device...).c_str(), pointerWord(s.tdi), pointerWord(s.tdo),
            pointerWord(s.tdiMask), pointerWord(s.tdoMask), s.bitCount, reads ? "R" : "", writes ? "W" : "",
            tapStateName(s.exitState).c_str());
    });
}

Target::~Target() {
    if (plugin_) closing_.set_value(close());
}

void Target::sendMessage(const std::string& text) {
    session_.sendMessage(PEL_MSG_ERROR, text);
    PluginComplaint::told();
}

void Target::sendError(const std::string& text) {
    sendMessage(text);
    Logger::logger.printLog(1, "%s", text.c_str());
}

// A new plug-in object for this session; null after a message when there is none for the type.
PluginObject Target::createPlugin(const std::string& type) {
    PluginObject plugin = session_.plugins().createPluginInstance(type);
    Logger::logger.printLog(3, "Session::m_pluginManager->createPluginInstance(type=%s), returned %s\n",
                            type.c_str(), pointerWord(plugin.get()));
    if (plugin) {
        plugin->setSessionHandle(session_.handle());
    } else {
        sendError("Could not open plug-in of the type: " + type +
                  ". Please check to make sure the correct plug-in for this type is installed.\n");
    }
    return plugin;
}

bool Target::isCompatible(const PluginObject& plugin, const std::string& type) {
    if (skipsVersionCheck() || plugin.get_deleter().module->hasValidVersion(type)) return true;
    sendError("Could not open plug-in of the type: " + type +
              ". This plug-in is not compatible with version " + getVersionNumber() +
              ".  Please update the plugins directory with a plug-in compatible with this version.\n");
    return false;
}

std::uint32_t Target::open(const std::string& type, const PelJtagProgressContext& progress,
                           const std::vector<std::string>& arguments) {
    MethodLogger trace("open");
    Logger::logger.printLog(3, "open() argc=%zu\n", arguments.size());
    std::vector<const char*> argv;
    for (const std::string& argument : arguments) {
        Logger::logger.printLog(3, "open() argv[%zu]:%s\n", argv.size(), withoutPassword(argument).c_str());
        argv.push_back(argument.c_str());
    }
    const auto refuse = [&](const std::string& reason) {
        sendError(reason);
        return trace.setReturnStatus(PELJTAG_FAILURE);
    };
    if (plugin_) {
        return refuse(
            "There is already a target opened for this session.  Close the target first or create a new "
            "session to open a new target.\n");
    }
    if (type.empty()) return refuse("No valid targetName provided!\n");

    PluginObject plugin = createPlugin(type);
    std::uint32_t status = PELJTAG_FAILURE;
    if (plugin && isCompatible(plugin, type)) {
        plugin->setProgressFunction(progress.progressFunc);
        status = ask("open", [&] {
            return plugin->openTarget(static_cast<std::uint32_t>(argv.size()), argv.data(), &progress);
        });
        Logger::logger.printLog(3, "openTarget %s, returned %s\n", type.c_str(), statusWord(status));
        if (!PELJTAG_FAILED(status)) {
            plugin_ = std::move(plugin);
            type_ = type;
        }
    }
    return trace.setReturnStatus(noted(status, "open(m_plugin=%s)", pointerWord(plugin_.get())));
}

// The unlock sends what the cable still holds back.
std::uint32_t Target::close() {
    const std::uint32_t unlocked = locked_ ? unlock() : PELJTAG_SUCCESS;
    const std::uint32_t closed = runAlways("close", [this] {
        const PluginObject plugin = std::move(plugin_);
        return noted(plugin->closeTarget(), "closeTarget()");
    });
    return PELJTAG_FAILED(unlocked) ? unlocked : closed;
}

std::uint32_t Target::isConnected(std::uint32_t* connected) {
    return run("isConnected", [&] {
        std::uint32_t status = PELJTAG_SUCCESS;
        if (!session_.chain().ask([&] { status = plugin_->isConnected(connected); })) {
            *connected = wasConnected_;
            status = PELJTAG_SUCCESS;
        } else if (!PELJTAG_FAILED(status)) {
            wasConnected_ = *connected;
        }
        return noted(status, "isConnected(isConn=%u)", *connected);
    });
}

std::uint32_t Target::lock(std::uint32_t milliseconds) {
    if (locked_) {
        sendMessage("The session has locked the target already.\n");
        return PELJTAG_FAILURE;
    }
    return run("lock", [&] {
        const std::uint32_t status = plugin_->lockTarget(milliseconds);
        locked_ = !PELJTAG_FAILED(status);
        if (!locked_) {
            PluginComplaint::log(
                PluginComplaint::kLeastLevel,
                Port::formatted("The target could not be locked within %u ms: another session or program is "
                                "using it.\n",
                                milliseconds));
        }
        return noted(status, "lockTarget(msWait=%u)", milliseconds);
    });
}

std::uint32_t Target::unlock() {
    if (!locked_) {
        sendMessage("The session has not locked the target.\n");
        return PELJTAG_FAILURE;
    }
    return runAlways("unlock", [&] {
        locked_ = false;
        return noted(plugin_->unlockTarget(), "unlockTarget()");
    });
}

std::uint32_t Target::cleanLocks(const std::string& type) {
    MethodLogger trace("cleanLocks");
    if (plugin_) {
        Logger::logger.printLog(1, "m_plugin is not NULL!\n");
        return trace.setReturnStatus(PELJTAG_FAILURE);
    }
    const PluginObject plugin = createPlugin(type);
    if (!plugin) return trace.setReturnStatus(PELJTAG_FAILURE);
    return trace.setReturnStatus(
        ask("cleanLocks", [&] { return noted(plugin->cleanLocks(), "cleanLocks()"); }));
}

std::uint32_t Target::getInfo(PelJtagTargetInfo* info) {
    *info = {};
    return run("getInfo", [&] {
        return noted(plugin_->getTargetInfo(info), "getTargetInfo(info=%s)", pointerWord(info));
    });
}

std::uint32_t Target::sendCommand(const char* command, const void* in, std::uint32_t inLength, void* out,
                                  std::uint32_t* outLength, const PelJtagProgressContext& progress) {
    return run("sendCommand", [&] {
        const std::uint32_t status = plugin_->sendCommand(command, in, inLength, out, outLength, &progress);
        const bool isText = Pel_Util::stricmp(command, "set") == 0 || Pel_Util::stricmp(command, "get") == 0;
        std::string input;
        if (isText && in) input = "inbuf=" + withoutPassword({static_cast<const char*>(in), inLength}) + ", ";
        return noted(status, "sendCommand(cmd=%s, %sinbuflen=%u, outbuflen=%u)", command, input.c_str(),
                     inLength, outLength ? *outLength : 0);
    });
}

std::uint32_t Target::getOption(const char* key, std::string& value, std::uint32_t room) {
    return run("getOption", [&] {
        // Plug-ins cut or refuse a text that doesn't fit, but the caller is to learn its full length.
        constexpr std::uint32_t kUsualRoom = 65536;
        std::string buffer(std::max(room, kUsualRoom), '\0');
        auto length = static_cast<std::uint32_t>(buffer.size());
        const std::uint32_t status = plugin_->getOption(key, buffer.data(), &length);
        if (!PELJTAG_FAILED(status)) value = buffer.c_str();
        return status;
    });
}

std::uint32_t Target::setOption(const char* key, const char* value) {
    return run("setOption", [&] { return plugin_->setOption(key, value); });
}

std::uint32_t Target::autodetect() {
    return run("autodetect", [&] {
        std::uint32_t count = 0;
        if (PELJTAG_FAILED(interrogate()) || PELJTAG_FAILED(getDeviceCount(&count))) return PELJTAG_FAILURE;
        for (std::uint32_t device = 0; device < count; ++device) {
            std::uint32_t idcode = 0;
            getDeviceIdcode(device, &idcode);
            const DeviceDB& devices = session_.devices();
            const IDCode code(idcode);
            setIRLength(device, devices.knows(code) ? devices.getRecord(code).getIRLen() : 0);
        }
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t Target::interrogate() {
    return run("interrogate", [this] { return noted(plugin_->scanJTAGChain(), "interrogate()"); });
}

std::uint32_t Target::getDeviceCount(std::uint32_t* count) {
    *count = 0;
    return run("getDeviceCount", [&] {
        *count = plugin_->getDeviceCount();
        Logger::logger.printLog(3, "getDeviceCount() returning %u\n", *count);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t Target::setDeviceCount(std::uint32_t count) {
    return run("setDeviceCount",
               [&] { return noted(plugin_->setDeviceCount(count), "setDeviceCount(count=%u)", count); });
}

std::uint32_t Target::getBypassCmd(std::uint32_t device, std::string& bypass) {
    return run("getBypassCmd", [&] {
        std::uint32_t length = 0;
        const std::uint32_t status = getIRLength(device, &length);
        bypass.append(length, '1');
        return status;
    });
}

std::uint32_t Target::setBypassCmd(std::uint32_t, const char*) {
    return run("setBypassCmd", [this] {
        sendError("The bypass instruction is all ones and cannot be changed.\n");
        return PELJTAG_FAILURE;
    });
}

std::uint32_t Target::getIRLength(std::uint32_t device, std::uint32_t* length) {
    *length = 0;
    return run("getIRLength", [&] {
        *length = plugin_->getIRLength(device);
        Logger::logger.printLog(3, "getIRLength(deviceIndex=%u) returning %u\n", device, *length);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t Target::setIRLength(std::uint32_t device, std::uint32_t length) {
    return run("setIRLength", [&] {
        if (length > kLongestIr) {
            sendError("The IR length " + std::to_string(length) + " is out of range.  The longest is " +
                      std::to_string(kLongestIr) + ".\n");
            return PELJTAG_FAILURE;
        }
        return noted(plugin_->setIRLength(device, length), "setIRLength(deviceIndex=%u, irlen=%u)", device,
                     length);
    });
}

std::uint32_t Target::getDeviceIdcode(std::uint32_t device, std::uint32_t* idcode) {
    *idcode = 0;
    return run("getDeviceIdcode", [&] {
        *idcode = plugin_->getDeviceID(device);
        Logger::logger.printLog(3, "getDeviceIdcode(deviceIndex=%u) returning %x\n", device, *idcode);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t Target::setDeviceIdcode(std::uint32_t device, std::uint32_t idcode) {
    return run("setDeviceIdcode", [&] {
        return noted(plugin_->setDeviceID(device, idcode), "setDeviceID(deviceIndex=%u, idcode=%x)", device,
                     idcode);
    });
}

std::uint32_t Target::navigate(std::uint32_t state, std::uint32_t clocks, std::uint32_t microseconds) {
    return run("navigate", [&] {
        const std::uint32_t status = plugin_->navigateTAP(state, clocks, microseconds);
        return noted(status, "nagivateTAP(newState=%s, clockRepeat=%u, microSeconds=%u)",
                     tapStateName(state).c_str(), clocks, microseconds);
    });
}

std::uint32_t Target::endScan() {
    return run("endScan", [this] {
        const std::uint32_t state = plugin_->getTAPState();
        const bool isAtRest = state == PELJTAG_RUN_TEST_IDLE || state == PELJTAG_TEST_LOGIC_RESET;
        return isAtRest ? PELJTAG_SUCCESS : plugin_->navigateTAP(PELJTAG_RUN_TEST_IDLE, 0, 0);
    });
}

std::uint32_t Target::shiftChainIR(const Shift& shift) { return run(kChainIR, shift); }
std::uint32_t Target::shiftDeviceIR(const Shift& shift, std::uint32_t device) {
    return run(kDeviceIR, shift, device);
}
std::uint32_t Target::shiftChainDR(const Shift& shift) { return run(kChainDR, shift); }
std::uint32_t Target::shiftDeviceDR(const Shift& shift, std::uint32_t device) {
    return run(kDeviceDR, shift, device);
}

std::uint32_t Target::flush() {
    return run("flush", [this] {
        // Cables that hold nothing back lack this step. Programs flush them all the same, so only the status
        // tells.
        PluginComplaint::told();
        return noted(plugin_->flush(), "flush()");
    });
}

std::uint32_t Target::completeWrites() {
    if (!std::exchange(hasWritten_, false)) return PELJTAG_SUCCESS;
    return runAlways("completeWrites", [this] {
        const std::uint32_t status = noted(plugin_->flush(), "flush()");
        return status == PELJTAG_NOTHING_HELD_BACK ? PELJTAG_SUCCESS : status;
    });
}

std::uint32_t Target::setPin(std::uint32_t pin, std::uint32_t value) {
    return run("setPin",
               [&] { return noted(plugin_->setPin(pin, value), "setPin(pin=%u, value=%u)", pin, value); });
}

std::uint32_t Target::getPin(std::uint32_t pin, std::uint32_t* value) {
    return run("getPin", [&] {
        const std::uint32_t status = plugin_->getPin(pin, value);
        return noted(status, "getPin(pin=%u, *value=%u)", pin, *value);
    });
}

std::uint32_t Target::pulsePin(std::uint32_t pin, std::uint32_t count) {
    return run("pulsePin", [&] {
        return noted(plugin_->pulsePin(pin, count), "pulsePin(pin=%u, count=%u)", pin, count);
    });
}

std::uint32_t Target::waitTime(std::uint32_t microseconds) {
    return run("waitTime",
               [&] { return noted(plugin_->waitTime(microseconds), "waitTime(us=%u)", microseconds); });
}

std::uint32_t Target::setWaitTimeAndRetries(std::uint32_t microseconds, std::uint32_t retries) {
    return run("setWaitTimeAndRetries", [&] {
        return noted(plugin_->setWaitTimeAndRetries(microseconds, retries),
                     "setWaitTimeAndRetries(us=%u, retries=%u)", microseconds, retries);
    });
}

std::uint32_t Target::isFileOutput(std::uint32_t* isFile) {
    return run("isFileOutput", [&] {
        const std::uint32_t status = plugin_->isFileOutput(isFile);
        return noted(status, "isFileOutput(isFile=%u)", *isFile);
    });
}

std::uint32_t Target::writeComment(const char* text) {
    return run("writeComment",
               [&] { return noted(plugin_->writeComment(text), "writeComment(text=%s)", text); });
}

std::uint32_t Target::writeHeader(const char* text) {
    return run("writeHeader",
               [&] { return noted(plugin_->writeHeader(text), "writeHeader(text=%s)", text); });
}

std::uint32_t Target::scanEndState(std::uint32_t mode, std::int32_t state) {
    return run("scanEndState", [&] {
        return noted(plugin_->scanEndState(mode, state), "scanEndState(mode=%u, state=%d)", mode, state);
    });
}

std::uint32_t Target::startOperation(std::uint32_t retry) {
    return run("startOperation",
               [&] { return noted(plugin_->startOperation(retry), "startOperation(retry=%u)", retry); });
}

}  // namespace PelRT
