#include "platform/process/AwaitedChildren.h"

#include <sys/wait.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <csignal>
#include <map>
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

struct Awaited {
    std::mutex lock;
    std::map<const void*, int> ids;
    std::optional<struct sigaction> ignoring;  // the program's setting while another is in force
    OwnerProcess owner;
};

// Never destroyed: threads may still wait while the process ends.
Awaited& awaited() {
    static auto& awaited = *new Awaited;
    return awaited;
}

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

bool isMarked(const struct sigaction& setting) { return ::sigismember(&setting.sa_mask, kMark) == 1; }

void ignoreAgain() {
    if (!awaited().ignoring) return;
    const int error = errno;
    if (presentSetting().sa_handler == heedingInsteadOf(*awaited().ignoring).sa_handler) {
        ::sigaction(SIGCHLD, &*awaited().ignoring, nullptr);
        while (::waitpid(-1, nullptr, WNOHANG) > 0) continue;
    }
    awaited().ignoring.reset();
    errno = error;
}

// A forked child begins with its parent's setting, unless it has set something else since, and has none of
// the parent's children.
void leaveParent() {
    if (awaited().owner.isThisOne()) return;
    awaited().ids.clear();
    if (!isMarked(presentSetting())) awaited().ignoring.reset();
    ignoreAgain();
    awaited().owner = {};
}

void heed() {
    const struct sigaction present = presentSetting();
    if (present.sa_handler != SIG_IGN && !(present.sa_flags & SA_NOCLDWAIT)) return;
    awaited().ignoring = present;
    const struct sigaction heeding = heedingInsteadOf(present);
    ::sigaction(SIGCHLD, &heeding, nullptr);
}

// One that is being started may have any id.
bool isAwaited(int id) {
    return std::ranges::any_of(awaited().ids,
                               [id](const auto& child) { return child.second == id || child.second == 0; });
}

}  // namespace

void awaitChild(const void* child, int id) {
    const std::lock_guard guard(awaited().lock);
    leaveParent();
    if (id == 0) heed();
    awaited().ids[child] = id;
}

void awaitNoLonger(const void* child) {
    const std::lock_guard guard(awaited().lock);
    if (awaited().ids.erase(child) > 0 && awaited().ids.empty()) ignoreAgain();
}

std::chrono::milliseconds forgetOtherChildren() {
    const std::lock_guard guard(awaited().lock);
    if (!awaited().ignoring || !isMarked(presentSetting())) return kNever;
    siginfo_t ended{};
    while (::waitid(P_ALL, 0, &ended, WEXITED | WNOHANG | WNOWAIT) == 0 && ended.si_pid != 0 &&
           !isAwaited(ended.si_pid)) {
        ::waitpid(ended.si_pid, nullptr, WNOHANG);
    }
    return kTimeToForget;
}

}  // namespace platform
