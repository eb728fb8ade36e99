/*
 * Offers plug-ins one constant table of functions through which they reach the engine's log and,
 * by handle, their session. The functions capture nothing, so whatever they need comes in with the
 * call.
 */
#include "engine/jtag/detail/PluginCallbacks.h"

#include "engine/jtag/detail/SessionRegistry.h"
#include "engine/util/Logger.h"

namespace PelRT {
namespace {

constexpr PelPluginCallbacks kCallbacks = {
    [](std::uint32_t handle, std::uint32_t type, const char* text) {
        // The shared pointer keeps the session alive until the message is delivered. With an
        // unknown handle or a null text the message is dropped silently.
        const std::shared_ptr<Session> session = SessionRegistry::instance().find(handle);
        if (session && text) session->sendMessage(type, text);
    },
    [](std::uint32_t level, const char* format, std::va_list arguments) {
        Logger::logger.vprintLog(static_cast<std::int32_t>(level), format, arguments);
    },
    [](std::uint32_t level, const char* label, const void* buffer, std::uint32_t bitCount) {
        Logger::logger.dumpBuffer(static_cast<std::int32_t>(level), label,
                                  static_cast<const unsigned char*>(buffer), bitCount);
    },
    [](const char* operation) { Logger::logger.logMethodEntry(operation); },
    [](const char* result) { Logger::logger.logMethodExit(result); },
};

}  // namespace

const PelPluginCallbacks& engineCallbacks() {
    return kCallbacks;
}

}  // namespace PelRT
