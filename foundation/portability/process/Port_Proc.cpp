#include "foundation/portability/process/Port_Proc.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <climits>
#include <csignal>

#include "foundation/portability/detail/ChildExitCode.h"
#include "foundation/portability/detail/Port_CmdLine.h"
#include "foundation/portability/detail/StartChild.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/thread/Port_ThrThread.h"

namespace Port {
namespace {

using platform::ChildProcess;
using std::chrono::milliseconds;
using Clock = std::chrono::steady_clock;

constexpr std::int32_t kEnded = 199;  // exit code of programs that the Process has ended
constexpr std::int32_t kNotEnded = -1;
constexpr milliseconds kEventInterval{100};
constexpr std::size_t kMostOutput = 1 << 20;  // is not held back until the next interval

// A time of the interface; the largest one has no end.
milliseconds timeOf(unsigned int interval) {
    return interval == Process::kNoTimeout ? ChildProcess::kForever : milliseconds(interval);
}

milliseconds shorter(milliseconds a, milliseconds b) {
    return a == ChildProcess::kForever || (b != ChildProcess::kForever && b < a) ? b : a;
}

// Without zeros: the text of a receiver ends at the first one.
std::string takeText(ChildProcess& child) {
    std::string text = child.takeOutput();
    std::erase(text, '\0');
    return text;
}

}  // namespace

ChildOutput::~ChildOutput() = default;

// What is known of a run. One in the background may outlive its Process.
struct Process::Record {
    std::atomic<PROCESS_STATUS> status = PROCESS_NOT_STARTED;
    std::atomic<std::int32_t> exitCode = 0;
    std::atomic<std::int32_t> codeWhenEnded = kNotEnded;  // the exit code if this program has ended it

    void take(const ChildProcess::Result& result) {
        const std::int32_t code = codeWhenEnded;
        exitCode = result.signal == SIGKILL && code != kNotEnded ? code : exitCodeOf(result);
    }
};

// Follows a program to its end.
class Process::Watcher {
public:
    using Event = ChildProcess::Event;

    Watcher(std::shared_ptr<ChildProcess> child, std::shared_ptr<Record> record,
            std::unique_ptr<ChildOutput> output, unsigned int interval, unsigned int timeout)
        : child_(std::move(child)),
          record_(std::move(record)),
          output_(std::move(output)),
          interval_(output_ ? interval : 0),
          timeout_(timeOf(timeout)) {}

    void waitForEnd();
    static void* watch(void* watcher);

private:
    Event follow(milliseconds timeout, milliseconds eventInterval);
    void deliver(bool last);
    void watchInBackground();

