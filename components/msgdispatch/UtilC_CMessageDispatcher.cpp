/*
 * Takes messages through counting, filtering, logging and display under one recursive lock, so
 * that they don't mix and a manager can issue more from inside its own call. issue decides by a
 * table of rules per type what happens, and asks the filter before it shows a message that may be
 * hidden. The printMsg overloads take texts that are finished already. Display ends in
 * forEachManager, which copes with managers that come and go during the pass.
 */
#include "components/msgdispatch/UtilC_CMessageDispatcher.h"

#include <algorithm>

#include "components/msgdispatch/catalogue/MessageText.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/thread/Port_ThrGuard.h"

namespace UtilC {
namespace {

// How messages of a type are handled.
struct TypeRules {
    enum Care {
        ShownOnly,
        Logged,
        Filtered,  // a filter may hide it; it is logged as well
    };
    void (Port_MsgMan::*byFormat)(const Port::MsgOrigin&, const char*, Port::MsgArguments);
    void (Port_MsgMan::*byNumber)(const Port::MsgOrigin&, int, Port::MsgArguments);
    Care care;
    bool endsProcess = false;
};

// The row is picked by the enumerator's value, so the rows must keep the order of Port::MsgType,
// and a type without a row must not come here. printMsg handles its types without asking for
// rules.
const TypeRules& rulesOf(Port::MsgType type) {
    static constexpr TypeRules kRules[] = {
        {&Port_MsgMan::msgError, &Port_MsgMan::msgErrorByNum, TypeRules::Filtered},
        {&Port_MsgMan::msgWarning, &Port_MsgMan::msgWarningByNum, TypeRules::Filtered},
        {&Port_MsgMan::msgStatus, &Port_MsgMan::msgStatusByNum, TypeRules::ShownOnly},
        {&Port_MsgMan::msgDebug, &Port_MsgMan::msgDebugByNum, TypeRules::ShownOnly},
        {&Port_MsgMan::msgInternal, &Port_MsgMan::msgInternalByNum, TypeRules::Logged},
        {&Port_MsgMan::msgFatal, &Port_MsgMan::msgFatalByNum, TypeRules::Logged, true},
        {&Port_MsgMan::msgUserFatal, &Port_MsgMan::msgUserFatalByNum, TypeRules::Logged, true},
        {&Port_MsgMan::msgInfo, &Port_MsgMan::msgInfoByNum, TypeRules::Filtered},
    };
    return kRules[static_cast<std::size_t>(type)];
}

}  // namespace

void CMessageDispatcher::startUp() {
    // Other threads may use the dispatcher, and what it has handed out, until the process has gone.
    static auto& kept = *new CommonI::RefCountPtr<UtilI::IMessageDispatcher>;
    kept = CommonI::RefCountPtr<UtilI::IMessageDispatcher>(this);

    if (const char* const port = Port_Env::GetEnv("DIPC_MESSAGES_PORT")) {
        setDIPCMessagesPort(static_cast<unsigned>(UT_STR::AToI(port)));
        turnOnDIPCMessages(true);
    }
    const char* const log = Port_Env::GetEnv("XML_MSG_FILE");
    const char* const filter = Port_Env::GetEnv("XML_FILTER_FILE");
    if (log || filter)
        Port_MsgDispatcher::initialize(this);  // so that the user hears what is wrong with them
    // The log is opened first, so that a warning about an unreadable filter file can still be
    // logged.
    if (log) turnOnXmlMsg(log, true);
    if (filter) turnOnFiltering(filter, Port_Env::GetEnv("FILTER_APP_char *"));
}

void CMessageDispatcher::shutDown() {
    // Closed before the lock is tried, so that the log is finished even when another thread holds
    // the lock for good.
    log_.close();
    // A thread that is in a manager just now may never come out.
    if (lock_.tryLock() != Port::Thread::Success) return;
    listener_.close();
    lock_.unlock();
}

void CMessageDispatcher::exit(int status) { std::exit(Port_MsgDispatcher::exitStatus(status)); }

bool CMessageDispatcher::addMsgMan(Port_MsgMan* manager) {
    const Port_ThrGuard guard(lock_);
    // Numbers only grow, so adding at the end keeps the list sorted by number, which
    // forEachManager's search relies on. A manager added twice gets two places and each message
    // twice.
    managers_.push_back({++lastNumber_, manager});
    return true;
}

bool CMessageDispatcher::removeMsgMan(Port_MsgMan* manager) {
    const Port_ThrGuard guard(lock_);
    // Finds the earliest place; a manager that was added twice stays in the list with its second.
    const auto found = std::ranges::find(managers_, manager, &Entry::manager);
    if (found == managers_.end()) return false;
    managers_.erase(found);
    return true;
}

bool CMessageDispatcher::containsMsgMan(Port_MsgMan* manager) {
    return std::ranges::count(getAllMsgMans(), manager) > 0;
}

Port_MsgManList CMessageDispatcher::getAllMsgMans() {
    const Port_ThrGuard guard(lock_);
    Port_MsgManList managers;
    for (const Entry& entry : managers_) managers.push_back(entry.manager);
    return managers;
}

// Calls the operation for the managers present at the start that are still there when their turn
// comes. Say places 1, 2 and 3 exist and 2 removes and re-adds itself as 4: the search for the
// first number above 2 finds 3, and 4 lies above the limit of 3, so it waits for the next message.
template <class Operation>
void CMessageDispatcher::forEachManager(Operation operation) {
    const Port_ThrGuard guard(lock_);
    const std::uint64_t last = lastNumber_;
    // The operation may add and remove some, also its own.
    for (auto next = managers_.begin(); next != managers_.end() && next->number <= last;) {
        // Copied beforehand, because a change of the list by the operation may leave next and the
        // entry behind it invalid.
        const std::uint64_t number = next->number;
        operation(*next->manager);
        next = std::ranges::upper_bound(managers_, number, {}, &Entry::number);
    }
}

void CMessageDispatcher::setMaxLineWidth(int width) {
    forEachManager([&](Port_MsgMan& manager) { manager.setMaxLineWidth(width); });
}

void CMessageDispatcher::issue(MsgType type, const Origin& origin, const Issued& message) {
    const Port_ThrGuard guard(lock_);
    const TypeRules& rules = rulesOf(type);
    // A disabled dispatcher doesn't even count what it drops.
    if (!isEnabled() && !rules.endsProcess) return;
    counts_.count(type);
    if (rules.care != TypeRules::Filtered) show(type, origin, message);
    if (rules.care == TypeRules::ShownOnly) return;

    const Port_Message* const entry = message.format ? lookupMsg(origin.application, message.format)
                                                     : lookupMsgByNum(origin.application, message.number);
    const char* const format = message.format || !entry ? message.format : entry->getMsgAlias();
    // Turning arguments into text costs time that is spent only when a log, listener or filter
    // wants them.
    const bool isExamined = isRecording() || filter_;
    const auto arguments = isExamined ? Port::printArguments(format, message.arguments) : MessageArguments();
    const MessageRecord record = examine(type, origin, entry, arguments, message.arguments);
    // A hidden message isn't shown, but it still goes to the log with its mark below. What a
    // manager issues meanwhile is recorded before this message, as the nested call ends first.
    if (rules.care == TypeRules::Filtered && record.filter != FilterOp::Filter) show(type, origin, message);
    if (isRecording()) recordElement(messageElement(record, format, entry, arguments));
}

void CMessageDispatcher::show(MsgType type, const Origin& origin, const Issued& message) {
    const TypeRules& rules = rulesOf(type);
    counts_.countShown(type);
    forEachManager([&](Port_MsgMan& manager) {
        message.format ? (manager.*rules.byFormat)(origin, message.format, message.arguments)
                       : (manager.*rules.byNumber)(origin, message.number, message.arguments);
    });
}

bool CMessageDispatcher::isRecording() const { return log_.isOpen() || listener_.isOn(); }

MessageRecord CMessageDispatcher::examine(MsgType type, const Origin& origin, const Port_Message* message,
                                          const MessageArguments& arguments,
                                          std::optional<Arguments> values) const {
    MessageRecord record{type, origin, message ? message->getMsgNum() : 0};
    if (filter_ && filter_->isLoaded()) {
        record.filter = filter_->getFilterOp(origin.application, message, type, arguments, values);
    }
    record.delta = DeltaState::Unknown;
    if (previousRun_) {
        const bool isNew = previousRun_->isNew(origin.application, message, type, arguments);
        record.delta = isNew ? DeltaState::New : DeltaState::Old;
    }
    return record;
}

void CMessageDispatcher::recordElement(const std::string& element) {
    log_.append(element);
    if (listener_.isOn()) listener_.send(element);
}

// The flags are independent: with both set the message raises the total but not the shown count,
// with neither it is shown and counted nowhere. Filter, log and listener aren't asked.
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
    const Port_Message* const entry = number == 0 ? nullptr : lookupMsgByNum(origin.application, number);
    // An unknown number ends it here, before the message is counted.
    if (number != 0 && !entry) return;
    counts_.count(type);

