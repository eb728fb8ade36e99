#include "foundation/portability/Port_MsgManData.h"

#include <cstdio>
#include <cstdlib>
#include <mutex>

namespace {

void reportNoDispatcher() {
    static std::once_flag once;
    std::call_once(once, [] {
        std::fputs("*** No message dispatcher is installed: messages are not shown. ***\n", stderr);
    });
}

[[noreturn]] void end(int exitCode, const char* format, va_list arguments) {
    std::vfprintf(stderr, format, arguments);
    std::exit(exitCode);
}

}  // namespace

void Port_MsgManData::issueStatus(const char*, ...) const { reportNoDispatcher(); }
void Port_MsgManData::issueInfo(const char*, ...) const { reportNoDispatcher(); }
void Port_MsgManData::issueWarning(const char*, ...) const { reportNoDispatcher(); }
void Port_MsgManData::issueError(const char*, ...) const { reportNoDispatcher(); }
void Port_MsgManData::issueInternal(const char*, ...) const { reportNoDispatcher(); }
void Port_MsgManData::issueDebug(const char*, ...) const { reportNoDispatcher(); }

void Port_MsgManData::issueFatal(int exitCode, const char* format, ...) const {
    va_list arguments;
    va_start(arguments, format);
    end(exitCode, format, arguments);
}

void Port_MsgManData::issueUserFatal(int exitCode, const char* format, ...) const {
    va_list arguments;
    va_start(arguments, format);
    end(exitCode, format, arguments);
}
