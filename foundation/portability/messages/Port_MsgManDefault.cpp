/*
 * Turns messages into lines on the console. Each msg... method passes its type to one of the two
 * show overloads, which ask the installed dispatcher for the catalogue entry and the finished
 * text, or manage without a dispatcher. Both end in printMsg, which counts the message, drops it
 * if its type is disabled, and otherwise hands the line built by consoleLine to msgWrite. output
 * is a separate way for ready-made lines, which get no header and aren't counted.
 */
#include "foundation/portability/messages/Port_MsgManDefault.h"

#include <cstdio>
#include <memory>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_Message.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

using MsgType = Port::MsgType;

// The writing and the flushing both ask here, so that they act on the same stream for a type.
std::FILE* streamOf(MsgType type) {
    return type == MsgType::Status || type == MsgType::Debug ? stdout : stderr;
}

// UserFatal is left out on purpose of the rule: its header carries no source file, line or
// revision, although Fatal's does.
bool pointsIntoSource(MsgType type) {
    return type == MsgType::Internal || type == MsgType::Fatal || type == MsgType::Exception;
}

// Builds the header from left to right, each part after the first led by a colon. An error from
// Utilities with number 0 becomes "ERROR:Utilities - text", without an empty field for the number.
// A debug line has neither application nor number, even when a number is passed.
std::wstring consoleLine(MsgType type, const Port::MsgOrigin& origin, int number, const wchar_t* text) {
    if (type == MsgType::Status || Port_Env::GetEnv("DOR_NO_MESSAGE_HEADER")) return text;
    std::wstring line = Port::namesOf(type).header;
    if (type != MsgType::Debug) {
        line += L':' + Port::toWide(origin.application);
        if (pointsIntoSource(type)) {
            line += L':' + Port::toWide(origin.sourceFile) + L':' + std::to_wstring(origin.line) + L':' +
                    Port::toWide(origin.revision);
        }
        if (number != 0) line += L':' + std::to_wstring(number);
    }
    return line + L" - " + text;
}

}  // namespace

// Null is stored as an empty string, which printMsg takes to mean that the origin's own
// application stays. Passing "" therefore has the same effect.
Port_MsgManDefault::Port_MsgManDefault(const char* application)
    : application_(application ? application : "") {}

Port_MsgManDefault::~Port_MsgManDefault() = default;

// Adds no line ends, so the lines must bring their own. A count of 0 writes nothing.
void Port_MsgManDefault::output(MsgType type, const wchar_t* const* lines, int count) {
    if (!isMsgEnabled(type)) return;
    std::string text;
    for (int i = 0; i < count; ++i) text += Port::toUtf8(lines[i]);
    // The joined text goes out in one call with its length, so the pieces of one message stay
    // together and percent signs in it have no effect.
    std::fwrite(text.data(), 1, text.size(), streamOf(type));
    std::fflush(streamOf(type));
}

void Port_MsgManDefault::printMsg(MsgType type, const wchar_t* text, int number, const Origin& origin) {
    // Counting comes before the check, since messages of disabled types count as well.
    ++counts_[index(type)];
    if (!isMsgEnabled(type)) return;
    // The copy leaves the caller's origin alone. It borrows the pointer to application_, which
    // lives as long as this manager and so outlasts the call.
    Origin shown = origin;
    if (!application_.empty()) shown.application = application_.c_str();
    msgWrite(type, consoleLine(type, shown, number, text).c_str());
    std::fflush(streamOf(type));
}

void Port_MsgManDefault::show(MsgType type, const Origin& origin, const char* format, Arguments arguments) {
    const auto dispatcher = Port_MsgDispatcher::installed();
    if (!dispatcher) return printMsg(type, Port::toWide(Port::vformatted(format, arguments)).c_str(), origin);
    // The lookup needs the issuing library's application, which names the catalogue. The manager's
    // own application_ replaces it only later, in printMsg, for display.
    const Port_Message* const message = dispatcher->lookupMsg(origin.application, format);
    // parseMsg returns a new array that the caller must free with delete[], hence the array form
    // of unique_ptr. A null message is allowed here and yields the formatted format.
    const std::unique_ptr<wchar_t[]> text(dispatcher->parseMsg(format, message, arguments));
    printMsg(type, text.get(), message ? message->getMsgNum() : 0, origin);
}

