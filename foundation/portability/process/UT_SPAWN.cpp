/*
 * Starts a program from a command line or a list of arguments and, if asked, waits for its end. A
 * command line is split into words first; then both forms go through start, while refuse deals
 * with a line that gives no words. When waiting, run stores the exit code or returns the system's
 * error number, which start keeps for errmsg. Without waiting, the result of the start isn't
 * looked at.
 */
#include "foundation/portability/process/UT_SPAWN.h"

#include <cerrno>
#include <cstring>

#include "foundation/portability/detail/ChildExitCode.h"
#include "foundation/portability/detail/KeptText.h"
#include "foundation/portability/detail/Port_CmdLine.h"
#include "foundation/portability/detail/StartChild.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

using platform::ChildProcess;

constexpr std::size_t kLongestCommand = 2047;
constexpr std::size_t kLongestMessage = 255;

// Each argument counts with the blank behind it.
bool isTooLong(const std::vector<std::string>& arguments) {
    std::size_t length = 0;
    for (const std::string& argument : arguments) length += argument.size() + 1;
    return length > kLongestCommand;
}

}  // namespace

UT_SPAWN::~UT_SPAWN() = default;

UT_SPAWN::Status UT_SPAWN::spawn(const char* commandLine, unsigned char wait) {
    if (!commandLine) return refuse("NULL command line.\n");
    std::vector<std::string> arguments;
    if (!Port::splitCommand(commandLine, arguments)) {
        return refuse("Never found the closing quote in command line.\n");
    }
    if (arguments.empty()) return refuse("Empty command line.\n");
    return start(std::move(arguments), wait);
}

UT_SPAWN::Status UT_SPAWN::spawn(int argc, const char* const argv[], unsigned char wait) {
    // start reads the first argument, so an empty list must not get there. No message is issued,
    // and errmsg stays as it was.
    if (argc <= 0) return SPAWN_FAILED;
    return start({argv, argv + argc}, wait);
}

UT_SPAWN::Status UT_SPAWN::refuse(const char* message) {
    PORT_MESSAGE("Portability").issueInternal(message);
    internalError_ = true;
    return SPAWN_FAILED;
}

UT_SPAWN::Status UT_SPAWN::start(std::vector<std::string> arguments, bool wait) {
    // Set before anything can fail, so get_name and errmsg name this program even when it doesn't
    // start.
    name_ = arguments[0];
    started_ = true;
    if (!wait) {
        if (isTooLong(arguments)) {
            PORT_MESSAGE("Portability").issueInternal("spawn - command line too long.\n");
            return SPAWN_FAILED;
        }
        Port::startChild(arguments, {});
        return SPAWN_OK;
    }
    const int error = run(arguments);
    if (error == 0) return SPAWN_OK;
    error_ = error;
    return SPAWN_FAILED;
}

int UT_SPAWN::run(const std::vector<std::string>& arguments) {
    const auto child = Port::startChild(arguments, {});
    // errno must be read right here, before another call can change it.
    if (!child) return errno;
    child->wait(ChildProcess::kForever);
    // A child may exist and still not have run the program, which shows in `error` after the wait.
    // The exit code of the run before then stays.
    if (child->result().error == 0) exitCode_ = Port::exitCodeOf(child->result());
    return child->result().error;
}

const char* UT_SPAWN::errmsg() const {
    std::string text;
    // A refused command line goes before a system error, and nothing clears this flag while the
    // object lives.
    if (internalError_) {
        text = "Internal spawn error.";
    } else if (error_ != 0) {
        text = name_ + ":  " + ::strerrordesc_np(error_);
    }
    return Port::keepForThread(Port::KeptText::SpawnMessage, text.substr(0, kLongestMessage));
}
