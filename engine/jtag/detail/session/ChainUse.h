#pragma once

#include <mutex>

namespace PelRT {

// The work of one call on a session's chain, from the call's first operation to its last. Operations that the
// call itself asks for belong to it. Other threads wait for its end.
class ChainUse {
public:
    // `chain` stands for the chain of one session, and outlives the object.
    explicit ChainUse(std::mutex& chain);
    ~ChainUse();
    ChainUse(const ChainUse&) = delete;
    ChainUse& operator=(const ChainUse&) = delete;

    // False for a call that comes from a callback while other work on the chain is under way. It must leave
    // the chain alone.
    bool isAllowed() const { return isAllowed_; }

private:
    const std::mutex* chain_;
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
