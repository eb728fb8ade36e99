#pragma once

#include <functional>
#include <string>
#include <utility>

#include "foundation/portability/components/CommonI_IRefCount.h"
#include "foundation/portability/messages/UtilI_IMessageDispatcher.h"
#include "platform/Export.h"

// The way to the installed message dispatcher: each operation of UtilI::IMessageDispatcher, which
// describes them, as a static function of the same name. For use from any thread.
//
// While none is installed, the first call says so on standard error; all of them do nothing and answer
// 0, false, null or an empty list.
class Port_MsgDispatcher {
public:
    // initialize installs a dispatcher that has been started, and finalize takes it out again.
    DORVEL_API static void initialize(UtilI::IMessageDispatcher* dispatcher);
    DORVEL_API static void finalize(UtilI::IMessageDispatcher* dispatcher);
    // The installed dispatcher, held for as long as the caller needs it. It is empty, without a word, when
    // there is none.
    DORVEL_API static CommonI::RefCountPtr<UtilI::IMessageDispatcher> installed();

    DORVEL_API static int getExitVal();  // -1 without a dispatcher
    // Ends the process, in any case.
    [[noreturn]] DORVEL_API static void exit(int status);
    // The status to end the process with for an exit value. The system keeps only 8 bits of it, and a failure
    // must not become success.
    static constexpr int exitStatus(int value) { return value != 0 && (value & 0xFF) == 0 ? 1 : value; }

    // Hands the installed dispatcher to `operation` and answers what that does.
    template <class Operation>
    static auto ask(Operation operation) {
        const auto dispatcher = installed();
        if (dispatcher) return operation(*dispatcher);
        noticeNone();
        return std::invoke_result_t<Operation, UtilI::IMessageDispatcher&>();
    }

#define PORT_FORWARD(operation)                                                 \
    template <class... Arguments>                                               \
    static auto operation(Arguments&&... arguments) {                           \
        return ask([&](UtilI::IMessageDispatcher& dispatcher) {                 \
            return dispatcher.operation(std::forward<Arguments>(arguments)...); \
        });                                                                     \
    }
    PORT_FORWARD(getMsgHeader)

    PORT_FORWARD(getDefaultMsgMan)
    PORT_FORWARD(addMsgMan)
    PORT_FORWARD(removeMsgMan)
    PORT_FORWARD(containsMsgMan)
    PORT_FORWARD(getAllMsgMans)

    PORT_FORWARD(setExitVal)
    PORT_FORWARD(getDefaultAbortFn)
    PORT_FORWARD(setAbort)
    PORT_FORWARD(unsetAbort)
    PORT_FORWARD(abort)

    PORT_FORWARD(setMaxLineWidth)
    PORT_FORWARD(enable)
    PORT_FORWARD(disable)
    PORT_FORWARD(isEnabled)

    PORT_FORWARD(translateMsg)
    PORT_FORWARD(translateMsgVa)
    PORT_FORWARD(translateMsgSubClass)
    PORT_FORWARD(translateMsgSubClassVa)
    PORT_FORWARD(printMsg)
    PORT_FORWARD(output)

    PORT_FORWARD(issueStatusMsg)
    PORT_FORWARD(issueErrorMsg)
    PORT_FORWARD(issueInfoMsg)
    PORT_FORWARD(issueWarningMsg)
    PORT_FORWARD(issueInternalMsg)
    PORT_FORWARD(issueFatalMsg)
    PORT_FORWARD(issueUserFatalMsg)
    PORT_FORWARD(issueDebugMsg)
    PORT_FORWARD(issueStatusMsgByNum)
    PORT_FORWARD(issueErrorMsgByNum)
    PORT_FORWARD(issueInfoMsgByNum)
    PORT_FORWARD(issueWarningMsgByNum)
    PORT_FORWARD(issueInternalMsgByNum)
    PORT_FORWARD(issueFatalMsgByNum)
    PORT_FORWARD(issueUserFatalMsgByNum)
    PORT_FORWARD(issueDebugMsgByNum)

    PORT_FORWARD(getStatCount)
    PORT_FORWARD(getErrCount)
    PORT_FORWARD(getWarnCount)
    PORT_FORWARD(getInfoCount)
    PORT_FORWARD(getIntCount)
    PORT_FORWARD(getFatalCount)
    PORT_FORWARD(getUserFatalCount)
    PORT_FORWARD(getDbgCount)
    PORT_FORWARD(resetStatCount)
    PORT_FORWARD(resetErrCount)
    PORT_FORWARD(resetWarnCount)
    PORT_FORWARD(resetInfoCount)
    PORT_FORWARD(resetIntCount)
    PORT_FORWARD(resetFatalCount)
    PORT_FORWARD(resetUserFatalCount)
    PORT_FORWARD(resetDbgCount)

    PORT_FORWARD(getCopyright)
    PORT_FORWARD(loadMsgs)
    PORT_FORWARD(lookupMsg)
    PORT_FORWARD(lookupMsgByNum)
    PORT_FORWARD(lookupMsgTranslation)
    PORT_FORWARD(lookupMsgTranslationByNum)
    PORT_FORWARD(lookupMsgSubClass)
    PORT_FORWARD(lookupMsgSubClassByNum)
    PORT_FORWARD(parseMsg)
    PORT_FORWARD(parseMsgByNum)
    PORT_FORWARD(parseMsgSubClass)
    PORT_FORWARD(parseMsgSubClassByNum)

    PORT_FORWARD(turnOnFiltering)
    PORT_FORWARD(turnOffFiltering)
    PORT_FORWARD(turnOnXmlMsg)
    PORT_FORWARD(isFilteringOn)
    PORT_FORWARD(controlMessageProcessing)
    PORT_FORWARD(turnOnDIPCMessages)
    PORT_FORWARD(setDIPCMessagesPort)
    PORT_FORWARD(setDIPCMessagesHost)
    PORT_FORWARD(retrieveLocalizedMsgStr)
#undef PORT_FORWARD

private:
    DORVEL_API static void noticeNone();
    // What noticeNone() gives as the reason.
    static void explainNone(const std::string& reason);
    friend class Port_MsgManInit;
};
