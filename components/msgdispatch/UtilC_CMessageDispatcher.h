/*
 * Declares the dispatcher that turns calls from the program into counted, filtered, logged and
 * shown messages. The issuing calls only pack their arguments and hand them to issue with their
 * type, so a rule for a type belongs there and not in the wrappers. The services that the
 * environment or a caller turns on sit in members of their own, which issue and printMsg ask as a
 * message passes. Managers are held by plain pointer and must outlive their place in the list.
 * Some members declared before lock_ are also used without it; those after it need it.
 */
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "components/msgdispatch/MessageCounts.h"
#include "components/msgdispatch/ProcessEnd.h"
#include "components/msgdispatch/catalogue/MessageCatalogues.h"
#include "components/msgdispatch/catalogue/TranslationCache.h"
#include "components/msgdispatch/filter/Port_DeltaMsg.h"
#include "components/msgdispatch/filter/Port_MsgFilterImp.h"
#include "components/msgdispatch/log/ListenerConnection.h"
#include "components/msgdispatch/log/MessageElement.h"
#include "components/msgdispatch/log/XmlMessageLog.h"
#include "foundation/portability/components/CommonI_TRefCountHelper.h"
#include "foundation/portability/messages/Port_MsgManDefault.h"
#include "foundation/portability/messages/UtilI_IMessageDispatcher.h"
#include "foundation/thread/Port_ThrRecursiveLock.h"

namespace UtilC {

// The message dispatcher of the process.
//
// One message at a time goes through, on the thread that issues it, so that the managers see whole
// messages in one order. A manager may issue messages itself.
//
// At the start the environment turns services on:
//     XML_MSG_FILE        logs messages in this file, compared with the previous run's
//     XML_FILTER_FILE     filters them by this file, for the task that "FILTER_APP_char *" names
//     DIPC_MESSAGES_PORT  forwards them to this port
class CMessageDispatcher final : public CommonI::TComponent<UtilI::IMessageDispatcher> {
public:
    void startUp() override;
    void shutDown() override;

    const wchar_t* getMsgHeader(MsgType type) override { return Port::namesOf(type).header; }

    // A member, so it lives as long as the dispatcher, also after it was taken out of the list.
    Port_MsgMan* getDefaultMsgMan() override { return &console_; }
    bool addMsgMan(Port_MsgMan* manager) override;
    bool removeMsgMan(Port_MsgMan* manager) override;
    bool containsMsgMan(Port_MsgMan* manager) override;
    Port_MsgManList getAllMsgMans() override;
    void setMaxLineWidth(int width) override;

    void setExitVal(int value) override { end_.setExitValue(value); }
    int getExitVal() override { return end_.exitValue(); }
    // Its address is what unsetAbort needs to take out the ending of the process; without it abort
    // can return after the other functions.
    AbortFunction getDefaultAbortFn() override { return &ProcessEnd::endProcess; }
    void setAbort(AbortFunction function) override { end_.add(function); }
    void unsetAbort(AbortFunction function) override { end_.remove(function); }
    void abort() override { end_.run(); }
    void exit(int status) override;

    // Takes effect with the next message; one that has passed the check in issue still goes
    // through.
    void enable() override { enabled_ = true; }
    void disable() override { enabled_ = false; }
    bool isEnabled() override { return enabled_; }

    wchar_t* translateMsgVa(int* number, const char* application, MsgType type, bool& flag,
                            const char* format, Arguments arguments) override;
    wchar_t* translateMsgVa(int* number, const char* application, const char* format,
                            Arguments arguments) override;
    // The caller frees the array with delete[]. The translation is remembered with its arguments,
    // so that a later printMsg of the same text can log them apart.
    wchar_t* translateMsgVa(const char* application, const char* format, Arguments arguments) override;
    wchar_t* translateMsgSubClassVa(const char* subClass, MsgType type, const char* application,
                                    const char* format, Arguments arguments) override;

    void printMsg(MsgType type, const wchar_t* text, int number, const Origin& origin, bool suppress,
                  bool count) override;
    void printMsg(MsgType type, const wchar_t* text, int number, const Origin& origin) override;
    void printMsg(MsgType type, const wchar_t* text, const Origin& origin) override;
    void output(MsgType type, const wchar_t* const* lines, int count) override;

