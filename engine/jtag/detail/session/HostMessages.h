#pragma once

#include <memory>

#include "engine/jtag/detail/session/MessageSink.h"

namespace PelRT {

// Brings what the host layer says to one session for as long as the object lives. Messages come on the thread
// that issues them, whichever session's work caused them.
//
// With the first object the engine takes the place of the console: from then on host messages reach only
// sessions and the trace log, until the engine is unloaded. A message that ends the program still goes to the
// console when no session hears it.
class HostMessages {
public:
    // A null sink receives nothing.
    explicit HostMessages(std::shared_ptr<const MessageSink> sink);
    ~HostMessages();
    HostMessages(const HostMessages&) = delete;
    HostMessages& operator=(const HostMessages&) = delete;

private:
    std::shared_ptr<const MessageSink> sink_;
};

}  // namespace PelRT