void Port_MsgManDefault::show(MsgType type, const Origin& origin, int number, Arguments arguments) {
    const auto dispatcher = Port_MsgDispatcher::installed();
    // Without a dispatcher there is no text for a number, so the arguments go unused, but the
    // number still appears in the header.
    if (!dispatcher) return printMsg(type, L"No message alias available", number, origin);
    const Port_Message* const message = dispatcher->lookupMsgByNum(origin.application, number);
    const std::unique_ptr<wchar_t[]> text(dispatcher->parseMsgByNum(number, message, arguments));
    // A number that the catalogue doesn't know is passed on as 0, so the header leaves it out.
    printMsg(type, text.get(), message ? number : 0, origin);
}

void Port_MsgManDefault::msgStatus(const Origin& origin, const char* format, Arguments arguments) {
    show(MsgType::Status, origin, format, arguments);
}
void Port_MsgManDefault::msgError(const Origin& origin, const char* format, Arguments arguments) {
    show(MsgType::Error, origin, format, arguments);
}
void Port_MsgManDefault::msgInfo(const Origin& origin, const char* format, Arguments arguments) {
    show(MsgType::Info, origin, format, arguments);
}
void Port_MsgManDefault::msgWarning(const Origin& origin, const char* format, Arguments arguments) {
    show(MsgType::Warning, origin, format, arguments);
}
void Port_MsgManDefault::msgInternal(const Origin& origin, const char* format, Arguments arguments) {
    show(MsgType::Internal, origin, format, arguments);
}
// Shows the message like any other type and returns; ending the process is up to the caller.
void Port_MsgManDefault::msgFatal(const Origin& origin, const char* format, Arguments arguments) {
    show(MsgType::Fatal, origin, format, arguments);
}
void Port_MsgManDefault::msgUserFatal(const Origin& origin, const char* format, Arguments arguments) {
    show(MsgType::UserFatal, origin, format, arguments);
}
void Port_MsgManDefault::msgDebug(const Origin& origin, const char* format, Arguments arguments) {
    show(MsgType::Debug, origin, format, arguments);
}
// The int argument selects the overload of show that looks messages up by number.
void Port_MsgManDefault::msgStatusByNum(const Origin& origin, int number, Arguments arguments) {
    show(MsgType::Status, origin, number, arguments);
}
void Port_MsgManDefault::msgErrorByNum(const Origin& origin, int number, Arguments arguments) {
    show(MsgType::Error, origin, number, arguments);
}
void Port_MsgManDefault::msgInfoByNum(const Origin& origin, int number, Arguments arguments) {
    show(MsgType::Info, origin, number, arguments);
}
void Port_MsgManDefault::msgWarningByNum(const Origin& origin, int number, Arguments arguments) {
    show(MsgType::Warning, origin, number, arguments);
}
void Port_MsgManDefault::msgInternalByNum(const Origin& origin, int number, Arguments arguments) {
    show(MsgType::Internal, origin, number, arguments);
}
void Port_MsgManDefault::msgFatalByNum(const Origin& origin, int number, Arguments arguments) {
    show(MsgType::Fatal, origin, number, arguments);
}
void Port_MsgManDefault::msgUserFatalByNum(const Origin& origin, int number, Arguments arguments) {
    show(MsgType::UserFatal, origin, number, arguments);
}
void Port_MsgManDefault::msgDebugByNum(const Origin& origin, int number, Arguments arguments) {
    show(MsgType::Debug, origin, number, arguments);
}
