#pragma once

#include <atomic>
#include <functional>
#include <mutex>

namespace PelRT {

// The chain of one session, for one call after the other. Questions to the cable come in between: they would
// disturb a call.
class Chain {
public:
    // Puts a question, from any thread. While another question, or a call of another thread, is at work this
    // does nothing, and answers false. A call that begins meanwhile ends what the question waits for, which
    // is false, too, and waits for its end.
    bool ask(const std::function<void()>& question);

private:
    friend class Callback;
    friend class ChainUse;
    // Neither side may rely on the other: a progress function can wait for the thread that asks, and a
    // message function that hears why a question fails for the one that calls.
    enum User : unsigned { kNobody = 0, kCall = 1, kQuestion = 2, kStuckQuestion = 4 };
    void beginCall();

    std::mutex calls_;
    std::atomic<unsigned> users_ = kNobody;
    std::atomic<int> callbacksOfQuestion_ = 0;
};

// The work of one call on a session's chain, from the call's first operation to its last. Operations that the
// call itself asks for belong to it. Other threads wait for its end.
class ChainUse {
public:
    // The chain outlives the object.
    explicit ChainUse(Chain& chain);
    ~ChainUse();
    ChainUse(const ChainUse&) = delete;
    ChainUse& operator=(const ChainUse&) = delete;

    // False for a call that comes from a callback while other work on the chain is under way. It must leave
    // the chain alone.
    bool isAllowed() const { return isAllowed_; }

private:
    friend class Chain;
    // The innermost use of the chain that this thread is in, from `use` outwards; null without one.
    static const ChainUse* find(const Chain& chain, const ChainUse* use);

    Chain* chain_;
    const ChainUse* outer_;
    int callbacks_;
    std::unique_lock<std::mutex> lock_;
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
