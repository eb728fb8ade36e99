/*
 * Carries a message from an issue call to the matching operation of the installed dispatcher.
 * Ordinary types are looked up in a table and sent through Port_MsgDispatcher::ask, which drops
 * them when there is no dispatcher. Fatal and UserFatal go through endAfter instead, which shows
 * them in either case and never returns.
 */
#include "foundation/portability/messages/Port_MsgManData.h"

#include <algorithm>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManDefault.h"

namespace {

using Port::MsgArguments;
using Port::MsgOrigin;
using Port::MsgType;
using Dispatcher = UtilI::IMessageDispatcher;

struct IssueOperations {
    MsgType type;
    void (Dispatcher::*byFormat)(const MsgOrigin&, const char* format, MsgArguments);
    void (Dispatcher::*byNumber)(const MsgOrigin&, int number, MsgArguments);
};
// Searched by type, so the order of the rows is free. Fatal and UserFatal are left out because
// their operations also take an exit code.
constexpr IssueOperations kIssueOperations[] = {
    {MsgType::Internal, &Dispatcher::issueInternalMsg, &Dispatcher::issueInternalMsgByNum},
    {MsgType::Error, &Dispatcher::issueErrorMsg, &Dispatcher::issueErrorMsgByNum},
    {MsgType::Warning, &Dispatcher::issueWarningMsg, &Dispatcher::issueWarningMsgByNum},
    {MsgType::Status, &Dispatcher::issueStatusMsg, &Dispatcher::issueStatusMsgByNum},
    {MsgType::Info, &Dispatcher::issueInfoMsg, &Dispatcher::issueInfoMsgByNum},
    {MsgType::Debug, &Dispatcher::issueDebugMsg, &Dispatcher::issueDebugMsgByNum},
};

const IssueOperations& operationsFor(MsgType type) {
    // The result of the search is used unchecked, so the type must have a row. The issue calls
    // pass fixed types that do, and issueErrwarn filters its type first.
    return *std::ranges::find(kIssueOperations, type, &IssueOperations::type);
}

// Without a dispatcher the message goes to the console all the same: the user must learn why the
// program is gone.
[[noreturn]] void endAfter(int exitCode, auto issueTo, auto showOn) {
    if (const auto dispatcher = Port_MsgDispatcher::installed()) {
        issueTo(*dispatcher);
        // abort() takes no exit code, so the value has to be set before it.
        dispatcher->setExitVal(exitCode);
        dispatcher->abort();
    } else {
        Port_MsgManDefault console(nullptr);
        showOn(console);
    }
    // Also reached when abort() returns, which keeps the promise of noreturn.
    Port_MsgDispatcher::exit(exitCode);
}

}  // namespace

void Port_MsgManData::issue(Type type, const char* format, Values values) const {
    const auto issue = operationsFor(type).byFormat;
    // Capturing by reference is enough: ask runs the operation before it returns, while the
    // caller's list of values still exists.
    Port_MsgDispatcher::ask([&](Dispatcher& dispatcher) { (dispatcher.*issue)(origin_, format, values); });
}

void Port_MsgManData::issue(Type type, int number, Values values) const {
    const auto issue = operationsFor(type).byNumber;
    Port_MsgDispatcher::ask([&](Dispatcher& dispatcher) { (dispatcher.*issue)(origin_, number, values); });
}

void Port_MsgManData::issueAndEnd(Type type, int exitCode, const char* format, Values values) const {
    const bool user = type == Type::UserFatal;
    endAfter(
        exitCode,
        [&](auto& dispatcher) {
            user ? dispatcher.issueUserFatalMsg(origin_, exitCode, format, values)
                 : dispatcher.issueFatalMsg(origin_, exitCode, format, values);
        },
        [&](auto& console) {
            // The console only shows the message; ending with the exit code is left to endAfter.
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
