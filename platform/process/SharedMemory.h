#pragma once

#include <cstddef>
#include <string>

#include "platform/files/Descriptor.h"
#include "platform/files/FileLock.h"

namespace platform {

// Memory that all programs of a user share under one name. It is zero at first and outlives them.
class SharedMemory {
public:
    SharedMemory(const std::string& name, std::size_t size);
    ~SharedMemory();
    SharedMemory(const SharedMemory&) = delete;
    SharedMemory& operator=(const SharedMemory&) = delete;

    // Null when the system gives none.
    void* data() const { return data_; }

    // Keeps out every other thread and process that locks the same memory. Not held when one of them has been
    // stopped with the lock and keeps it.
    [[nodiscard]] FileLock lock() const;

private:
    Descriptor file_;
    std::size_t size_;
    void* data_ = nullptr;
};

}  // namespace platform