    const std::shared_ptr<ChildProcess> child_;
    const std::shared_ptr<Record> record_;
    const std::unique_ptr<ChildOutput> output_;
    const milliseconds interval_;
    const milliseconds timeout_;
};

void Process::Watcher::waitForEnd() {
    const milliseconds events = output_ ? kEventInterval : ChildProcess::kForever;
    if (follow(timeout_, events) != Event::Ended) {
        record_->codeWhenEnded = 0;
        child_->end();
        follow(ChildProcess::kForever, events);
    }
    deliver(true);
    record_->take(child_->result());
}

void* Process::Watcher::watch(void* watcher) {
    std::unique_ptr<Watcher>(static_cast<Watcher*>(watcher))->watchInBackground();
    return nullptr;
}

void Process::Watcher::watchInBackground() {
    if (follow(timeout_, ChildProcess::kForever) == Event::Ended) {
        record_->take(child_->result());
        record_->status = record_->exitCode == 0 && child_->result().error == 0 ? PROCESS_OK : PROCESS_FAILED;
        deliver(true);
    } else {
        deliver(true);
        child_->end();
        child_->wait(ChildProcess::kForever);
        record_->exitCode = kEnded;
        record_->status = PROCESS_FAILED;
    }
}

// Hands on what the program prints, until it has ended, the time is over or somebody wakes the watcher.
// `eventInterval` is for a receiver that wants no output before the end.
Process::Watcher::Event Process::Watcher::follow(milliseconds timeout, milliseconds eventInterval) {
    const bool collects = interval_ == interval_.zero();
    const auto end = Clock::now() + timeout;
    for (milliseconds left = timeout;;) {
        const Event event = child_->wait(shorter(collects ? eventInterval : interval_, left),
                                         collects ? ChildProcess::kAllOutput : kMostOutput);
        if (!collects) deliver(false);
        if (output_ && eventInterval != ChildProcess::kForever) output_->HandleEvents();
        if (event == Event::Ended || event == Event::Woken) return event;
        if (timeout == ChildProcess::kForever) continue;
        left = std::chrono::ceil<milliseconds>(end - Clock::now());
        if (left <= left.zero()) return Event::TimeOver;
    }
}

void Process::Watcher::deliver(bool last) {
    if (!output_) return;
    std::string text = takeText(*child_);
    if (!text.empty()) {
        text.erase(std::remove(text.begin(), text.end() - 1, '\r'), text.end() - 1);
        output_->HandleOutput(text.c_str(), last);
        if (last) return;
    }
    output_->HandleOutput(nullptr, last);
}

Process::Process(unsigned int timeoutMs) : timeout_(timeoutMs), record_(std::make_shared<Record>()) {}

Process::~Process() {
    if (!watcher_) return;
    child_->wake();
    watcher_->join();
}

Process::PROCESS_STATUS Process::Run(const char* command, std::unique_ptr<ChildOutput> output,
                                     unsigned int intervalMs, bool wait, bool attached, bool inputPipe) {
    return run(CmdLine(command), std::move(output), intervalMs, wait, attached, inputPipe);
}

Process::PROCESS_STATUS Process::Run(int argc, const char* const argv[], std::unique_ptr<ChildOutput> output,
                                     unsigned int intervalMs, bool wait, bool attached, bool inputPipe) {
    return run(CmdLine(argc, argv), std::move(output), intervalMs, wait, attached, inputPipe);
}

Process::PROCESS_STATUS Process::Run(const char* command, bool wait, bool attached) {
    return run(CmdLine(command), nullptr, 0, wait, attached, false);
}

Process::PROCESS_STATUS Process::Run(int argc, const char* const argv[], bool wait, bool attached) {
    return run(CmdLine(argc, argv), nullptr, 0, wait, attached, false);
}

Process::PROCESS_STATUS Process::run(const CmdLine& command, std::unique_ptr<ChildOutput> output,
                                     unsigned int intervalMs, bool wait, bool attached, bool inputPipe) {
    if (record_->status == PROCESS_RUNNING) return PROCESS_RUNNING;
    // The receiver of an earlier program may still be getting its last output.
    if (watcher_) watcher_->join();
    watcher_.reset();
    command_ = std::make_unique<CmdLine>(command);
    child_.reset();
    if (!command.isValid()) {
        if (wait) record_->status = PROCESS_BAD_COMMAND;
        return PROCESS_BAD_COMMAND;
    }

    record_->codeWhenEnded = kNotEnded;
    child_ = startChild(command.arguments(), {.readOutput = output != nullptr, .writeInput = inputPipe});
    if (!child_) {
        error_ = errno;
        return record_->status = PROCESS_FAILED;
    }
    auto watcher = std::make_unique<Watcher>(child_, record_, std::move(output), intervalMs, timeout_);
    return wait ? runAndWait(*watcher) : runInBackground(std::move(watcher), attached);
}

Process::PROCESS_STATUS Process::runAndWait(Watcher& watcher) {
    record_->status = PROCESS_RUNNING;  // for a receiver that wants to run another one
    try {
        watcher.waitForEnd();
    } catch (...) {
        record_->status = PROCESS_FAILED;
        throw;
    }
    const int error = std::exchange(child_, nullptr)->result().error;
    if (error != 0) error_ = error;
    return record_->status = error == 0 ? PROCESS_OK : PROCESS_FAILED;
}

Process::PROCESS_STATUS Process::runInBackground(std::unique_ptr<Watcher> watcher, bool attached) {
    record_->status = PROCESS_RUNNING;
    try {
        watcher_ = std::make_unique<Port_ThrThread>(&Watcher::watch, watcher.get());
        watcher.release();
        if (!attached) watcher_.reset();
        return PROCESS_RUNNING;  // also when it has ended since
    } catch (Port_ThrException::Exception) {
        child_->end();
        child_->wait(ChildProcess::kForever);
        child_.reset();
        return record_->status = PROCESS_FAILED;
    }
}

int Process::WriteToChild(const void* data, std::size_t count) const {
    const std::size_t written = child_ ? child_->writeInput(data, std::min<std::size_t>(count, INT_MAX)) : 0;
    return written == 0 ? -1 : static_cast<int>(written);
}

void Process::CloseChildInput() const {
    if (child_) child_->closeInput();
}

Process::PROCESS_STATUS Process::ChildProcStatus() const { return record_->status; }
std::int32_t Process::GetChildRetcode() const { return record_->exitCode; }
std::uint32_t Process::GetChildPID() const { return child_ ? child_->id() : InvalidProcess; }
std::uint32_t Process::GetParentPID() const { return static_cast<std::uint32_t>(::getpid()); }

std::wstring Process::GetProcessErrmsg() const { return command_ ? runFailure(*command_, error_) : L""; }

bool Process::TerminateChildProc(bool quiet) {
    if (!quiet) {
        PORT_MESSAGE("Portability")
            .issueStatus("You are about to terminate process spawned by Port::Process\n");
    }
    if (!child_) return false;
    record_->codeWhenEnded = kEnded;
    return child_->endWithDescendants();
}

bool Process::IsAbortExitCode(std::int32_t code) { return static_cast<std::uint32_t>(code) == kInterrupted; }
bool Process::IsCrashExitCode(std::int32_t code) {
    return !IsAbortExitCode(code) && static_cast<std::uint32_t>(code) >= 0x40000000;
}

}  // namespace Port

