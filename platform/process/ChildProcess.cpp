#include "platform/process/ChildProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <csignal>
#include <iterator>
#include <system_error>
#include <thread>
#include <utility>

#include "platform/files/Uninterrupted.h"
#include "platform/process/AwaitedChildren.h"
#include "platform/process/ProcessTree.h"

namespace platform {
namespace {

using Clock = std::chrono::steady_clock;

constexpr int kPipeSize = 1 << 20;

struct Pipe {
    Descriptor reading, writing;
};

// Its ends are none of the standard streams, so that these can be set one after the other in the child.
bool open(Pipe& pipe) {
    int ends[2];
    if (::pipe2(ends, O_CLOEXEC) != 0) return false;
    pipe.reading = Descriptor(ends[0]);
    pipe.writing = Descriptor(ends[1]);
    return pipe.reading && pipe.writing;
}

// What posix_spawn is told about the child; both parts free themselves.
struct Spawn {
    posix_spawn_file_actions_t files;
    posix_spawnattr_t attributes;

    Spawn() {
        ::posix_spawn_file_actions_init(&files);
        ::posix_spawnattr_init(&attributes);
    }
    ~Spawn() {
        ::posix_spawn_file_actions_destroy(&files);
        ::posix_spawnattr_destroy(&attributes);
    }
    Spawn(const Spawn&) = delete;
};

// Without what this program has changed for itself: signals that its threads block, and those of broken
// pipes and ended children, which it may ignore.
void setAttributes(posix_spawnattr_t* attributes, bool ownGroup) {
    sigset_t signals;
    ::sigemptyset(&signals);
    ::posix_spawnattr_setsigmask(attributes, &signals);
    ::sigaddset(&signals, SIGPIPE);
    ::sigaddset(&signals, SIGCHLD);
    ::posix_spawnattr_setsigdefault(attributes, &signals);
    ::posix_spawnattr_setpgroup(attributes, 0);
    ::posix_spawnattr_setflags(attributes, static_cast<short>(POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF |
                                                              (ownGroup ? POSIX_SPAWN_SETPGROUP : 0)));
}

// At a terminal a child stays in the program's group: there it may read what the user types, and the user
// interrupts both together.
bool hasTerminal() {
    return static_cast<bool>(Descriptor(::open("/dev/tty", O_RDWR | O_CLOEXEC | O_NOCTTY)));
}

// Keeps a write to a pipe that nobody reads from ending this program.
class PipeSignalBlock {
public:
    PipeSignalBlock() {
        ::sigemptyset(&signal_);
        ::sigaddset(&signal_, SIGPIPE);
        sigset_t pending;
        ::sigpending(&pending);
        pendingBefore_ = ::sigismember(&pending, SIGPIPE);
        ::pthread_sigmask(SIG_BLOCK, &signal_, &before_);
    }
    ~PipeSignalBlock() {
        constexpr timespec kNow{};
        if (!pendingBefore_) ::sigtimedwait(&signal_, nullptr, &kNow);
        ::pthread_sigmask(SIG_SETMASK, &before_, nullptr);
    }
    PipeSignalBlock(const PipeSignalBlock&) = delete;

private:
    sigset_t signal_;
    sigset_t before_;
    bool pendingBefore_;
};

}  // namespace

std::unique_ptr<ChildProcess> ChildProcess::start(const std::vector<std::string>& arguments,
                                                  Streams streams) {
    std::unique_ptr<ChildProcess> child(new ChildProcess);
    Pipe input, output;
    if ((streams.writeInput && !open(input)) || (streams.readOutput && !open(output))) return nullptr;
    child->wakeUp_ = Descriptor(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK));
    child->leadsGroup_ = streams.isServer || !hasTerminal();

    Spawn spawn;
    setAttributes(&spawn.attributes, child->leadsGroup_);
    const auto connect = [&](const Descriptor& end, int stream) {
        ::posix_spawn_file_actions_adddup2(&spawn.files, end.number(), stream);
    };
    if (streams.writeInput) connect(input.reading, STDIN_FILENO);
    if (streams.readOutput) connect(output.writing, STDOUT_FILENO);
    if (streams.readOutput) connect(output.writing, STDERR_FILENO);
    if (streams.isServer) ::posix_spawn_file_actions_addclosefrom_np(&spawn.files, STDERR_FILENO + 1);

