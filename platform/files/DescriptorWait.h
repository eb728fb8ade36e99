#pragma once

#include <span>

#include "platform/network/Socket.h"

namespace platform {

struct WaitingDescriptor {
    int descriptor;
    // What it is waited for, and afterwards what it is ready for. One that has failed is ready for all of it.
    bool in;
    bool out;
};

// Returns when one of them is ready, a signal came or time ran out.
void waitForDescriptors(std::span<WaitingDescriptor> descriptors, Timeout timeout);

}  // namespace platform
