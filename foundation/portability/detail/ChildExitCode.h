#pragma once

#include <csignal>
#include <cstdint>

#include "platform/process/ChildProcess.h"

namespace Port {

constexpr std::uint32_t kInterrupted = 0xC000013A;
constexpr std::uint32_t kCrashed = 0xC0000000;

// Programs that a signal has ended get exit codes of their own, see Port_Proc.h.
inline std::int32_t exitCodeOf(const platform::ChildProcess::Result& result) {
    if (result.signal == 0) return result.exitCode;
    return static_cast<std::int32_t>(result.signal == SIGINT ? kInterrupted : kCrashed + result.signal);
}

}  // namespace Port
