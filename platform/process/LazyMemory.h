#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

namespace platform {

// Room for bytes that may never come: it takes addresses at once, but memory only as it is written.
class LazyMemory {
public:
    enum class Pieces {
        Large,  // up to 2 MB are taken at once, so that a buffer is quick to fill
        Small,  // for bytes that are far apart
    };

    LazyMemory() = default;
    // When the system has no room for `size` bytes, size() is 0.
    explicit LazyMemory(std::size_t size, Pieces pieces = Pieces::Large);
    LazyMemory(LazyMemory&& other) noexcept
        : data_(std::exchange(other.data_, nullptr)), size_(std::exchange(other.size_, 0)) {}
    LazyMemory& operator=(LazyMemory&& other) noexcept {
        std::swap(data_, other.data_);
        std::swap(size_, other.size_);
        return *this;
    }
    ~LazyMemory();

    std::uint8_t* data() const { return data_; }
    std::size_t size() const { return size_; }

private:
    std::uint8_t* data_ = nullptr;
    std::size_t size_ = 0;
};

}  // namespace platform