    // The 0 isn't looked at while there is a format; the number matters only when the format is
    // null.
    void issueStatusMsg(const Origin& origin, const char* format, Arguments arguments) override {
        issue(MsgType::Status, origin, {format, 0, arguments});
    }
    void issueErrorMsg(const Origin& origin, const char* format, Arguments arguments) override {
        issue(MsgType::Error, origin, {format, 0, arguments});
    }
    void issueInfoMsg(const Origin& origin, const char* format, Arguments arguments) override {
        issue(MsgType::Info, origin, {format, 0, arguments});
    }
    void issueWarningMsg(const Origin& origin, const char* format, Arguments arguments) override {
        issue(MsgType::Warning, origin, {format, 0, arguments});
    }
    void issueInternalMsg(const Origin& origin, const char* format, Arguments arguments) override {
        issue(MsgType::Internal, origin, {format, 0, arguments});
    }
    // The unnamed int isn't used. Issuing a fatal message doesn't end the process either: abort
    // does that in a call of its own, with the value from setExitVal.
    void issueFatalMsg(const Origin& origin, int, const char* format, Arguments arguments) override {
        issue(MsgType::Fatal, origin, {format, 0, arguments});
    }
    void issueUserFatalMsg(const Origin& origin, int, const char* format, Arguments arguments) override {
        issue(MsgType::UserFatal, origin, {format, 0, arguments});
    }
    void issueDebugMsg(const Origin& origin, const char* format, Arguments arguments) override {
        issue(MsgType::Debug, origin, {format, 0, arguments});
    }
    // The null format is what makes issue go by the number.
    void issueStatusMsgByNum(const Origin& origin, int number, Arguments arguments) override {
        issue(MsgType::Status, origin, {nullptr, number, arguments});
    }
    void issueErrorMsgByNum(const Origin& origin, int number, Arguments arguments) override {
        issue(MsgType::Error, origin, {nullptr, number, arguments});
    }
    void issueInfoMsgByNum(const Origin& origin, int number, Arguments arguments) override {
        issue(MsgType::Info, origin, {nullptr, number, arguments});
    }
    void issueWarningMsgByNum(const Origin& origin, int number, Arguments arguments) override {
        issue(MsgType::Warning, origin, {nullptr, number, arguments});
    }
    void issueInternalMsgByNum(const Origin& origin, int number, Arguments arguments) override {
        issue(MsgType::Internal, origin, {nullptr, number, arguments});
    }
    // Of the two ints the second is the message number; the first isn't used.
    void issueFatalMsgByNum(const Origin& origin, int, int number, Arguments arguments) override {
        issue(MsgType::Fatal, origin, {nullptr, number, arguments});
    }
    void issueUserFatalMsgByNum(const Origin& origin, int, int number, Arguments arguments) override {
        issue(MsgType::UserFatal, origin, {nullptr, number, arguments});
    }
    void issueDebugMsgByNum(const Origin& origin, int number, Arguments arguments) override {
        issue(MsgType::Debug, origin, {nullptr, number, arguments});
    }

    int getStatCount() override { return counts_.all(MsgType::Status); }
    // With all set, messages that a filter hid are counted too: of three errors with one hidden,
    // it returns 3, otherwise 2.
    int getErrCount(bool all) override { return countOf(MsgType::Error, all); }
    int getWarnCount(bool all) override { return countOf(MsgType::Warning, all); }
    int getInfoCount(bool all) override { return countOf(MsgType::Info, all); }
    int getIntCount() override { return counts_.all(MsgType::Internal); }
    int getFatalCount() override { return counts_.all(MsgType::Fatal); }
    int getUserFatalCount() override { return counts_.all(MsgType::UserFatal); }
    int getDbgCount() override { return counts_.all(MsgType::Debug); }
    void resetStatCount() override { counts_.reset(MsgType::Status); }
    void resetErrCount() override { counts_.reset(MsgType::Error); }
    void resetWarnCount() override { counts_.reset(MsgType::Warning); }
    void resetInfoCount() override { counts_.reset(MsgType::Info); }
    void resetIntCount() override { counts_.reset(MsgType::Internal); }
    void resetFatalCount() override { counts_.reset(MsgType::Fatal); }
    void resetUserFatalCount() override { counts_.reset(MsgType::UserFatal); }
    void resetDbgCount() override { counts_.reset(MsgType::Debug); }

    // Looks for a catalogue once: false when the first search fails, but true on a repeat, since
    // it was looked for already.
    bool loadMsgs(const char* application) override { return catalogues_.load(application); }
    // Null when the catalogue has no such entry, which issue takes as a message without number.
    const Port_Message* lookupMsg(const char* application, const char* format) override;
    const Port_Message* lookupMsgByNum(const char* application, int number) override;
    const wchar_t* lookupMsgTranslation(const char* application, const char* format) override;
    const wchar_t* lookupMsgTranslationByNum(const char* application, int number) override;
    const wchar_t* lookupMsgSubClass(const char* subClass, const char* application,
                                     const char* format) override;
    const wchar_t* lookupMsgSubClassByNum(const char* subClass, const char* application, int number) override;

