#pragma once

#include <mutex>
#include <utility>

namespace hostaccess {

// A value of a library, for one thread at a time, that is clear()ed when the library is unloaded or the
// process ends. It is never destroyed, since other threads may go on calling while the process ends.
template <class Value>
class Shared {
public:
    template <class... Arguments>
    explicit Shared(Arguments... arguments) : value_(std::move(arguments)...) {}

    // A call that is under way keeps the value as it is. Waiting for it could take for ever: exit() may come
    // from a signal handler in the middle of it, or from a forked copy that lacks its thread.
    ~Shared() {
        if (const std::unique_lock lock{mutex_, std::try_to_lock}) value_.clear();
    }

    template <class Work>
    auto use(Work work) {
        const std::lock_guard lock(mutex_);
        return work(value_);
    }

private:
    std::mutex mutex_;
    union {
        Value value_;
    };
};

}  // namespace hostaccess
