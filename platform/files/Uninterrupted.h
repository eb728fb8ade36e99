#pragma once

#include <cerrno>

namespace platform {

// Repeats a system call until no signal interrupts it, and leaves no trace of those that did.
auto uninterrupted(auto call) {
    const int before = errno;
    for (;; errno = before) {
        const auto answer = call();
        if (answer >= 0 || errno != EINTR) return answer;
    }
}

}  // namespace platform
