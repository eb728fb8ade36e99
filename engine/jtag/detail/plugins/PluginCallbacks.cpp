#include "engine/jtag/detail/plugins/PluginCallbacks.h"

#include "engine/jtag/detail/session/SessionRegistry.h"
#include "engine/util/Logger.h"

namespace PelRT {
namespace {

constexpr PelPluginCallbacks kCallbacks = {
    [](std::uint32_t handle, std::uint32_t type, const char* text) {
        const std::shared_ptr<Session> session = SessionRegistry::instance().find(handle);
        if (!session || !text) return;
        session->sendMessage(type, text);
        if (type == PEL_MSG_ERROR) PluginComplaint::told();
    },
    [](std::uint32_t level, const char* format, std::va_list arguments) {
        const auto logLevel = static_cast<std::int32_t>(level);
        if (level > PluginComplaint::kLeastLevel || !format) {
            return Logger::logger.vprintLog(logLevel, format, arguments);
        }
        const std::string text = Logger::formatted(format, arguments);
        PluginComplaint::log(level, text);
        Logger::logger.printLog(logLevel, "%s", text.c_str());
    },
    [](std::uint32_t level, const char* label, const void* buffer, std::uint32_t bitCount) {
        Logger::logger.dumpBuffer(static_cast<std::int32_t>(level), label,
                                  static_cast<const unsigned char*>(buffer), bitCount);
    },
    [](const char* operation) { Logger::logger.logMethodEntry(operation); },
    [](const char* result) { Logger::logger.logMethodExit(result); },
};

}  // namespace

const PelPluginCallbacks& engineCallbacks() { return kCallbacks; }

PluginComplaint::~PluginComplaint() {
    current_ = outer_;
    if (isTold_) told();
}

void PluginComplaint::told() {
    if (current_) current_->isTold_ = true;
}

void PluginComplaint::log(std::uint32_t level, const std::string& text) {
    if (!current_ || level > current_->level_) return;
    current_->level_ = level;
    current_->logged_ = text;
}

}  // namespace PelRT
