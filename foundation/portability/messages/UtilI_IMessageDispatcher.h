#pragma once

#include <vector>

#include "foundation/portability/components/CitI_IInterface.h"
#include "foundation/portability/messages/Port_Msg.h"
#include "foundation/portability/messages/Port_MsgMan.h"
#include "foundation/portability/text/Port_String.h"

class Port_Message;

namespace UtilI {

// The component that receives every message of the process: it keeps the message managers and hands
// each message to them, finds translations in the message catalogues, counts, filters and logs, and
// owns the exit value of the process. Port_MsgDispatcher is the way to it.
//
// `application` names a catalogue, `format` is the text that the issuing code passes, which is also the
// key of its translation, `number` the one that the catalogue gives it. Wide texts that are returned
// without a `const` are new, and the caller frees them with delete[]; the others belong to the
// catalogue and stay. Any thread may call at any time between startUp and shutDown.
class DORVEL_API IMessageDispatcher : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{EAC27323-F699-4E71-B2E1-79C4B7C146B8}"};
    // The class of the component that is installed at start-up.
    static constexpr Port::DUID ClassId{"{7EC083A0-F151-4A26-8800-EEF74FB3C778}"};

    using MsgType = Port::MsgType;
    using Origin = Port::MsgOrigin;
    using Arguments = Port::MsgArguments;
    using AbortFunction = void (*)();

    // startUp is called before the first use of the component, shutDown after the last.
    virtual void startUp() = 0;
    virtual void shutDown() = 0;

    // The word in front of a message on the console, such as "ERROR"; empty for a type without one.
    virtual const wchar_t* getMsgHeader(MsgType type) = 0;

    // The managers, not owned. One that was added twice gets every message twice. They may come and go while
    // a message is on its way: it reaches those that were there when it began and are still there.
    virtual Port_MsgMan* getDefaultMsgMan() = 0;  // the console's
    virtual bool addMsgMan(Port_MsgMan* manager) = 0;
    virtual bool removeMsgMan(Port_MsgMan* manager) = 0;  // false when it wasn't there
    virtual bool containsMsgMan(Port_MsgMan* manager) = 0;

    // The end of the process. abort() runs the functions, the last one set first; the default one ends
    // the process with the exit value.
    virtual void setExitVal(int value) = 0;
    virtual int getExitVal() = 0;
    virtual AbortFunction getDefaultAbortFn() = 0;
    virtual void setAbort(AbortFunction function) = 0;
    virtual void unsetAbort(AbortFunction function) = 0;
    virtual void abort() = 0;
    virtual void exit(int status) = 0;

    virtual void setMaxLineWidth(int width) = 0;  // see Port_MsgMan; reaches all managers
    virtual void enable() = 0;
    virtual void disable() = 0;  // from now on, of issued messages only those that end the process are shown
    virtual bool isEnabled() = 0;

    // The finished text of a message, in the words of the catalogue when it knows the format. `number`
    // receives the message's number in the catalogue, or 0.
    template <class... Values>
    wchar_t* translateMsg(int* number, const char* application, const char* format, const Values&... values) {
        return translateMsgVa(number, application, format,
                              std::initializer_list<Port::FormatArgument>{values...});
    }
    template <class... Values>
    wchar_t* translateMsg(const char* application, const char* format, const Values&... values) {
        return translateMsgVa(application, format, std::initializer_list<Port::FormatArgument>{values...});
    }
    // This form also logs and forwards the message, but doesn't show or count it. `flag` is always set to
    // false.
    virtual wchar_t* translateMsgVa(int* number, const char* application, MsgType type, bool& flag,
                                    const char* format, Arguments arguments) = 0;
    virtual wchar_t* translateMsgVa(int* number, const char* application, const char* format,
                                    Arguments arguments) = 0;
    virtual wchar_t* translateMsgVa(const char* application, const char* format, Arguments arguments) = 0;
    // The message's form for another use, which `subClass` names: "HTML" or "XML". The answer is null when it
    // has none.
    template <class... Values>
    wchar_t* translateMsgSubClass(const char* subClass, MsgType type, const char* application,
                                  const char* format, const Values&... values) {
        return translateMsgSubClassVa(subClass, type, application, format,
                                      std::initializer_list<Port::FormatArgument>{values...});
    }
    virtual wchar_t* translateMsgSubClassVa(const char* subClass, MsgType type, const char* application,
                                            const char* format, Arguments arguments) = 0;

    // Shows a finished text. `suppress` keeps it from the managers, `count` counts it.
    virtual void printMsg(MsgType type, const wchar_t* text, int number, const Origin& origin, bool suppress,
                          bool count) = 0;
    // This form also filters and logs the text. `number` is that of its message in the catalogue, or 0. One
    // that the catalogue lacks shows nothing; and while there is an XML log, a text with a number is only
    // shown when translateMsg has made it.
    virtual void printMsg(MsgType type, const wchar_t* text, int number, const Origin& origin) = 0;
    virtual void printMsg(MsgType type, const wchar_t* text, const Origin& origin) = 0;
    // Has every manager write lines as they are, see Port_MsgMan::output. They aren't counted or logged.
    virtual void output(MsgType type, const wchar_t* const* lines, int count) = 0;

