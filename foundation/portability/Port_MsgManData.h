#pragma once

#include <cstdarg>

#include "foundation/portability/Port_MsgType.h"
#include "foundation/portability/Release.h"
#include "platform/Export.h"

// Begins a message to the user. `application` is the word of the issuing library, such as "Utilities";
// it also names the catalogue that holds the library's messages. Exactly one issue call follows:
//
//     PORT_MESSAGE("Utilities").issueError("File %s has no line %d.\n", name, line);
#define PORT_MESSAGE(application) \
    Port_MsgManData::createObject(application, __FILE__, __LINE__, DORVEL_RELEASE)

// One message about to be issued: where it comes from. The issue calls add its kind and its text.
//
// The format is printf's with the portable conversions: %d %u %x take 32 bits, also with an l before
// them, %lI and %lU take 64, %z takes a wide text. It is also the key under which the application's
// catalogue translates the message, so it is a fixed text: names and outside texts go through "%s".
// Console lines of everything but status messages end by themselves.
class DORVEL_API Port_MsgManData {
public:
    [[nodiscard]] static Port_MsgManData createObject(const char* application, const char* sourceFile, int line,
                                                      const char* revision) {
        return Port_MsgManData(application, sourceFile, line, revision);
    }

    void issueStatus(const char* format, ...) const;
    void issueInfo(const char* format, ...) const;
    void issueWarning(const char* format, ...) const;
    void issueError(const char* format, ...) const;
    void issueInternal(const char* format, ...) const;
    void issueDebug(const char* format, ...) const;
    // These two print the message and end the process with `exitCode`.
    [[noreturn]] void issueFatal(int exitCode, const char* format, ...) const;
    [[noreturn]] void issueUserFatal(int exitCode, const char* format, ...) const;

    // Takes the arguments of an issue call and shows nothing: for notes that only a debugger wants.
    template <class... Arguments>
    static void debugStub(const Arguments&...) {}

private:
    Port_MsgManData(const char* application, const char* sourceFile, int line, const char* revision)
        : application(application), sourceFile(sourceFile), revision(revision), line(line) {}

    const char* application;
    const char* sourceFile;
    const char* revision;
    int line;
};
