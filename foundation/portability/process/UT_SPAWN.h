#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/Export.h"

// Starts programs, with or without waiting for them; Port::Process also reads their output. A program is
// looked up along PATH when its name has no '/'. A command line is taken apart at white space, double
// quotes keep words together; no shell is involved.
class DORVEL_API UT_SPAWN {
public:
    enum Status : std::int32_t { SPAWN_OK, SPAWN_FAILED };

    virtual ~UT_SPAWN();

    Status spawn_and_wait(const char* commandLine) { return spawn(commandLine, 1); }
    Status spawn_and_wait(int argc, const char* const argv[]) { return spawn(argc, argv, 1); }
    // Without `wait` a program that can't be started is no failure, and the command line is limited to 2047
    // characters.
    Status spawn(const char* commandLine, unsigned char wait);
    Status spawn(int argc, const char* const argv[], unsigned char wait);

    // Says why a start failed; empty when none has. Ask right after the failure: a later start changes the
    // program's name in the text, but not the reason. The text is valid until the same thread asks again.
    const char* errmsg() const;
    // The system's error number for the last start that failed; 0 when none has.
    int get_spawn_errno() const { return error_; }
    // The program of the last start, null before the first.
    const char* get_name() const { return started_ ? name_.c_str() : nullptr; }
    // The exit code of the last program that was waited for.
    std::int32_t get_child_retcode() const { return exitCode_; }
    std::int32_t get_child_sig() const { return 0; }  // always 0: the exit code tells of a signal

private:
    Status refuse(const char* message);
    Status start(std::vector<std::string> arguments, bool wait);
    // Waits for the end. 0, or the system's error number when nothing ran.
    int run(const std::vector<std::string>& arguments);

    std::int32_t exitCode_ = 0;
    int error_ = 0;
    std::string name_;
    bool started_ = false;
    bool internalError_ = false;
};