    // Issues a message. Fatal ones don't end the process by themselves: the caller sets the exit value
    // and calls abort().
    virtual void issueStatusMsg(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void issueErrorMsg(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void issueInfoMsg(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void issueWarningMsg(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void issueInternalMsg(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void issueFatalMsg(const Origin& origin, int exitCode, const char* format,
                               Arguments arguments) = 0;
    virtual void issueUserFatalMsg(const Origin& origin, int exitCode, const char* format,
                                   Arguments arguments) = 0;
    virtual void issueDebugMsg(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void issueStatusMsgByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void issueErrorMsgByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void issueInfoMsgByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void issueWarningMsgByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void issueInternalMsgByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void issueFatalMsgByNum(const Origin& origin, int exitCode, int number, Arguments arguments) = 0;
    virtual void issueUserFatalMsgByNum(const Origin& origin, int exitCode, int number,
                                        Arguments arguments) = 0;
    virtual void issueDebugMsgByNum(const Origin& origin, int number, Arguments arguments) = 0;

    // How many messages there were; with `all` also those that were kept from the managers.
    virtual int getStatCount() = 0;
    virtual int getErrCount(bool all) = 0;
    virtual int getWarnCount(bool all) = 0;
    virtual int getInfoCount(bool all) = 0;
    virtual int getIntCount() = 0;
    virtual int getFatalCount() = 0;
    virtual int getUserFatalCount() = 0;
    virtual int getDbgCount() = 0;
    virtual void resetStatCount() = 0;
    virtual void resetErrCount() = 0;
    virtual void resetWarnCount() = 0;
    virtual void resetInfoCount() = 0;
    virtual void resetIntCount() = 0;
    virtual void resetFatalCount() = 0;
    virtual void resetUserFatalCount() = 0;
    virtual void resetDbgCount() = 0;

    virtual wchar_t* getCopyright() = 0;

    // The catalogues. loadMsgs answers whether the application has one; the others load it by themselves, and
    // answer null when it doesn't know the message.
    virtual bool loadMsgs(const char* application) = 0;
    virtual const Port_Message* lookupMsg(const char* application, const char* format) = 0;
    virtual const Port_Message* lookupMsgByNum(const char* application, int number) = 0;
    virtual const wchar_t* lookupMsgTranslation(const char* application, const char* format) = 0;
    virtual const wchar_t* lookupMsgTranslationByNum(const char* application, int number) = 0;
    virtual const wchar_t* lookupMsgSubClass(const char* subClass, const char* application,
                                             const char* format) = 0;
    virtual const wchar_t* lookupMsgSubClassByNum(const char* subClass, const char* application,
                                                  int number) = 0;

    // The text of a message that was looked up, with the arguments in their places. When `message` is null
    // the format itself is used, and the forms for other uses are null.
    virtual wchar_t* parseMsg(const char* format, const Port_Message* message, Arguments arguments) = 0;
    virtual wchar_t* parseMsgByNum(int number, const Port_Message* message, Arguments arguments) = 0;
    virtual wchar_t* parseMsgSubClass(const char* subClass, MsgType type, const char* format,
                                      const Port_Message* message, Arguments arguments) = 0;
    virtual wchar_t* parseMsgSubClassByNum(const char* subClass, MsgType type, int number,
                                           const Port_Message* message, Arguments arguments) = 0;

    virtual Port_MsgManList getAllMsgMans() = 0;

    // Hides or marks messages as a filter file says for the program `task`. The answer is false when the file
    // can't be used, or a filter is on already. Call turnOffFiltering() before each further try.
    virtual bool turnOnFiltering(const char* filterFile, const char* task) = 0;
    virtual void turnOffFiltering() = 0;
    // Logs errors, warnings, infos and what ends the process from now on in an XML file. With `compare` set,
    // those are marked as new that the file, as the previous run has left it, doesn't hold. The answer is
    // false when the file can't be written, or there is a log already.
    virtual bool turnOnXmlMsg(const char* file) = 0;
    virtual bool turnOnXmlMsg(const char* file, bool compare) = 0;
    virtual bool isFilteringOn() = 0;
    // Hands a command to the library "libSharedServices", where an installation has one. The answer is false,
    // with a warning, when there is none, and when it hasn't done what the command says.
    virtual bool controlMessageProcessing(const char* text) = 0;
    // These have messages forwarded to another program, which listens at this port and host, where the
    // installation has the library "libDipcSender". Set port and host first: they don't change any more once
    // a message has been forwarded.
    virtual void turnOnDIPCMessages(bool on) = 0;
    virtual void setDIPCMessagesPort(unsigned int port) = 0;
    virtual void setDIPCMessagesHost(const char* host) = 0;

    // Puts the text of message `number`, in the user's language and with these arguments in their places,
    // into `text`. It becomes empty when there is no such message, and stays as it is while messages are
    // disabled.
    virtual void retrieveLocalizedMsgStr(const Port::StringBase<char>& application,
                                         Port::StringBase<char>& text, unsigned int number,
                                         std::vector<const char*>& argumentTexts) = 0;
};

}  // namespace UtilI
