#pragma once

#include <sys/resource.h>

#include <csignal>

namespace platform {

// For unit tests: as long as it lives the disk is full for every file of `size` bytes; the error is EFBIG.
class FullDisk {
public:
    explicit FullDisk(rlim_t size) : signal_(std::signal(SIGXFSZ, SIG_IGN)) {
        ::getrlimit(RLIMIT_FSIZE, &before_);
        const rlimit tight{size, before_.rlim_max};
        ::setrlimit(RLIMIT_FSIZE, &tight);
    }
    ~FullDisk() {
        ::setrlimit(RLIMIT_FSIZE, &before_);
        std::signal(SIGXFSZ, signal_);
    }
    FullDisk(const FullDisk&) = delete;

private:
    void (*signal_)(int);
    rlimit before_{};
};

}  // namespace platform