    MessageRecord record{type, origin, number};
    if (entry && log_.isOpen()) {
        // The log wants the arguments apart, which a finished text no longer has. They come from
        // the translation made earlier; if there was none, the message stays counted but is
        // neither logged nor shown.
        const auto arguments = translations_.find(origin.application, number, text);
        if (!arguments) return;
        record = examine(type, origin, entry, *arguments, {});
        recordElement(messageElement(record, entry->getMsgAlias(), entry, *arguments));
    } else {
        // Without a log, or with number 0, the filter judges the text itself.
        const bool isHidden = isFilteringOn() && filter_->isFiltered(origin.application, number, type, text);
        record.filter = isHidden ? FilterOp::Filter : FilterOp::None;
        if (isRecording()) recordElement(textElement(record, text));
    }
    if (record.filter == FilterOp::Filter) return;
    counts_.countShown(type);
    forEachManager([&](Port_MsgMan& manager) { manager.printMsg(type, text, number, origin); });
}

void CMessageDispatcher::printMsg(MsgType type, const wchar_t* text, const Origin& origin) {
    const Port_ThrGuard guard(lock_);
    counts_.count(type);
    counts_.countShown(type);
    forEachManager([&](Port_MsgMan& manager) { manager.printMsg(type, text, origin); });
}

void CMessageDispatcher::output(MsgType type, const wchar_t* const* lines, int count) {
    forEachManager([&](Port_MsgMan& manager) { manager.output(type, lines, count); });
}

}  // namespace UtilC
