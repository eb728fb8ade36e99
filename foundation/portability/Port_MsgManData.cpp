#include "foundation/portability/Port_MsgManData.h"

#include "foundation/portability/Port_MsgDispatcher.h"
#include "foundation/portability/Port_MsgManDefault.h"

void Port_MsgManData::issue(Type type, const char* format, Values values) const {
    switch (type) {
        case Type::Error:
            return Port_MsgDispatcher::issueErrorMsg(origin_, format, values);
        case Type::Warning:
            return Port_MsgDispatcher::issueWarningMsg(origin_, format, values);
        case Type::Status:
            return Port_MsgDispatcher::issueStatusMsg(origin_, format, values);
        case Type::Debug:
            return Port_MsgDispatcher::issueDebugMsg(origin_, format, values);
        case Type::Info:
            return Port_MsgDispatcher::issueInfoMsg(origin_, format, values);
        default:
            return Port_MsgDispatcher::issueInternalMsg(origin_, format, values);
    }
}

void Port_MsgManData::issue(Type type, int number, Values values) const {
    switch (type) {
        case Type::Error:
            return Port_MsgDispatcher::issueErrorMsgByNum(origin_, number, values);
        case Type::Warning:
            return Port_MsgDispatcher::issueWarningMsgByNum(origin_, number, values);
        case Type::Status:
            return Port_MsgDispatcher::issueStatusMsgByNum(origin_, number, values);
        case Type::Debug:
            return Port_MsgDispatcher::issueDebugMsgByNum(origin_, number, values);
        case Type::Info:
            return Port_MsgDispatcher::issueInfoMsgByNum(origin_, number, values);
        default:
            return Port_MsgDispatcher::issueInternalMsgByNum(origin_, number, values);
    }
}

namespace {

// Without a dispatcher the message goes to the console all the same: the user must learn why the
// program is gone.
[[noreturn]] void endAfter(int exitCode, auto issueTo, auto showOn) {
    if (const auto dispatcher = Port_MsgDispatcher::installed()) {
        issueTo(*dispatcher);
        dispatcher->setExitVal(exitCode);
        dispatcher->abort();
    } else {
        Port_MsgManDefault console(nullptr);
        showOn(console);
    }
    Port_MsgDispatcher::exit(exitCode);
}

}  // namespace

void Port_MsgManData::issueAndEnd(Type type, int exitCode, const char* format, Values values) const {
    const bool user = type == Type::UserFatal;
    endAfter(
        exitCode,
        [&](auto& dispatcher) {
            user ? dispatcher.issueUserFatalMsg(origin_, exitCode, format, values)
                 : dispatcher.issueFatalMsg(origin_, exitCode, format, values);
        },
        [&](auto& console) {
            user ? console.msgUserFatal(origin_, format, values) : console.msgFatal(origin_, format, values);
        });
}

void Port_MsgManData::issueAndEnd(Type type, int exitCode, int number, Values values) const {
    const bool user = type == Type::UserFatal;
    endAfter(
        exitCode,
        [&](auto& dispatcher) {
            user ? dispatcher.issueUserFatalMsgByNum(origin_, exitCode, number, values)
                 : dispatcher.issueFatalMsgByNum(origin_, exitCode, number, values);
        },
        [&](auto& console) {
            user ? console.msgUserFatalByNum(origin_, number, values)
                 : console.msgFatalByNum(origin_, number, values);
        });
}
