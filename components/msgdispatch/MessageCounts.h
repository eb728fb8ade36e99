#pragma once

#include <atomic>
#include <iterator>

#include "foundation/portability/messages/Port_Msg.h"

// How many messages of each type there were, and how many of them the managers got.
class MessageCounts {
public:
    void count(Port::MsgType type) { ++of(type).all; }
    void countShown(Port::MsgType type) { ++of(type).shown; }
    int all(Port::MsgType type) const { return of(type).all; }
    int shown(Port::MsgType type) const { return of(type).shown; }
    void reset(Port::MsgType type) { of(type).all = of(type).shown = 0; }

private:
    struct Pair {
        std::atomic<int> all = 0;
        std::atomic<int> shown = 0;
    };
    static constexpr std::size_t kTypes = std::size(Port::kMsgTypes);

    Pair& of(Port::MsgType type) { return pairs_[static_cast<std::size_t>(type) % kTypes]; }
    const Pair& of(Port::MsgType type) const { return pairs_[static_cast<std::size_t>(type) % kTypes]; }

    Pair pairs_[kTypes];
};
