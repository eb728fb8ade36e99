#include "platform/process/AwaitedChildren.h"

#include <sys/wait.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <climits>
#include <csignal>
#include <map>
#include <memory>
#include <mutex>
#include <optional>

#include "platform/process/Fork.h"

namespace platform {
namespace {

constexpr std::chrono::milliseconds kTimeToForget{100};
constexpr std::chrono::milliseconds kNever{INT_MAX};

// Added to the signals that wait while the one of ended children is handled. It changes nothing there, and
// tells the setting made here from one of the program's.
constexpr int kMark = SIGPWR;

struct sigaction presentSetting() {
    struct sigaction setting;
    ::sigaction(SIGCHLD, nullptr, &setting);
    return setting;
}

struct sigaction heedingInsteadOf(struct sigaction ignoring) {
    if (ignoring.sa_handler == SIG_IGN) ignoring.sa_handler = SIG_DFL;
    ignoring.sa_flags &= ~SA_NOCLDWAIT;
    ::sigaddset(&ignoring.sa_mask, kMark);
    return ignoring;
}

struct Awaited {
    std::mutex lock;
    std::map<const void*, int> ids;
    std::optional<struct sigaction> ignoring;  // the program's setting while another is in force
    const OwnerProcess owner;

    // A handler that the program has set since can have the mark, too, when it lets all signals wait.
    bool isHeeding() const {
        const struct sigaction present = presentSetting();
        return ignoring && ::sigismember(&present.sa_mask, kMark) == 1 &&
               present.sa_handler == heedingInsteadOf(*ignoring).sa_handler;
    }
};

// Never destroyed: threads may still wait while the process ends. A forked child has none of its parent's
// children but its setting, and gets an object of its own: other threads may have locked the parent's.
Awaited& awaited() {
    static std::atomic<Awaited*> latest = new Awaited;
    Awaited* present = latest;
    if (present->owner.isThisOne()) return *present;
    auto own = std::make_unique<Awaited>();
    if (present->isHeeding()) own->ignoring = present->ignoring;
    return latest.compare_exchange_strong(present, own.get()) ? *own.release() : *present;
}

void heed(Awaited& awaited) {
    const struct sigaction present = presentSetting();
    if (present.sa_handler != SIG_IGN && !(present.sa_flags & SA_NOCLDWAIT)) return;
    awaited.ignoring = present;
    const struct sigaction heeding = heedingInsteadOf(present);
    ::sigaction(SIGCHLD, &heeding, nullptr);
}

void ignoreAgain(Awaited& awaited) {
    if (!awaited.ignoring) return;
    const int error = errno;
    if (presentSetting().sa_handler == heedingInsteadOf(*awaited.ignoring).sa_handler) {
        ::sigaction(SIGCHLD, &*awaited.ignoring, nullptr);
        while (::waitpid(-1, nullptr, WNOHANG) > 0) continue;
    }
    awaited.ignoring.reset();
    errno = error;
}

}  // namespace

void awaitChild(const void* child, int id) {
    Awaited& all = awaited();
    const std::lock_guard guard(all.lock);
    if (id == 0) heed(all);
    all.ids[child] = id;
}

void awaitNoLonger(const void* child) {
    Awaited& all = awaited();
    const std::lock_guard guard(all.lock);
    if (all.ids.erase(child) > 0 && all.ids.empty()) ignoreAgain(all);
}

std::chrono::milliseconds forgetOtherChildren() {
    Awaited& all = awaited();
    const std::lock_guard guard(all.lock);
    if (!all.isHeeding()) return kNever;
    // One that is being started may have any id.
    const auto isAwaited = [&](int id) {
        return std::ranges::any_of(
            all.ids, [id](const auto& child) { return child.second == id || child.second == 0; });
    };
    siginfo_t ended{};
    while (::waitid(P_ALL, 0, &ended, WEXITED | WNOHANG | WNOWAIT) == 0 && ended.si_pid != 0 &&
           !isAwaited(ended.si_pid)) {
        ::waitpid(ended.si_pid, nullptr, WNOHANG);
    }
    return kTimeToForget;
}

}  // namespace platform
