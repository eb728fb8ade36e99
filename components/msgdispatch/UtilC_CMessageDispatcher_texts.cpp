// What catalogues say, and finished texts.
#include "components/msgdispatch/UtilC_CMessageDispatcher.h"
#include "components/msgdispatch/catalogue/MessageText.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portstd/Port_WideText.h"
#include "foundation/thread/Port_ThrGuard.h"

namespace UtilC {
namespace {

wchar_t* newText(const std::optional<std::wstring>& text) {
    return text ? Port::wcsdup(text->c_str()) : nullptr;
}

}  // namespace

const Port_Message* CMessageDispatcher::lookupMsg(const char* application, const char* format) {
    return format ? catalogues_.get(application).findByAlias(format) : nullptr;
}

const Port_Message* CMessageDispatcher::lookupMsgByNum(const char* application, int number) {
    return catalogues_.get(application).findByNumber(number);
}

const wchar_t* CMessageDispatcher::lookupMsgTranslation(const char* application, const char* format) {
    const Port_Message* const message = lookupMsg(application, format);
    return message ? message->getMsgText() : nullptr;
}

const wchar_t* CMessageDispatcher::lookupMsgTranslationByNum(const char* application, int number) {
    const Port_Message* const message = lookupMsgByNum(application, number);
    return message ? message->getMsgText() : nullptr;
}

const wchar_t* CMessageDispatcher::lookupMsgSubClass(const char* subClass, const char* application,
                                                     const char* format) {
    const Port_Message* const message = lookupMsg(application, format);
    return message ? message->getMsgSubClass(subClass) : nullptr;
}

const wchar_t* CMessageDispatcher::lookupMsgSubClassByNum(const char* subClass, const char* application,
                                                          int number) {
    const Port_Message* const message = lookupMsgByNum(application, number);
    return message ? message->getMsgSubClass(subClass) : nullptr;
}

wchar_t* CMessageDispatcher::parseMsg(const char* format, const Port_Message* message, Arguments arguments) {
    return newText(messageText(format, message, arguments));
}

wchar_t* CMessageDispatcher::parseMsgByNum(int, const Port_Message* message, Arguments arguments) {
    return parseMsg(message ? message->getMsgAlias() : "No message alias available", message, arguments);
}

wchar_t* CMessageDispatcher::parseMsgSubClass(const char* subClass, MsgType type, const char*,
                                              const Port_Message* message, Arguments arguments) {
    return message ? newText(subClassText(subClass, type, *message, arguments)) : nullptr;
}

wchar_t* CMessageDispatcher::parseMsgSubClassByNum(const char* subClass, MsgType type, int,
                                                   const Port_Message* message, Arguments arguments) {
    return parseMsgSubClass(subClass, type, nullptr, message, arguments);
}

wchar_t* CMessageDispatcher::translateMsgVa(int* number, const char* application, MsgType type, bool& flag,
                                            const char* format, Arguments arguments) {
    flag = false;
    const Port_Message* const message = lookupMsg(application, format);
    *number = message ? message->getMsgNum() : 0;
    const Port_ThrGuard guard(lock_);
    if (isRecording()) {
        const MessageArguments printed = Port::printArguments(format, arguments);
        const MessageRecord record = examine(type, {application}, message, printed, arguments);
        recordElement(messageElement(record, format, message, printed));
    }
    return parseMsg(format, message, arguments);
}

wchar_t* CMessageDispatcher::translateMsgVa(int* number, const char* application, const char* format,
                                            Arguments arguments) {
    const Port_Message* const message = lookupMsg(application, format);
    *number = message ? message->getMsgNum() : 0;
    std::unique_ptr<wchar_t[]> text(parseMsg(format, message, arguments));
    if (message && log_.isOpen()) {
        translations_.add(application, *number, text.get(), Port::printArguments(format, arguments));
    }
    return text.release();
}

wchar_t* CMessageDispatcher::translateMsgVa(const char* application, const char* format,
                                            Arguments arguments) {
    int number = 0;
    return translateMsgVa(&number, application, format, arguments);
}

wchar_t* CMessageDispatcher::translateMsgSubClassVa(const char* subClass, MsgType type,
                                                    const char* application, const char* format,
                                                    Arguments arguments) {
    return parseMsgSubClass(subClass, type, format, lookupMsg(application, format), arguments);
}

void CMessageDispatcher::retrieveLocalizedMsgStr(const Port::StringBase<char>& application,
                                                 Port::StringBase<char>& text, unsigned int number,
                                                 std::vector<const char*>& argumentTexts) {
    if (!isEnabled()) return;
    const Port_Message* const message =
        catalogues_.get(application.c_str(), Port_Env::GetLang()).findByNumber(static_cast<int>(number));
    text.Empty();
    if (!message) return;
    MarkerValues values;
    for (const char* const argument : argumentTexts) {
        values.arguments.push_back(argument ? Port::toWide(argument) : L"Invalid message argument");
    }
    text = Port::toUtf8(expanded(message->getMsgText(), values));
}

}  // namespace UtilC
