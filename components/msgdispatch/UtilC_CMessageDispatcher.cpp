#include "components/msgdispatch/UtilC_CMessageDispatcher.h"

#include <algorithm>

#include "components/msgdispatch/MessageText.h"
#include "foundation/portability/Port_MsgDispatcher.h"
#include "foundation/portability/Port_MsgManData.h"
#include "foundation/portstd/Port_WideText.h"
#include "foundation/thread/Port_ThrGuard.h"

namespace UtilC {
namespace {

// How messages of a type are handled.
struct TypeRules {
    void (Port_MsgMan::*byFormat)(const Port::MsgOrigin&, const char*, Port::MsgArguments);
    void (Port_MsgMan::*byNumber)(const Port::MsgOrigin&, int, Port::MsgArguments);
    bool alwaysPasses;  // also while messages are disabled
};

const TypeRules& rulesOf(Port::MsgType type) {
    static constexpr TypeRules kRules[] = {
        {&Port_MsgMan::msgError, &Port_MsgMan::msgErrorByNum, false},
        {&Port_MsgMan::msgWarning, &Port_MsgMan::msgWarningByNum, false},
        {&Port_MsgMan::msgStatus, &Port_MsgMan::msgStatusByNum, false},
        {&Port_MsgMan::msgDebug, &Port_MsgMan::msgDebugByNum, false},
        {&Port_MsgMan::msgInternal, &Port_MsgMan::msgInternalByNum, false},
        {&Port_MsgMan::msgFatal, &Port_MsgMan::msgFatalByNum, true},
        {&Port_MsgMan::msgUserFatal, &Port_MsgMan::msgUserFatalByNum, true},
        {&Port_MsgMan::msgInfo, &Port_MsgMan::msgInfoByNum, false},
    };
    return kRules[static_cast<std::size_t>(type)];
}

}  // namespace

void CMessageDispatcher::startUp() {
    // Other threads may use the dispatcher, and what it has handed out, until the process has gone.
    static auto& kept = *new CommonI::RefCountPtr<UtilI::IMessageDispatcher>;
    kept = CommonI::RefCountPtr<UtilI::IMessageDispatcher>(this);
}

void CMessageDispatcher::shutDown() {}

void CMessageDispatcher::exit(int status) {
    std::exit(Port_MsgDispatcher::exitStatus(status));
}

bool CMessageDispatcher::addMsgMan(Port_MsgMan* manager) {
    const Port_ThrGuard guard(lock_);
    managers_.push_back(manager);
    return true;
}

bool CMessageDispatcher::removeMsgMan(Port_MsgMan* manager) {
    const Port_ThrGuard guard(lock_);
    const auto found = std::ranges::find(managers_, manager);
    if (found == managers_.end()) return false;
    managers_.erase(found);
    return true;
}

bool CMessageDispatcher::containsMsgMan(Port_MsgMan* manager) {
    return std::ranges::count(getAllMsgMans(), manager) > 0;
}

Port_MsgManList CMessageDispatcher::getAllMsgMans() {
    const Port_ThrGuard guard(lock_);
    return managers_;
}

template <class Operation>
void CMessageDispatcher::forEachManager(Operation operation) {
    const Port_ThrGuard guard(lock_);
    for (std::size_t next = 0; next < managers_.size();) {
        Port_MsgMan* const manager = managers_[next];
        operation(*manager);
        // It may have added and removed some, also itself.
        if (next < managers_.size() && managers_[next] == manager) ++next;
    }
}

void CMessageDispatcher::setMaxLineWidth(int width) {
    forEachManager([&](Port_MsgMan& manager) { manager.setMaxLineWidth(width); });
}

void CMessageDispatcher::issue(MsgType type, const Origin& origin, const Issued& message) {
    const Port_ThrGuard guard(lock_);
    const TypeRules& rules = rulesOf(type);
    if (!isEnabled() && !rules.alwaysPasses) return;
    counts_.count(type);
    counts_.countShown(type);
    forEachManager([&](Port_MsgMan& manager) {
        message.format ? (manager.*rules.byFormat)(origin, message.format, message.arguments)
                       : (manager.*rules.byNumber)(origin, message.number, message.arguments);
    });
}

void CMessageDispatcher::printMsg(MsgType type, const wchar_t* text, int number, const Origin& origin,
                                  bool suppress, bool count) {
    const Port_ThrGuard guard(lock_);
    if (count) counts_.count(type);
    if (suppress) return;
    if (count) counts_.countShown(type);
    forEachManager([&](Port_MsgMan& manager) { manager.printMsg(type, text, number, origin); });
}

void CMessageDispatcher::printMsg(MsgType type, const wchar_t* text, int number, const Origin& origin) {
    const Port_ThrGuard guard(lock_);
    if (number != 0 && !lookupMsgByNum(origin.application, number)) return;
    printMsg(type, text, number, origin, false, true);
}

void CMessageDispatcher::printMsg(MsgType type, const wchar_t* text, const Origin& origin) {
    const Port_ThrGuard guard(lock_);
    counts_.count(type);
    counts_.countShown(type);
    forEachManager([&](Port_MsgMan& manager) { manager.printMsg(type, text, origin); });
}

wchar_t* CMessageDispatcher::getCopyright() {
    return Port::strtowcs("Dorvel tools for boundary scan");
}

// Filters, logs and listeners are not offered yet.
bool CMessageDispatcher::turnOnFiltering(const char*, const char*) {
    return false;
}
void CMessageDispatcher::turnOffFiltering() {}
bool CMessageDispatcher::isFilteringOn() {
    return false;
}
bool CMessageDispatcher::turnOnXmlMsg(const char*, bool) {
    return false;
}
void CMessageDispatcher::turnOnDIPCMessages(bool) {}
void CMessageDispatcher::setDIPCMessagesPort(unsigned int) {}
void CMessageDispatcher::setDIPCMessagesHost(const char*) {}
bool CMessageDispatcher::controlMessageProcessing(const char*) {
    return false;
}

}  // namespace UtilC
