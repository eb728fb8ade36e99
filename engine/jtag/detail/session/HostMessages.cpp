#include "engine/jtag/detail/session/HostMessages.h"

#include <mutex>
#include <utility>
#include <vector>

#include "engine/util/Logger.h"
#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManDefault.h"
#include "foundation/portstd/Port_WideText.h"

namespace PelRT {
namespace {

std::uint32_t sessionTypeOf(Port::MsgType type) {
    switch (type) {
        case Port::MsgType::Error:
        case Port::MsgType::Internal:
        case Port::MsgType::Fatal:
        case Port::MsgType::UserFatal:
        case Port::MsgType::Exception:
            return PEL_MSG_ERROR;
        case Port::MsgType::Warning:
            return PEL_MSG_WARNING;
        case Port::MsgType::Status:
        case Port::MsgType::Info:
            return PEL_MSG_INFO;
        case Port::MsgType::Debug:
            return PEL_MSG_DEBUG;
    }
    return PEL_MSG_NOISE;
}

// Stands in the host layer's message dispatcher where the console was.
class Interceptor final : public Port_MsgManDefault {
public:
    Interceptor() : Port_MsgManDefault(nullptr), console_(Port_MsgDispatcher::getDefaultMsgMan()) {
        Port_MsgDispatcher::addMsgMan(this);
        if (console_) Port_MsgDispatcher::removeMsgMan(console_);
    }

    void giveConsoleBack() {
        if (console_) Port_MsgDispatcher::addMsgMan(console_);
        Port_MsgDispatcher::removeMsgMan(this);
    }

    void add(std::shared_ptr<const MessageSink> sink) {
        const std::lock_guard lock(mutex_);
        sinks_.push_back(std::move(sink));
    }
    void remove(const std::shared_ptr<const MessageSink>& sink) {
        const std::lock_guard lock(mutex_);
        std::erase(sinks_, sink);
    }

    void msgWrite(MsgType type, const wchar_t* text) override {
        const std::string line = Port::toUtf8(text);
        Logger::logger.printLog(2, "Tambor: %s", line.c_str());
        std::vector<std::shared_ptr<const MessageSink>> sinks;
        {
            const std::lock_guard lock(mutex_);
            sinks = sinks_;  // a session's function may create or destroy sessions
        }
        for (const auto& sink : sinks) sink->send(sessionTypeOf(type), line.c_str());
        // The last words of a program must reach somebody.
        const bool isLast = type == MsgType::Fatal || type == MsgType::UserFatal;
        if (sinks.empty() && isLast && console_) console_->msgWrite(type, text);
    }

private:
    Port_MsgMan* console_;
    std::mutex mutex_;
    std::vector<std::shared_ptr<const MessageSink>> sinks_;
};

// Never destroyed, because programs may destroy sessions after the library's static objects are gone.
Interceptor& interceptor() {
    static Interceptor& instance = *new Interceptor;
    static const struct AtTheEnd {
        ~AtTheEnd() { instance.giveConsoleBack(); }
    } atTheEnd;
    return instance;
}

}  // namespace

HostMessages::HostMessages(std::shared_ptr<const MessageSink> sink) : sink_(std::move(sink)) {
    Interceptor& all = interceptor();
    if (sink_) all.add(sink_);
}

HostMessages::~HostMessages() {
    if (sink_) interceptor().remove(sink_);
}

}  // namespace PelRT
