#pragma once

#include <cstdint>

#include "engine/api/PelJtag.h"

namespace PelRT {

// Where the messages of one session go: to its message function, or without one to standard output.
struct MessageSink {
    std::uint32_t handle = 0;
    PelJtagMessageFunc function = nullptr;

    void send(std::uint32_t type, const char* text) const;
};

}  // namespace PelRT
