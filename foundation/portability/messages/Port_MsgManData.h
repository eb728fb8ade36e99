#pragma once

#include <initializer_list>

#include "foundation/portability/Release.h"
#include "foundation/portability/messages/Port_Msg.h"
#include "platform/Export.h"

// Begins a message to the user. `application` is the word of the issuing library, such as "Utilities"; it
// also names the catalogue of the library's messages, $DORVEL/msg/usenglish/APPLICATION.msg. Where that is
// missing, the first message brings a warning; an empty file will do. Exactly one issue call follows:
//
//     PORT_MESSAGE("Utilities").issueError("File %s has no line %d.\n", name, line);
#define PORT_MESSAGE(application) \
    Port_MsgManData::createObject(application, __FILE__, __LINE__, DORVEL_RELEASE)

// One message about to be issued: where it comes from. The issue calls add its kind and its text.
//
// The conversions of a format are those of FormatSpec.h; "%s" takes string objects, too. The format is
// also the key under which the application's catalogue translates the message, so it is a fixed text:
// names and outside texts go through "%s". Console lines end by themselves, but for status messages.
//
// The ByNum forms give the number of a message in the catalogue instead of its format.
class Port_MsgManData {
public:
    [[nodiscard]] static Port_MsgManData createObject(const char* application, const char* sourceFile,
                                                      int line, const char* revision) {
        return Port_MsgManData({application, sourceFile, line, revision});
    }

    void issueStatus(const char* format, auto... values) const { issue(Type::Status, format, {values...}); }
    void issueInfo(const char* format, auto... values) const { issue(Type::Info, format, {values...}); }
    void issueWarning(const char* format, auto... values) const { issue(Type::Warning, format, {values...}); }
    void issueError(const char* format, auto... values) const { issue(Type::Error, format, {values...}); }
    void issueInternal(const char* format, auto... values) const {
        issue(Type::Internal, format, {values...});
    }
    void issueDebug(const char* format, auto... values) const { issue(Type::Debug, format, {values...}); }
    // These two show the message and end the process with `exitCode`.
    [[noreturn]] void issueFatal(int exitCode, const char* format, auto... values) const {
        issueAndEnd(Type::Fatal, exitCode, format, {values...});
    }
    [[noreturn]] void issueUserFatal(int exitCode, const char* format, auto... values) const {
        issueAndEnd(Type::UserFatal, exitCode, format, {values...});
    }
    // An error, a warning, a status or an info message if `flag` is set; otherwise nothing.
    void issueErrwarn(Port::MsgType type, bool flag, const char* format, auto... values) const {
        const bool known =
            type == Type::Error || type == Type::Warning || type == Type::Status || type == Type::Info;
        if (flag && known) issue(type, format, {values...});
    }

    void issueStatusByNum(int number, auto... values) const { issue(Type::Status, number, {values...}); }
    void issueInfoByNum(int number, auto... values) const { issue(Type::Info, number, {values...}); }
    void issueWarningByNum(int number, auto... values) const { issue(Type::Warning, number, {values...}); }
    void issueErrorByNum(int number, auto... values) const { issue(Type::Error, number, {values...}); }
    void issueInternalByNum(int number, auto... values) const { issue(Type::Internal, number, {values...}); }
    void issueDebugByNum(int number, auto... values) const { issue(Type::Debug, number, {values...}); }
    [[noreturn]] void issueFatalByNum(int exitCode, int number, auto... values) const {
        issueAndEnd(Type::Fatal, exitCode, number, {values...});
    }
    [[noreturn]] void issueUserFatalByNum(int exitCode, int number, auto... values) const {
        issueAndEnd(Type::UserFatal, exitCode, number, {values...});
    }

    // Takes the arguments of an issue call and shows nothing: for notes that only a debugger wants.
    static void debugStub(const auto&...) {}

private:
    using Type = Port::MsgType;
    using Values = std::initializer_list<Port::FormatArgument>;

    explicit Port_MsgManData(const Port::MsgOrigin& origin) : origin_(origin) {}

    DORVEL_API void issue(Type type, const char* format, Values values) const;
    DORVEL_API void issue(Type type, int number, Values values) const;
    [[noreturn]] DORVEL_API void issueAndEnd(Type type, int exitCode, const char* format,
                                             Values values) const;
    [[noreturn]] DORVEL_API void issueAndEnd(Type type, int exitCode, int number, Values values) const;

    Port::MsgOrigin origin_;
};

// A located error in two steps: where it is, and later what is wrong.
inline Port_MsgManData Port_CArgFn(const char* application, const char* sourceFile, int line,
                                   const char* revision) {
    return Port_MsgManData::createObject(application, sourceFile, line, revision);
}
inline void Port_CLocErrorFn(const Port_MsgManData& location, const char* text) {
    location.issueError("%s", text);
}
