#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>

namespace PelRT {

// The chain of one session. Its calls use it in the order in which they ask for it, so that those that began
// before a close have ended when the next target opens.
class Chain {
public:
    // `queued` runs once the caller has his place, before the wait.
    void lock(const std::function<void()>& queued);
    bool try_lock();
    void unlock();

private:
    std::mutex mutex_;
    std::condition_variable next_;
    std::uint64_t places_ = 0, ended_ = 0;
};

// The work of one call on a session's chain, from the call's first operation to its last. Operations that the
// call itself asks for belong to it. Other threads wait for its end.
class ChainUse {
public:
    // `chain` outlives the object.
    explicit ChainUse(Chain& chain, const std::function<void()>& queued = {});
    ~ChainUse();
    ChainUse(const ChainUse&) = delete;
    ChainUse& operator=(const ChainUse&) = delete;

    // False for a call that comes from a callback while other work on the chain is under way. It must leave
    // the chain alone.
    bool isAllowed() const { return isAllowed_; }

private:
    const Chain* chain_;
    const ChainUse* outer_;
    int callbacks_;
    std::unique_lock<Chain> lock_;
    bool isAllowed_;
};

// Lives while this thread runs what isn't the engine's own: a function of the user, or a plug-in, which calls
// such functions.
class Callback {
public:
    Callback();
    ~Callback();
    Callback(const Callback&) = delete;
    Callback& operator=(const Callback&) = delete;

    // How many of them this thread is in.
    static int running();
};

}  // namespace PelRT
