#pragma once

#include <cerrno>
#include <cstddef>
#include <cstdio>

namespace platform {

// Repeats a system call until no signal interrupts it, and leaves no trace of those that did.
auto uninterrupted(auto call) {
    const int before = errno;
    for (;; errno = before) {
        const auto answer = call();
        if (answer >= 0 || errno != EINTR) return answer;
    }
}

// std::fread for bytes, whatever signals arrive.
inline std::size_t readStream(std::FILE* file, void* to, std::size_t size) {
    std::size_t done = 0;
    while ((done += std::fread(static_cast<char*>(to) + done, 1, size - done, file)) < size) {
        if (!std::ferror(file) || errno != EINTR) break;
        std::clearerr(file);
    }
    return done;
}

}  // namespace platform