using namespace Port;

namespace {

constexpr std::size_t kSmallPiece = 16384;

std::string withPlainLineEnds(const std::string& text) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\r' || text[i + 1] != '\n') result += text[i];
    }
    return result;
}

// Whether output is wanted at once and in small pieces.
bool isImmediate() {
    static const bool isWished = [] {
        const char* const wish = Port_Env::GetEnv("DOR_LINUX_WINE");
        return wish && *wish;
    }();
    return isWished;
}

}  // namespace

Port_Process::Port_Process(int periodSeconds) : period_(periodSeconds) {}
Port_Process::~Port_Process() = default;

void Port_Process::DispatchOutput(const char*, unsigned char, void*) {}

std::wstring Port_Process::GetProcessErrmsg() const {
    return command_ ? Port::runFailure(*command_, error_) : L"";
}

Port_Process::PROCESS_STATUS Port_Process::Run(const char* command) {
    exitCode_ = 0;
    error_ = 0;
    command_ = std::make_unique<Port::CmdLine>(command);
    if (!command_->isValid() || command_->needsShell()) return PROCESS_BAD_COMMAND;
    const auto child = startChild(command_->arguments(), {.readOutput = true});
    if (!child) {
        error_ = errno;
        return PROCESS_FAILED;
    }
    processId_ = child->id();
    const milliseconds period = period_ > 0 ? std::chrono::seconds(period_) : ChildProcess::kForever;
    const std::size_t most = isImmediate() ? 1 : period_ > 0 ? kMostOutput : ChildProcess::kAllOutput;
    for (bool ended = false; !ended;) {
        ended = child->wait(period, most) == ChildProcess::Event::Ended;
        const std::string text = withPlainLineEnds(takeText(*child));
        const std::size_t piece = isImmediate() ? kSmallPiece : text.size();
        for (std::size_t at = 0; at < text.size(); at += piece) {
            DispatchOutput(text.substr(at, piece).c_str(), ended, userData_);
        }
    }
    processId_ = InvalidProcess;
    exitCode_ = Port::exitCodeOf(child->result());
    error_ = child->result().error;
    return error_ == 0 ? PROCESS_OK : PROCESS_FAILED;
}