    std::vector<char*> argv;
    for (const std::string& argument : arguments) argv.push_back(const_cast<char*>(argument.c_str()));
    argv.push_back(nullptr);
    if (!streams.isServer) awaitChild(child.get(), 0);
    errno = argv[0]
                ? ::posix_spawnp(&child->id_, argv[0], &spawn.files, &spawn.attributes, argv.data(), environ)
                : ENOENT;
    if (errno != 0) return nullptr;
    if (!streams.isServer) awaitChild(child.get(), child->id_);
    child->owned_ = true;
    child->process_ = Descriptor(static_cast<int>(::syscall(SYS_pidfd_open, child->id_, 0)));
    if (!child->process_) {
        const int reason = errno;
        ::kill(child->id_, SIGKILL);
        child.reset();
        errno = reason;
        return nullptr;
    }

    child->input_ = std::move(input.writing);
    child->output_ = std::move(output.reading);
    child->outputOpen_ = streams.readOutput;
    ::fcntl(child->input_.number(), F_SETFL, O_NONBLOCK);
    ::fcntl(child->output_.number(), F_SETFL, O_NONBLOCK);
    ::fcntl(child->output_.number(), F_SETPIPE_SZ, kPipeSize);
    return child;
}

// The system remembers a child until somebody has asked how it ended.
ChildProcess::~ChildProcess() {
    awaitNoLonger(this);
    if (!owned_ || ::waitpid(id_, nullptr, WNOHANG) != 0) return;
    try {
        std::thread([id = id_] { uninterrupted([id] { return ::waitpid(id, nullptr, 0); }); }).detach();
    } catch (const std::system_error&) {
    }
}

ChildProcess::Event ChildProcess::wait(std::chrono::milliseconds time, std::size_t outputSize) {
    const auto end = Clock::now() + time;
    for (;;) {
        std::chrono::milliseconds pause = forgetOtherChildren();
        if (time >= time.zero()) {
            const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now());
            pause = std::clamp(left, time.zero(), pause);
        }
        pollfd events[] = {{process_.number(), POLLIN, 0},
                           {wakeUp_.number(), POLLIN, 0},
                           {outputOpen_ ? output_.number() : -1, POLLIN, 0}};
        if (::poll(events, std::size(events), static_cast<int>(pause.count())) < 0) continue;
        if (events[0].revents) {
            readOutput();
            takeResult();
            return Event::Ended;
        }
        std::uint64_t wakes;
        if (events[1].revents && ::read(wakeUp_.number(), &wakes, sizeof wakes) > 0) return Event::Woken;
        if (events[2].revents && readOutput() >= outputSize) return Event::Output;
        if (time >= time.zero() && Clock::now() >= end) return Event::TimeOver;
    }
}

void ChildProcess::wake() {
    const std::uint64_t one = 1;
    [[maybe_unused]] const auto written = ::write(wakeUp_.number(), &one, sizeof one);
}

std::string ChildProcess::takeOutput() {
    const std::lock_guard guard(reading_);
    return std::exchange(printed_, std::string());
}

// Only what is there: others may hold the same output open and go on printing.
std::size_t ChildProcess::readOutput() {
    const std::lock_guard guard(reading_);
    int waiting = 0;
    ::ioctl(output_.number(), FIONREAD, &waiting);
    const std::size_t before = printed_.size();
    printed_.resize(before + static_cast<std::size_t>(std::max(waiting, 1)));
    const auto count = ::read(output_.number(), printed_.data() + before, printed_.size() - before);
    if (count == 0) outputOpen_ = false;
    printed_.resize(before + static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
    return printed_.size();
}

void ChildProcess::takeResult() {
    const std::lock_guard guard(ending_);
    if (!owned_) return;
    siginfo_t end{};
    if (::waitid(P_PIDFD, static_cast<id_t>(process_.number()), &end, WEXITED) != 0) {
        result_.error = errno;
    } else if (end.si_code == CLD_EXITED) {
        result_.exitCode = end.si_status;
    } else {
        result_.signal = end.si_status;
    }
    owned_ = false;
    awaitNoLonger(this);
}

std::size_t ChildProcess::writeInput(const void* data, std::size_t size) {
    const PipeSignalBlock block;
    std::size_t written = 0;
    while (written < size && input_) {
        written += writeAll(input_.number(), static_cast<const char*>(data) + written, size - written);
        if (written == size || errno != EAGAIN) break;
        // The child may be waiting for its output to be read.
        pollfd events[] = {{input_.number(), POLLOUT, 0},
                           {process_.number(), POLLIN, 0},
                           {outputOpen_ ? output_.number() : -1, POLLIN, 0}};
        ::poll(events, std::size(events), -1);
        if (events[1].revents) break;
        if (events[2].revents) readOutput();
    }
    return written;
}

bool ChildProcess::end() {
    return ::syscall(SYS_pidfd_send_signal, process_.number(), SIGKILL, nullptr, 0) == 0;
}

bool ChildProcess::endWithDescendants() {
    const std::lock_guard guard(ending_);
    return owned_ && endProcessTree(id_, leadsGroup_);
}

}  // namespace platform