    wchar_t* parseMsg(const char* format, const Port_Message* message, Arguments arguments) override;
    wchar_t* parseMsgByNum(int number, const Port_Message* message, Arguments arguments) override;
    wchar_t* parseMsgSubClass(const char* subClass, MsgType type, const char* format,
                              const Port_Message* message, Arguments arguments) override;
    wchar_t* parseMsgSubClassByNum(const char* subClass, MsgType type, int number,
                                   const Port_Message* message, Arguments arguments) override;
    // Replaces text by the message in the user's language, with the arguments given as texts; an
    // unknown number leaves it empty.
    void retrieveLocalizedMsgStr(const Port::StringBase<char>& application, Port::StringBase<char>& text,
                                 unsigned int number, std::vector<const char*>& argumentTexts) override;

    // False also when a filter is there already; it stays until turnOffFiltering.
    bool turnOnFiltering(const char* filterFile, const char* task) override;
    void turnOffFiltering() override;
    bool isFilteringOn() override;
    // Without a comparison, so that messages from issue are logged with an unknown delta.
    bool turnOnXmlMsg(const char* file) override { return turnOnXmlMsg(file, false); }
    bool turnOnXmlMsg(const char* file, bool compare) override;
    void turnOnDIPCMessages(bool on) override;
    void setDIPCMessagesPort(unsigned int port) override;
    void setDIPCMessagesHost(const char* host) override;
    bool controlMessageProcessing(const char* text) override;
    wchar_t* getCopyright() override;

private:
    // A message as the issuing code gives it: by its format, or without one by its number.
    struct Issued {
        // Null for a message by number.
        const char* format;
        // Read only when format is null.
        int number;
        Arguments arguments;
    };
    // Counts the message and applies its type's rules; holds lock_ from start to end, so a
    // manager's slow call holds up other threads.
    void issue(MsgType type, const Origin& origin, const Issued& message);
    // Shows without asking the filter, so the caller must have done so.
    void show(MsgType type, const Origin& origin, const Issued& message);
    template <class Operation>
    void forEachManager(Operation operation);

    // Messages go to the log and to the listener.
    bool isRecording() const;
    void recordElement(const std::string& element);
    // What the filter and the previous run have to say to a message; see Port_MsgFilterImp::getFilterOp.
    MessageRecord examine(MsgType type, const Origin& origin, const Port_Message* message,
                          const MessageArguments& arguments, std::optional<Arguments> values) const;

    int countOf(MsgType type, bool all) const { return all ? counts_.all(type) : counts_.shown(type); }

    // Atomic, because enable and disable set it without lock_.
    std::atomic<bool> enabled_ = true;
    // Read by the getters without lock_, while another thread may be counting.
    MessageCounts counts_;
    ProcessEnd end_;
    MessageCatalogues catalogues_;
    // Closed by shutDown and asked by turnOnXmlMsg before lock_ is taken.
    XmlMessageLog log_;
    // Links a translated text to its arguments for printMsg.
    TranslationCache translations_;

    // Recursive, since a manager called under it may issue messages and change the list on the
    // same thread.
    Port_ThrRecursiveLock lock_;  // taken before any other; guards what follows
    Port_MsgManDefault console_{nullptr};
    // A place in the list of managers. Later ones have higher numbers, also when a manager comes again.
    struct Entry {
        // Never used twice, so it tells a manager's new place from its old one.
        std::uint64_t number;
        Port_MsgMan* manager;
    };
    // Must stay declared before managers_, whose first entry is initialised from it.
    std::uint64_t lastNumber_ = 0;
    // Sorted by number, with the console as place 0 from the start. The pointers aren't owned.
    std::vector<Entry> managers_{{lastNumber_, &console_}};
    // Null while filtering is off. One that failed to load hides nothing but keeps its place until
    // turnOffFiltering.
    std::unique_ptr<const Port_MsgFilterImp> filter_;
    // Null unless the log was opened with compare; examine then leaves the delta unknown.
    std::unique_ptr<const Port_DeltaMsg> previousRun_;
    // Gets the same elements as the log, also when no log is open.
    ListenerConnection listener_;
};

}  // namespace UtilC
