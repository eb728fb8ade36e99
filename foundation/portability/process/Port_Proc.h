#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>

#include "platform/Export.h"

class Port_ThrThread;

namespace platform {
class ChildProcess;
}

// Programs that this one runs.
//
// A command is a text or a list of arguments, the program first; a name without '/' is looked up along
// PATH. A list reaches the program exactly as it is. A text is taken apart at white space, double quotes
// keep words together; when it holds patterns, pipes or redirections (* ? | % < >) the shell runs it. What
// comes from outside belongs in a list.
//
// The exit code of a program that was interrupted is 0xC000013A, of one that another signal ended
// 0xC0000000 and the signal's number.
namespace Port {

class CmdLine;

// Receives what a program prints, standard output and standard error together.
class DORVEL_API ChildOutput {
public:
    // Takes what the program has printed since the last call, without zeros, and without carriage returns but
    // for one at its end; null when there is nothing new. `last` marks the one call after the program's end.
    // The answer isn't used.
    virtual bool HandleOutput(const char* text, bool last) = 0;
    // Called at every interval while the caller waits for the program.
    virtual void HandleEvents() = 0;
    virtual ~ChildOutput();
};

// Runs a program, in the background if you like. One thread uses it; in the background the receiver is
// called from another one.
class DORVEL_API Process {
public:
    enum PROCESS_STATUS : std::int32_t {
        PROCESS_OK,      // it has ended, in the background with exit code 0
        PROCESS_FAILED,  // it couldn't be run, or ended in the background with another exit code
        PROCESS_BAD_COMMAND,
        PROCESS_RUNNING,
        PROCESS_NOT_STARTED,
    };
    static constexpr std::uint32_t InvalidProcess = 0xFFFFFFFF;
    static constexpr unsigned int kNoTimeout = 0xFFFFFFFF;

    // A program that runs for longer is ended; its exit code is 0 then, in the background 199.
    explicit Process(unsigned int timeoutMs = kNoTimeout);
    // Ends an attached background program, with exit code 199, and waits until its receiver has returned.
    virtual ~Process();
    Process(const Process&) = delete;

    // Runs a program. With `wait` the call returns at its end; without, the program runs in the background,
    // attached to this object or for itself. Only one runs at a time: a further Run, also from the receiver,
    // answers PROCESS_RUNNING. The receiver, which may be null, gets the output every `intervalMs`, or all of
    // it at the end when that is 0. With `inputPipe` the program reads what WriteToChild sends.
    PROCESS_STATUS Run(const char* command, std::unique_ptr<ChildOutput> output, unsigned int intervalMs,
                       bool wait, bool attached, bool inputPipe);
    PROCESS_STATUS Run(int argc, const char* const argv[], std::unique_ptr<ChildOutput> output,
                       unsigned int intervalMs, bool wait, bool attached, bool inputPipe);
    // These let the program share this one's output and input.
    PROCESS_STATUS Run(const char* command, bool wait, bool attached);
    PROCESS_STATUS Run(int argc, const char* const argv[], bool wait, bool attached);
    // RunNoWindow does what Run does: no program gets a window of its own here.
    template <class... Arguments>
    PROCESS_STATUS RunNoWindow(Arguments&&... arguments) {
        return Run(std::forward<Arguments>(arguments)...);
    }

    // The answer is the number of bytes that the program took; -1 when it took none.
    int WriteToChild(const void* data, std::size_t count) const;
    // Tells the program that nothing more will come.
    void CloseChildInput() const;

    PROCESS_STATUS ChildProcStatus() const;
    std::int32_t GetChildRetcode() const;
    std::uint32_t GetChildPID() const;   // InvalidProcess when there is none
    std::uint32_t GetParentPID() const;  // this program
    // Says for the user why a run failed. Ask right after the failure: a later run changes the program's name
    // in the text, but not the reason.
    std::wstring GetProcessErrmsg() const;

    // Ends the program and all that it has started. The answer is false when it doesn't run. Unless `quiet`
    // is set, a message tells the user before.
    bool TerminateChildProc(bool quiet);

    static bool IsAbortExitCode(std::int32_t code);  // the user interrupted it
    static bool IsCrashExitCode(std::int32_t code);

private:
    struct Record;
    class Watcher;

    PROCESS_STATUS run(const CmdLine& command, std::unique_ptr<ChildOutput> output, unsigned int intervalMs,
                       bool wait, bool attached, bool inputPipe);
    PROCESS_STATUS runAndWait(Watcher& watcher);
    PROCESS_STATUS runInBackground(std::unique_ptr<Watcher> watcher, bool attached);

    unsigned int timeout_;
    std::unique_ptr<const CmdLine> command_;
    int error_ = 0;
    std::shared_ptr<platform::ChildProcess> child_;
    std::shared_ptr<Record> record_;
    std::unique_ptr<Port_ThrThread> watcher_;  // of an attached background program
};

}  // namespace Port

// Runs a program and hands its output to a derived class. It takes no commands for the shell.
class DORVEL_API Port_Process {
public:
    enum PROCESS_STATUS : std::int32_t { PROCESS_OK, PROCESS_FAILED, PROCESS_BAD_COMMAND };
    static constexpr std::uint32_t InvalidProcess = 0xFFFFFFFF;

    // The output is dispatched at intervals of `periodSeconds`, or at the end when that is 0 or less. With
    // DOR_LINUX_WINE set in the environment it comes at once, in small pieces.
    explicit Port_Process(int periodSeconds = 2);
    virtual ~Port_Process();
    Port_Process(const Port_Process&) = delete;

    // Comes back when the program has ended, however long that takes.
    PROCESS_STATUS Run(const char* command);

    // DispatchOutput gets this pointer with each piece of output.
    void SetUserData(void* data) { userData_ = data; }
    std::int32_t GetChildRetcode() const { return exitCode_; }
    std::uint32_t GetProcessID() const { return processId_; }  // InvalidProcess when none runs
    std::wstring GetProcessErrmsg() const;

protected:
    // Takes what the program has printed since the last call, without zeros and with line feeds at the ends
    // of its lines. `last` tells that the program has ended. Without new output there is no call, not even a
    // last one.
    virtual void DispatchOutput(const char* text, unsigned char last, void* userData);

private:
    void* userData_ = nullptr;
    int period_;
    std::int32_t exitCode_ = 0;
    int error_ = 0;
    std::uint32_t processId_ = InvalidProcess;
    std::unique_ptr<Port::CmdLine> command_;
};
